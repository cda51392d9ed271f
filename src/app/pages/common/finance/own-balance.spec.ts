import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../testing/scripted-server';
import { OwnBalance } from './own-balance';

const NEWS = { inBackground: true };

it.each([
  ['one load overtakes another', [{}, {}], 1],
  ['news come during a load', [{}, NEWS], 1],
  ['news come', [NEWS], 0],
])('when %s, leaves no loading indicator behind', async (_, loads, indicators) => {
  const { subject, utils, agree } = withScriptedServer(() => new OwnBalance());
  loads.forEach((how) => void subject.reload(how));
  await agree('/velko/finance/loadUserBalance', { usable: 5 });
  expect(subject.value()).toEqual({ usable: 5 });
  expect(utils.showLoading).toHaveBeenCalledTimes(indicators);
  expect(utils.dismissLoading).toHaveBeenCalledOnce();
});
