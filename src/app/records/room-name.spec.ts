import { expect, it } from 'vitest';
import { readRoomName, roomName, roomOfQuestion } from './room-name';

it.each([
  ['lesson', 'A7'],
  ['call', 'C7'],
  ['caller', 'B7'],
  ['purchase', '7'],
] as const)('names the room of a %s "%s", and knows it again', (kind, name) => {
  expect([roomName(kind, '7'), readRoomName(name)]).toEqual([name, { kind, id: '7' }]);
});

it('meets a buyer in the room of a purchase, and everybody else in a lesson', () => {
  expect(['SB5', 'CW5', undefined].map((channelCode) => roomOfQuestion('7', channelCode))).toEqual(['7', 'A7', 'A7']);
});
