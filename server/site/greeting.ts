import { networkInterfaces } from 'node:os';
import { PEOPLE } from '../seeds/people';
import { isLoopback, settings } from '../frame/settings';

const named = (...people: { id: string; name: string }[]) => people.map(({ id, name }) => `${id} ${name}`).join(', ');

/** What the terminal says once the server is ready: where to look, and whom to log in as. */
export function greeting(): string {
  const isLocal = isLoopback(settings.host);
  const isEverywhere = ['0.0.0.0', '::'].includes(settings.host);
  const host = isEverywhere || settings.host === '127.0.0.1' ? 'localhost' : settings.host;
  const origin = `http://${host.includes(':') ? `[${host}]` : host}:${settings.port}`;
  return `
  Zefo答疑 is running. Open ${[origin, ...(isEverywhere ? networkOrigins() : [])].join(' or ')}

  Pupils     ${named(PEOPLE.pupil, PEOPLE.secondPupil, PEOPLE.pupilWithoutMoney)} (no money)
  Teachers   ${named(PEOPLE.teacher, PEOPLE.secondTeacher, PEOPLE.thirdTeacher)}
  No data    ${named(PEOPLE.blankPupil, PEOPLE.blankTeacher)}; any other number starts a new account
  SMS codes  appear here${isLocal ? ` and at ${origin}/dev/inbox` : ''}
`;
}

/** Where a phone in the same network finds this machine. */
function networkOrigins(): string[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses = []) => addresses.filter(({ family, internal }) => family === 'IPv4' && !internal))
    .map(({ address }) => `http://${address}:${settings.port}`);
}
