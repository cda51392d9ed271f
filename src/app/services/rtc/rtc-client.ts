import type { TrackKind } from '@/records/signalling';

/** All that the app needs of an audio/video service, for one call. A hosted service would implement just this. */
export interface RtcClient {
  /** Answers whether the user was let into the channel. */
  join(channel: string, token?: string): Promise<boolean>;
  /** Sends a track to everybody who is in the channel or comes later, in place of an earlier one of its kind. */
  publish(track: MediaStreamTrack): void;
  unpublish(kind: TrackKind): void;
  leave(): void;
}

/** What a client tells the app. */
export interface RtcListener {
  /** Another user's sound or picture has begun, or with null has ended. */
  remoteTrack(userId: string, kind: TrackKind, track: MediaStreamTrack | null): void;
  /** The service has put the user out of the channel. */
  expelled(): void;
  /** Nothing gets through to another member. */
  unreachable(): void;
}
