import { TestBed } from '@angular/core/testing';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { NEVER } from 'rxjs';
import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import RegPage from './reg.page';

it('keeps what was typed when the user comes back from the terms', () => {
  const outlet = { provide: IonRouterOutlet, useValue: { stackWillChange: NEVER } };
  const { subject: fixture } = withScriptedServer(() => TestBed.createComponent(RegPage), [outlet]);
  fixture.componentRef.setInput('data', {});
  fixture.detectChanges();
  const name = fixture.nativeElement.querySelector('input');
  name.value = '小满';
  name.dispatchEvent(new Event('input'));
  fixture.detectChanges();
  // The router hands the query over again.
  fixture.componentRef.setInput('data', {});
  fixture.detectChanges();
  expect(name.value).toBe('小满');
});
