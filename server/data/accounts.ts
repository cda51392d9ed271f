import { randomInt, randomUUID } from 'node:crypto';
import type { LoginResult } from '@/records/user';
import { hashOf } from '../frame/hash';
import { refuse } from '../frame/operation';
import { Kind, forgetUser, recordsNaming, renameUser, type Stored } from '../frame/store';
import { channelsOwnedBy } from './channels/channels';
import { forgetAppraisals } from './goods/appraisals';
import { handOverDemands } from './goods/demands';
import { deleteGoods, goodsOwnedBy } from './goods/goods';
import { handOverGoods, returnFixedPrices } from './goods/leaving';
import { takeBackMarks } from './goods/marks';
import { identitiesHeldBy } from './identities';
import { ofUser, sumsOf, transfer, usable } from './money/ledger';
import { heldBy } from './money/memberships';
import { cancelUnpaidOrders } from './orders/buying';
import { boughtBy, forgetAddresses } from './orders/orders';
import { isPriceOnTheWay } from './orders/price';
import { awaitsDevices, cancelContract, contractsOf } from './pairing/contracts';
import { awaitsPay } from './questions/billing';
import { forgetGuestLines } from './questions/chat';
import { endAllSessions, startSession } from './login/sessions';
import { loginResult, users, type User } from './users';
import { wallets } from './money/wallets';

const WELCOME_TRIES = 3;
/** The hashes of numbers whose account was given up, for the free tries come once for each number. */
const formerNumbers = new Kind<Stored>('formerNumber');

/** The kinds of the records that a first login leaves, and the choices that the app asks for after it. */
const BEGINNINGS = 'session wallet password keptAnswer resting asker answerer defaultScene fileUsage'.split(' ');

/** Without look-alikes, and without "P" and "G", which a form may put before a code. */
const SPREAD_CHARACTERS = '23456789ABCDEFHJKMNQRSTUVWXYZ';

/** Opens an account with its wallet. What `details` leaves out is as for somebody who has just arrived. */
export function openAccount(id: string, details: Partial<Omit<User, 'id'>> = {}): void {
  users.add({
    id,
    name: `用户${id.slice(-4)}`,
    avatar: '',
    kinds: 'NEW',
    cityCode: '',
    cityName: '',
    bewrite: '',
    background: '',
    gender: '',
    birthday: '',
    goodjob: 0,
    level: 1,
    levels: 1,
    exp: 0,
    standIn: randomUUID(),
    spreadCode: newSpreadCode(),
    referrerId: '',
    ...details,
  });
  wallets.add({ id, freeTries: formerNumbers.get(hashOf(id)) ? 0 : WELCOME_TRIES });
}

export function logIn(userId: string): LoginResult {
  return { ...loginResult(userId), token: startSession(userId) };
}

/** Who invites with this code: their spread code or their mobile number, with or without "P" or "G" before it. */
export function findReferrer(sent: string): Readonly<User> | undefined {
  const code = sent.trim().toUpperCase().replace(/^[PG]/, '');
  return users.find((user) => user.spreadCode === code || user.id === code);
}

/** A free number becomes the account's id. If the number has an account already, the money moves there. */
export function bindMobile(userId: string, mobile: string): void {
  if (userId === mobile) return;
  // Whoever has tried her new number first has opened an account with it, and would be left with that.
  if (users.get(mobile) && isUntouched(mobile)) {
    endAllSessions(mobile);
    forgetUser(mobile);
  }
  if (users.get(mobile)) {
    requireNothingPending(userId);
    requireNoMembership(userId);
    requireNoRunningPurchase(userId);
    requireNoChannel(userId);
    requireNoGoods(userId);
    handOverDemands(userId, mobile);
    handOverGoods(userId, mobile);
    const [from, to] = [usable(ofUser(userId)), usable(ofUser(mobile))];
    transfer({ from, to, fen: sumsOf(from.holder).usable, title: '账号合并', purpose: 'top-up' });
  } else {
    // Other devices know the account by its old id.
    endAllSessions(userId);
    noteFormerNumber(userId);
    renameUser(userId, mobile);
  }
}

export function closeAccount(userId: string): void {
  requireNothingPending(userId);
  // First, because what these give back comes to the wallet.
  requireNoChannel(userId);
  requireNoMembership(userId);
  requireNoRunningPurchase(userId);
  returnFixedPrices(userId);
  // What the returned fixed prices have left him.
  const { usable: left } = sumsOf(ofUser(userId));
  if (left) refuse(`账号还有余额，请提现${left / 100}元后再注销`);
  contractsOf(userId).forEach(cancelContract);
  goodsOwnedBy(userId).forEach(deleteGoods);
  takeBackMarks(userId);
  cancelUnpaidOrders(userId);
  forgetAddresses(userId);
  forgetAppraisals(userId);
  forgetGuestLines(userId);
  endAllSessions(userId);
  noteFormerNumber(userId);
  forgetUser(userId);
}

/** Whether nothing has happened there since the first login: whoever opened it has only chosen how to begin. */
function isUntouched(userId: string): boolean {
  const isBeginning = ([kind, id]: [string, string]) => BEGINNINGS.includes(kind) || (kind === 'user' && id === userId);
  const hasProof = identitiesHeldBy(userId).some(({ state, pictures }) => state !== '0' || pictures.length);
  return recordsNaming(userId).every(isBeginning) && !hasProof;
}

function noteFormerNumber(id: string): void {
  formerNumbers.add({ id: hashOf(id) });
}

/** An account can be left behind only when nothing more is going to come to it. */
function requireNothingPending(userId: string): void {
  const { frozen, onway } = sumsOf(ofUser(userId));
  if (frozen || onway) refuse('账号还有冻结或在途的资金，请结清后再试');
  if (awaitsPay(userId)) refuse('还有进行中或待结算的答疑，请结算后再试');
  if (awaitsDevices(userId)) refuse('还有已付款未发货的结对，请先解除结对，取回设备款');
}

/** It is paid for, and would be lost with the account. */
function requireNoMembership(userId: string): void {
  if (heldBy(userId).length) refuse('账号还有生效中的套餐，请退费或到期后再试');
}

/** Its price may still come back. The seller is held by the money on the way. */
function requireNoRunningPurchase(userId: string): void {
  if (boughtBy(userId).some(isPriceOnTheWay)) refuse('还有进行中的订单，请结束后再试');
}

/** Nobody else could admit its members or get its balance back. */
function requireNoChannel(userId: string): void {
  if (channelsOwnedBy(userId).length) refuse('账号还有自己的频道，请解散后再试');
}

/** They would go on earning for an account that nobody enters any more. */
function requireNoGoods(userId: string): void {
  if (goodsOwnedBy(userId).length) refuse('账号还有已发布的商品，请删除后再试');
}

function newSpreadCode(): string {
  const code = Array.from({ length: 6 }, () => SPREAD_CHARACTERS[randomInt(SPREAD_CHARACTERS.length)]).join('');
  return findReferrer(code) ? newSpreadCode() : code;
}
