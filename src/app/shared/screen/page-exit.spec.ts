/*
 * Checks that `leave` goes back while the page last announced by the outlet holds the screen, and
 * does nothing otherwise. No modal is provided, so the way out is `back`.
 */
import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { PageExit } from './page-exit';
import { PageLinks } from '@/services/core/page-link';

/**
 * `body` is connected to the document, without which `PageExit` would ignore the outlet's changes;
 * `other` doesn't contain it.
 */
const [own, other] = [document.body, document.createElement('div')];
const shows = (element: HTMLElement) => ({ enteringView: { element } });

it.each([
  ['goes back', [shows(own)], 1],
  ['goes back after a visit to another page', [shows(other), shows(own)], 1],
  ['does nothing once the user is on the way out', [shows(other)], 0],
])('a routed page that leaves %s', async (_, changes, times) => {
  const [back, stackWillChange] = [vi.fn(), new Subject()];
  TestBed.configureTestingModule({
    providers: [
      { provide: ElementRef, useValue: new ElementRef(own) },
      { provide: IonRouterOutlet, useValue: { stackWillChange } },
      { provide: PageLinks, useValue: { back } },
    ],
  });
  const exit = TestBed.runInInjectionContext(() => new PageExit());
  // Sent only now, as a Subject doesn't replay to those who subscribe later.
  changes.forEach((change) => stackWillChange.next(change));
  await exit.leave();
  expect(back).toHaveBeenCalledTimes(times);
});
