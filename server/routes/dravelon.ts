import type { Maybe } from '@/basics/values';
import type { Data, Page } from '@/records/api-response';
import type {
  DravelonCertifierInfo,
  DravelonContractInfo,
  DravelonProjectInfo,
  DravelonRosterInfo,
  DravelonTaskInfo,
  RosterApplication,
  RosterRow,
} from '@/records/dravelon';
import { PAIR_TEXT, sideOf } from '@/records/dravelon-sides';
import type { FinanceOrder } from '@/records/finance';
import { PROOF_PICTURES, faultOf } from '@/records/roster-application';
import {
  applyForPupil,
  applyInProject,
  cancelContract,
  contracts,
  contractsOf,
  orderDevices,
  requireContract,
  signFlagOf,
  type Contract,
} from '../data/pairing/contracts';
import { dravelonTasks } from '../data/pairing/daily-tasks';
import { entries, entryVisibleTo, isApproved, statements, submitEntry } from '../data/pairing/entries';
import { projects, requireProject } from '../data/pairing/projects';
import { contractView, entryView, maskedAddress, rosterRow, statementView } from '../data/pairing/views';
import { financeOrder } from '../data/money/trades';
import { knows } from '../data/acquaintances';
import { isBlacklisted, refuseWriting } from '../data/rosters';
import { faceOf } from '../data/users';
import { uploadedFile } from '../files/storage';
import { filter, matches, oneOf, sized, text } from '../frame/fields';
import { refuse, type Call, type Fields, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const dravelon: Routes = {
  'GET /velko/dravelonProject/list': ({ query }): Page<DravelonProjectInfo> =>
    page(
      projects.filter(({ title }) => contains(title, query['title'])),
      query,
    ),
  'GET /velko/dravelonProject/:id': ({ params }): Data<DravelonProjectInfo> => ({ data: requireProject(params['id']) }),

  'POST /velko/dravelonContract/my': ({ userId }): Data<DravelonContractInfo[]> => ({
    data: contractsOf(userId).map((contract) => contractView(userId, contract)),
  }),
  'GET /velko/dravelonContract/search': ({ userId, query }): Page<DravelonContractInfo> => {
    const { id } = requireProject(text(query['projectId']));
    const found = contracts.filter(({ projectId }) => projectId === id);
    const { rows, total } = page(found, query);
    return { rows: rows.map((contract) => contractView(userId, contract)), total };
  },
  'GET /velko/dravelonContract/:id': ({ userId, params }): Data<DravelonContractInfo> => ({
    data: contractView(userId, requireContract(params['id'])),
  }),
  'POST /velko/dravelonContract/apply': (call): void => {
    const { userId, body } = call;
    const pupilId = text(body['countrymanId']);
    if (pupilId) applyForPupil(userId, listedPupil(call, pupilId));
    else applyInProject(userId, text(body['projectId']));
  },
  'POST /velko/dravelonContract/updateMate': ({ userId, body }): void => {
    const contract = requireContract(text(body['id']));
    const field = `${sideOf(userId, contract) ?? refuse('只有结对双方可以留言')}Content`;
    const { citizenId, countrymanId } = contract;
    // The pupil can't end the pair, and has no other way to be left alone.
    if (isBlacklisted(citizenId, countrymanId)) refuseWriting(userId, [citizenId, countrymanId], '您不能给对方留言');
    contracts.update(contract.id, { [field]: sized(body[field], 1, PAIR_TEXT.longest, PAIR_TEXT.refusal) });
  },
  'POST /velko/dravelonContract/generateOrder': (call): Data<FinanceOrder> => ({
    data: financeOrder(orderDevices(citizensContract(call))),
  }),
  'POST /velko/dravelonContract/cancel': (call): void => cancelContract(citizensContract(call)),

  'GET /velko/dravelonRoster/list': ({ query }): Page<RosterRow> => {
    // A search in the whole address would give it away, character by character.
    const found = entries
      .filter(isApproved)
      .filter(
        (entry) => contains(faceOf(entry.id).name, query['name']) && matches(query['signFlag'], signFlagOf(entry)),
      )
      .filter(({ address }) => contains(maskedAddress(address), query['address']));
    const { rows, total } = page(found, query);
    return { rows: rows.map(rosterRow), total };
  },
  'GET /velko/dravelonRoster/mine': ({ userId }): Data<Maybe<DravelonRosterInfo>> => entryAnswer(userId, userId),
  'GET /velko/dravelonRoster/:id': (call): Data<Maybe<DravelonRosterInfo>> =>
    entryAnswer(call.userId, listedPupil(call, call.params['id'])),
  'POST /velko/dravelonRoster/apply': ({ userId, body }): void => submitEntry(userId, application(body)),
  'GET /velko/dravelonCertifier/list': (call): Page<DravelonCertifierInfo> => {
    const { userId, query } = call;
    const entry = entryVisibleTo(userId, listedPupil(call, text(query['rosterId'])));
    return page(statements.filter(({ rosterId }) => rosterId === entry?.id).map(statementView), query);
  },

  'GET /velko/dravelonTasks/listMy': ({ userId, query }): Page<DravelonTaskInfo> => {
    const own = dravelonTasks.filter((task) => task.userId === userId);
    return page<DravelonTaskInfo>(own, query);
  },
  'POST /velko/dravelonTasks/updateTask': ({ userId, body }): void => {
    const id = text(body['id']);
    if (dravelonTasks.get(id)?.userId !== userId) refuse('任务不存在');
    dravelonTasks.update(id, { state: oneOf(body['state'], ['0', '1']) });
  },
};

function contains(value: string, sentWords: unknown): boolean {
  return value.includes(filter(sentWords)?.trim() ?? '');
}

function citizensContract({ userId, body }: Call): Readonly<Contract> {
  const contract = requireContract(text(body['id']));
  return contract.citizenId === userId ? contract : refuse('只有申请结对的城市学生可以操作');
}

/** Who has somebody's number only must not learn by it that this pupil is in need: the roster never shows one. */
function listedPupil({ userId, names }: Call, id: string): string {
  return names.sentAs(id) !== id || knows(userId, id) ? id : '';
}

function entryAnswer(viewerId: string, pupilId: string): Data<Maybe<DravelonRosterInfo>> {
  const entry = entryVisibleTo(viewerId, pupilId);
  return { data: entry && entryView(viewerId, entry) };
}

function application(body: Fields): RosterApplication {
  const [contactName, address] = [text(body['contactName']).trim(), text(body['address']).trim()];
  const contact = { contactName, address, contactTel: text(body['contactTel']) };
  const fault = faultOf({ ...contact, netType: text(body['netType']) });
  if (fault) refuse(fault);
  const netType = oneOf(body['netType'], ['WIFI', '4G', 'NONE']);
  const pictures = text(body['pics']).split(',').filter(Boolean).map(uploadedFile);
  if (pictures.length > PROOF_PICTURES.most) refuse(PROOF_PICTURES.text);
  const proof = { pics: pictures.join(), video: uploadedFile(body['video']) };
  return { kinds: oneOf(body['kinds'], ['1', '2']), ...contact, netType, ...proof };
}
