import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { HttpService } from '@/services/core/http.service';
import { setUpApp } from '../../testing/app-test-bed';
import { OneAtATime } from './one-at-a-time';

const never = () => new Promise<void>(() => undefined);

function setUp() {
  const { requestTo } = setUpApp({ stored: { token: 'old' } });
  const globalData = TestBed.inject(GlobalData);
  const refuse = () => {
    TestBed.inject(HttpService).post('/a', {}, { noToken: true }).subscribe();
    requestTo('/a').flush({ code: 401 });
  };
  return {
    gate: new OneAtATime(),
    refuse,
    setToken: (token: string | null) => globalData.updateUserProfile({ token }),
  };
}

it.each<[string, (app: ReturnType<typeof setUp>) => void, boolean]>([
  ['ends', ({ setToken }) => setToken(null), true],
  ['is refused', ({ refuse }) => refuse(), true],
  ['gets another token', ({ setToken }) => setToken('new'), true],
  ['is confirmed', ({ setToken }) => setToken('old'), false],
])('a gate that waits in vain while the login %s', async (_, change, opens) => {
  const app = setUp();
  void app.gate.run(never);
  change(app);
  expect([!app.gate.busy(), !!(await app.gate.run(async () => true))]).toEqual([opens, opens]);
});

it('stays shut for new work when the work of an earlier login ends after all', async () => {
  const { gate, setToken } = setUp();
  const earlier = gate.run(async () => undefined);
  setToken('new');
  void gate.run(never);
  await earlier;
  expect(gate.busy()).toBe(true);
});
