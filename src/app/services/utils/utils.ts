import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { getUuid } from '@/basics/texts';
import { toDecimal, type Maybe } from '@/basics/values';
import { PageLinks } from '@/services/core/page-link';
import { documentItem, itemsOf, type MediaItem } from '@/services/media/media-item';
import { NativeService } from '@/services/native/native.service';
import { Overlays } from '@/services/core/overlays';
import { getCurrentOS, getCurrentOsName, isAndroid } from '@/services/core/device';
import { copyToClipboard, downloadFile, openUrl, tabsHidden } from './page';

/** How a live room is entered. */
export interface RoomEntry {
  /** Names the room, its socket room and its audio/video channel. */
  roomId: string;
  type: 'answer' | 'call' | 'buy';
  /** The id of the question, call or goods. */
  key?: string;
  /** "1" for the side that accepts or grabs, "0" for the caller or asker. */
  initiator: '0' | '1';
}

/** The helpers that every page uses. They live in the small files beside this one. */
@Injectable({ providedIn: 'root' })
export class Utils {
  static readonly getCurrentOS = getCurrentOS;
  static readonly getCurrentOsName = getCurrentOsName;
  static readonly isAndroid = isAndroid;
  static readonly getUuid = getUuid;
  static readonly toDecimal = toDecimal;
  static readonly copyToClipboard = copyToClipboard;
  static readonly openUrl = openUrl;
  static readonly hideTabs = () => tabsHidden.set(true);
  static readonly showTabs = () => tabsHidden.set(false);

  private readonly overlays = inject(Overlays);
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  private readonly router = inject(Router);
  private readonly timePeriodToExit = 2000;
  private lastTimeBackPress = 0;

  /** While true the hardware back button doesn't leave the app. */
  isFocusMode = false;

  readonly showToast = this.overlays.showToast.bind(this.overlays);
  readonly showAlert = this.overlays.showAlert.bind(this.overlays);
  readonly confirm = this.overlays.confirm.bind(this.overlays);
  readonly choose = this.overlays.choose.bind(this.overlays);
  readonly showLoading = this.overlays.showLoading.bind(this.overlays);
  readonly dismissLoading = this.overlays.dismissLoading.bind(this.overlays);
  readonly dismissModal = this.overlays.dismissModal.bind(this.overlays);
  readonly dismissAll = this.overlays.dismissAll.bind(this.overlays);
  readonly downloadFile = downloadFile;

  /** Shows one picture, or several whose addresses are joined by commas. */
  previewPic(imgUrl: Maybe<string>): void {
    this.preview(itemsOf('pic', imgUrl));
  }

  previewVideo(videoUrl: Maybe<string>): void {
    this.preview(itemsOf('video', videoUrl));
  }

  /** Shows the pictures of a list, beginning with `pic`. */
  previewListPic(arr: Maybe<readonly string[]>, pic: Maybe<string>): void {
    if (arr && pic)
      this.preview(
        arr.map((url) => ({ type: 'pic', url })),
        { type: 'pic', url: pic },
      );
  }

  previewDoc(doc: Maybe<{ url?: Maybe<string> }>): void {
    if (doc?.url) this.preview([documentItem(doc.url)]);
  }

  joinTutor(entry: RoomEntry): Promise<void> {
    return this.enterRoom('tutor', entry);
  }

  joinSeebuy(entry: RoomEntry): Promise<void> {
    return this.enterRoom('seebuy', entry);
  }

  /** On the login pages a second press of the hardware back button leaves the app. */
  exitAppConfirm(): void {
    if (this.isFocusMode || !this.router.url.includes('login')) return;
    if (Date.now() - this.lastTimeBackPress < this.timePeriodToExit) this.native.exitApp();
    else this.lastTimeBackPress = Date.now();
  }

  private preview(list: MediaItem[], current = list.at(0)): void {
    if (current) void this.links.modal('preview', { list, current }, 'fullscreen-modal');
  }

  private async enterRoom(room: 'tutor' | 'seebuy', { roomId, type, key, initiator }: RoomEntry): Promise<void> {
    const query = { roomId, type, key, initiator, modelType: 'agora', backUrl: location.pathname };
    // Side by side: a sheet takes half a second to slide away, by which the call would be late.
    await Promise.all([this.overlays.dismissAll(), this.links.go(room, query)]);
  }
}
