import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data } from '@/records/api-response';
import type { GoodsStaff } from '@/records/goods';
import type { FoundUser } from '@/records/user';
import { GoodsService } from '@/services/api/goods.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { PersonSearch } from '@/shared/user/person-search';
import type { GoodsForm } from '../goods-form';

/** Who answers for a goods beside its owner, and the search for more of them. Each change is stored at once. */
export class Staff {
  private readonly api = inject(GoodsService);
  private readonly utils = inject(Utils);
  private readonly changing = new OneAtATime();

  readonly read = new Reading<Data<GoodsStaff[]>>(() => {
    const goodsId = this.form.id();
    return goodsId ? this.api.loadGoodsStaff({ goodsId }) : undefined;
  });
  readonly members = computed(() => this.read.value() ?? []);
  readonly search = new PersonSearch();
  readonly found = computed(() => this.search.result.value()?.filter(({ id }) => id !== this.form.stored?.ownerId));
  readonly isSearchOpen = signal(false);

  constructor(private readonly form: GoodsForm) {}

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
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      const added = { ...member, id: answer.data };
      // They may be in the list already, by an older id.
      this.read.update((members = []) => [...members.filter(({ id }) => id !== added.id), added]);
    });
  }

  async remove({ id, goodsId }: GoodsStaff): Promise<void> {
    await this.changing.run(async () => {
      const answer = await firstValueFrom(this.api.delGoodsStaff({ id, goodsId }));
      if (isOk(answer)) this.read.update((members) => members?.filter((member) => member.id !== id));
      else this.utils.showToast(answer.msg);
    });
  }
}
