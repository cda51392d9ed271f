/*
 * Drives `onScreen` from a small part inside a page and a shell, by sending the events Ionic would
 * send, and checks which callbacks run and in what order. `show` sets the options before the part
 * is created, since its constructor reads them, and hands back the means to cover, change and
 * settle. The callbacks write to one shared log, which `settle` empties, so an expectation sees
 * only what was logged since.
 */
import { Component, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Engagement } from '@/services/core/engagement';
import { GlobalData } from '@/services/core/global-data';
import { WITHDRAWN } from '@/services/core/covers';
import { setUpApp } from '../../../testing/app-test-bed';
import { onScreen, type OnScreen } from './on-screen';

const log: string[] = [];
/**
 * `void` keeps the number that `push` returns from being taken for the function that ends
 * `running` or `holding`.
 */
const note = (text: string) => () => void log.push(text);
const presence = signal<OnScreen | (() => unknown)>({});

@Component({ selector: 'app-part', template: '' })
class PartComponent {
  readonly id = input('1');

  constructor() {
    const does = presence();
    onScreen(typeof does === 'function' ? { about: this.id, read: does } : { about: this.id, ...does });
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  log.length = 0;
});
afterEach(() => vi.useRealTimers());

/** A page that holds the part. Like Ionic, it stops the effects of a covered page. */
function show(does: OnScreen | (() => unknown)) {
  setUpApp({ stored: { token: 'token', userId: 'me' } });
  presence.set(does);
  const fixture = TestBed.createComponent(PartComponent);
  const shell = document.body.appendChild(document.createElement('main'));
  const page = shell.appendChild(document.createElement('section'));
  shell.className = page.className = 'ion-page';
  page.append(fixture.nativeElement);
  const { changeDetectorRef } = fixture.componentRef;
  const settle = () => {
    fixture.detectChanges();
    // Longer than the 300 ms that a change waits before it is read. The effects have to run first,
    // as they start that timer.
    vi.advanceTimersByTime(1000);
    return log.splice(0);
  };
  // These don't bubble; `onScreen` hears them because it listens on the document in the capture
  // phase.
  const tell = (...names: string[]) => names.forEach((name) => page.dispatchEvent(new CustomEvent(`ionView${name}`)));
  return {
    fixture,
    shell,
    settle,
    tell,
    change: () => (TestBed.inject(GlobalData).isFlash = true),
    cover: () => {
      tell('WillLeave', 'DidLeave');
      changeDetectorRef.detach();
    },
    uncover: () => {
      changeDetectorRef.reattach();
      tell('WillEnter', 'DidEnter');
    },
    openModal: (cssClass: string) => {
      const modal = document.body.appendChild(document.createElement('ion-modal'));
      modal.className = cssClass;
      // `PageModals` listens on the document without capture, so these have to bubble, and it
      // reads `detail.role`.
      const emit = (event: string, role?: string) =>
        modal.dispatchEvent(new CustomEvent(`ionModal${event}`, { bubbles: true, detail: { role } }));
      return (role?: string, meanwhile?: () => void) => {
        emit('WillDismiss', role);
        meanwhile?.();
        emit('DidDismiss', role);
        modal.remove();
      };
    },
  };
}

it('reads when it is shown, for another id, on return, and after a change wherever that is made', () => {
  const { fixture, settle, change, cover, uncover } = show({ shown: note('shown'), changed: note('changed') });
  expect(settle()).toEqual(['shown']);
  expect(settle()).toEqual([]);
  fixture.componentRef.setInput('id', '2');
  expect(settle()).toEqual(['shown']);
  change();
  expect(settle()).toEqual(['changed']);
  cover();
  change();
  expect(settle()).toEqual([]);
  // `shown` comes from the return itself, `changed` from the change made while covered. Without
  // such a change, as in the next round, only `shown` runs.
  uncover();
  expect(settle()).toEqual(['shown', 'changed']);
  cover();
  uncover();
  expect(settle()).toEqual(['shown']);
});

