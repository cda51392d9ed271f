import { PEOPLE } from './seeds/people';
import { isLoopback, settings } from './settings';

const named = (...people: { id: string; name: string }[]) => people.map(({ id, name }) => `${id} ${name}`).join(', ');

/** What the terminal says once the server is ready: where to look, and whom to log in as. */
export function greeting(): string {
  const isLocal = isLoopback(settings.host);
  const host = ['127.0.0.1', '0.0.0.0', '::'].includes(settings.host) ? 'localhost' : settings.host;
  const origin = `http://${host.includes(':') ? `[${host}]` : host}:${settings.port}`;
  return `
  Zefo答疑 is running. Open ${origin}

  Pupils     ${named(PEOPLE.pupil, PEOPLE.secondPupil, PEOPLE.pupilWithoutMoney)} (no money)
  Teachers   ${named(PEOPLE.teacher, PEOPLE.secondTeacher, PEOPLE.thirdTeacher)}
  No data    ${named(PEOPLE.blankPupil, PEOPLE.blankTeacher)}; any other number starts a new account
  SMS codes  appear here${isLocal ? ` and at ${origin}/dev/inbox` : ''}
`;
}
