import { inject } from '@angular/core';
import { describe, expect, it } from 'vitest';
import { AskerService } from '@/services/api/asker.service';
import type { LabelInfo, NewIdentity } from '@/records/labels';
import { withScriptedServer } from '../../../../testing/scripted-server';
import { HeldLabels } from './held-labels';

const MY = '/velko/userAsker/my';
const CHANGE = '/velko/userAsker';

async function setUp() {
  const { subject, ...server } = withScriptedServer(() => {
    const askers = inject(AskerService);
    return { askers, held: new HeldLabels(askers.my) };
  });
  const { askers, held } = subject;
  void held.reload();
  await server.agree(MY, [{ id: '7', labelCode: '120' }]);
  const tap = (id: string) =>
    void held.toggle({ id } as LabelInfo, {
      add: () => askers.add({} as NewIdentity),
      remove: (identity) => askers.remove(identity.id),
    });
  return { held, tap, ticks: () => [...held.checked()], ...server };
}

describe('HeldLabels', () => {
  it('takes no second tap until the new identity is known, then drops that one', async () => {
    const { tap, ticks, agree, take } = await setUp();
    tap('12');
    tap('12');
    expect(await agree(CHANGE)).toHaveLength(1);
    tap('12');
    expect(ticks()).toEqual(['12', '120']);
    await agree(MY, [{ id: '8', labelCode: '12' }]);
    tap('12');
    expect((await take(CHANGE)).map(({ request }) => request.url)).toEqual([expect.stringMatching(/\/8$/)]);
  });

  it.each(['12', '120'])('turns the tick of label %i back when the server refuses', async (id) => {
    const { tap, ticks, refuse, utils } = await setUp();
    tap(id);
    expect(ticks()).not.toEqual(['120']);
    await refuse(CHANGE, '不行');
    expect([ticks(), utils.showToast.mock.calls]).toEqual([['120'], [['不行']]]);
  });

  it('never lets an older list replace a newer one', async () => {
    const { held, ticks, take, agree } = await setUp();
    const first = held.reload();
    const [older] = await take(MY);
    void held.reload();
    await agree(MY, [{ labelCode: '2' }]);
    older.flush({ code: 200, data: [] });
    await first;
    expect(ticks()).toEqual(['2']);
  });
});
