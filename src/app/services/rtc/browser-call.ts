import { inject } from '@angular/core';
import { PERMISSION_REFUSED_TEXT } from '@/services/core/permissions';
import { Overlays } from '@/services/core/overlays';
import { CallViews, LOCAL_VIEW } from './call-views';
import { PeerClient } from './peer-client';
import type { RtcClient } from './rtc-client';
import { TRACK_KINDS, type TrackKind } from '@/records/signalling';

/** A device that takes longer is probably waiting for a permission that the user has overlooked. */
const LATE_DEVICE_MS = 8000;

/** One call from its preparation to its end: the own devices, the service that carries them, and what is shown. */
export class BrowserCall {
  private readonly overlays = inject(Overlays);
  private readonly views: CallViews;
  private readonly client: RtcClient = new PeerClient({
    remoteTrack: (userId, kind, track) => this.views.play(userId, kind, track),
    expelled: () => this.leave(),
  });
  private readonly tracks: MediaStreamTrack[] = [];
  private state: 'ready' | 'joined' | 'left' = 'ready';
  private hasComplained = false;

  constructor(containerId: string) {
    this.views = new CallViews(containerId);
  }

  async join(channel: string, token?: string): Promise<void> {
    if (this.state !== 'ready') return;
    this.state = 'joined';
    if (!(await this.client.join(channel, token))) return;
    // Each on its own, so that a missing camera doesn't take the voice with it.
    await Promise.all(TRACK_KINDS.map((kind) => this.publishDevice(kind)));
  }

  leave(): void {
    this.state = 'left';
    this.tracks.forEach((track) => track.stop());
    this.client.leave();
    this.views.play(LOCAL_VIEW, 'video', null);
  }

  private async publishDevice(kind: TrackKind): Promise<void> {
    const track = await this.openDevice(kind);
    if (!track) return this.complain();
    if (this.state === 'left') return track.stop();
    this.tracks.push(track);
    this.client.publish(track);
    if (kind === 'video') this.views.play(LOCAL_VIEW, kind, track);
    // Unplugged, or the permission was taken back.
    track.onended = () => {
      this.client.unpublish(kind);
      this.views.play(LOCAL_VIEW, kind, null);
      this.complain();
    };
  }

  private async openDevice(kind: TrackKind): Promise<MediaStreamTrack | undefined> {
    const late = setTimeout(() => this.complain(), LATE_DEVICE_MS);
    try {
      return (await navigator.mediaDevices.getUserMedia({ [kind]: true })).getTracks()[0];
    } catch (error) {
      return void console.warn(kind, error);
    } finally {
      clearTimeout(late);
    }
  }

  private complain(): void {
    if (this.hasComplained || this.state === 'left') return;
    this.hasComplained = true;
    this.overlays.showToast(PERMISSION_REFUSED_TEXT);
  }
}
