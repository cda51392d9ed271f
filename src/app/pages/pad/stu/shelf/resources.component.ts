import { Component, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { ResLinkInfo } from '@/records/discover';
import { DiscoverService } from '@/services/api/discover.service';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { Reading } from '@/shared/reading';
import { FIRST_TILES } from './app-shelf';
import { TileComponent } from './tile.component';

/** The slide with the external camera and the links to sites for learning. */
@Component({
  selector: 'app-resources',
  imports: [LoadStateComponent, TileComponent],
  template: `
    <button appTile name="外接相机" logo="assets/img/camera.svg" (click)="openCamera()"></button>
    @for (link of links.value()?.rows; track $index) {
      <button appTile [name]="link.name" [logo]="link.logo" (click)="openResLink(link)"></button>
    } @empty {
      <app-load-state [of]="links" />
    }
  `,
  styleUrl: './tiles.scss',
})
export class ResourcesComponent {
  private readonly discover = inject(DiscoverService);
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);
  protected readonly links = new Reading(() => this.discover.listResLink(FIRST_TILES));

  constructor() {
    void this.links.reload();
  }

  protected openResLink({ url }: ResLinkInfo): void {
    this.native.openWebpage(url).subscribe();
  }

  /** The picture goes into the tablet's album. */
  protected async openCamera(): Promise<void> {
    const isShell = await firstValueFrom(this.native.isMobile());
    const hasCamera = isShell && (await firstValueFrom(this.native.hasUsbCamera({}))).data;
    if (hasCamera) this.native.capturePicture({ save: true }).subscribe();
    else this.utils.showAlert('提示', '未发现外接摄像头!');
  }
}
