import type { Injector } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AgoraService } from '@/services/rtc/agora.service';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { NativeService } from '@/services/native/native.service';
import { NetService } from '@/services/net/net.service';
import { OssService } from '@/services/media/oss.service';
import { Overlays } from '@/services/core/overlays';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { PageLinks } from '@/services/core/page-link';

/** What the console and the browser tests reach as `workbench`: for opening what no screen opens. */
export function createWorkbench(injector: Injector) {
  return {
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
    /** The board of the room that is open. Its code loads with the first one. */
    sketchpad: async () => injector.get((await import('@/services/sketchpad/sketchpad')).Sketchpad),
  };
}

export type Workbench = ReturnType<typeof createWorkbench>;
