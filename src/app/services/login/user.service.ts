import { Injectable, inject, signal } from '@angular/core';
import { Router, type UrlTree } from '@angular/router';
import { Subject, defer, finalize, map, of, tap, type Observable } from 'rxjs';
import {
  isOk,
  isSilent,
  type Agreed,
  type ApiResponse,
  type Data,
  type Once,
  type Page,
  type PageQuery,
  type Saved,
} from '@/records/api-response';
import type { SummaryPeriod } from '@/records/finance';
import { GlobalData } from '@/services/core/global-data';
import { HttpService, path, type Answer } from '@/services/core/http.service';
import { insistOrHurry } from '@/services/core/insist';
import { claimChoices, forgetChoices } from '@/services/core/own-choices';
import { LoginState, loginRoute } from './login-state';
import type {
  AddressDraft,
  BindingInfo,
  BindingQuery,
  CaptchaImage,
  City,
  ComplaintInfo,
  FeedbackInfo,
  FoundUser,
  LoginResult,
  LogOffRequest,
  MobileCode,
  OnlineUser,
  PasswordChange,
  PasswordReset,
  ProfileEdit,
  Referral,
  RegistrationForm,
  SmsRequest,
  SpreadMemberInfo,
  UserAddress,
  UserProfileInfo,
  UserType,
} from '@/records/user';

const NO_TOKEN = { noToken: true };

const whenOk = <T>(run: (answer: Agreed<T>) => void) => tap((answer: ApiResponse<T>) => isOk(answer) && run(answer));

/** The account: logging in and out, the profile, and what else belongs to a user. */
@Injectable({ providedIn: 'root' })
export class UserService {
  private readonly http = inject(HttpService);
  private readonly globalData = inject(GlobalData);
  private readonly loginState = inject(LoginState);
  private readonly router = inject(Router);
  private readonly wishes = new Subject<void>();
  private readonly unanswered = signal(false);

  /** Whether a page can't open because the server says nothing about the login. */
  readonly isUnanswered = this.unanswered.asReadonly();

  getCodeImg = () => this.http.get<CaptchaImage>('/captchaImage', null, NO_TOKEN);
  sendSMS = (body: SmsRequest) => this.http.post('/velko/login/sendSms', body, NO_TOKEN);
  checkSpreadCode = (body: { spreadCode: string }) => this.http.post('/velko/login/checkSpreadCode', body, NO_TOKEN);
  reg = (body: Once<RegistrationForm>) => this.http.post('/velko/login/reg', body, NO_TOKEN);
  resetPwd = (body: Once<PasswordReset>) => this.http.post('/velko/login/resetPwd', body, NO_TOKEN);
  changePwd = (body: Once<PasswordChange>) => this.http.post('/velko/user/changePwd', body);
  logout = () => this.http.post('/logout');
  logoff = (body: LogOffRequest) => this.http.post('/velko/user/logoff', body).pipe(whenOk(forgetChoices));

  /** "self" names the signed-in user. */
  getUserProfile = (userId: string) => this.http.get<Data<UserProfileInfo>>(path`/velko/userProfile/${userId}`);
  updateAvatar = (body: { url: string }) => this.http.post('/velko/user/updateAvatar', body);
  updateInfo = (body: ProfileEdit) => this.http.post('/velko/user/updateInfo', body);
  updateName = (body: { name: string; bewrite: string }) => this.http.post('/velko/user/updateName', body);
  searchUser = (body: { userId: string }) => this.http.postList<FoundUser>('/velko/user/search', body);
  /** `ids` are joined by commas. */
  whoOnline = (body: { ids: string }) => this.http.postList<OnlineUser>('/velko/user/whoOnline', body);

  feedback = (body: Once<FeedbackInfo>) => this.http.post('/velko/user/feedback', body);
  complaint = (body: Once<ComplaintInfo>) => this.http.post('/velko/complaint/push', body);
  complaintChat = (body: Once<ComplaintInfo>) => this.http.post('/velko/complaint/chat', body);

  getMySpreadCode = () => this.http.get<{ spreadCode: string }>('/velko/user/getMySpreadCode');
  countSpread = (body: SummaryPeriod) => this.http.sum('/velko/user/countSpread', body);
  listSpread = (query: PageQuery & { name?: string | null }) =>
    this.http.get<Page<SpreadMemberInfo>>('/velko/user/listSpread', query);
  bindingSpread = (body: FoundUser) => this.http.post<Data<SpreadMemberInfo>>('/velko/user/bindingSpread', body);

