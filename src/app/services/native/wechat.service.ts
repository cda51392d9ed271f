import { Injectable, inject } from '@angular/core';
import { catchError, defer, of, tap, type Observable } from 'rxjs';
import { GlobalData } from '@/services/core/global-data';
import { Overlays } from '@/services/core/overlays';
import { Wechat, type WechatShareData } from './plugins/wechat-plugin';

const SHARE_TIP_KEY = 'sharePermissionsTips';
const SHARE_TIP_MS = 5000;

/** Logging in with WeChat and sharing into it. Each operation answers exactly once, also when it fails. */
@Injectable({ providedIn: 'root' })
export class WechatService {
  private readonly overlays = inject(Overlays);

  isWechatInstalled(): Observable<boolean> {
    return defer(() => Wechat.isInstalled()).pipe(catchError(() => of(false)));
  }

  /** Without a `code` the user has cancelled, or WeChat has refused. */
  auth(): Observable<{ code?: string }> {
    return defer(() => Wechat.auth()).pipe(catchError(() => of({})));
  }

  /** Answers with WeChat's result or its error. Until one share has worked, it says why it needs the storage. */
  share(card: WechatShareData): Observable<unknown> {
    return defer(() => {
      if (!GlobalData.getStorageItem(SHARE_TIP_KEY)) {
        this.overlays.showToast('存储权限说明:用于微信分享场景', 'top', SHARE_TIP_MS);
      }
      return Wechat.share(card);
    }).pipe(
      tap(() => GlobalData.setStorageItem(SHARE_TIP_KEY, 'yes')),
      catchError((error: unknown) => of(error)),
    );
  }
}
