import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { GoodsStaff } from '@/records/goods';
import type { FoundUser } from '@/records/user';
import { GoodsService } from '@/services/api/goods.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PersonSearch } from '@/shared/user/person-search';
import type { GoodsForm } from '../goods-form';

/** Who answers for a goods beside its owner, and the search for more of them. Each change is stored at once. */
export class Staff {
  private readonly api = inject(GoodsService);
  private readonly utils = inject(Utils);
  private readonly listRead = new LatestRead();
  private readonly changing = new OneAtATime();

  readonly search = new PersonSearch();
  readonly members = signal<readonly GoodsStaff[]>([]);
  readonly found = computed(() => this.search.result.value()?.filter(({ id }) => id !== this.form.stored?.ownerId));
  readonly isSearchOpen = signal(false);

  constructor(private readonly form: GoodsForm) {}

  async load(goodsId: string): Promise<void> {
    const answer = await this.listRead.run(this.api.loadGoodsStaff({ goodsId }));
    if (answer) this.members.set(answer.data);
  }

  has({ id }: FoundUser): boolean {
    return this.members().some(({ userId }) => userId === id);
  }

  async add({ id: userId, name, avatar }: FoundUser): Promise<void> {
    await this.changing.run(async () => {
      const goodsId = await this.form.savedId();
      if (!goodsId) return;
      this.isSearchOpen.set(false);
      const member = { goodsId, userId, userName: name ?? '', userAvatar: avatar ?? '' };
      const answer = await firstValueFrom(this.api.addGoodsStaff(member));
      if (isOk(answer)) this.members.update((members) => [...members, { ...member, id: answer.data }]);
      else this.utils.showToast(answer.msg);
    });
  }

  async remove({ id, goodsId }: GoodsStaff): Promise<void> {
    await this.changing.run(async () => {
      const answer = await firstValueFrom(this.api.delGoodsStaff({ id, goodsId }));
      if (isOk(answer)) this.members.update((members) => members.filter((member) => member.id !== id));
      else this.utils.showToast(answer.msg);
    });
  }
}
