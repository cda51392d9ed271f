/*
 * Runs `GoodsReactions` against a scripted server and a stubbed WeChat, and checks the requests
 * sent as well as the marks shown afterwards. Most tests start a tap without awaiting it, because
 * its promise settles only after the test has answered the request. The counts and flags live in
 * the root `GoodsMarks`, which some tests reach directly to play another list or screen.
 */
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { withScriptedServer } from '../../testing/scripted-server';
import type { GoodsInfo } from '@/records/goods';
import { GlobalData } from '@/services/core/global-data';
import { WechatService } from '@/services/native/wechat.service';
import { GoodsMarks } from './goods-marks';
import { GoodsReactions } from './goods-reactions';

/**
 * Covers three things at once: the script's text must vanish, the paragraphs must stay apart, and
 * `&lt;` must become `<`, giving "先画图 1 < 2".
 */
const content = '<p>先<b>画图</b></p><script>steal()</script><p>1 &lt; 2</p>';
/**
 * Without `favorites`, `countOf` starts from 0, so one tap gives 1.
 */
const goods = { id: '7', title: '最值', content, logo: 'a.jpg,b.jpg', goodjob: 5, share: 0 } as GoodsInfo;

function setUp({ inShell = true } = {}) {
  // The error arrives as a value, not as a failure of the stream, so `share` goes on to count.
  const wechat = { isWechatInstalled: () => of(inShell), share: vi.fn(() => of(new Error('cancelled'))) };
  const providers = [{ provide: WechatService, useValue: wechat }];
  return { wechat, ...withScriptedServer(() => new GoodsReactions(), providers) };
}

describe('GoodsReactions', () => {
  it('likes once on a double tap, keeps the like after a refusal, and believes a newer record', async () => {
    const { subject: reactions, agree, refuse } = setUp();
    void reactions.toggle(goods, 'goodjob');
    // No answer has come yet, so this tap wants ADD as well; the single body expected below shows
    // that it sends nothing.
    void reactions.toggle(goods, 'goodjob');
    expect(await agree('/velko/goods/goodjob')).toEqual([{ goodsId: '7', kinds: 'ADD' }]);
    void reactions.toggle(goods, 'goodjob');
    expect(await refuse('/velko/goods/goodjob')).toEqual([{ goodsId: '7', kinds: 'DEL' }]);
    // The refused DEL returns before `set` and `count`, so the like and 5 + 1 = 6 remain.
    expect(reactions.marked(goods)).toMatchObject({ goodjobFlag: true, goodjob: 6, favoritesFlag: false });
    reactions.load([{ ...goods, goodjob: 9 }]);
    expect(reactions.marked(goods).goodjob).toBe(9);
  });

  it("doesn't count a like again that was tapped before the marks had come", async () => {
    const { subject: reactions, agree, take } = setUp();
    const other = { ...goods, id: '8' };
    reactions.load([goods, other]);
    void reactions.toggle(goods, 'goodjob');
    expect(await agree('/velko/goods/loadGoodjob', [{ goodsId: 7 }])).toEqual([{ goodsId: '7,8' }]);
    // The tap waited for the lookup, found goods 7 liked already and returned before its request,
    // so the count stays 5.
    expect(await take('/velko/goods/goodjob')).toEqual([]);
    expect(reactions.marked(goods)).toMatchObject({ goodjobFlag: true, goodjob: 5 });
    expect(reactions.marked(other).goodjobFlag).toBe(false);
  });

  it('counts a like once that a list has brought before its answer', async () => {
    const { subject: reactions, take } = setUp();
    void reactions.toggle(goods, 'goodjob');
    const [like] = await take('/velko/goods/goodjob');
    // The tap noted 5 as `former`; finding 6 now, `count` leaves it, where adding would give 7.
    TestBed.inject(GoodsMarks).note([{ ...goods, goodjob: 6 }]);
    like.flush({ code: 200 });
    await vi.waitFor(() => expect(reactions.marked(goods)).toMatchObject({ goodjobFlag: true, goodjob: 6 }));
  });

  it('shows a tap on every screen, as long as its user is there', async () => {
    const { subject: reactions, agree } = setUp();
    const beneath = TestBed.runInInjectionContext(() => new GoodsReactions());
    void reactions.toggle(goods, 'favorites');
    await agree('/velko/goods/favorite');
    expect(beneath.marked(goods)).toMatchObject({ favoritesFlag: true, favorites: 1 });
    // Flags are keyed by user id, counts are not, so only the flag goes.
    TestBed.inject(GlobalData).updateUserProfile({ userId: 'another' });
    expect(beneath.marked(goods)).toMatchObject({ favoritesFlag: false, favorites: 1 });
  });

  it('shares a card in plain text, and counts it even when it is cancelled', async () => {
    const { subject: reactions, wechat, agree } = setUp();
    void reactions.share(goods);
    await agree('/velko/goods/addShare');
    const message = expect.objectContaining({ description: '先画图 1 < 2', thumb: 'a.jpg' });
    expect(wechat.share).toHaveBeenCalledExactlyOnceWith({ message, scene: 0 });
    expect(reactions.marked(goods).share).toBe(1);
  });

  it('counts no share outside the shell', async () => {
    const { subject: reactions, utils, take } = setUp({ inShell: false });
    // Can be awaited directly, since it ends before any request.
    await reactions.share(goods);
    expect(utils.showToast).toHaveBeenCalledWith('分享需要在App内进行，并已安装微信');
    expect(await take('/velko/goods/addShare')).toEqual([]);
  });
});
