import { expect, it } from 'vitest';
import { markStarts } from './webm-starts';

const SEGMENT = '18538067 01ffffffffffffff';
const CLUSTER = '1f43b675 01ffffffffffffff e7 81 00';

const bytesOf = (hex: string) => Uint8Array.from(hex.replaceAll(' ', '').match(/../g)!, (byte) => parseInt(byte, 16));

it.each([
  [
    'marks each block that Firefox wrote',
    `1a45dfa3 81 a3 ${SEGMENT} ${CLUSTER} a3 85 81000000a3 a3 4005 81001400a3 ${CLUSTER} a3 84 81000000`,
    `1a45dfa3 81 a3 ${SEGMENT} ${CLUSTER} a3 85 81000080a3 a3 4005 81001480a3 ${CLUSTER} a3 84 81000080`,
  ],
  [
    'goes as far as a damaged sound can be read',
    `${CLUSTER} a3 84 81000000 00 00 a3 84 81000000`,
    `${CLUSTER} a3 84 81000080 00 00 a3 84 81000000`,
  ],
])('%s', (_, recorded, marked) => {
  const webm = bytesOf(recorded);
  markStarts(webm);
  expect(webm).toEqual(bytesOf(marked));
});
