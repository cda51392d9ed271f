import { inject } from '@angular/core';
import { environment } from '@env/environment';
import { getUuid } from '@/basics/texts';
import { GlobalData } from '@/services/core/global-data';
import { Line } from '@/services/net/line';
import { Peer, kindOf } from './peer';
import type { RtcClient, RtcListener } from './rtc-client';
import { type TrackKind, CALLS_NAMESPACE, type SignallingNews, type SignallingRequests } from '@/records/signalling';

/** A call over the browser's own peer connections: one to each other member, signalled through the socket server. */
export class PeerClient implements RtcClient {
  private readonly profile = inject(GlobalData).userProfile;
  private readonly line = new Line<SignallingNews, SignallingRequests>(
    new URL(CALLS_NAMESPACE, GlobalData.websocketUrl).href,
    () => ({ token: this.profile().token }),
  );
  private readonly socket = this.line.socket;
  private readonly peers = new Map<string, Peer>();
  private readonly published = new Map<TrackKind, MediaStreamTrack>();
  /** A page's first connection is slow to make, so it is made before anybody waits for it. */
  private spare?: RTCPeerConnection = newConnection();
  private request?: { channel: string; token?: string };
  private readonly entryId = getUuid(16);
  private readonly enteredAt = Date.now();
  private answerJoin?: (isIn: boolean) => void;

  constructor(private readonly listener: RtcListener) {
    this.socket
      .on('connect', () => this.enter())
      .on('connect_error', () => this.socket.active || listener.expelled())
      .on('expelled', () => listener.expelled())
      .on('signal', (userId, signal) => (this.peers.get(userId) ?? this.meet(userId)).receive(signal))
      .on('left', (userId) => this.part(userId));
  }

  join(channel: string, token?: string): Promise<boolean> {
    this.request = { channel, token };
    if (this.socket.connected) this.enter();
    return new Promise((resolve) => (this.answerJoin = resolve));
  }

  publish(track: MediaStreamTrack): void {
    this.published.set(kindOf(track), track);
    this.peers.forEach((peer) => peer.republish());
  }

  unpublish(kind: TrackKind): void {
    this.published.delete(kind);
    this.peers.forEach((peer) => peer.republish());
  }

  leave(): void {
    this.line.close();
    this.partFromAll();
    this.spare?.close();
    this.answerJoin?.(false);
  }

  /** Also after every lost line: the others have given this member up by then, so it comes as a newcomer. */
  private enter(): void {
    const { request } = this;
    if (!request) return;
    this.partFromAll();
    const entry = { entryId: this.entryId, age: Date.now() - this.enteredAt };
    this.socket.emit('join', { ...request, ...entry }, (userIds) => {
      if (!userIds) return this.listener.expelled();
      // A lesson outlasts the channel's token; from now on the login vouches for the user.
      this.request = { channel: request.channel };
      userIds.forEach((userId) => this.meet(userId).offer());
      this.answerJoin?.(true);
    });
  }

  private meet(userId: string): Peer {
    this.part(userId);
    const peer = new Peer(this.spare ?? newConnection(), {
      published: this.published,
      send: (signal) => this.socket.connected && this.socket.emit('signal', userId, signal),
      remoteTrack: (kind, track) => this.listener.remoteTrack(userId, kind, track),
      unreachable: () => this.listener.unreachable(),
    });
    this.spare = undefined;
    this.peers.set(userId, peer);
    return peer;
  }

  private part(userId: string): void {
    this.peers.get(userId)?.close();
    this.peers.delete(userId);
  }

  private partFromAll(): void {
    this.peers.forEach((_, userId) => this.part(userId));
  }
}

function newConnection(): RTCPeerConnection {
  return new RTCPeerConnection({ iceServers: environment.iceServers, bundlePolicy: 'max-bundle' });
}
