import type { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { setUpApp } from './app-test-bed';

/** Lets every promise that can go on do so. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

/** Creates a page's helper class over a server whose answers the test gives, in any order. */
export function withScriptedServer<Subject>(create: () => Subject, providers: Provider[] = []) {
  const utils = { showToast: vi.fn(), showAlert: vi.fn(), showLoading: vi.fn(), dismissLoading: vi.fn() };
  const { network } = setUpApp({ providers: [{ provide: Utils, useValue: utils }, providers] });

  /** Takes the running requests whose address, with its query, begins like this. */
  const take = async (address: string) => {
    await settle();
    return network.match(({ urlWithParams }) => urlWithParams.startsWith(GlobalData.openApiUrl + address));
  };
  /** Gives all those requests this answer, and returns what they had sent. */
  const reply = async (address: string, answer: object): Promise<unknown[]> => {
    const requests = await take(address);
    if (!requests.length) throw new Error(`Nothing was sent to ${address}`);
    requests.forEach((request) => request.flush(answer));
    await settle();
    return requests.map(({ request }) => request.body);
  };

  return {
    subject: TestBed.runInInjectionContext(create),
    utils,
    take,
    reply,
    agree: (address: string, data?: unknown) => reply(address, { code: 200, data }),
    refuse: (address: string, msg = '不行') => reply(address, { code: 500, msg }),
  };
}
