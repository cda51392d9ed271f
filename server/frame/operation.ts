/** What a client sent. Nothing in it is trusted: read it by name through `fields.ts`. */
export type Fields = Readonly<Record<string, unknown>>;

/** How a client names people, for the few operations to which it matters. Ids in fields are real ones already. */
export interface Names {
  /** The real ids of people that no field shows, as inside a JSON text; one, or several joined by commas. */
  meant(names: string): string;
  /** What the client has called this person: a stand-in or the real id. */
  sentAs(userId: string): string;
}

/** One request, as an operation sees it. */
export interface Call {
  /** The token's user. Empty only in an `open` operation that was called without a login. */
  userId: string;
  token: string;
  /** The network address of the client's machine. */
  address: string;
  /** Under which the client knows this server. */
  origin: string;
  body: Fields;
  query: Fields;
  params: Readonly<Record<string, string>>;
  names: Names;
}

/** Answers its payload, which is sent beside `code` 200. All its writes are kept or none, so most can't wait. */
export type Operation<Answer> = ((call: Call) => Answer) & { isOpen?: true; isWaiting?: true; maxBytes?: number };

/** What any operation may answer: a record that the app reads, or nothing. */
export type AnyAnswer = object | void;

export type Routes = Record<`${'GET' | 'POST' | 'PUT' | 'DELETE'} /${string}`, Operation<AnyAnswer>>;

/** Marks an operation that needs no login. */
export function open<Answer>(run: Operation<Answer>): Operation<Answer> {
  return Object.assign((call: Call) => run(call), { isOpen: true as const });
}

/** Marks an operation whose requests may be larger than the few kilobytes of most. */
export function taking<Answer>(maxBytes: number, run: Operation<Answer>): Operation<Answer> {
  return Object.assign((call: Call) => run(call), run, { maxBytes });
}

/** Marks an operation that waits for files. It says itself what is `atomic`, and a repeated request runs it again. */
export function waiting<Answer>(run: (call: Call) => Promise<Answer>): Operation<Promise<Answer>> {
  return Object.assign((call: Call) => run(call), { isWaiting: true as const });
}

/** An expected no, with its reason for the user. */
export class Refused extends Error {
  constructor(
    msg: string,
    readonly code = 500,
  ) {
    super(msg);
  }
}

/** Ends the operation with a reason for the user, and takes its writes back. */
export function refuse(msg: string, code?: number): never {
  throw new Refused(msg, code);
}
