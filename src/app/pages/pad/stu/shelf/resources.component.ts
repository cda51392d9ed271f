import { Component, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { ResLinkInfo } from '@/records/discover';
import { DiscoverService } from '@/services/api/discover.service';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { FIRST_TILES } from './app-shelf';
import { TileComponent } from './tile.component';

/** The slide with the external camera and the links to sites for learning. */
@Component({
  selector: 'app-resources',
  imports: [LoadStateComponent, TileComponent],
  template: `
    <button appTile name="外接相机" logo="assets/img/camera.svg" (click)="openCamera()"></button>
    @for (link of resLinkList(); track $index) {
      <button appTile [name]="link.name" [logo]="link.logo" (click)="openResLink(link)"></button>
    } @empty {
      <app-load-state [state]="read.state()" [failure]="read.failure()" (retry)="loadResLinkList()" />
    }
  `,
  styleUrl: './tiles.scss',
})
export class ResourcesComponent {
  private readonly discover = inject(DiscoverService);
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);
  protected readonly read = new LatestRead();

  protected readonly resLinkList = signal<readonly ResLinkInfo[]>([]);

  constructor() {
    void this.loadResLinkList();
  }

  protected async loadResLinkList(): Promise<void> {
    const answer = await this.read.run(this.discover.listResLink(FIRST_TILES));
    if (answer) this.resLinkList.set(answer.rows);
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
