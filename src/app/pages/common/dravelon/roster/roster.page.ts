import { Component, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { locationOutline, personOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { RosterQuery } from '@/records/dravelon';
import { DravelonService } from '@/services/api/dravelon.service';
import { PageLinks } from '@/services/core/page-link';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { PagedList } from '@/shared/lists/paged-list';
import { onScreen } from '@/shared/screen/on-screen';

const SEARCH_TYPES = [
  { field: 'name', word: '姓名', icon: personOutline },
  { field: 'address', word: '地址', icon: locationOutline },
] as const;

const STANDINGS = { '0': '可组队', '1': '已组队', '2': '已组队', '': '公益答疑' };

/** The approved pupils in need, oldest entry first. */
@Component({
  selector: 'app-public-roster',
  imports: [AccountPageComponent, DefaultAvatarPipe, IonCheckbox, IonIcon, ListEndComponent],
  templateUrl: './roster.page.html',
  styleUrl: './roster.page.scss',
})
export default class RosterPage {
  private readonly dravelon = inject(DravelonService);
  private readonly links = inject(PageLinks);
  /** What was last searched for. Choosing the other search type changes nothing until the next keystroke. */
  private filters: Pick<RosterQuery, 'name' | 'address' | 'signFlag'> = { name: '', address: '', signFlag: '' };

  protected readonly standings = STANDINGS;
  protected readonly searchTypes = SEARCH_TYPES;
  protected readonly searchType = signal<(typeof SEARCH_TYPES)[number]>(SEARCH_TYPES[0]);
  protected readonly list = new PagedList(
    (query) => this.dravelon.listRoster({ ...query, ...this.filters, state: '3' }),
    { isAsc: 'asc' },
  );

  constructor() {
    onScreen(() => this.list.reload());
  }

  protected search(text: string): void {
    this.filters = { ...this.filters, name: '', address: '', [this.searchType().field]: text };
    this.list.reset();
  }

  protected showOnlyOpen(onlyOpen: boolean): void {
    this.filters = { ...this.filters, signFlag: onlyOpen ? '0' : '' };
    this.list.reset();
  }

  protected openEntry(id: string): Promise<void> {
    return this.links.open('dravelonNeedy', { id }, 'simulator-modal');
  }
}
