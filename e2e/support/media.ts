import { expect, type Locator, type Page } from '@playwright/test';

/** What `watchMedia` has seen in a page. */
export interface MediaLog {
  /** Every track that a camera or microphone has given. */
  tracks: MediaStreamTrack[];
  connections: RTCPeerConnection[];
  players: HTMLMediaElement[];
  /** While set, the camera takes until this to open. */
  camera?: Promise<void>;
  releaseCamera?: () => void;
}

declare global {
  const mediaLog: MediaLog;
}

/** Keeps a log of the page's devices, peer connections and players. Call it before the page opens the app. */
export async function watchMedia(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const log: MediaLog = { tracks: [], connections: [], players: [] };
    Object.assign(window, { mediaLog: log });
    const { getUserMedia } = MediaDevices.prototype;
    MediaDevices.prototype.getUserMedia = async function (wanted) {
      if (wanted?.video) await log.camera;
      const stream = await getUserMedia.call(this, wanted);
      log.tracks.push(...stream.getTracks());
      return stream;
    };
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      log.players.push(this);
      return play.call(this);
    };
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        log.connections.push(this);
      }
    };
  });
}

/** Takes the microphone or the camera away from the page, as when it is pulled out. */
export async function unplug(page: Page, device: 'audio' | 'video'): Promise<void> {
  await page.evaluate((kind) => {
    const track = mediaLog.tracks.findLast((one) => one.kind === kind);
    track?.stop();
    track?.dispatchEvent(new Event('ended'));
  }, device);
}

/** The state of every track that the page has ever got from its microphone and its camera. */
export function devices(page: Page): Promise<Record<'audio' | 'video', MediaStreamTrackState[]>> {
  return page.evaluate(() => {
    const states = (kind: string) => mediaLog.tracks.filter((t) => t.kind === kind).map((t) => t.readyState);
    return { audio: states('audio'), video: states('video') };
  });
}

/** The second from which the player that was started last is heard; none until it sounds. */
export function heardFrom(page: Page): Promise<number | undefined> {
  return page.evaluate(() => {
    const played = mediaLog.players.at(-1)?.played;
    // It may sound for an instant before it is told its place.
    return played?.length ? played.start(played.length - 1) : undefined;
  });
}

/** Keeps the camera from opening until the answered function is called. */
export async function holdCamera(page: Page): Promise<() => Promise<void>> {
  await page.evaluate(() => void (mediaLog.camera = new Promise((resolve) => (mediaLog.releaseCamera = resolve))));
  return () => page.evaluate(() => mediaLog.releaseCamera?.());
}

/** Waits until the tile shows a picture that moves on. */
export async function expectPicture(tile: Locator): Promise<void> {
  const video = tile.locator('video');
  await expect(video).toBeVisible();
  const frames = () => video.evaluate((v: HTMLVideoElement) => v.getVideoPlaybackQuality().totalVideoFrames);
  await expect.poll(frames).toBeGreaterThan((await frames()) + 2);
}

/** Waits until an audible player of the page has played sound, not silence, from an open peer connection. */
export async function expectSound(page: Page): Promise<void> {
  const isHeard = async () => {
    const audible = mediaLog.players.filter((player) => !player.paused && !player.muted);
    const tracks = audible.flatMap(({ srcObject }) =>
      srcObject instanceof MediaStream ? srcObject.getAudioTracks() : [],
    );
    const open = mediaLog.connections.filter(({ connectionState }) => connectionState === 'connected');
    const receivers = open.flatMap((connection) => connection.getReceivers()).filter((r) => tracks.includes(r.track));
    let energy = 0;
    for (const receiver of receivers) (await receiver.getStats()).forEach((s) => (energy += s.totalAudioEnergy ?? 0));
    return energy > 0;
  };
  await expect.poll(() => page.evaluate(isHeard), 'sound from the other side').toBe(true);
}
