/*
 * Tests the connection behind workbench.net without a lesson around it: rejoining after a restart,
 * sending while it closes, replacement, growing delays and the request to talk. A page enters the
 * room through enterRoom, which collects what it hears, and sends with say. Where the traffic
 * itself matters, tapSockets sits between page and server and notes the events sent on each
 * connection. It has to be in place before the page loads, so those pages are opened with a null
 * path.
 */
import type { Page, WebSocketRoute } from '@playwright/test';
import { TEST_CHANNEL } from '@/records/signalling';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';

const { pupil, teacher } = PEOPLE;
const roomId = TEST_CHANNEL;
/** A page that opens no socket by itself. */
const path = '/#/agora';
/**
 * The JOIN button shows that the app has loaded, which the calls on workbench need.
 */
const ready = (page: Page) => page.getByRole('button', { name: 'JOIN' }).waitFor();

/** Opens the room socket as a chat does, and keeps what it hears: chat texts, and who joins. */
async function enterRoom(page: Page, person: { id: string }): Promise<() => Promise<string[]>> {
  await ready(page);
  // The handle keeps the array alive in the page. Calling jsonValue later copies what has been
  // heard up to then, so the caller gets a function and not a fixed list.
  const heard = await page.evaluateHandle(
    ({ roomId, userId }) => {
      const heard: string[] = [];
      workbench.net.addEventListener('EVNET_CHAT', (line) => heard.push(Reflect.get(line, 'txt')));
      workbench.net.addEventListener('EVNET_SKETCHPAD', (join) => heard.push(`${join.userId} joins`));
      workbench.net.init(roomId, userId);
      return heard;
    },
    { roomId, userId: person.id },
  );
  // The listeners are added before init, so the page hears its own join. Waiting for it means that
  // nobody speaks before being in the room.
  await expect.poll(() => heard.jsonValue()).toContain(`${person.id} joins`);
  return () => heard.jsonValue();
}

const say = (page: Page, txt: string) =>
  page.evaluate((line) => workbench.net.sendChat(line), { relationId: roomId, fromUserId: '', txt });

