import { Injectable, Injector, inject, signal, runInInjectionContext } from '@angular/core';
import { fetchCode, noteFailure } from '@/services/core/missing-code';
import { readStored, store } from '@/services/core/storage';
import type { BrowserCall, CallWishes } from './browser-call';
import { mayHaveSecondCamera } from './cameras';

/** Names the room in which the microphone is off in this tab, also after a reload, which phones make by themselves. */
const MUTED_ROOM_KEY = 'velko_muted_room';

/** Picture and sound of a room in a browser, where no native layer makes the call. */
@Injectable({ providedIn: 'root' })
export class AgoraService {
  private readonly injector = inject(Injector);
  /** A promise, because its code loads at first use. */
  private call?: Promise<BrowserCall | void>;
  /** Kept here, because a room's controls can be tapped before its call is prepared. */
  private wishes: CallWishes = {};
  private readonly isWithoutMicrophone = signal(false);

  /** Whether the running call has got no microphone. */
  readonly lacksMicrophone = this.isWithoutMicrophone.asReadonly();

  /** Ends the running call and prepares the next. Its pictures go into the element with this id. */
  init(ionContentId: string): void {
    const { wishes } = this;
    this.endCall();
    this.call = fetchCode(() => import('./browser-call')).then(
      ({ BrowserCall }) =>
        runInInjectionContext(this.injector, () => new BrowserCall(ionContentId, wishes, this.isWithoutMicrophone)),
      noteFailure,
    );
  }

  /** Joins the room's channel with microphone and camera. After `onLeave` it does nothing until the next `init`. */
  async joinRoom({ roomId, token }: { roomId: string; token?: string }): Promise<void> {
    await this.call?.then((call) => call?.join(roomId, token));
  }

  /** Whether the user has switched the microphone off in this room, and not left it since. */
  isMicOffIn(roomId: string): boolean {
    return readStored(MUTED_ROOM_KEY, 'sessionStorage') === roomId;
  }

  switchMicrophone(roomId: string, isMicOff: boolean): void {
    store(MUTED_ROOM_KEY, isMicOff ? roomId : null, 'sessionStorage');
    this.wishes.isMicOff = isMicOff;
    void this.call?.then((call) => call?.followMicrophoneWish());
  }

  toggleMute(): void {
    this.wishes.isMuted = !this.wishes.isMuted;
    void this.call?.then((call) => call?.followSoundWishes());
  }

  /** Answers false when there is no other camera to be had. */
  async switchCamera(): Promise<boolean> {
    const { wishes } = this;
    if (!(await mayHaveSecondCamera())) return false;
    wishes.usesOtherCamera = !wishes.usesOtherCamera;
    return (await (await this.call)?.followCameraWish()) ?? true;
  }

  onLeave(): void {
    store(MUTED_ROOM_KEY, null, 'sessionStorage');
    this.endCall();
    this.wishes = {};
  }

  private endCall(): void {
    void this.call?.then((call) => call?.leave());
    this.call = undefined;
  }
}
