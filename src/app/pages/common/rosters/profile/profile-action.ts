import type { ConfirmOptions } from '@/shared/confirm';

/** A button of the bar beneath a profile's figures. */
export interface ProfileAction {
  text: string;
  /** The one filled button. */
  leads?: true;
  run: () => Promise<unknown>;
}

export const END_OF_SIGNING: ConfirmOptions = {
  header: '确认解约',
  message: '解约将删除一切关联数据，且不可恢复！',
  success: '解约成功',
};
