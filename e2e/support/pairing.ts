import type { Data, Page } from '@/records/api-response';
import type { DravelonContractInfo, DravelonRosterInfo } from '@/records/dravelon';
import { PEOPLE } from '../../server/seeds/people';
import { expect } from './fixtures';
import type { LocalServer } from './local-server';

/** The entries of the roster under this name, with the ids by which strangers know them. */
export async function rosterEntries(server: LocalServer, name: string): Promise<DravelonRosterInfo[]> {
  const route = `GET /velko/dravelonRoster/list?${new URLSearchParams({ name })}` as const;
  return (await server.ok<Page<DravelonRosterInfo>>(PEOPLE.teacher.id, route)).rows;
}

/** Waits until the review has signed this user's pairing with that pupil, and answers the contract's id. */
export async function signedContract(server: LocalServer, user: { id: string }, pupilName: string): Promise<string> {
  const find = async () => {
    const { data } = await server.ok<Data<DravelonContractInfo[]>>(user.id, 'POST /velko/dravelonContract/my');
    return data.find(({ countrymanName }) => countrymanName === pupilName);
  };
  await expect.poll(find).toMatchObject({ state: '1' });
  return (await find())!.id;
}
