import { Component, inject, input } from '@angular/core';
import { PageLinks } from '@/services/core/page-link';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import type { AppShelf } from './app-shelf';
import { TileComponent } from './tile.component';

/** The slide with the store and the pupil's apps. */
@Component({
  selector: 'app-shelf',
  imports: [LoadStateComponent, TileComponent],
  template: `
    <button appTile name="应用商店" logo="assets/img/appStore.svg" (click)="openStore()"></button>
    @for (app of shelf().appList(); track $index) {
      <button
        appTile
        [name]="app.name"
        [logo]="app.logo"
        [isPale]="!app.installed"
        [attr.aria-description]="app.installed ? null : '未安装'"
        (click)="shelf().installOrOpen(app)"
      ></button>
    } @empty {
      <app-load-state [of]="shelf().reading" />
    }
  `,
  styleUrl: './tiles.scss',
})
export class ShelfComponent {
  private readonly links = inject(PageLinks);

  readonly shelf = input.required<AppShelf>();

  protected openStore(): void {
    void this.links.go('stuApps');
  }
}
