import type { TrackKind } from '@/records/signalling';

/** The id of the own picture's tile. The others' tiles have their user's id. */
export const LOCAL_VIEW = 'local_view';

/** Plays a call in a page: a tile for each picture, one of them small, and the others' sound. */
export class CallViews {
  private readonly tiles = new Map<string, HTMLElement>();
  private readonly sounds = new Map<string, HTMLAudioElement>();
  private smallId = LOCAL_VIEW;
  private isMuted = false;

  constructor(private readonly containerId: string) {}

  /** Starts somebody's sound or picture; null ends it. */
  play(id: string, kind: TrackKind, track: MediaStreamTrack | null): void {
    if (kind === 'audio') this.playSound(id, track);
    else this.playPicture(id, track);
  }

  setMuted(isMuted: boolean): void {
    this.isMuted = isMuted;
    this.sounds.forEach((sound) => (sound.muted = isMuted));
  }

  private playSound(id: string, track: MediaStreamTrack | null): void {
    this.sounds.get(id)?.pause();
    this.sounds.delete(id);
    if (track) this.sounds.set(id, start(Object.assign(new Audio(), { muted: this.isMuted }), track));
  }

  private playPicture(id: string, track: MediaStreamTrack | null): void {
    this.tiles.get(id)?.remove();
    this.tiles.delete(id);
    if (id === this.smallId) this.smallId = LOCAL_VIEW;
    if (track) this.tiles.set(id, this.addTile(id, track));
    this.arrange();
  }

  private addTile(id: string, track: MediaStreamTrack): HTMLElement {
    const tile = Object.assign(document.createElement('button'), { id, type: 'button', slot: 'fixed' });
    tile.setAttribute('aria-label', id === LOCAL_VIEW ? '我的画面' : '对方画面');
    tile.onclick = () => this.swap(id);
    const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
    video.classList.toggle('rear', track.getSettings().facingMode === 'environment');
    tile.append(video);
    // A covered page may hold the same id, and it stands earlier in the document.
    [...document.querySelectorAll(`#${CSS.escape(this.containerId)}`)].at(-1)?.append(tile);
    start(video, track);
    return tile;
  }

  private swap(id: string): void {
    // Who has no camera has no tile to tap for the way back.
    const isAlone = id === this.smallId && this.tiles.size === 1;
    this.smallId = isAlone ? LOCAL_VIEW : id;
    this.arrange();
  }

  private arrange(): void {
    let row = 0;
    for (const [id, tile] of this.tiles) {
      tile.className = id === this.smallId ? 'local-view' : 'pop-view';
      if (id !== this.smallId) tile.style.setProperty('--row', String(row++));
    }
  }
}

function start<Player extends HTMLMediaElement>(player: Player, track: MediaStreamTrack): Player {
  player.srcObject = new MediaStream([track]);
  player.play().catch((error: DOMException) => {
    // After a reload a browser may keep silent until the page is touched.
    if (error.name !== 'NotAllowedError') return;
    document.addEventListener('pointerup', () => start(player, track), { once: true });
  });
  return player;
}