// `shown` notes the count of changes before it reads, so the effect for `changed` then finds
// nothing new.
it.each([note('read'), { read: note('read') }])('reads once where one function stands for both', (does) => {
  const { settle, change, cover, uncover } = show(does);
  expect(settle()).toEqual(['read']);
  cover();
  change();
  uncover();
  expect(settle()).toEqual(['read']);
});

it('reads again when a modal with a page has closed, also beneath another, but for no other modal', () => {
  const { settle, change, openModal } = show({ changed: note('changed') });
  settle();
  openModal('fullscreen-modal')();
  expect(settle()).toEqual([]);
  const closeFirst = openModal('middle-modal');
  const closeSecond = openModal('simulator-modal');
  change();
  expect(settle()).toEqual([]);
  // The first modal still covers the page, but the count of closed page modals goes from 0 to 1,
  // which lets the read pass. Closing the first makes it 2, so it reads again.
  closeSecond();
  expect(settle()).toEqual(['changed']);
  closeFirst();
  expect(settle()).toEqual(['changed']);
});

it('reads once when it opens while a modal is making way for it', () => {
  const { fixture, settle, openModal } = show(note('read'));
  settle();
  // `WITHDRAWN` has the modal counted at its WillDismiss, so the read for id 2 already includes
  // it, and the DidDismiss is ignored. Counted only then, it would cause a second read.
  openModal('middle-modal')(WITHDRAWN, () => {
    fixture.componentRef.setInput('id', '2');
    fixture.detectChanges();
  });
  expect(settle()).toEqual(['read']);
});

it('leaves a change to whatever covers the page right after it', () => {
  const { fixture, change, cover, settle } = show({ changed: note('changed') });
  settle();
  change();
  // Starts the timer; the page is covered before it fires, and the read then gives up.
  fixture.detectChanges();
  cover();
  expect(settle()).toEqual([]);
});

it('says once that the page stands still, though the shell around it enters too', () => {
  const { shell, settle, tell } = show({ entered: note('entered') });
  shell.dispatchEvent(new CustomEvent('ionViewDidEnter'));
  tell('DidEnter');
  expect(settle()).toEqual(['entered']);
});

it('reads what changes while it is on its way in once it stands still', () => {
  const { settle, tell, change } = show({ changed: note('changed') });
  settle();
  // The page counts as covered from DidLeave until DidEnter, so a change in between waits although
  // WillEnter has come.
  tell('DidLeave', 'WillEnter');
  settle();
  change();
  expect(settle()).toEqual([]);
  tell('DidEnter');
  expect(settle()).toEqual(['changed']);
});

it('ends what runs once the page is covered, and holds nothing that another page still holds or will need', () => {
  const lasting = (name: string) => () => {
    log.push(name);
    return note(`${name} ends`);
  };
  const { fixture, settle, tell } = show({ running: lasting('run'), holding: lasting('hold') });
  expect(settle()).toEqual(['run']);
  // `holding` waits for a WillEnter, while `running` needs only a page that isn't covered.
  tell('WillEnter', 'DidEnter');
  expect(settle()).toEqual(['hold']);
  tell('WillLeave');
  expect(settle()).toEqual(['hold ends']);
  tell('DidLeave');
  expect(settle()).toEqual(['run ends']);
  // A swipe back to it that is given up.
  tell('WillEnter');
  expect(settle()).toEqual([]);
  tell('DidEnter');
  expect(settle()).toEqual(['run', 'hold']);
  fixture.destroy();
  expect(log.splice(0)).toEqual(['run ends', 'hold ends']);
});

it('has its user engaged only while it is on screen', () => {
  const { fixture, settle, tell } = show({ engages: () => true });
  const engagement = TestBed.inject(Engagement);
  // The empty list stands for the first showing, before any event.
  const seen = [[], ['WillLeave', 'DidLeave'], ['WillEnter', 'DidEnter']].map((events) => {
    tell(...events);
    settle();
    return engagement.isAtScreen();
  });
  fixture.destroy();
  expect([...seen, engagement.isAtScreen()]).toEqual([true, false, true, false]);
});
