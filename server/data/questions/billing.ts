import { NO_MONEY_TEXT, QUESTION_KINDS } from '@/records/question';
import { refuse } from '../../frame/operation';
import { FORMER_USER } from '../../frame/store';
import { requireAskable } from '../channels/asked';
import { goodsIdOf, priceOn } from '../goods/asked';
import { demands, hasPaid } from '../goods/demands';
import { requireGoods, type Goods } from '../goods/goods';
import { requireLabel } from '../labels';
import {
  MARKETPLACE,
  frozen,
  heldFor,
  ofChannel,
  ofUser,
  sumsOf,
  transfer,
  usable,
  type Holder,
} from '../money/ledger';
import { coveringPurchase } from '../money/memberships';
import { priceOf } from '../money/prices';
import {
  changeQuestion,
  isLesson,
  isPurchase,
  questions,
  requireQuestion,
  type Question,
  type Terms,
} from './questions';
import { addFreeTries, walletOf } from '../money/wallets';

type Asked = Pick<Question, 'askerId' | 'kinds' | 'channelCode' | 'labelCode' | 'answererLevel' | 'batch'>;

const FREE: Terms = { priceFen: 0, subsidyFen: 0, isFreeTry: false, memId: '' };

/** The one choice of what a new question costs and what covers it. The first line that applies decides. */
export function termsOf(asked: Asked, goods?: Goods): Terms {
  if (goods) return { ...FREE, ...priceOn(goods, asked) };
  const { askerId, kinds, channelCode, labelCode, answererLevel: level, batch } = asked;
  const channel = channelCode ? requireAskable(channelCode, askerId) : undefined;
  const priceFen = Math.round(priceOf({ channelCode, labelCode, level, batch }) * 100);
  if (kinds === QUESTION_KINDS.familyTask || requireLabel(labelCode).isCharity) return FREE;
  if (channel) return { ...FREE, priceFen, isChannelPaid: channel.payType === '1' };
  if (batch === '1') return { ...FREE, priceFen };
  const membership = coveringPurchase(askerId, labelCode);
  if (membership) return { ...FREE, subsidyFen: priceFen, memId: membership.id };
  if (walletOf(askerId).freeTries > 0) return { ...FREE, priceFen, subsidyFen: priceFen, isFreeTry: true };
  return { ...FREE, priceFen };
}

/** Whose money pays a question's price or its minutes. A reward is always the asker's. */
export function payerOf({ askerId, channelCode, isChannelPaid }: Question): Holder {
  return isChannelPaid ? ofChannel(channelCode) : ofUser(askerId);
}

/** Whether the price is the asker's own money, which she must have agreed to. */
export function paysHerself({ isFreeTry, isChannelPaid }: Question): boolean {
  return !isFreeTry && !isChannelPaid;
}

/** Takes what a new question costs. Minutes are paid as they begin, so here the first need only be there. */
export function charge(question: Question): void {
  const { askerId, isFreeTry, isChannelPaid, batch, priceFen } = question;
  if (isFreeTry) return addFreeTries(askerId, -1);
  if (sumsOf(payerOf(question)).usable < priceFen) refuse((isChannelPaid ? '频道' : '') + NO_MONEY_TEXT);
  if (batch === '0') freeze(question, payerOf(question), priceFen, '提问');
}

export function addReward(id: string, userId: string, fen: number): void {
  const question = requireQuestion(id);
  if (question.askerId !== userId) refuse('只能给自己的提问加赏');
  if (question.state !== '0') refuse('问题已不在派单中，不能加赏');
  if (isPurchase(question)) refuse('视频购买不能加赏');
  freeze(question, ofUser(userId), fen, '加赏');
  changeQuestion(id, { rewardFen: question.rewardFen + fen });
}

/** Holds money for a question, until it is paid out or given back. `what` follows the label's name in the money log. */
export function freeze({ id, labelName }: Question, payer: Holder, fen: number, what: string): void {
  transfer({ from: usable(payer), to: frozen(payer), fen, title: labelName + what, purpose: 'hold', subjectId: id });
}

/** The only way to end a question without an answer: all that is held for it goes back, and so does its free try. */
export function abandon(id: string, state: '-1' | '-2' | '-3'): Readonly<Question> {
  const { askerId, labelName, isFreeTry, state: before } = requireQuestion(id);
  if (!['0', '1', '2'].includes(before)) refuse('问题已结束');
  const title = `${labelName}提问退回`;
  for (const { place, fen } of heldFor(id))
    transfer({ from: place, to: usable(place.holder), fen, title, purpose: 'release', subjectId: id });
  if (isFreeTry && askerId !== FORMER_USER) addFreeTries(askerId, 1);
  return changeQuestion(id, { state });
}

/** Pays the answerer all that is held for the question, and what the marketplace owes for it. There is no commission. */
export function payOut(question: Question): void {
  const { id, answererId, labelName, subsidyFen, isFixedPrice } = question;
  if (isFixedPrice) buyFixedPrice(question);
  const earning = { to: usable(ofUser(answererId)), purpose: 'earning', subjectId: id } as const;
  for (const { place, fen } of heldFor(id)) transfer({ ...earning, from: place, fen, title: `${labelName}答疑收入` });
  transfer({ ...earning, from: MARKETPLACE, fen: subsidyFen, title: `${labelName}答疑收入（平台支付）` });
}

/** Whom a question's price goes to: its answerer, but a fixed price to whose goods it is, whoever of the staff answers. */
export function earnerOf(question: Question): string {
  return question.isFixedPrice ? requireGoods(goodsIdOf(question)).ownerId : question.answererId;
}

/** A fixed price is paid once: if its asker has paid it since she asked, what this question holds of it goes back. */
function buyFixedPrice(question: Question): void {
  const { id, askerId, answererId, labelName, priceFen: fen } = question;
  const goodsId = goodsIdOf(question);
  const demand = { userId: askerId, goodsId, kinds: 'FIXED' } as const;
  const held = { from: frozen(ofUser(askerId)), fen, subjectId: id };
  if (!hasPaid(demand)) {
    const title = `${requireGoods(goodsId).title}（包教包会）`;
    const owner = earnerOf(question);
    // In an older data folder he may have left before.
    const earner = owner === FORMER_USER ? answererId : owner;
    transfer({ ...held, to: usable(ofUser(earner)), title, purpose: 'earning' });
    return void demands.add({ ...demand, fen });
  }
  transfer({ ...held, to: usable(ofUser(askerId)), title: `${labelName}提问退回`, purpose: 'release' });
  changeQuestion(id, { priceFen: 0 });
}

/** Whether the user gives a lesson that is running, or money is to come to him for a question, whoever answers it. */
export function awaitsPay(userId: string): boolean {
  const isPending = (question: Question) =>
    (isLesson(question) ? ['0', '1', '2', '3'] : ['2', '3']).includes(question.state);
  return questions.filter(isPending).some((question) => [question.answererId, earnerOf(question)].includes(userId));
}
