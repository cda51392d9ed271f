/*
 * Sends single requests through three services and checks that certain fields go out as empty
 * texts instead of being left out.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { ChannelService } from './channel.service';
import { FinanceService } from './finance.service';
import { RostersService } from './rosters.service';

const PAGE = { pageNum: 1, pageSize: 20, total: 0, orderByColumn: 'create_time', isAsc: 'desc' } as const;

// The local server ignores these fields, so no flow would miss them.
it.each([
  [['prefixItem'], () => TestBed.inject(RostersService).loadWhitelist(PAGE).subscribe()],
  [['prefixItem'], () => TestBed.inject(RostersService).loadBlacklist(PAGE).subscribe()],
  [
    ['scopeType', 'kinds'],
    () =>
      TestBed.inject(ChannelService)
        .search({ ...PAGE, state: '2', parentId: '0' })
        .subscribe(),
  ],
  [['userId'], () => TestBed.inject(FinanceService).loadUserBalanceLog(PAGE).subscribe()],
])('a real backend gets %j as empty texts (%#)', (fields, send) => {
  // The app must be set up before `send`, which injects its service only when called.
  const { network } = setUpApp();
  send();
  // Matches whatever was sent, but throws unless it is exactly one request.
  const { body, params } = network.expectOne(() => true).request;
  // A GET has a null body, so its query is read instead; an absent field gives null there and
  // fails.
  for (const field of fields) expect(body?.[field] ?? params.get(field)).toBe('');
});
