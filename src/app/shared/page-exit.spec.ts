import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { PageExit } from './page-exit';
import { PageLinks } from '@/services/core/page-link';

const [own, other] = [document.body, document.createElement('div')];
const shows = (element: HTMLElement, tabSwitch = false) => ({ enteringView: { element }, tabSwitch });

it.each([
  ['goes back in the history, also to an opener in another tab', [shows(own, true)], { back: 1, pop: 0 }],
  ['goes back after a visit to a page above', [shows(other), shows(own)], { back: 1, pop: 0 }],
  ['stays in its tab after a visit to another one', [shows(other, true), shows(own, true)], { back: 0, pop: 1 }],
  ['does nothing once the user is on the way out', [shows(other)], { back: 0, pop: 0 }],
])('a routed page that leaves %s', async (_, changes, expected) => {
  const [back, pop, stackWillChange] = [vi.fn(), vi.fn(), new Subject()];
  TestBed.configureTestingModule({
    providers: [
      { provide: ElementRef, useValue: new ElementRef(own) },
      { provide: IonRouterOutlet, useValue: { stackWillChange, pop, canGoBack: () => true } },
      { provide: PageLinks, useValue: { back } },
    ],
  });
  const exit = TestBed.runInInjectionContext(() => new PageExit());
  changes.forEach((change) => stackWillChange.next(change));
  await exit.leave();
  expect({ back: back.mock.calls.length, pop: pop.mock.calls.length }).toEqual(expected);
});
