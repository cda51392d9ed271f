import { isLoopback, settings } from './settings';

/** A request's, with names in lower case. */
export type Headers = Readonly<Record<string, string | string[] | undefined>>;

/** What proxies add to the requests that they pass on. */
const PROXY_HEADER = /^((x-)?forwarded|via$|x-real-ip$)/;

/** The origin by which a client knows this server. On a page that a proxy offers by https, browsers block http. */
export function originFor({ host = 'localhost', 'x-forwarded-proto': protocol }: Headers = {}): string {
  return `${/^(https|wss)/.test(String(protocol)) ? 'https' : 'http'}://${host}`;
}

/** The network address of a client's machine. Only a proxy on this machine is believed, which names it last. */
export function addressOf(peer: string, { 'x-forwarded-for': passedOnFor }: Headers): string {
  return isLoopback(peer) && passedOnFor ? String(passedOnFor).split(',').at(-1)!.trim() : peer;
}

/** Whether a request can only come from whoever sits at this machine. */
export function isDeveloper(url: string, headers: Headers): boolean {
  // A foreign name that resolves to this machine would make a stranger's page the same origin as the server.
  const isNamedLocally = isLoopback(settings.host) && isLoopback(new URL(url).hostname);
  // Through a proxy on this machine strangers come too, under any name that they like.
  return isNamedLocally && !Object.keys(headers).some((name) => PROXY_HEADER.test(name));
}
