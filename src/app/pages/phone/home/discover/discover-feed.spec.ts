import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { DiscoverFeed } from './discover-feed';

const LABELS = [
  { labelName: '数学', labelCode: '1' },
  { labelName: '英语', labelCode: '2' },
  { labelName: '英语', labelCode: '3' },
];

it.each([
  // Remembered name, labels, the codes asked for, the name and the code that are remembered afterwards
  [null, LABELS, ['1'], ['数学', '1']],
  ['英语', LABELS, ['2,3'], ['英语', '2']],
  ['化学', LABELS, ['1'], ['数学', '1']],
  ['suggest', LABELS, ['suggest'], ['suggest', 'suggest']],
  ['suggest', [], [], ['suggest', null]],
])('starts from the remembered label %s', async (remembered, labels, asked, stored) => {
  const { subject, agree, take } = withScriptedServer(() => new DiscoverFeed());
  if (remembered) localStorage.setItem('currentLabelName', remembered);
  void subject.held.reload();
  await agree('/velko/userAsker/my', labels);

  expect((await take('/velko/goods/discover')).map(({ request }) => request.body.labelCode)).toEqual(asked);
  expect(['currentLabelName', 'currentLabelCode'].map((key) => localStorage.getItem(key))).toEqual(stored);
  expect(subject.labels.chips().map(({ text }) => text)).toEqual(labels.length ? ['推荐', '数学', '英语'] : []);
});

it.each([
  // The codes shown last, which answer comes first, what is asked for once the labels are there, the goods shown then
  ['2,3', 'goods', [], ['early']],
  ['2,3', 'labels', [], ['early']],
  ['9', 'goods', ['2,3'], ['late']],
  ['9', 'labels', ['2,3'], ['late']],
])('asks for the goods of %s together with the labels; the %s come first', async (codes, first, asked, shown) => {
  const { subject, agree, take } = withScriptedServer(() => {
    localStorage.setItem('currentLabelName', '英语');
    localStorage.setItem('discoverLabelCodes', codes);
    return new DiscoverFeed();
  });
  const ids = () => subject.list.rows().map(({ id }) => id);
  const answer = (id: string) => ({ code: 200, total: 1, rows: [{ id }] });
  void subject.held.reload();
  const [early] = await take('/velko/goods/discover');
  expect(early.request.body.labelCode).toBe(codes);
  if (first === 'goods') early.flush(answer('early'));
  await agree('/velko/userAsker/my', LABELS);

  const late = await take('/velko/goods/discover');
  expect(late.map(({ request }) => request.body.labelCode)).toEqual(asked);
  if (first === 'labels') early.flush(answer('early'));
  expect(ids()).toEqual(late.length ? [] : shown);
  late.forEach((request) => request.flush(answer('late')));
  expect(ids()).toEqual(shown);
});

it.each([
  ['suggest', LABELS, 'suggest', ['far down'], '9'],
  ['数学', LABELS.slice(1), '英语', [], '2'],
])('under %s it follows a change elsewhere', async (chosen, labels, name, shown, code) => {
  const { subject, agree, take } = withScriptedServer(() => new DiscoverFeed());
  void subject.held.reload();
  await agree('/velko/userAsker/my', LABELS);
  subject.selectLabel(chosen);
  (await take('/velko/goods/discover')).at(-1)!.flush({ code: 200, total: 1, rows: [{ id: 'far down' }] });
  // Other strips have remembered their own choices since.
  localStorage.setItem('currentLabelName', '英语');
  localStorage.setItem('currentLabelCode', '9');
  void subject.held.reload();
  await agree('/velko/userAsker/my', labels);
  expect([subject.labels.name(), subject.list.rows().map(({ id }) => id)]).toEqual([name, shown]);
  expect(['currentLabelName', 'currentLabelCode'].map((key) => localStorage.getItem(key))).toEqual(['英语', code]);
});
