import type { GoodsInfo } from '@/records/goods';
import { isCharity } from '@/records/labels';
import {
  GOODS_CHANNEL,
  PURCHASE_CHANNEL,
  QUESTION_KINDS,
  type DispatchOptions,
  type NewQuestion,
} from '@/records/question';
import type { Maybe } from '@/basics/values';
import type { AskCfg } from './ask-cfg';
import type { AskLabel } from './ask-label';

/** What the asker brings to a question beside its label and settings. */
export interface QuestionDraft {
  imgUrl?: string;
  voiceUrl?: string;
  content?: string;
  /** The only users who shall get the offer of a live question. */
  offerTo?: string[];
  /** Addresses a task to one person; with `isBound` that is the asker's bound account. */
  answerer?: { id: string; name: string; avatar: string; isBound?: boolean };
}

export interface QuestionParts extends QuestionDraft {
  label: AskLabel;
  askCfg: AskCfg;
  askerAvatar: Maybe<string>;
  /** The price that she has read. Without one she has agreed to none. */
  agreedPrice?: AskCfg['price'];
}

/** A task may be posted without a quote. */
type TaskParts = Omit<QuestionParts, 'askCfg'> & { askCfg: Pick<AskCfg, 'level' | 'channel'> };

export function liveBody(parts: QuestionParts): NewQuestion {
  const { askCfg, askerAvatar, offerTo } = parts;
  const options: DispatchOptions = offerTo?.length ? { online: offerTo.join() } : {};
  return {
    ...commonFields(parts),
    ...(askerAvatar && { askerAvatar }),
    id: null,
    kinds: QUESTION_KINDS.live,
    title: '请求答疑',
    cityCode: '',
    cfg: JSON.stringify(options),
    batch: askCfg.batch,
    money: askCfg.price,
  };
}

export function taskBody(parts: TaskParts): NewQuestion {
  const { label, askerAvatar, answerer } = parts;
  return {
    ...commonFields(parts),
    ...(answerer && { answererId: answerer.id, answererName: answerer.name, answererAvatar: answerer.avatar }),
    askerAvatar: askerAvatar ?? '',
    kinds: answerer?.isBound ? QUESTION_KINDS.familyTask : QUESTION_KINDS.task,
    title: '请求讲解答疑',
    sceneCode: label.sceneCode,
    sceneName: label.sceneName,
  };
}

/** A question from a service, or the call for a video purchase of a product. `online` names its staff who are. */
export function goodsBody(
  goods: GoodsInfo,
  terms: Pick<NewQuestion, 'kinds' | 'batch' | 'money' | 'agreedPrice'>,
  { online, askerAvatar }: { online: string | null; askerAvatar: Maybe<string> },
): NewQuestion {
  const isProduct = goods.kinds === 'P';
  return {
    ...terms,
    ...(askerAvatar && { askerAvatar }),
    id: null,
    labelCode: goods.labelCode,
    channelCode: (isProduct ? PURCHASE_CHANNEL : GOODS_CHANNEL) + goods.id,
    title: isProduct ? '可视购买' : '请求答疑',
    content: '',
    cityCode: '',
    cfg: JSON.stringify({ online }),
    answererId: goods.ownerId,
  };
}

function commonFields({ label, askCfg, imgUrl, voiceUrl = '', content = '', agreedPrice = 0 }: TaskParts) {
  return {
    labelCode: label.labelCode,
    labelName: label.labelName,
    memId: label.memberId ?? null,
    content: content.trim(),
    ...(imgUrl ? { imgUrl, voiceUrl } : { imgUrl: null, voiceUrl: null }),
    answererLevel: askCfg.level,
    channelCode: askCfg.channel,
    agreedPrice: Number(agreedPrice),
    ...(isCharity(label) && { charityFlag: '1' as const }),
  };
}
