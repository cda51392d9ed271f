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

/** Of two devices of one user the call belongs to the one that entered last, also when the other joins later. */
export interface JoinRequest {
  channel: string;
  token?: string;
  /** Names this entry, which joins again after every lost line. */
  entryId?: string;
  /** How long ago it was, in milliseconds. */
  age?: number;
}

export interface SignallingRequests {
  /** The answer is the users who were there before, or null for a refusal. */
  join(request: JoinRequest, answer: (userIds: string[] | null) => void): void;
  signal(toUserId: string, signal: PeerSignal): void;
}

export interface SignallingNews {
  signal(fromUserId: string, signal: PeerSignal): void;
  left(userId: string): void;
  /** The same user has joined on another connection, or may no longer be in the channel. */
  expelled(): void;
}
