import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  checkmarkCircle,
  closeCircleOutline,
  ellipseOutline,
  gridOutline,
  helpCircleOutline,
  searchOutline,
} from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { DictService } from '@/services/api/dict.service';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Reading, withRetry } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { TextModelDirective } from '@/shared/text-model.directive';
import { DEFAULT_APP_PICTURE } from '../shelf/tile.component';
import { AppRequestComponent } from './app-request.component';
import { AppStore } from './app-store';

/** The store in which a pupil chooses the apps of her shelf. */
@Component({
  selector: 'app-store',
  imports: [AppRequestComponent, DefaultPicPipe, IonIcon, LoadStateComponent, NoDataComponent, TextModelDirective],
  templateUrl: './apps.page.html',
  styleUrl: './apps.page.scss',
})
export default class AppsPage {
  private readonly dict = inject(DictService);
  protected readonly exit = new PageExit();
  protected readonly store = new AppStore();
  protected readonly reading = withRetry(this.store.offers, () => this.load());

  protected readonly categories = new Reading(() => this.dict.getData('velko_app_categories'));
  protected readonly typed = signal('');

  protected readonly defaultPicture = DEFAULT_APP_PICTURE;
  protected readonly icons = {
    checkmarkCircle,
    closeCircleOutline,
    ellipseOutline,
    gridOutline,
    helpCircleOutline,
    searchOutline,
  };

  constructor() {
    onScreen({ shown: () => this.load() });
  }

  protected search(typed: string): void {
    this.typed.set(typed);
    this.store.search(typed);
  }

  private load(): void {
    void this.categories.reload();
    void this.store.loadStoreApps();
    void this.store.loadUserApps();
  }
}