/** Stands between the page and the socket server, with what the page has sent on each of its connections. */
async function tapSockets(page: Page) {
  const lines: { route: WebSocketRoute; sent: string[]; isOpen: boolean }[] = [];
  await page.routeWebSocket(/socket\.io/, (route) => {
    const line = { route, sent: [] as string[], isOpen: true };
    const server = route.connectToServer();
    lines.push(line);
    // Setting this handler ends the automatic forwarding from page to server, so the message has
    // to be passed on by hand. The way back stays automatic.
    route.onMessage((message) => {
      // Only named events are kept: a packet that starts with 42["chat" gives chat, while pings
      // and handshakes don't match.
      const event = /^42\["([\w-]+)"/.exec(String(message))?.[1];
      if (event) line.sent.push(event);
      server.send(message);
    });
    // A close handler likewise ends the automatic closing of the far side, so the server's end is
    // closed here.
    route.onClose(() => {
      line.isOpen = false;
      void server.close();
    });
  });
  await page.goto(path);
  await ready(page);
  return lines;
}

test('after a restart of the server both are back in their room without a reload', async ({ user, server }) => {
  const [one, other] = await Promise.all([user(pupil, { path }), user(teacher, { path })]);
  const [heardByOne, heardByOther] = await Promise.all([enterRoom(one, pupil), enterRoom(other, teacher)]);

  await server.kill();
  await server.start();
  // One join comes from enterRoom, the second from the return after the restart, so 2 means that
  // the page rejoined by itself.
  const rejoins = async () => (await heardByOther()).filter((text) => text === `${teacher.id} joins`);
  await expect.poll(rejoins).toHaveLength(2);
  await say(one, '还在吗');
  await expect.poll(heardByOther).toContain('还在吗');
  await say(other, '在');
  await expect.poll(heardByOne).toContain('在');
});

test('a line sent in the same breath as opening and closing arrives, and a later send reopens', async ({ user }) => {
  const [one, other] = await Promise.all([user(pupil, { path: null }), user(teacher, { path })]);
  const [lines, heard] = await Promise.all([tapSockets(one), enterRoom(other, teacher)]);

  // All three calls run in one go, before the socket has had time to open. The line must still get
  // out ahead of the close.
  await one.evaluate(
    ({ roomId, userId }) => {
      workbench.net.init(roomId, userId);
      workbench.net.sendChat({ relationId: roomId, fromUserId: userId, txt: '再见' });
      workbench.net.exit();
    },
    { roomId, userId: pupil.id },
  );
  await expect.poll(heard).toContain('再见');
  // The array must hold exactly one connection, and it carries the chat alone, without online or
  // join-room.
  await expect.poll(() => lines).toMatchObject([{ sent: ['chat'], isOpen: false }]);

  await say(one, '又来了');
  // The line is heard before the sender's join because the reopened connection sends chat first,
  // then online and join-room.
  await expect.poll(heard).toEqual([`${teacher.id} joins`, '再见', '又来了', `${pupil.id} joins`]);
  await one.evaluate(() => workbench.net.logout());
  await expect.poll(() => lines[1]).toMatchObject({ sent: ['chat', 'online', 'join-room', 'logout'], isOpen: false });
});

test('a new room replaces the connection, and the end of the login closes it for good', async ({ user }) => {
  const page = await user(pupil, { path: null });
  const lines = await tapSockets(page);
  await enterRoom(page, pupil);
  await enterRoom(page, pupil);
  // Two entries make two connections, and the first is closed once the second has taken over.
  await expect.poll(() => lines).toMatchObject([{ isOpen: false }, { isOpen: true }]);

  await page.evaluate(() => workbench.globalData.updateUserProfile({ token: null }));
  // Still two connections, both closed: the end of the login must not lead to a third.
  await expect.poll(() => lines).toMatchObject([{ isOpen: false }, { isOpen: false }]);
});

test.describe('with a page whose clock is wound by hand', () => {
  // An hour, so that the server doesn't give up on a page whose own time stands still.
  test.use({ serverEnv: { SOCKET_TIMEOUT_MS: '3600000' } });

  test('a socket that the server closes comes back ever later, and soon again once it has lasted', async ({ user }) => {
    const page = await user(pupil, { path: null, clock: true });
    const lines = await tapSockets(page);
    // The library takes the class from the page when its code loads, so this counts every opening as it begins.
    const opened = await page.evaluateHandle(() => {
      const times: number[] = [];
      window.WebSocket = new Proxy(WebSocket, {
        construct(Socket, [url, protocols]) {
          if (String(url).includes('socket.io')) times.push(Date.now());
          return new Socket(url, protocols);
        },
      });
      return times;
    });
    // The clock can only be paused at a time ahead, hence the extra minute. From here the page's
    // time moves only through runFor.
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 60_000));
    await page.evaluate(() => workbench.net.login());

    const delays = [];
    // How long each of four connections lasts in page time before the server closes it.
    for (const [index, lasts] of [0, 0, 0, 10_000].entries()) {
      await expect.poll(() => lines[index]?.sent).toEqual(['online']);
      await page.clock.runFor(lasts);
      // The packet by which a server closes a socket.
      lines[index].route.send('41');
      await expect.poll(() => lines[index].isOpen).toBe(false);
      const closed = await page.evaluate(() => Date.now());
      await page.clock.runFor(2000);
      // The opening at index 0 belongs to the login, so the close of connection 0 is answered by
      // opening 1. The 2000 ms run above just covers the longest delay expected.
      delays.push((await opened.jsonValue())[index + 1] - closed);
    }
    // The wait doubles from 500 to 1000 to 2000. The fourth connection lasted 10 seconds, so it
    // starts over at 500 instead of 4000.
    expect(delays).toEqual([500, 1000, 2000, 500]);
  });
});

test('another client’s request to talk: unreachable, refused, accepted', async ({ user }) => {
  const [caller, callee] = await Promise.all([user(teacher, { path }), user(pupil, { path })]);
  const ask = () => caller.evaluate((toUserId) => workbench.net.transfer({ code: 'call', toUserId }), pupil.id);
  await enterRoom(caller, teacher);
  // The callee's page is open but hasn't entered the room, so the request finds nobody.
  await Promise.all([expectToast(caller, '对方不在线,连线失败！'), ask()]);

  await enterRoom(callee, pupil);
  await ask();
  await Promise.all([
    expectToast(caller, '对方正忙，请稍后再尝试！'),
    answerAlert(callee, { header: '呼叫转入', message: '您有人找啦，是否接通?' }, '拒绝'),
  ]);

  await ask();
  await answerAlert(callee, { header: '呼叫转入' }, '接通');
  await expectRoute(callee, new RegExp(`^/tutor\\?roomId=[012]{10}&remoteId=${teacher.id}&initiator=0`));
  // Taken from the callee's address, so that the caller is required to land in the very same room,
  // with the opposite initiator value.
  const room = /roomId=\d+/.exec(callee.url())?.[0];
  await expectRoute(caller, new RegExp(`^/tutor\\?${room}&remoteId=${pupil.id}&initiator=1`));
});
