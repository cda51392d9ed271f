import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { deleteJsonArrData, updateJsonArrData } from '@/basics/lists';
import { entriesOf } from '@/basics/values';
import { isOk, isSilent } from '@/records/api-response';
import { NO_ADDRESS, type AddressDraft, type UserAddress } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { RecordSave } from '@/shared/record-save';

const NEEDED = ['liaison', 'tel', 'province', 'city', 'area', 'address'] as const;

/** The user's delivery addresses, and the one that is being written. */
export class AddressBook {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly marking = new OneAtATime();
  /** Of the address that was begun last. */
  private record = new RecordSave<AddressDraft>();

  readonly read = new Reading(() => this.users.loadAddress());
  readonly addressList = computed(() => this.read.value() ?? []);
  /** While there is one, the form shows in place of the list. */
  readonly draft = signal<AddressDraft | undefined>(undefined);

  add(): void {
    this.record = new RecordSave();
    this.draft.set(NO_ADDRESS);
  }

  edit(address: UserAddress): void {
    this.draft.set({ ...address, ...entriesOf(address, NO_ADDRESS) });
  }

  async save(): Promise<void> {
    const draft = this.draft();
    if (!draft) return;
    if (NEEDED.some((field) => !draft[field].trim())) return this.utils.showToast('您需要补全所有信息哦');
    this.draft.set(undefined);
    const answer = await this.record.run(draft, this.users.saveAddress);
    if (isOk(answer)) {
      this.read.update((list) => updateJsonArrData(list, 'id', { ...draft, id: answer.data }));
      // The server makes the first address the default.
      if (!draft.id) void this.read.reload();
      return;
    }
    // She is told to look whether it is there.
    if (isSilent(answer)) void this.read.reload();
    this.utils.showToast(answer.msg);
    this.draft.update((begunSince) => begunSince ?? draft);
  }

  /** An address stops being the default only when another becomes it. */
  async setDefault({ id, kinds }: UserAddress): Promise<void> {
    if (kinds === '1') return;
    await this.marking.run(async () => {
      const answer = await firstValueFrom(this.users.setDefaultAddress({ id }));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.read.update((list) => list?.map((row) => ({ ...row, kinds: row.id === id ? '1' : '0' })));
    });
  }

  async delete(address: UserAddress): Promise<void> {
    const question = { message: '您确认删除此数据吗?', success: null };
    if (await this.confirm.run(this.users.deleteAddress(address), question))
      this.read.update((list) => deleteJsonArrData(list, 'id', address.id));
  }
}
