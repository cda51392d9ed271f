import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { lastValueFrom, type Observable } from 'rxjs';
import { InputsComponent } from '@/components/inputs/inputs.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { PaginationComponent } from '@/components/pagination/pagination.component';
import { PhotosViewComponent } from '@/components/photos-view/photos-view.component';
import { UploaderComponent, type UploaderEvent } from '@/components/uploader/uploader.component';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { OssService } from '@/services/media/oss.service';
import { UPLOAD_FAILED_ALERT, type UploadEvent } from '@/services/media/upload';
import { Utils } from '@/services/utils/utils';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { UploadsComponent } from '@/shared/uploads/uploads.component';

/**
 * The small components that no screen places, at "#/workbench/media", and beside them camera, crop view and preview
 * with a result that the browser tests can read. Uploads need a login.
 */
@Component({
  selector: 'app-media-workbench',
  imports: [
    InputsComponent,
    IonContent,
    PageHeaderComponent,
    PaginationComponent,
    PhotosViewComponent,
    UploaderComponent,
    UploadsComponent,
  ],
  templateUrl: './media.page.html',
  styles: `
    section {
      padding-inline: var(--velko-gutter);
    }

    details > * {
      margin-block: var(--velko-space-4);
    }

    .row {
      position: relative;
    }
  `,
})
export default class MediaWorkbenchPage {
  private readonly oss = inject(OssService);
  protected readonly picker = new PicturePicker({ holdsMany: true });
  protected readonly media = inject(MediaService);
  protected readonly utils = inject(Utils);

  protected readonly pictures = signal<PickedPicture[]>([]);
  protected readonly images = computed(() => this.pictures().map(({ url }) => ({ src: url, thumb: `${url}-zx200` })));

  protected readonly add = (picture: PickedPicture) => this.pictures.update((pictures) => [...pictures, picture]);

  protected addUploaded({ code, result }: UploaderEvent): void {
    if (code === 'OK') this.add({ url: GlobalData.imagesCloudUrl + result.key });
  }

  protected showPictures(first: string): void {
    this.utils.previewListPic(
      this.pictures().map(({ url }) => url),
      first,
    );
  }

  protected async showVideo(chooser: HTMLInputElement): Promise<void> {
    this.utils.previewVideo(await this.store(chooser, GlobalData.videosCloudUrl, (file) => this.oss.uploadVideo(file)));
  }

  protected async showDocument(chooser: HTMLInputElement): Promise<void> {
    this.utils.previewDoc({
      url: await this.store(chooser, GlobalData.diskCloudUrl, (file) => this.oss.uploadDisk(file)),
    });
  }

  private async store(chooser: HTMLInputElement, base: string, upload: (file: File) => Observable<UploadEvent>) {
    const file = this.oss.resetUploader(chooser);
    if (!file) return undefined;
    const end = await lastValueFrom(upload(file));
    return end.code === 'OK' ? base + end.result.key : void this.utils.showAlert(...UPLOAD_FAILED_ALERT);
  }
}
