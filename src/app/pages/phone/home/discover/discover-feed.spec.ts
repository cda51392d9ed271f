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
  void subject.loadMyLabelList();
  await agree('/velko/userAsker/my', labels);

  expect((await take('/velko/goods/discover')).map(({ request }) => request.body.labelCode)).toEqual(asked);
  expect(['currentLabelName', 'currentLabelCode'].map((key) => localStorage.getItem(key))).toEqual(stored);
  expect(subject.chips().map(({ text }) => text)).toEqual(labels.length ? ['推荐', '数学', '英语'] : []);
});
