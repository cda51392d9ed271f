import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { AgoraService } from './agora.service';

it('knows after a reload in which room the microphone was off, until that is left or the tab closed', () => {
  const reload = () => TestBed.resetTestingModule().inject(AgoraService);
  const offIn = (agora: AgoraService) => ['A1', 'A2'].filter((roomId) => agora.isMicOffIn(roomId));
  reload().switchMicrophone('A1', true);
  const agora = reload();
  expect(offIn(agora)).toEqual(['A1']);
  agora.onLeave();
  expect(offIn(reload())).toEqual([]);
  agora.switchMicrophone('A1', true);
  agora.switchMicrophone('A1', false);
  expect(offIn(reload())).toEqual([]);
  agora.switchMicrophone('A1', true);
  // A new tab begins with none.
  sessionStorage.clear();
  expect(offIn(reload())).toEqual([]);
});
