import { DestroyRef, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { setUpApp } from '../../../testing/app-test-bed';
import { Drafts } from './drafts';
import { FormDraft, takeUp } from './form-draft';

interface Note {
  id?: string;
  title: string;
  text: string;
}

class NoteForm extends FormDraft<Note, Note> {
  readonly ended = vi.fn();
  readonly id = signal<string | undefined>(undefined);
  readonly record = { isUnanswered: signal(false) };
  readonly fields = { id: this.id, title: signal(''), text: signal('') };

  constructor(stored?: Note) {
    super();
    inject(DestroyRef).onDestroy(this.ended);
    this.begin(stored);
  }

  protected fieldsOf(stored: Note = { title: '', text: '' }): Note {
    return stored;
  }

  protected holdsMore(): boolean {
    return false;
  }
}

function setUp() {
  setUpApp({ stored: { token: 'token', userId: 'me' } });
  const open = (stored?: Note) =>
    takeUp(TestBed.inject(Drafts), NoteForm, { id: stored?.id, stored, create: () => new NoteForm(stored) });
  return { open, globalData: TestBed.inject(GlobalData) };
}

it.each([
  // Written, stored by now, shown then, whether it says that it was taken up, and that it clashes
  [{ text: 'b' }, { title: 'new', text: 'b' }, { title: 'new', text: 'b' }, false, false],
  [{ text: 'mine' }, { title: 'a', text: 'b' }, { title: 'a', text: 'mine' }, true, false],
  [{ text: 'mine' }, { title: 'new', text: 'b' }, { title: 'new', text: 'mine' }, true, false],
  [{ text: 'mine' }, { title: 'a', text: 'new' }, { title: 'a', text: 'mine' }, true, true],
  [{ text: 'mine' }, { title: 'a', text: 'mine' }, { title: 'a', text: 'mine' }, false, false],
])('a form with %o written into it, over %o', (written, stored, shown, isResumed, clashes) => {
  const { open } = setUp();
  const left = open({ id: '7', title: 'a', text: 'b' });
  left.fields.text.set(written.text);
  const form = open({ id: '7', ...stored });
  expect([form.read(), form.isResumed(), form.clashes()]).toEqual([{ id: '7', ...shown }, isResumed, clashes]);
});

it.each([
  ['', undefined],
  ['and more', 'and more'],
])('once it is saved, keeps only what was written since: "%s"', (since, kept) => {
  const { open } = setUp();
  const form = open();
  form.fields.text.set('mine');
  const sent = form.read();
  form.fields.id.set('7');
  form.isNew.set(false);
  form.noteStored({ ...sent, id: '7' });
  if (since) form.fields.text.set(since);
  expect(open().read().text).toBe('');
  const again = open({ id: '7', title: '', text: 'mine' });
  expect(again.isResumed() ? again.read().text : undefined).toBe(kept);
});

it('is one for each record and user, and ends with the login', () => {
  const { open, globalData } = setUp();
  const form = open();
  form.fields.title.set('mine');
  expect([open({ id: '7', title: 'a', text: '' }).read().title, open()]).toEqual(['a', form]);
  globalData.updateUserProfile({ userId: 'next' });
  expect(open().read().title).toBe('');
  globalData.updateUserProfile({ userId: 'me', token: null });
  TestBed.tick();
  expect([form.ended.mock.calls.length, open().read().title]).toEqual([1, '']);
});
