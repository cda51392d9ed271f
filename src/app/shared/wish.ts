import { defer, firstValueFrom } from 'rxjs';
import { getUuid } from '@/basics/texts';
import { isOk, isSilent, type ApiResponse, type Once, type Refusal } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';

const FORMER_WORKED: Refusal = { code: 500, msg: '上一次操作已成功，请核对后再继续' };

export interface WishOptions<T> {
  /** What the user says, where a body may change although she wants the same. */
  words?: unknown;
  /** The one thing it is done to, where a screen shows several in turn. What became of another says nothing about it. */
  about?: string;
  /** Looks for the work of a silent try: answers as that did, nothing if there is no trace, or why that can't be told. */
  findDone?: () => Promise<ApiResponse<T> | undefined>;
}

/** What is wanted until there is an answer. */
interface Wanted<T> {
  words: string;
  about?: string;
  requestId: string;
  isUnanswered: boolean;
  /** That of the first try, which knows how things stood before. */
  findDone: WishOptions<T>['findDone'];
}

/**
 * What a user wants to happen once. It belongs to what she has before her: a form, a sheet, the draft of a chat. While
 * that says the same, every further try is the same request, which the server carries out once. Any answer ends it.
 */
export class Wish<T = unknown> {
  private wanted?: Wanted<T>;

  /** Whether a try has had no answer, and so may have worked: any, or one of these words. */
  isUnanswered(words?: unknown): boolean {
    return !!this.wanted?.isUnanswered && (words === undefined || this.wanted.words === JSON.stringify(words));
  }

  /**
   * Looks first what became of a silent try, because a server may not know its id. If that has worked, it answers the
   * same words; who says others has to hear of it before.
   */
  post<Body extends object>(
    send: (body: Once<Body>) => Answer<T>,
    body: Body,
    { words = body, about, findDone }: WishOptions<T> = {},
  ): Answer<T> {
    return defer(async () => {
      if (this.wanted?.about !== about) this.end();
      const said = JSON.stringify(words);
      const isRepeated = this.wanted?.words === said;
      const former = this.isUnanswered() && (await this.look());
      if (former && isOk(former)) return isRepeated ? former : FORMER_WORKED;
      if (former && isSilent(former)) return former;

      if (this.wanted?.words !== said)
        this.wanted = { words: said, about, requestId: getUuid(20), isUnanswered: false, findDone };
      const { wanted } = this;
      const answer = await firstValueFrom(send({ ...body, requestId: wanted.requestId }));
      if (isSilent(answer)) {
        wanted.isUnanswered = true;
        const done = await this.look();
        return done && isOk(done) ? done : answer;
      }
      if (wanted === this.wanted) this.end();
      return answer;
    });
  }

  /** Looks what became of a silent try. If it has worked, it is over. */
  async look(): Promise<ApiResponse<T> | undefined> {
    const { wanted } = this;
    const done = wanted?.isUnanswered ? await wanted.findDone?.() : undefined;
    if (done && isOk(done) && wanted === this.wanted) this.end();
    return done;
  }

  /** She has given it up, or has seen that it worked. Should she say the same again, she wants it once more. */
  end(): void {
    this.wanted = undefined;
  }
}
