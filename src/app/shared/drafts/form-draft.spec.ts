import { DestroyRef, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import type { ApiResponse, Data } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { setUpApp, silence } from '../../../testing/app-test-bed';
import { RecordSave } from '../record-save';
import { Drafts } from './drafts';
import { FormDraft, takeUp } from './form-draft';
import { ResumedFormComponent } from './resumed-form.component';

interface Note {
  id?: string;
  title: string;
  text: string;
}

class NoteForm extends FormDraft<Note, Note> {
  readonly ended = vi.fn();
  readonly id = signal<string | undefined>(undefined);
  readonly record = new RecordSave<Note>();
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

it.each<[string, ApiResponse<Data<string>>[], string]>([
  ['was never saved', [], '已恢复上次未保存的内容'],
  ['had no answer', [silence()], '上次保存没有收到答复，请先到列表核对。如已成功，再次保存会修改它，要新建请先清空'],
  [
    'is stored by now, but not what was written since',
    [silence(), { code: 200, data: '7' }, { code: 500, msg: '不行' }],
    '上次填写的内容已在列表中，再次保存会修改它，要新建请先清空',
  ],
])('says over a new record that %s what its next save does', async (_, answers, notice) => {
  const { open } = setUp();
  const left = open();
  const coming = [...answers];
  while (coming.length) {
    left.fields.text.update((text) => `${text}b`);
    await left.record.run(left.read(), () => of(coming.shift()!));
  }
  left.fields.title.set('mine');
  const fixture = TestBed.createComponent(ResumedFormComponent);
  fixture.componentRef.setInput('of', open());
  fixture.detectChanges();
  const page: HTMLElement = fixture.nativeElement;
  expect([page.querySelector('p')?.textContent, page.querySelector('button')?.textContent]).toEqual([notice, '清空']);
});
