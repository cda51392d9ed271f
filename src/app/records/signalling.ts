export const TRACK_KINDS = ['audio', 'video'] as const;
export type TrackKind = (typeof TRACK_KINDS)[number];

/** Calls are signalled apart from the room socket, because a chat replaces that one. */
export const CALLS_NAMESPACE = '/calls';

/** The channel of the call test page. The local server lets every logged-in user into it. */
export const TEST_CHANNEL = 'Btest';

/** What one member of a channel tells another. The server passes it on unread. */
export interface PeerSignal {
  description?: RTCSessionDescriptionInit;
  candidate?: RTCIceCandidateInit;
  /** What the sender publishes just now. */
  publishes: TrackKind[];
}

export interface SignallingRequests {
  /** The answer is the users who were there before, or null for a refusal. */
  join(request: { channel: string; token?: string }, answer: (userIds: string[] | null) => void): void;
  signal(toUserId: string, signal: PeerSignal): void;
}

export interface SignallingNews {
  signal(fromUserId: string, signal: PeerSignal): void;
  left(userId: string): void;
  /** The same user has joined on another connection, or may no longer be in the channel. */
  expelled(): void;
}
