import { Component, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline, personRemoveOutline } from 'ionicons/icons';
import { tap } from 'rxjs';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { isOk } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import { RostersService } from '@/services/api/rosters.service';
import { PageLinks } from '@/services/core/page-link';
import { Confirm } from '@/shared/confirm';
import { GoodsReactions } from '@/shared/goods-reactions';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';
import { OwnProfile } from '@/shared/user/own-profile';
import { GoodsList } from '../../goods-list/goods-list';
import { CoversTabsDirective } from '../covers-tabs.directive';
import { FollowCardComponent } from './follow-card.component';

/** What the people whom the user follows have published. It reloads only when pulled, or while it is empty. */
@Component({
  selector: 'home-follow',
  imports: [
    IonContent,
    IonIcon,
    CoversTabsDirective,
    FollowCardComponent,
    ListEndComponent,
    RefresherComponent,
    SheetComponent,
  ],
  templateUrl: './follow.component.html',
  styleUrl: '../list.scss',
})
export class FollowPage {
  private readonly goods = inject(GoodsService);
  private readonly rosters = inject(RostersService);
  private readonly links = inject(PageLinks);
  private readonly ownProfile = inject(OwnProfile);
  private readonly confirm = new Confirm();

  /** Whether the host shows this list at present. */
  readonly showRefresher = input(false);

  protected readonly icons = { alertCircleOutline, personRemoveOutline };
  protected readonly reactions = new GoodsReactions();
  protected readonly list = new GoodsList((query) =>
    this.goods.followPage(query).pipe(tap((answer) => isOk(answer) && this.reactions.load(answer.rows))),
  );
  /** The goods whose menu is open. */
  protected readonly currentGoods = signal<GoodsInfo | undefined>(undefined);

  constructor() {
    // Whom she has followed since may have filled an empty list.
    onScreen({
      about: this.showRefresher,
      shown: () => this.showRefresher() && !this.list.rows().length && this.list.reset(),
    });
  }

  protected async removeFollow({ ownerId }: GoodsInfo): Promise<void> {
    const request = this.rosters.deleteFollow({ partnerId: ownerId, prefixItem: null });
    if (!(await this.confirm.run(request, { message: '您确认执行此操作吗？', success: null }))) return;
    this.list.remove((goods) => goods.ownerId === ownerId);
    this.currentGoods.set(undefined);
    this.ownProfile.refresh();
  }

  protected complaint({ id }: GoodsInfo): void {
    void this.links.go('complaint', { relationType: 'goods', relationId: id });
  }
}
