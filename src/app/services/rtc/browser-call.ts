import { inject, type WritableSignal } from '@angular/core';
import { PERMISSION_REFUSED_TEXT } from '@/services/core/permissions';
import { Overlays } from '@/services/core/overlays';
import { CallViews, LOCAL_VIEW } from './call-views';
import { otherCamera } from './cameras';
import { PeerClient } from './peer-client';
import type { RtcClient } from './rtc-client';
import { TRACK_KINDS, type TrackKind } from '@/records/signalling';

/** Devices open more slowly than a call connects. So they start shortly before the join, which comes after 2 s. */
const DEVICES_DELAY_MS = 1500;
/** A device that takes longer is probably waiting for a permission that the user has overlooked. */
const LATE_DEVICE_MS = 8000;
/** A device that ends sooner isn't replaced, because the next one may do the same, without end. */
const LASTING_DEVICE_MS = 5000;

const UNREACHABLE_TEXT = '声音和画面连接不上，可先在白板上书写，或换个网络重试';
const UNREACHABLE_TOAST_MS = 6000;

/** What the user has set with the call's controls. */
export interface CallWishes {
  isMicOff?: boolean;
  isMuted?: boolean;
  usesOtherCamera?: boolean;
}

/** One call from its preparation to its end: the own devices, the service that carries them, and what is shown. */
export class BrowserCall {
  private readonly overlays = inject(Overlays);
  private readonly views: CallViews;
  private readonly client: RtcClient = new PeerClient({
    remoteTrack: (userId, kind, track) => this.views.play(userId, kind, track),
    expelled: () => this.leave(),
    unreachable: () => this.reportUnreachable(),
  });
  private readonly tracks = new Map<TrackKind, MediaStreamTrack>();
  private state: 'ready' | 'joined' | 'left' = 'ready';
  private hasComplained = false;
  private isKnownUnreachable = false;
  private hasOtherCamera = false;
  private readonly waiting = setTimeout(() => this.openDevices(), DEVICES_DELAY_MS);
  /** The camera's openings, one after the other. Missing until the devices are wanted. */
  private cameraSteps?: Promise<boolean>;

  constructor(
    containerId: string,
    private readonly wishes: CallWishes,
    private readonly lacksMicrophone: WritableSignal<boolean>,
  ) {
    this.views = new CallViews(containerId);
    this.followSoundWishes();
  }

  async join(channel: string, token?: string): Promise<void> {
    if (this.state !== 'ready') return;
    this.state = 'joined';
    if (await this.client.join(channel, token)) this.openDevices();
  }

  followSoundWishes(): void {
    const microphone = this.tracks.get('audio');
    if (microphone) microphone.enabled = !this.wishes.isMicOff;
    this.views.setMuted(!!this.wishes.isMuted);
  }

  /** Whoever switches a missing microphone on may have allowed it since, and the camera with it. */
  followMicrophoneWish(): void {
    this.followSoundWishes();
    if (this.wishes.isMicOff || !this.lacksMicrophone()) return;
    this.lacksMicrophone.set(false);
    this.hasComplained = false;
    this.open('audio');
    if (!this.tracks.has('video')) this.open('video');
  }

  /** Answers false when the camera that is wished for can't be had. */
  async followCameraWish(): Promise<boolean> {
    this.cameraSteps = this.cameraSteps?.then(async () => {
      if (this.state === 'left' || !this.tracks.has('video')) return false;
      if (this.hasOtherCamera === !!this.wishes.usesOtherCamera) return true;
      // A phone opens only one camera at a time.
      this.tracks.get('video')?.stop();
      return this.publishCamera();
    });
    return this.cameraSteps ?? true;
  }

  leave(): void {
    this.state = 'left';
    this.lacksMicrophone.set(false);
    clearTimeout(this.waiting);
    this.tracks.forEach((track) => track.stop());
    this.client.leave();
    this.views.play(LOCAL_VIEW, 'video', null);
  }

  /** Each on its own, so that a missing camera doesn't take the voice with it. */
  private openDevices(): void {
    if (!this.cameraSteps) TRACK_KINDS.forEach((kind) => this.open(kind));
  }

  private open(kind: TrackKind): void {
    if (kind === 'audio') void this.publishDevice(kind);
    else this.cameraSteps = this.publishCamera();
  }

  /** Falls back on the first camera, and answers whether the wish was met. */
  private async publishCamera(): Promise<boolean> {
    const wantsOther = !!this.wishes.usesOtherCamera;
    const other = wantsOther ? await this.openDevice('video', await otherCamera()) : undefined;
    this.hasOtherCamera = !!other;
    if (wantsOther && !other) this.wishes.usesOtherCamera = false;
    await this.publishDevice('video', other);
    return this.hasOtherCamera === wantsOther;
  }

  private async publishDevice(kind: TrackKind, opened?: MediaStreamTrack): Promise<void> {
    const track = opened ?? (await this.openDevice(kind, true));
    if (this.state === 'left') return track?.stop();
    if (!track) return this.loseDevice(kind);
    // A second try may have been quicker than the first, which waited for its permission.
    this.tracks.get(kind)?.stop();
    this.tracks.set(kind, track);
    if (kind === 'audio') this.lacksMicrophone.set(false);
    this.followSoundWishes();
    this.client.publish(track);
    if (kind === 'video') this.views.play(LOCAL_VIEW, kind, track);
    const openedAt = performance.now();
    // Unplugged, or the permission was taken back. Another device may take over.
    track.onended = () => (performance.now() - openedAt < LASTING_DEVICE_MS ? this.loseDevice(kind) : this.open(kind));
  }

  private loseDevice(kind: TrackKind): void {
    // Of two tries one may fail.
    if (this.tracks.get(kind)?.readyState === 'live') return;
    if (this.tracks.delete(kind)) {
      this.hasComplained = false;
      this.client.unpublish(kind);
      this.views.play(LOCAL_VIEW, kind, null);
    }
    this.reportMissing(kind);
  }

  private async openDevice(
    kind: TrackKind,
    which: true | MediaTrackConstraints,
  ): Promise<MediaStreamTrack | undefined> {
    if (this.state === 'left') return undefined;
    const late = setTimeout(() => this.reportMissing(kind), LATE_DEVICE_MS);
    try {
      return (await navigator.mediaDevices.getUserMedia({ [kind]: which })).getTracks()[0];
    } catch (error) {
      return void console.warn(kind, error);
    } finally {
      clearTimeout(late);
    }
  }

  private reportMissing(kind: TrackKind): void {
    if (this.state === 'left') return;
    if (kind === 'audio') this.lacksMicrophone.set(true);
    if (this.hasComplained) return;
    this.hasComplained = true;
    this.overlays.showToast(PERMISSION_REFUSED_TEXT);
  }

  /** Once is enough, however often the other one comes back and tries again. */
  private reportUnreachable(): void {
    if (this.isKnownUnreachable) return;
    this.isKnownUnreachable = true;
    this.overlays.showToast(UNREACHABLE_TEXT, 'top', UNREACHABLE_TOAST_MS);
  }
}
