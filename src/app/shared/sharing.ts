import { firstValueFrom } from 'rxjs';
import type { WechatService } from '@/services/native/wechat.service';
import type { Utils } from '@/services/utils/utils';

/** Whether this device can share into WeChat. If not, it tells the user why. */
export async function canShare(wechat: WechatService, utils: Utils): Promise<boolean> {
  const isInstalled = await firstValueFrom(wechat.isWechatInstalled());
  if (!isInstalled) utils.showToast('分享需要在App内进行，并已安装微信');
  return isInstalled;
}
