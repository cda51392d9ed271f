import { computed, inject, signal } from '@angular/core';
import { firstValueFrom, map } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { SmsRequest } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { Countdown } from '@/shared/countdown';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';

const RESEND_SECONDS = 60;

/** The way to an SMS code: solve the captcha's sum, ask for the code, and wait a minute before asking again. */
export class SmsGate {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly countdown = new Countdown();
  private readonly sending = new OneAtATime();
  private readonly captcha = new Reading(
    () =>
      this.users.getCodeImg().pipe(
        // Not every backend puts a code beside the picture.
        map((answer) => ('img' in answer ? { ...answer, code: 200 as const } : answer)),
      ),
    { isQuiet: true },
  );

  /** What the user typed as the result of the sum. */
  readonly answer = signal('');
  /** Until another code may be asked for. */
  readonly seconds = this.countdown.seconds;
  /** The captcha's picture; empty when there is none. */
  readonly codeUrl = computed(() => {
    const captcha = this.captcha.value();
    return captcha ? `data:image/gif;base64,${captcha.img}` : '';
  });
  readonly hasFailed = computed(() => this.captcha.status() === 'error');

  constructor(private readonly noAnswerText = '请输入算式结果') {}

  /** Fetches another captcha. */
  async getImgCode(): Promise<void> {
    this.captcha.clear();
    await this.captcha.reload();
  }

  /** Tells the user what went wrong. Answers nothing when the server wasn't asked. */
  async sendSMS(request: Pick<SmsRequest, 'uid' | 'kinds'>): Promise<'sent' | 'refused' | undefined> {
    if (!this.answer()) return void this.utils.showToast(this.noAnswerText);
    return this.sending.run(async () => {
      const body = { ...request, uuid: this.captcha.value()?.uuid, code: this.answer() };
      const answer = await firstValueFrom(this.users.sendSMS(body));
      if (!isOk(answer)) {
        this.utils.showAlert('提示', answer.msg);
        return 'refused';
      }
      this.countdown.start(RESEND_SECONDS);
      return 'sent';
    });
  }
}
