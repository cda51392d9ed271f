import { TRACK_KINDS, type TrackKind, type PeerSignal } from '@/records/signalling';
import { isFirefox } from '@/services/core/device';

/** Every browser has these. Offering the other forty only makes both sides slower to agree. */
const CODECS = /\/(opus|vp8|rtx)$/i;

const codecsFor = (kind: TrackKind) =>
  RTCRtpReceiver.getCapabilities(kind)?.codecs.filter(({ mimeType }) => CODECS.test(mimeType)) ?? [];

/** What a peer needs of the call it belongs to. */
export interface PeerHost {
  published: ReadonlyMap<TrackKind, MediaStreamTrack>;
  send(signal: PeerSignal): void;
  remoteTrack(kind: TrackKind, track: MediaStreamTrack | null): void;
  unreachable(): void;
}

/** Where a network lets nothing through, a browser may never call a connection failed. */
const PATIENCE_MS = 15_000;

/**
 * The connection to one other member. Only the newcomer offers, one line for sound and one for picture; from then on
 * tracks are merely swapped in. So offers never cross, and a late camera needs no new negotiation.
 */
export class Peer {
  private readonly received = new Set<TrackKind>();
  private steps: Promise<unknown> = Promise.resolve();
  private readonly waiting = setTimeout(() => {
    if (this.connection.connectionState !== 'connected') this.host.unreachable();
  }, PATIENCE_MS);

  constructor(
    private readonly connection: RTCPeerConnection,
    private readonly host: PeerHost,
  ) {
    connection.onicecandidate = ({ candidate }) => candidate && this.tell({ candidate: candidate.toJSON() });
  }

  offer(): void {
    const { connection } = this;
    for (const kind of TRACK_KINDS) {
      const line = connection.addTransceiver(kind);
      // Firefox goes on speaking of the codecs that it leaves out, and other browsers refuse to read such an offer.
      if (!isFirefox()) line.setCodecPreferences?.(codecsFor(kind));
    }
    this.inTurn(() => Promise.all([this.feed(), this.describe()]));
    connection.onconnectionstatechange = () => {
      if (connection.connectionState !== 'failed') return;
      connection.restartIce();
      this.inTurn(() => this.describe());
    };
  }

  receive({ description, candidate, publishes }: PeerSignal): void {
    this.inTurn(async () => {
      if (candidate) return this.connection.addIceCandidate(candidate);
      if (description) await this.connection.setRemoteDescription(description);
      if (description?.type === 'offer') {
        for (const line of this.connection.getTransceivers()) line.direction = 'sendrecv';
        await Promise.all([this.feed(), this.describe()]);
      }
      if (!this.isClosed) this.report(publishes);
    });
  }

  /** Call it when what is published has changed. */
  republish(): void {
    this.inTurn(async () => {
      await this.feed();
      this.tell({});
    });
  }

  close(): void {
    clearTimeout(this.waiting);
    this.report([]);
    this.connection.close();
  }

  private get isClosed(): boolean {
    return this.connection.signalingState === 'closed';
  }

  private feed(): Promise<unknown> {
    const lines = this.connection.getTransceivers();
    return Promise.all(
      lines.map(({ sender, receiver }) => sender.replaceTrack(this.host.published.get(kindOf(receiver.track)) ?? null)),
    );
  }

  private async describe(): Promise<void> {
    await this.connection.setLocalDescription();
    this.tell({ description: this.connection.localDescription?.toJSON() });
  }

  /** A line has its track from the start, sent or not, so only the other side's word says what there is to play. */
  private report(publishes: TrackKind[]): void {
    for (const { track } of this.connection.getReceivers()) {
      const kind = kindOf(track);
      const isOn = publishes.includes(kind);
      if (isOn === this.received.has(kind)) continue;
      if (isOn) this.received.add(kind);
      else this.received.delete(kind);
      this.host.remoteTrack(kind, isOn ? track : null);
    }
  }

  private tell(signal: Omit<PeerSignal, 'publishes'>): void {
    if (!this.isClosed) this.host.send({ ...signal, publishes: [...this.host.published.keys()] });
  }

  private inTurn(step: () => Promise<unknown>): void {
    this.steps = this.steps.then(step).catch((error: unknown) => this.isClosed || console.warn(error));
  }
}

export function kindOf(track: MediaStreamTrack): TrackKind {
  return track.kind as TrackKind;
}
