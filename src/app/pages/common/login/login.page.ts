import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { firstValueFrom, fromEvent } from 'rxjs';
import { getUuid, plainMobile } from '@/basics/texts';
import { RoleGuard } from '@/guard/role.guard';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { NativeService } from '@/services/native/native.service';
import type { Referral } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { Validators } from '@/basics/validators';
import { WechatService } from '@/services/native/wechat.service';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PageLinks } from '@/services/core/page-link';
import { TextModelDirective } from '@/shared/text-model.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { CaptchaBoxComponent } from './sms/captcha-box.component';
import { ConsentBoxComponent } from './consent-box.component';
import { LegalLinkComponent } from './legal-link.component';
import { ParticlesDirective } from './particles.directive';
import { SmsGate } from './sms/sms-gate';

type LoginType = 'wechat' | 'mobile';

const TABS: { type: LoginType; name: string }[] = [
  { type: 'wechat', name: '微信登录' },
  { type: 'mobile', name: '验证码登录' },
];

/** Where every road without a login ends. It is most people's first load, so it uses none of the kit's controls. */
@Component({
  selector: 'app-login',
  imports: [CaptchaBoxComponent, ConsentBoxComponent, LegalLinkComponent, ParticlesDirective, TextModelDirective],
  host: { class: 'whole-window' },
  templateUrl: './login.page.html',
  styleUrl: './login.page.scss',
})
export default class LoginPage {
  private readonly globalData = inject(GlobalData);
  private readonly injector = inject(Injector);
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly wechat = inject(WechatService);
  private readonly loggingIn = new OneAtATime();
  protected readonly gate = new SmsGate();

  readonly data = input<Partial<Referral>>();

  protected readonly username = signal('');
  private readonly mobile = computed(() => plainMobile(this.username()));
  protected readonly code = signal('');
  /** While number and code are the same, be they typed again, so is the login: its answer may have been lost. */
  private readonly requestId = linkedSignal({
    source: computed(() => this.mobile() + this.code()),
    computation: () => getUuid(20),
  });
  protected readonly agreement = signal(false);
  protected readonly loginType = signal<LoginType>('mobile');
  protected readonly hasWechat = signal(false);
  protected readonly showPrivacy = signal(false);
  protected readonly showSms = signal(false);
  protected readonly isInView = signal(false);
  private readonly codeField = viewChild<ElementRef<HTMLElement>>('codeField');

  protected readonly tabs = TABS;
  private readonly backUrl = this.globalData.targetUrl ?? '';

  constructor() {
    this.globalData.targetUrl = null;
    this.native.isMobile().subscribe((isShell) => {
      if (!isShell || !Utils.isAndroid()) return;
      this.hasWechat.set(true);
      this.loginType.set('wechat');
    });
    onScreen({
      shown: () => {
        // Whom a guard has led here had no login, or one that the server had no word on: that may still let her in.
        if (!this.backUrl) this.users.clearLogin();
        if (GlobalData.isAgreePrivacy() === 'yes') return;
        this.agreement.set(false);
        this.showPrivacy.set(true);
      },
      entered: () => {
        this.native.hideLaunchScreen();
        this.isInView.set(true);
      },
      running: () => {
        this.followOtherTab();
        const changes = fromEvent(window, 'storage').subscribe(() => this.followOtherTab());
        return () => {
          changes.unsubscribe();
          this.isInView.set(false);
        };
      },
    });
  }

  protected sayYes(): void {
    GlobalData.setAgreePrivacy('yes');
    this.showPrivacy.set(false);
  }

  protected sayNo(): void {
    GlobalData.setAgreePrivacy('no');
    this.showPrivacy.set(false);
  }

  protected switchType(type: LoginType): void {
    this.loginType.set(type);
    this.username.set('');
  }

  protected getImgCode(): void {
    if (this.gate.seconds()) return;
    this.code.set('');
    this.gate.answer.set('');
    this.showSms.set(true);
    void this.gate.getImgCode();
  }

  protected async sendSMS(): Promise<void> {
    if (!Validators.isMobileNumber(this.mobile())) return this.utils.showAlert('提示', '请填写正确的手机号');
    const outcome = await this.gate.sendSMS({ uid: this.mobile() });
    if (outcome === 'refused') this.getImgCode();
    if (outcome !== 'sent') return;
    this.showSms.set(false);
    this.code.set('');
    afterNextRender(() => this.codeField()?.nativeElement.focus(), { injector: this.injector });
  }

  protected async mobileLogin(): Promise<void> {
    if (!this.insistOnConsent()) return;
    if (!Validators.isMobileNumber(this.mobile())) return this.utils.showAlert('提示', '请填写正确的登录手机号');
    if (!this.code()) return this.utils.showAlert('提示', '请填写验证码');
    const body = { mobile: this.mobile(), code: this.code(), ...this.referral(), requestId: this.requestId() };
    await this.logIn(this.users.loginWithMobile(body), this.backUrl);
  }

  protected async wechatLogin(): Promise<void> {
    if (!this.insistOnConsent()) return;
    if (!(await firstValueFrom(this.wechat.isWechatInstalled()))) return this.utils.showToast('请先安装微信');
    const { code } = await firstValueFrom(this.wechat.auth());
    if (!code) return this.utils.showToast('微信授权失败');
    await this.logIn(this.users.loginWithWechat({ js_code: code, ...this.referral() }));
  }

  private insistOnConsent(): boolean {
    if (!this.agreement()) this.utils.showAlert('提示', '请检查阅读并同意《用户协议》及《隐私政策》');
    return this.agreement();
  }

  private referral(): Referral {
    const { spreadCode, tenantId = '' } = this.data() ?? {};
    return { spreadCode: spreadCode || this.globalData.referralCode, tenantId };
  }

  private async logIn(request: Answer, backUrl = ''): Promise<void> {
    const answer = await this.loggingIn.run(() => {
      this.utils.showLoading();
      return firstValueFrom(request);
    });
    if (!answer) return;
    this.utils.dismissLoading();
    if (!isOk(answer)) return this.utils.showAlert('提示', answer.msg);
    this.globalData.referralCode = '';
    // The new token has opened the gate, and the button stays in reach until the home is there.
    await this.loggingIn.run(async () => (backUrl && (await this.links.goRoot(backUrl))) || this.jumpHome());
  }

  /** A stored login that this tab doesn't hold is another one's. */
  private followOtherTab(): void {
    const { token } = this.globalData.getStoredProfile();
    const isNew = !!token && token !== this.globalData.userProfile().token;
    if (isNew && !this.loggingIn.busy()) void this.links.goRoot('/');
  }

  private jumpHome(): Promise<boolean> {
    return this.links.goRoot(`/${RoleGuard.getHomePage(this.globalData.userProfile())}`);
  }
}
