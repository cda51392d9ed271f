import type { DravelonRosterInfo } from '@/records/dravelon';
import { sideOf } from '@/records/dravelon-sides';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { reviewEndFromNow } from '../../frame/settings';
import { Kind, type Fresh, type Stored } from '../../frame/store';
import { MARKETPLACE, ofUser, transfer, usable } from '../money/ledger';
import { openTrade, trades, type Trade, type TradeRules } from '../money/trades';
import { isBlacklisted } from '../rosters';
import { entryVisibleTo, isApproved, type Entry } from './entries';
import { requireProject } from './projects';

/** A pair, or one pupil who waits for the other. What it lacks so far is empty. */
export interface Contract extends Stored {
  projectId: string;
  citizenId: string;
  citizenContent: string;
  countrymanId: string;
  countrymanContent: string;
  /** Waiting, signed. */
  state: '0' | '1';
  facility: string;
  priceFen: number;
  payed: '0' | '1';
  express: string;
  /** When the running review ends, in milliseconds. */
  reviewEnd?: number;
}

/** What every contract says once it is signed. */
export const SIGNED = { state: '1', facility: '智能台灯+学习Pad', priceFen: 128_00 } as const;

const GONE_TEXT = '结对不存在或已解除';

export const contracts = new Kind<Contract>('dravelonContract', { owners: ['citizenId', 'countrymanId'] });

// No staff calls the two families here: both sides count as willing.
onDeadline(
  contracts,
  ({ reviewEnd }) => reviewEnd,
  ({ id }) => contracts.update(id, { ...SIGNED, reviewEnd: undefined }),
);

/** An order's subject is its contract. */
export const DEVICE_ORDER: TradeRules = {
  obstacle: ({ subjectId }) => (contracts.get(subjectId) ? undefined : GONE_TEXT),
  booking: () => ({ to: MARKETPLACE, title: '帮扶设备款', purpose: 'payment' }),
  onPaid: ({ subjectId }) => void contracts.update(subjectId, { payed: '1' }),
};

export function addContract(details: Partial<Fresh<Contract>>): Readonly<Contract> {
  const sides = { citizenId: '', citizenContent: '', countrymanId: '', countrymanContent: '' };
  const devices = { facility: '', priceFen: 0, payed: '0', express: '' } as const;
  return contracts.add({ projectId: '', state: '0', ...sides, ...devices, ...details });
}

export function requireContract(id: string): Readonly<Contract> {
  return contracts.get(id) ?? refuse(GONE_TEXT);
}

export function contractsOf(userId: string): Readonly<Contract>[] {
  return contracts.filter((contract) => sideOf(userId, contract));
}

/** Read off the pupil's contract, so that the two never disagree. */
export function signFlagOf({ id, kinds }: Pick<Entry, 'id' | 'kinds'>): DravelonRosterInfo['signFlag'] {
  const contract = contractFor(id);
  if (contract?.citizenId) return contract.state === '0' ? '1' : '2';
  // Who waits in a project wants a partner, whatever the entry says.
  return contract || kinds === '1' ? '0' : '';
}

/** Joins the pupil who has waited longest in the project, or waits there for one. */
export function applyInProject(citizenId: string, projectId: string): void {
  requireProject(projectId);
  const ofProject = contracts.filter((contract) => contract.projectId === projectId);
  if (ofProject.some((contract) => contract.citizenId === citizenId)) refuse('您已申请过该项目');
  const waiting = ofProject.find(
    ({ citizenId: partnerId, countrymanId }) =>
      !partnerId && countrymanId !== citizenId && !isBlacklisted(citizenId, countrymanId),
  );
  if (waiting) join(waiting, citizenId);
  else addContract({ projectId, citizenId });
}

export function applyForPupil(citizenId: string, pupilId: string): void {
  const entry = entryVisibleTo(citizenId, pupilId);
  if (entry?.id === citizenId) refuse('不能和自己结对子');
  if (!entry || !isApproved(entry)) refuse('名册中没有这位同学');
  if (isBlacklisted(citizenId, entry.id)) refuse('双方在黑名单中，不能结对子');
  const signFlag = signFlagOf(entry);
  if (signFlag !== '0') refuse(signFlag ? '这位同学已经组队' : '这位同学只申请了公益答疑');
  join(contractFor(entry.id) ?? addContract({ countrymanId: entry.id }), citizenId);
}

/** A contract has one order, however often it is asked for. */
export function orderDevices({ id, citizenId, priceFen, payed }: Contract): Readonly<Trade> {
  if (!priceFen) refuse('尚未确定帮扶设备，暂时无需支付');
  if (payed === '1') refuse('帮扶设备款已支付');
  const open = trades.find(({ kind, subjectId }) => kind === 'DV' && subjectId === id);
  return open ?? openTrade('DV', citizenId, priceFen, id);
}

/** The rural pupil waits on in a new contract, so that neither texts nor order pass to the next partner. */
export function cancelContract(contract: Contract): void {
  const { id, projectId, citizenId, countrymanId } = contract;
  const to = usable(ofUser(citizenId));
  transfer({ from: MARKETPLACE, to, fen: refundFen(contract), title: '帮扶设备款退回', purpose: 'refund' });
  contracts.remove(id);
  if (projectId && countrymanId) addContract({ projectId, countrymanId });
}

/** Whether cancelling would bring money back to this user. */
export function awaitsDevices(userId: string): boolean {
  return contractsOf(userId).some((contract) => contract.citizenId === userId && refundFen(contract));
}

function refundFen({ payed, express, priceFen }: Contract): number {
  return payed === '1' && !express ? priceFen : 0;
}

/** A rural pupil has at most one. */
function contractFor(pupilId: string): Readonly<Contract> | undefined {
  return contracts.find(({ countrymanId }) => countrymanId === pupilId);
}

/** One pupil at a time until the devices are paid, or somebody could bind them all. */
function join({ id }: Contract, citizenId: string): void {
  const own = contracts.filter((contract) => contract.citizenId === citizenId);
  const unpaid = own.find(({ countrymanId, payed }) => countrymanId && payed === '0');
  if (unpaid) refuse(unpaid.state === '0' ? '您的上一份结对申请还在核实中' : '请先支付上一份结对的设备款，或解除结对');
  contracts.update(id, { citizenId, reviewEnd: reviewEndFromNow() });
}
