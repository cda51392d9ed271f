import type { Maybe } from '@/basics/values';
import { MAX_INTRODUCTION_LENGTH, MAX_PROOF_PICTURES, proofPictures, type UserAnswerer } from '@/records/answerer';
import type { Data, Page } from '@/records/api-response';
import {
  answererOf,
  answererRow,
  answerers,
  enrol,
  identitiesHeldBy,
  startReview,
  type Answerer,
} from '../data/identities';
import { requireLabel } from '../data/labels';
import { requireFinished } from '../data/questions/held-labels';
import { signings } from '../data/signings';
import { requireUser } from '../data/users';
import { uploadedFile } from '../files/storage';
import { filter, matches, oneOf, sized, text } from '../frame/fields';
import { refuse, type Fields, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

const NOT_MINE = '没有这项认证';

export const answerer: Routes = {
  'GET /velko/userAnswerer/my': ({ userId }): Data<UserAnswerer[]> => ({
    data: identitiesHeldBy(userId).map(answererRow),
  }),
  'POST /velko/userAnswerer/loadInfo': ({ userId, body }): Data<Maybe<UserAnswerer>> => {
    const found = answererOf(text(body['userId']), text(body['labelCode']));
    return { data: found && (found.state === '2' || found.userId === userId) ? answererRow(found) : null };
  },
  // Applications and their proof are the applicant's own business, whatever `state` is asked for.
  'GET /velko/userAnswerer/search': ({ query }): Page<UserAnswerer> => {
    const found = answerers.filter((identity) => identity.state === '2' && fits(identity, query));
    // Requests don't count: one sent from the first page would shift the rows of the next.
    const signed = signings().filter(({ state }) => state === 'OK');
    const signedCount = (id: string) => signed.filter(({ answererId }) => answererId === id).length;
    const rows = found.map((identity) => ({ ...answererRow(identity), signedCount: signedCount(identity.id) }));
    return page(rows, query);
  },

  'POST /velko/userAnswerer': ({ userId, body }): void => enrol(userId, requireLabel(text(body['labelCode'])).id),
  'POST /velko/userAnswerer/delete': ({ userId, body }): void => {
    const { id, labelCode } = answererOf(userId, text(body['labelCode'])) ?? refuse(NOT_MINE);
    requireFinished('answererId', userId, labelCode);
    answerers.remove(id);
  },
  'POST /velko/userAnswerer/updateCert': ({ userId, body }): void => {
    const { id } = uncertified(userId, text(body['ids']));
    const pictures = proofPictures(text(body['url'])).map(uploadedFile);
    if (pictures.length > MAX_PROOF_PICTURES) refuse('最多只能上传5张证明图片');
    answerers.update(id, { pictures });
  },
  'POST /velko/userAnswerer/reqAudit': ({ userId, body }): void => {
    const auditMind = sized(body['auditMind'], 0, MAX_INTRODUCTION_LENGTH, '自我介绍请控制在300字内');
    const free = charityFlag(body);
    for (const id of text(body['ids']).split(',')) {
      if (!uncertified(userId, id).pictures.length) refuse('请选择标签并上传资料图片');
      answerers.update(id, { auditMind, free });
      startReview(id);
    }
  },
  'POST /velko/userAnswerer/agreeFree': ({ userId, body }): void => {
    const free = charityFlag(body);
    const identities = identitiesHeldBy(userId).filter(({ id }) => matches(body['id'], id));
    if (!identities.length) refuse(filter(body['id']) ? NOT_MINE : '请先选择答疑标签');
    identities.forEach(({ id }) => answerers.update(id, { free }));
  },
};

/** An identity of the user whose proof may still change. */
function uncertified(userId: string, id: string): Readonly<Answerer> {
  const identity = answerers.get(id);
  if (identity?.userId !== userId) refuse(NOT_MINE);
  return identity.state === '2' ? refuse('已通过认证，不能再修改') : identity;
}

function charityFlag(body: Fields): Answerer['free'] {
  return oneOf(text(body['free']).toLowerCase(), ['y', 'n']);
}

function fits({ userId, labelCode, level, free }: Answerer, query: Fields): boolean {
  return (
    matches(query['userId'], userId) &&
    matches(query['labelCode'], labelCode) &&
    matches(query['level'], String(level)) &&
    matches(query['free'], free === 'y' ? '1' : '0') &&
    matches(query['cityCode'], requireUser(userId).cityCode)
  );
}
