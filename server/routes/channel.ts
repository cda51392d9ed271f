import { stringToJson } from '@/basics/values';
import type { Data, Page } from '@/records/api-response';
import { labelNamesOf, type ChannelInfo, type ChannelLabelInfo } from '@/records/channel';
import type { LevelPrices } from '@/records/labels';
import type { ChannelQuestion } from '@/records/question';
import { questionsOf } from '../data/channels/asked';
import { channelsOwnedBy, labelsOf, liveChannels, requireChannel } from '../data/channels/channels';
import type { Channel, Settings } from '../data/channels/channels';
import { headcount, isShutOut } from '../data/channels/members';
import { dissolve, saveChannel, type PriceRow } from '../data/channels/owning';
import { placeOf, requireLabel } from '../data/labels';
import { ofChannel, sumsOf } from '../data/money/ledger';
import { priceList, type LabelPrices } from '../data/money/prices';
import { isKeptFrom } from '../data/questions/question-access';
import { isParty, questionInfo, type Question } from '../data/questions/questions';
import { filter, matches, matchesAny, oneOf, sized, text, webAddress, wholeFen, wholeNumber } from '../frame/fields';
import { refuse, taking, type Fields, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

const MAX_QUOTA = 1_000_000;
const MAX_LIST_LENGTH = 50_000;

export const channel: Routes = {
  'GET /velko/channel/search': ({ userId, query }): Page<ChannelInfo> => {
    const key = text(query['searchKey']).trim().toLowerCase();
    const found = liveChannels().filter((one) => isFoundBy(key, one) && pricesAny(one.id, query['labelCode']));
    const { rows, total } = page(found, query);
    return { rows: rows.map((one) => channelInfo(one, userId)), total };
  },
  'POST /velko/channel/searchOwn': ({ userId, body }): Data<ChannelInfo[]> => ({
    data: channelsOwnedBy(userId)
      .filter(({ id }) => pricesAny(id, body['labelCode']))
      .map((one) => channelInfo(one, userId)),
  }),
  'POST /velko/channel/searchWithIds': taking(2 * MAX_LIST_LENGTH, ({ userId, body }): Data<ChannelInfo[]> => {
    const ids = text(body['ids'], MAX_LIST_LENGTH).split(',');
    const named = liveChannels().filter(({ id }) => ids.includes(id));
    return { data: named.map((one) => channelInfo(one, userId)) };
  }),
  'GET /velko/channel/:id': ({ userId, params }): Data<ChannelInfo> => ({
    data: channelInfo(requireChannel(params['id']), userId),
  }),
  'POST /velko/channelLabels/search': ({ body }): Data<ChannelLabelInfo[]> => ({
    data: priceList(requireChannel(text(body['channelCode'])).id).map(priceInfo),
  }),
  'POST /velko/channel/seekPrice': ({ body }): Data<ChannelLabelInfo[]> => ({
    data: priceList(filter(body['channel']) ?? '')
      .filter(({ labelCode }) => matches(body['labelCode'], labelCode))
      .map(priceInfo),
  }),
  'GET /velko/questions/channel': ({ userId, query }): Page<ChannelQuestion> => {
    const { id, userId: ownerId } = requireChannel(text(query['channelCode']));
    const seesAll = !isShutOut(userId, id);
    const isOpen = (question: Question) => isParty(question, userId) || (seesAll && !isKeptFrom(userId, question));
    // Its owner has no other account of what the channel has paid, so he still finds the questions of closed accounts.
    const isReceipt = ({ isChannelPaid, isForOne, state }: Question) =>
      userId === ownerId && !!isChannelPaid && !isForOne && Number(state) >= 0;
    const { rows, total } = page(
      questionsOf(id).filter((question) => isOpen(question) || isReceipt(question)),
      query,
    );
    return { rows: rows.map((question) => questionRow(question, isOpen(question))), total };
  },

  'POST /velko/channel/save': taking(4 * MAX_LIST_LENGTH, ({ userId, body }): Data<string> => ({
    data: saveChannel(userId, text(body['id']), sentSettings(body), sentPrices(body['priceListCfg'])),
  })),
  'POST /velko/channel/dissolution': ({ userId, body }): void => dissolve(text(body['id']), userId),
};

/** Whether a channel prices one of the labels that a sent filter names. */
export function pricesAny(channelCode: string, sent: unknown): boolean {
  return labelsOf(channelCode).some((labelCode) => matchesAny(sent, labelCode));
}

function isFoundBy(key: string, { id, name, visibleType }: Channel): boolean {
  return key.replace(/^c/, '') === id || (visibleType === '1' && name.toLowerCase().includes(key));
}

/** The owner's id is for the owner alone: it is a mobile number, and a pupil may own a channel too. */
function channelInfo({ isDissolved, ...stored }: Channel, viewerId: string): ChannelInfo {
  const places = labelsOf(stored.id).map(placeOf);
  return {
    ...stored,
    userId: stored.userId === viewerId ? viewerId : '',
    sceneCode: places[0].sceneCode,
    sceneName: places[0].sceneName,
    labelNames: labelNamesOf(places),
    askerCount: headcount(stored.id, 'asker'),
    answererCount: headcount(stored.id, 'answerer'),
    balance: sumsOf(ofChannel(stored.id)).usable / 100,
    state: '2',
    // Nobody ranks channels here, so they stand in the order of their opening.
    sort: 0,
  };
}

function priceInfo({ id, labelCode, pricePiece, priceTime }: LabelPrices): ChannelLabelInfo {
  return { id, ...placeOf(labelCode), pricePiece: JSON.stringify(pricePiece), priceTime: JSON.stringify(priceTime) };
}

/** Only what the channel's page shows: strangers read it too, and an asker's id is her mobile number. */
function questionRow(question: Question, showsPicture: boolean): ChannelQuestion {
  const { id, state, kinds, batch, labelCode, imgUrl, duration, createTime, ...info } = questionInfo(question);
  const { askerName, answererId, answererName, answererAvatar, answererStars } = info;
  const answerer = { answererId, answererName, answererAvatar, answererStars };
  const picture = { imgUrl: showsPicture ? imgUrl : '' };
  return { id, state, kinds, batch, labelCode, ...picture, duration, createTime, askerName, ...answerer };
}

function sentSettings(body: Fields): Settings {
  const quota = (name: string) => wholeNumber(body[name], 0, MAX_QUOTA, '人数须为不小于0的整数');
  return {
    name: sized(body['name'], 1, 20, '请输入20字以内的标题'),
    resume: sized(body['resume'], 1, 50, '请输入50字以内的简述'),
    logo: webAddress(body['logo']),
    askerQuota: quota('askerQuota'),
    answererQuota: quota('answererQuota'),
    verifyFlag: oneOf(body['verifyFlag'], ['00', '01', '10', '11']),
    visibleType: oneOf(body['visibleType'], ['0', '1']),
    payType: oneOf(body['payType'], ['0', '1']),
  };
}

function sentPrices(sent: unknown): PriceRow[] {
  const entries: unknown = stringToJson(text(sent, MAX_LIST_LENGTH));
  if (!Array.isArray(entries) || !entries.length) refuse('请输入收费设置');
  const rows = entries.map((entry?: Fields) => ({
    labelCode: requireLabel(text(entry?.['labelCode'])).id,
    pricePiece: sentLevels(entry?.['pricePieceJson']),
    priceTime: sentLevels(entry?.['priceTimeJson']),
  }));
  return new Set(rows.map(({ labelCode }) => labelCode)).size === rows.length ? rows : refuse('标签不能重复');
}

function sentLevels(sent: unknown): LevelPrices {
  const yuan = (level: string) => wholeFen(Object(sent)[level], '价格须为不小于0的数字，最多两位小数') / 100;
  return { L1: yuan('L1'), L2: yuan('L2'), L3: yuan('L3') };
}
