/*
 * Exercises the price lookup of `ChannelService` against a fake network: which quotes share one
 * loaded list, which must ask again, and that a whole list never comes from memory. Each test
 * builds its own app, so the service begins with no lists.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { ChannelService } from './channel.service';
import type { PriceQuery } from '@/records/price-quote';

const QUESTION: PriceQuery = { sceneCode: '5', channel: '12', labelCode: '34', level: '1', batch: '0' };
/**
 * One row prices both ways of charging, by piece and by time, with a price for each level in JSON
 * text.
 */
const ROWS = [{ labelCode: '34', pricePiece: '{"L1":20,"L2":25}', priceTime: '{"L1":1,"L2":1.5}' }];
const PRICES = { code: 200, data: ROWS };

function setUp() {
  const { network, requestTo } = setUpApp();
  const channels = TestBed.inject(ChannelService);
  const answer = (body: object) => requestTo('/velko/channel/seekPrice').flush(body);
  /** Fails unless the lookup sends a request, which is answered with `body`. */
  const quoteFromServer = (query: PriceQuery, body: object) => {
    // `firstValueFrom` subscribes at once, so the request is already waiting when `answer` looks
    // for it.
    const quote = firstValueFrom(channels.seekPrice(query));
    answer(body);
    return quote;
  };
  return { network, channels, answer, quoteFromServer };
}

describe('ChannelService.seekPrice', () => {
  it('quotes other levels and the other way of charging without asking again', async () => {
    const { network, channels, quoteFromServer } = setUp();
    expect(await quoteFromServer(QUESTION, PRICES)).toMatchObject({ price: 20 });
    // Level and batch are not part of the key, so the stored list serves: batch '1' reads
    // `priceTime`, level 2 reads its L2, which gives 1.5.
    const timed = firstValueFrom(channels.seekPrice({ ...QUESTION, level: 2, batch: '1' }));
    // Checked before the await, because an unanswered request would leave the quote pending.
    network.verify();
    expect(await timed).toMatchObject({ price: 1.5 });
  });

  // Keys that merely ran the codes together would clash here: 5, 12, 34 and 5, 123, 4 both give
  // "51234", as do 51, 2, 34. The last pair keeps an empty channel apart from channel '0'.
  it.each<[Partial<PriceQuery>, Partial<PriceQuery>]>([
    [{}, { channel: '123', labelCode: '4' }],
    [{}, { sceneCode: '51', channel: '2' }],
    [{ channel: '' }, { channel: '0' }],
  ])('never answers with the list of %j for %j', async (first, second) => {
    const { quoteFromServer } = setUp();
    await quoteFromServer({ ...QUESTION, ...first }, PRICES);
    const query = { ...QUESTION, ...second };
    // The price of 7 differs from the first list's 20, so a quote from the wrong list would show.
    const data = [{ labelCode: query.labelCode, pricePiece: '{"L1":7}' }];
    expect(await quoteFromServer(query, { code: 200, data })).toMatchObject({ price: 7 });
  });

  // A refusal is not stored even though it carries rows, and an empty list is not stored either.
  // The unreadable price is stored first and dropped once parsing fails.
  it.each([
    ['a refusal', { code: 500, msg: '出错', data: ROWS }, { failed: true, msg: '出错' }],
    ['an unreadable price', { code: 200, data: [{ labelCode: '34', pricePiece: '{L1' }] }, { failed: true }],
    ['an empty list', { code: 200, data: [] }, { failed: false, price: 0, desc: '' }],
    ['no list', { code: 200 }, { failed: false, price: 0, desc: '' }],
  ])('asks again after %s', async (_, body, quote) => {
    const { quoteFromServer } = setUp();
    expect(await quoteFromServer(QUESTION, body)).toMatchObject(quote);
    // This lookup throws if the first answer was kept, since then no request is sent.
    expect(await quoteFromServer(QUESTION, PRICES)).toEqual({ failed: false, price: 20, desc: '20元/每题' });
  });

  it("loads a channel's whole list anew each time, also after a failure", async () => {
    const { channels, answer, quoteFromServer } = setUp();
    const wholeList = () => firstValueFrom(channels.seekPrice({ channel: '12' }, true));
    await quoteFromServer(QUESTION, PRICES);

    const failed = wholeList();
    answer({ code: 500, msg: '出错' });
    expect(await failed).toMatchObject({ msg: '出错' });

    // Two rows, then one: a remembered list would repeat the first result.
    for (const data of [[...ROWS, { labelCode: '35' }], ROWS]) {
      const loaded = wholeList();
      answer({ code: 200, data });
      expect(await loaded).toEqual({ code: 200, data });
    }
  });
});