  myBinding = (query: BindingQuery) => this.http.get<Page<BindingInfo>>('/velko/binding/my', query);
  withMeBinding = (query: BindingQuery) => this.http.get<Page<BindingInfo>>('/velko/binding/withMe', query);
  addBinding = (body: Partial<BindingInfo>) => this.http.post('/velko/binding/add', body);

  /** With `kinds`, the default address alone. */
  loadAddress = (body?: { kinds: '1' }) => this.http.postList<UserAddress>('/velko/address/loadMine', body);
  saveAddress = (body: Saved<AddressDraft>) => this.http.post<Data<string>>('/velko/address/save', body);
  deleteAddress = (body: UserAddress) => this.http.post('/velko/address/delete', body);
  setDefaultAddress = (body: { id: string }) => this.http.post('/velko/address/setDefault', body);

  loginWithMobile = (body: Once<MobileCode & Referral>) =>
    this.http
      .post<Data<LoginResult>>('/velko/login/mobile', body, NO_TOKEN)
      .pipe(whenOk(({ data }) => this.loginedPro(data)));

  loginWithWechat = (body: { js_code: string } & Referral) =>
    this.http
      .post<Data<LoginResult>>('/velko/login/wechat/app', body, NO_TOKEN)
      .pipe(whenOk(({ data }) => this.loginedPro(data)));

  bindingMobile = (body: MobileCode) =>
    this.http.post<LoginResult>('/velko/user/bindingMobile', body).pipe(
      whenOk((login) => {
        if (login.userId) claimChoices(login.userId);
        this.loginedPro(login);
      }),
    );

  refreshToken = ({ inBackground = false } = {}) =>
    this.http.get<LoginResult>('/velko/user/refreshToken', null, { inBackground }).pipe(
      whenOk((login) => {
        if (login.token) this.globalData.renewToken(login.token);
        this.loginedPro(login);
      }),
    );

  locationCity = () =>
    this.http
      .post<City>('/velko/user/locationCity', {})
      .pipe(whenOk(({ cityCode, cityName }) => this.globalData.updateUserProfile({ cityCode, cityName })));

  updateUserType = (kinds: UserType) =>
    this.http
      .post('/velko/user/updateKinds', { kinds })
      .pipe(whenOk(() => this.globalData.updateUserProfile({ userType: kinds })));

  /** Takes a login over: stores the profile and starts push. */
  loginedPro(result: LoginResult): void {
    this.loginState.setUp(result);
  }

  /** Ends the login here and on the server. The caller navigates. */
  logoutProc(): void {
    // First, while the profile still holds the token that ends.
    this.logout().subscribe();
    this.loginState.tearDown();
  }

  /** For the login and the registration page: whoever sees them takes the login for ended, so it ends in every tab. */
  clearLogin(): void {
    if (this.globalData.userProfile().token) this.logoutProc();
  }

  /**
   * Whether there is a login. The stored token is shown to the server once in a run, and again and again until that has
   * said something: silence ends no login.
   */
  confirmLogin({ inBackground = false } = {}): Observable<boolean> {
    const ask = (): Answer => (this.globalData.logined ? of({ code: 200 }) : this.refreshToken({ inBackground }));
    const note = (answer: ApiResponse) => inBackground || this.unanswered.set(isSilent(answer));
    return defer(() => {
      if (!this.globalData.logined && !this.globalData.getUserProfile().token) return of(false);
      return insistOrHurry(() => ask().pipe(tap(note)), this.wishes).pipe(
        map(() => this.globalData.logined),
        finalize(() => inBackground || this.unanswered.set(false)),
      );
    });
  }

  /** For whoever won't wait for the next try. */
  askAgain(): void {
    this.wishes.next();
  }

  /** True with a login; otherwise the login route, and the page's address is kept for the return. */
  checkLogin(): Observable<true | UrlTree> {
    return this.confirmLogin().pipe(
      tap((isLoggedIn) => (this.globalData.targetUrl = isLoggedIn ? null : location.pathname + location.search)),
      map((isLoggedIn) => isLoggedIn || this.router.parseUrl(loginRoute())),
    );
  }
}
