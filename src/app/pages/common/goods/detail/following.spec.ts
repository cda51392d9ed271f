import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { OwnProfile } from '@/shared/user/own-profile';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { Following } from './following';

const PROFILE = '/velko/userProfile/';

it('following somebody is counted on the own page, which keeps its figures meanwhile', async () => {
  const { subject, agree } = withScriptedServer(() => new Following('owner'));
  TestBed.inject(GlobalData).updateUserProfile({ userId: 'me' });
  const own = TestBed.inject(OwnProfile);
  void own.reload();
  await agree(PROFILE, { id: 'me', follow: 2 });

  void subject.toggle();
  await agree('/velko/follow/add');
  expect([subject.isOn(), own.value()?.follow]).toEqual([true, 2]);
  await agree(PROFILE, { id: 'me', follow: 3 });
  expect(own.value()?.follow).toBe(3);
});
