import { Kind, type Stored } from '../../frame/store';
import { allGoods, requireGoods } from './goods';

/** A like or a favourite, under the name of the counter that it raises. */
export type MarkKind = 'goodjob' | 'favorites';

interface Mark extends Stored {
  userId: string;
  goodsId: string;
  kind: MarkKind;
}

const marks = new Kind<Mark>('goodsMark', { owners: ['userId'] });
const marksOfUser = marks.index(({ userId }) => [userId]);

export function marksOf(userId: string, kind: MarkKind): Readonly<Mark>[] {
  return marksOfUser(userId).filter((mark) => mark.kind === kind);
}

/** Sets a mark or takes it back. One that is as wanted already changes nothing. */
export function setMark(wanted: Omit<Mark, keyof Stored>, isSet: boolean): void {
  const { userId, goodsId, kind } = wanted;
  const mark = marksOf(userId, kind).find((own) => own.goodsId === goodsId);
  if (!!mark === isSet) return;
  if (mark) marks.remove(mark.id);
  else marks.add({ userId, goodsId, kind });
  allGoods.update(goodsId, { [kind]: requireGoods(goodsId)[kind] + (isSet ? 1 : -1) });
}

/** Lowers the counters too, which the removal of an account's records alone would not. */
export function takeBackMarks(userId: string): void {
  for (const mark of [...marksOfUser(userId)]) setMark(mark, false);
}
