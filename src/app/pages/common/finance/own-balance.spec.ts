import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../testing/scripted-server';
import { OwnBalance } from './own-balance';

it('leaves no loading indicator behind when one load overtakes another', async () => {
  const { subject, utils, agree } = withScriptedServer(() => new OwnBalance());
  void subject.reload();
  void subject.reload();
  await agree('/velko/finance/loadUserBalance', { usable: 5 });
  expect(subject.value()).toEqual({ usable: 5 });
  expect(utils.dismissLoading).toHaveBeenCalledTimes(utils.showLoading.mock.calls.length);
});
