import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { firstValueFrom } from 'rxjs';
import { noteFailure } from '@/services/core/missing-code';
import { PageLinks } from '@/services/core/page-link';
import { NativeService } from '@/services/native/native.service';
import { OssService } from './oss.service';
import { CameraPlugin } from '@/services/native/plugins/platform-plugins';
import { isIos } from '@/services/core/device';
import { PHOTO } from './fitting';

/** Takes a photograph with the best camera at hand: one on USB, the shell's own, or the browser's. */
@Injectable({ providedIn: 'root' })
export class Camera {
  private readonly native = inject(NativeService);
  private readonly oss = inject(OssService);
  private readonly links = inject(PageLinks);

  /** Answers nothing when the user or the device gives none. */
  async takePhoto(): Promise<Blob | undefined> {
    try {
      if (await this.hasUsbCamera()) return await this.takeByUsb();
      if (Capacitor.isPluginAvailable('Camera')) return await this.takeInShell();
      return await this.links.modal('camera', {}, 'fullscreen-modal');
    } catch (failure) {
      noteFailure(failure);
      return undefined;
    }
  }

  private async hasUsbCamera(): Promise<boolean> {
    if (isIos() || !(await firstValueFrom(this.native.isMobile()))) return false;
    return (await firstValueFrom(this.native.hasUsbCamera({}))).data === true;
  }

  private async takeByUsb(): Promise<Blob | undefined> {
    const { data } = await firstValueFrom(this.native.capturePicture({}));
    return data ? this.oss.convertBase64UrlToBlob(data) : undefined;
  }

  private async takeInShell(): Promise<Blob> {
    const { webPath } = await CameraPlugin.takePhoto({
      cameraDirection: 'REAR',
      quality: PHOTO.quality * 100,
      targetWidth: PHOTO.box.width,
      targetHeight: PHOTO.box.height,
      correctOrientation: true,
      editable: 'no',
      saveToGallery: false,
    });
    return (await fetch(webPath)).blob();
  }
}
