import { HttpClient } from '@angular/common/http';
import { Injectable, inject, signal, untracked } from '@angular/core';
import { NEVER, catchError, type Observable } from 'rxjs';
import { environment } from '@env/environment';
import { EventPool, type AppEvents } from './event-pool';
import { endLoginTurn } from './login-turn';
import { OWN_CHOICES } from './own-choices';
import { readStored, store } from './storage';
import type { UserProfile } from '@/records/user';
import { getQueryVariable } from '@/basics/texts';
import { looselyEqual, stringToJson } from '@/basics/values';

const PRIVACY_KEY = 'isAgreeVelkoPrivacy';

const NO_PROFILE: UserProfile = {
  userId: null,
  userName: null,
  name: null,
  token: null,
  avatar: null,
  logined: null,
  cityCode: null,
  cityName: null,
  userType: null,
  defaultScene: null,
  state: null,
};
const RESTORED_FIELDS = ['token', 'userId', 'userName', 'avatar', 'userType', 'cityCode', 'defaultScene'] as const;

/** The state that the whole app shares: the signed-in user, a few flags, the event pool and the endpoints. */
@Injectable({ providedIn: 'root' })
export class GlobalData extends EventPool<AppEvents> {
  static readonly USER_TYPE_NEW = 'NEW';
  static readonly USER_TYPE_TEA = 'TEA';
  static readonly USER_TYPE_STU = 'STU';
  static readonly storageName = 'velko_storage_user';

  static readonly openApiUrl = environment.openApiUrl;
  static readonly websocketUrl = environment.websocketUrl;
  static readonly imagesCloudUrl = environment.imagesCloudUrl;
  static readonly voicesCloudUrl = environment.voicesCloudUrl;
  static readonly videosCloudUrl = environment.videosCloudUrl;
  static readonly diskCloudUrl = environment.diskCloudUrl;
  static readonly shareRegUrl = environment.shareRegUrl;
  static readonly shareGoodsUrl = environment.shareGoodsUrl;
  static readonly domain = environment.domain;

  private readonly http = inject(HttpClient);
  private readonly profile = signal(NO_PROFILE);
  private flash = false;
  private readonly flashCount = signal(0);

  readonly userProfile = this.profile.asReadonly();
  /** How often `isFlash` was set, by which each page knows whether it has seen the latest change. */
  readonly changes = this.flashCount.asReadonly();
  /** Whether the server has confirmed the login in this run. */
  logined = false;
  /** Where the login page returns to. */
  targetUrl: string | null = null;
  /** The code of the shared link that opened the app, until a login has used it. */
  referralCode = getQueryVariable(location.search, 'bywho') || getQueryVariable(location.search, 'spreadCode') || '';
  /** The ids of the offers refused in this run, each after a comma. */
  rejectOrderId = '';

  constructor() {
    super();
    this.getUserProfile(true);
  }

  /** Set by whoever changes data that other pages show. */
  get isFlash(): boolean {
    return this.flash;
  }

  set isFlash(isSet: boolean) {
    this.flash = isSet;
    if (isSet) this.flashCount.update((count) => count + 1);
  }

  static getStorageItem(key: string): string | null {
    return readStored(key);
  }

  static setStorageItem(key: string, value: string | null): void {
    store(key, String(value));
  }

  static removeStorageItem(key: string): void {
    store(key, null);
  }

  static isAgreePrivacy(): string | null {
    return GlobalData.getStorageItem(PRIVACY_KEY);
  }

  static setAgreePrivacy(answer: 'yes' | 'no'): void {
    GlobalData.setStorageItem(PRIVACY_KEY, answer);
  }

  /** Whether this device is in answerer mode, which is independent of the server's user type. */
  static isTea(): boolean {
    return GlobalData.getStorageItem(OWN_CHOICES.mode) === 'answerer';
  }

  static setTea(isTea: boolean): void {
    GlobalData.setStorageItem(OWN_CHOICES.mode, isTea ? 'answerer' : 'asker');
  }

  /** The profile in memory; without a token, or on request, as storage has it. Templates read `userProfile`. */
  getUserProfile(reload = false): UserProfile {
    return untracked(() => {
      if (reload || !this.profile().token) this.updateWithStorage();
      return this.profile();
    });
  }

  /** The login that any of the browser's tabs has stored last. */
  getStoredProfile(): Partial<UserProfile> {
    const stored: unknown = stringToJson(GlobalData.getStorageItem(GlobalData.storageName));
    if (!stored || typeof stored !== 'object') return {};
    return Object.fromEntries(
      RESTORED_FIELDS.map((field) => {
        const value: unknown = Reflect.get(stored, field);
        return [field, typeof value === 'string' || typeof value === 'number' ? String(value) : null];
      }),
    );
  }

  /**
   * Changes the profile and stores the changes. Only a new login is stored over somebody else's, or over a logout, that
   * has come from another tab.
   */
  updateUserProfile(changes: Partial<UserProfile> = {}): void {
    const [before, stored] = [untracked(this.profile), this.getStoredProfile()];
    this.setProfile({ ...before, ...changes });
    if (changes.token === null) this.logined = false;
    if (!changes.token && !looselyEqual(stored.userId, before.userId)) return;
    const profile = { ...untracked(this.profile), ...stored, ...changes };
    GlobalData.setStorageItem(GlobalData.storageName, JSON.stringify(profile));
  }

  /** Takes the same user's next token. Unlike a new login, it leaves running requests their answers. */
  renewToken(token: string): void {
    this.profile.update((profile) => ({ ...profile, token }));
  }

  rejectOrder(questionId: string): void {
    this.rejectOrderId += `,${questionId}`;
  }

  isOrderRejected(questionId: string | undefined): boolean {
    return !!questionId && this.rejectOrderId.split(',').includes(questionId);
  }

  /** A JSON file that ships with the app. One that can't be read gives no answer. */
  loadJsonFile<T>(path: string): Observable<T> {
    return this.http.get<T>(path).pipe(catchError(() => NEVER));
  }

  private updateWithStorage(): void {
    const stored = this.getStoredProfile();
    this.setProfile('token' in stored ? { ...this.profile(), ...stored } : NO_PROFILE);
  }

  private setProfile(profile: UserProfile): void {
    if (profile.token !== untracked(this.profile).token) endLoginTurn();
    this.profile.set(profile);
  }
}
