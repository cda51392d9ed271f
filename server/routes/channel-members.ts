import type { Page } from '@/records/api-response';
import type { ChannelMemberInfo } from '@/records/channel';
import { channelsOwnedBy, labelsOf, requireChannel, type Channel } from '../data/channels/channels';
import { NO_LABEL, apply, audit, vacate, withdraw } from '../data/channels/joining';
import type { Proof, Seat, Verdict } from '../data/channels/joining';
import { isShutOut, rowsOf, type Member, type Role } from '../data/channels/members';
import { answererOf } from '../data/identities';
import { placeOf } from '../data/labels';
import { requireUser } from '../data/users';
import { uploadedFile } from '../files/storage';
import { filter, matches, matchesAny, oneOf, text } from '../frame/fields';
import { refuse, type Call, type Fields, type Routes } from '../frame/operation';
import { page } from '../frame/paging';
import { pricesAny } from './channel';

const MAX_PICTURES = 5;

export const channelMembers: Routes = {
  'GET /velko/channelAsker/search': (call): Page<ChannelMemberInfo> => search(call, 'asker'),
  'POST /velko/channelAsker/apply': ({ userId, body }): void =>
    apply(seatOf(body, 'asker', userId), [NO_LABEL], sentProof(body, 1)),
  'POST /velko/channelAsker/audit': ({ userId, body }): void => {
    const verdict = { labelCode: NO_LABEL, state: oneOf(body['state'], ['2', '-1']) };
    audit(userId, seatOf(body, 'asker', text(body['userId'])), [verdict], text(body['auditMind']));
  },
  'POST /velko/channelAsker/delete': (call): void => remove(call, 'asker'),

  'GET /velko/channelAnswerer/search': (call): Page<ChannelMemberInfo> => search(call, 'answerer'),
  'POST /velko/channelAnswerer/apply': ({ userId, body }): void =>
    apply(seatOf(body, 'answerer', userId), items(body['labelCode']), sentProof(body, MAX_PICTURES)),
  'POST /velko/channelAnswerer/audit': ({ userId, body }): void => {
    const verdicts = items(body['labelCode']).map(sentVerdict);
    audit(userId, seatOf(body, 'answerer', text(body['userId'])), verdicts, text(body['auditMind']));
  },
  'POST /velko/channelAnswerer/delete': (call): void =>
    text(call.body['id']) ? withdraw(call.userId, text(call.body['id'])) : remove(call, 'answerer'),
};

/** A channel's rows, or without a channel the caller's own. All of them, unless a page size is sent. */
function search({ userId, query }: Call, role: Role): Page<ChannelMemberInfo> {
  const channelCode = filter(query['channelCode']);
  const seesOthers = channelCode && !isShutOut(userId, requireChannel(channelCode).id);
  const own = role === 'asker' && !channelCode ? channelsOwnedBy(userId).map(ownersRow) : [];
  const found = [...own, ...rowsOf({ role, ...(channelCode && { channelCode }), ...(!seesOthers && { userId }) })]
    .filter((row) => matches(query['userId'], row.userId) && matches(query['state'], row.state))
    .filter((row) =>
      role === 'asker' ? pricesAny(row.channelCode, query['labelCode']) : matchesAny(query['labelCode'], row.labelCode),
    );
  const { rows, total } = page(found, { ...query, pageSize: filter(query['pageSize']) ?? found.length });
  return { rows: rows.map((row) => memberInfo(row, userId)), total };
}

/** An owner may ask in his channel without being one of its members. */
function ownersRow({ id, userId, createTime }: Channel): Member {
  const nothing = { labelCode: NO_LABEL, auditMind: '', pictures: [] };
  return { ...nothing, id: `own-${id}`, channelCode: id, userId, role: 'asker', state: '2', createTime };
}

function remove({ userId, body }: Call, role: Role): void {
  vacate(userId, seatOf(body, role, text(body['userId']) || userId));
}

/** Proof is for the owner and the applicant alone, but an answerer's text is also his introduction. */
function memberInfo(row: Member, viewerId: string): ChannelMemberInfo {
  const { id, channelCode, userId, role, labelCode, state, createTime } = row;
  const channel = requireChannel(channelCode);
  const { name: userName, avatar, cityName } = requireUser(userId);
  const isTrusted = [userId, channel.userId].includes(viewerId);
  const proof = {
    certUrl: isTrusted ? row.pictures.join() : '',
    auditMind: isTrusted || role === 'answerer' ? row.auditMind : '',
  };
  const subject =
    role === 'answerer'
      ? { ...placeOf(labelCode), userLevel: String(answererOf(userId, labelCode)?.level || '') }
      : { sceneName: placeOf(labelsOf(channelCode)[0]).sceneName };
  const person = { userId, userName, avatar, cityName };
  return { id, channelCode, channelName: channel.name, ...person, ...subject, state, ...proof, createTime };
}

function seatOf(body: Fields, role: Role, userId: string): Seat {
  return { channelCode: text(body['channelCode']), userId, role };
}

function items(sent: unknown): string[] {
  return text(sent).split(',').filter(Boolean);
}

function sentProof(body: Fields, maxPictures: number): Proof {
  const pictures = items(body['certUrl']).map(uploadedFile);
  if (pictures.length > maxPictures) refuse(`最多只能上传${maxPictures}张资料图片`);
  return { pictures, auditMind: text(body['auditMind']).trim() };
}

/** "101_Y" passes that label, "101_N" rejects it. */
function sentVerdict(item: string): Verdict {
  const [labelCode, answer] = item.split('_');
  return { labelCode, state: oneOf(answer, ['Y', 'N']) === 'Y' ? '2' : '-1' };
}
