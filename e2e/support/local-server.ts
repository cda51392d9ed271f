import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { isOk, type Agreed, type ApiResponse, type Data } from '@/records/api-response';
import { uniform } from '@/records/uniform';
import type { CaptchaImage, LoginResult } from '@/records/user';

/** What the server would have sent by SMS, and the answers of its captchas. */
export interface Inbox {
  sms: { mobile: string; code: string; time: string }[];
  captcha: { uuid: string; answer: string }[];
}

export type Login = LoginResult & { token: string };

/** Method and path as in the server's route files, for example "POST /velko/blacklist/my". */
export type Route = `${'GET' | 'POST' | 'PUT' | 'DELETE'} /${string}`;

/** One test's own server process, and a way to act on it without a browser. */
export class LocalServer {
  readonly url: string;
  /** All that the server has printed. */
  output = '';
  private process?: ChildProcess;
  private readonly logins = new Map<string, Promise<Login>>();

  constructor(
    readonly port: number,
    readonly env: Record<string, string>,
  ) {
    this.url = `http://127.0.0.1:${port}`;
  }

  /** Also starts it again after `stop` or `kill`, on the same port and data. */
  async start(...args: string[]): Promise<void> {
    const env = { ...process.env, HOST: '127.0.0.1', ...this.env, PORT: String(this.port) };
    const child = spawn(process.execPath, ['--enable-source-maps', '.run/server.mjs', ...args], { env });
    this.process = child;
    const printedBefore = this.output.length;
    await new Promise<void>((resolve, reject) => {
      child.stderr.setEncoding('utf8').on('data', (text) => (this.output += text));
      child.stdout.setEncoding('utf8').on('data', (text) => {
        this.output += text;
        // The server names its address once it listens.
        if (this.output.includes(`:${this.port}`, printedBefore)) resolve();
      });
      child.once('close', () => reject(new Error(`The server did not start:\n${this.output}`)));
    });
  }

  /** Closes the other end of its output, as `npm start | head` does. */
  stopReading(): void {
    this.process?.stdout?.destroy();
    this.process?.stderr?.destroy();
  }

  stop(): Promise<void> {
    return this.end('SIGTERM');
  }

  /** Ends it without warning, as a crash would. */
  kill(): Promise<void> {
    return this.end('SIGKILL');
  }

  /** Kills it and starts it again, with its clock this many milliseconds ahead of the machine's. */
  async crash(clockAhead = 0): Promise<void> {
    await this.kill();
    const shift = `const { now } = Date; let ahead = ${clockAhead}; Date.now = () => now() + ahead;
      process.on('SIGUSR2', () => (ahead += 60_000))`;
    this.env['NODE_OPTIONS'] = `--import=data:text/javascript,${encodeURIComponent(shift)}`;
    await this.start();
  }

  /** Sets its clock on by a minute while it runs, which only a server can do that has crashed before. */
  passMinute(): void {
    this.process?.kill('SIGUSR2');
  }

  async inbox(): Promise<Inbox> {
    const response = await fetch(`${this.url}/dev/inbox`, { headers: { accept: 'application/json' } });
    return response.json();
  }

  /** The code that was last sent to this number. */
  async smsCode(mobile: string): Promise<string> {
    const sms = (await this.inbox()).sms.findLast((sent) => sent.mobile === mobile);
    if (!sms) throw new Error(`No SMS code waits for ${mobile}.`);
    return sms.code;
  }

  /** The user's login by SMS code. It is made once: the user's pages and `api` share its token. */
  login(userId: string): Promise<Login> {
    const login = this.logins.get(userId) ?? this.loginAgain(userId);
    this.logins.set(userId, login);
    return login;
  }

  /** Ends that login. The next `login` makes a new one. */
  async logOut(userId: string): Promise<void> {
    await this.ok(userId, 'POST /logout');
    this.logins.delete(userId);
  }

  /** Has a new code sent to this number, and gives it. */
  async requestSmsCode(mobile: string): Promise<string> {
    const { uuid } = agreed(await this.send<CaptchaImage>('GET /captchaImage'));
    const answer = (await this.inbox()).captcha.find((captcha) => captcha.uuid === uuid)?.answer;
    agreed(await this.send('POST /velko/login/sendSms', { uid: mobile, uuid, code: answer }));
    return this.smsCode(mobile);
  }

  /** A further login with a token of its own, as on a second device. */
  async loginAgain(mobile: string): Promise<Login> {
    const code = await this.requestSmsCode(mobile);
    return agreed(await this.send<Data<Login>>('POST /velko/login/mobile', { mobile, code })).data;
  }

  /** Calls an operation as this user and gives its answer, also a refusal. */
  async api<T = unknown>(userId: string, route: Route, body?: object): Promise<ApiResponse<T>> {
    return this.send<T>(route, body, (await this.login(userId)).token);
  }

  /** Like `api`, for preparing and reading data: a refusal fails the test. */
  async ok<T = unknown>(userId: string, route: Route, body?: object): Promise<Agreed<T>> {
    return agreed(await this.api<T>(userId, route, body));
  }

  /** Calls an operation with any token, or with none. */
  async send<T = unknown>(route: Route, body?: object, token?: string): Promise<ApiResponse<T>> {
    const [method, path] = route.split(' ');
    const headers = { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) };
    const response = await fetch(`${this.url}/prod-api${path}`, { method, headers, body: JSON.stringify(body) });
    return uniform(await response.json());
  }

  private async end(signal: NodeJS.Signals): Promise<void> {
    const child = this.process;
    if (child?.kill(signal)) await once(child, 'close');
  }
}

function agreed<T>(answer: ApiResponse<T>): Agreed<T> {
  if (!isOk(answer)) throw new Error(`The server refused with ${answer.code}: ${answer.msg}`);
  return answer;
}
