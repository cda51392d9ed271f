import type { Injector } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { MODALS, PAGES } from '@/app.pages';
import { AgoraService } from '@/services/agora.service';
import { ChannelService } from '@/services/channel.service';
import { GlobalData } from '@/services/global-data';
import { MediaService } from '@/services/media.service';
import { NativeService } from '@/services/native.service';
import { NetService } from '@/services/net.service';
import { OssService } from '@/services/oss.service';
import { Overlays } from '@/services/overlays';
import { UserService } from '@/services/user.service';
import { Utils } from '@/services/utils';
import { PageLinks } from '@/shared/page-link';

/** What the console and the browser tests reach as `workbench`: for opening what no screen opens. */
export function createWorkbench(injector: Injector) {
  return {
    PAGES,
    MODALS,
    answerOf: firstValueFrom,
    links: injector.get(PageLinks),
    utils: injector.get(Utils),
    overlays: injector.get(Overlays),
    native: injector.get(NativeService),
    media: injector.get(MediaService),
    oss: injector.get(OssService),
    globalData: injector.get(GlobalData),
    net: injector.get(NetService),
    agora: injector.get(AgoraService),
    users: injector.get(UserService),
    channels: injector.get(ChannelService),
  };
}

export type Workbench = ReturnType<typeof createWorkbench>;
