import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { NEVER, catchError, defer, map, of, switchMap, tap, timer, type Observable } from 'rxjs';
import { AgoraService } from '@/services/rtc/agora.service';
import { GlobalData } from '@/services/core/global-data';
import { HttpService } from '@/services/core/http.service';
import { Overlays } from '@/services/core/overlays';
import { PERMISSION_REFUSED, PERMISSION_REFUSED_TEXT } from '@/services/core/permissions';
import { BrowserRingtone } from './plugins/browser-ringtone';
import { DravelonPlugin, type Flag } from './plugins/dravelon-plugin';
import { AppPlugin, ScreenOrientationPlugin, SplashScreenPlugin } from './plugins/platform-plugins';
import { VoipPlugin, type PermissionRequest, type RtcCallOptions } from './plugins/voip-plugin';
import { isAndroid, isIos } from '@/services/core/device';
import { isWebAddress, openInNewWindow } from '@/services/utils/page';

export const BROWSER_JOIN_DELAY_MS = 2000;

const PERMISSION_TIP_KEY = 'requestPermissionsTips';
const PERMISSION_TIP_MS = 3000;

/** One call of a plugin, made on subscription. One that fails, as all do outside the shell, gives no answer. */
function callPlugin<Result>(call: () => Promise<Result>): Observable<Result> {
  return defer(call).pipe(catchError(() => NEVER));
}

/** The operation that hands its argument to a plugin's method. */
function passOn<Argument, Result>(method: (argument: Argument) => Promise<Result>) {
  return (argument: Argument) => callPlugin(() => method(argument));
}

/** The app's one door to its native shell, with what a browser does instead. */
@Injectable({ providedIn: 'root' })
export class NativeService {
  private readonly agora = inject(AgoraService);
  private readonly http = inject(HttpService);
  private readonly overlays = inject(Overlays);
  private readonly ringtone = new BrowserRingtone();
  /** While on, the network always counts as present, so nobody waits on the splash page. */
  private readonly debug: boolean = true;
  private showTips = false;
  private waitingJoin?: ReturnType<typeof setTimeout>;

  readonly setNetwork = passOn(DravelonPlugin.setNetwork);
  readonly initPush = passOn(DravelonPlugin.initPush);
  readonly exitPush = passOn(DravelonPlugin.exitPush);
  readonly loadPushMessage = passOn(DravelonPlugin.loadPushMessage);
  readonly loadApps = passOn(DravelonPlugin.loadApps);
  readonly installApp = passOn(DravelonPlugin.installApp);
  readonly uninstallApp = passOn(DravelonPlugin.uninstallApp);
  readonly openApp = passOn(DravelonPlugin.openApp);
  readonly hasUsbCamera = passOn(DravelonPlugin.hasUsbCamera);
  readonly capturePicture = passOn(DravelonPlugin.capturePicture);
  readonly screenShare = passOn(VoipPlugin.screenShare);
  readonly switchRemoteVideo = passOn(VoipPlugin.switchRemoteVideo);

  // Both are known in a browser alone: the shell doesn't tell.
  readonly lacksMicrophone = this.agora.lacksMicrophone;
  readonly isMicOffIn = ({ roomId }: { roomId: string }) => this.agora.isMicOffIn(roomId);
  /** Call it in a tap, so that a browser lets it ring later. */
  readonly prepareRingtone = () => this.ringtone.prepare();

  /** The server publishes `data` on the peer's push topic, and once under a `requestId`. */
  sendP2PWithMQTT = (to: string, data: string, requestId?: string) =>
    this.http.post('/system/oss/sendPtpMessage', { to, data, requestId });

  /** Whether the app runs inside its native shell. */
  isMobile(): Observable<boolean> {
    return defer(() => DravelonPlugin.getNetworkType({})).pipe(
      map(() => true),
      catchError(() => of(false)),
    );
  }

  getNetworkType(): Observable<{ code?: number; type: string }> {
    const present = of({ code: 1, type: 'WIFI' });
    if (this.debug || !(isAndroid() || isIos())) return present;
    // The start waits for this answer, so it must come also where there is no shell to ask.
    return defer(() => DravelonPlugin.getNetworkType({})).pipe(catchError(() => present));
  }

  /** A browser asks by itself when camera or microphone are first used, so there they count as granted. */
  requestPermissions(request: PermissionRequest): Observable<{ code: number }> {
    return this.inShellOrElse(
      () => this.requestNativePermissions(request),
      () => ({ code: 200 }),
    );
  }

  call(options: RtcCallOptions): Observable<{ code?: number }> {
    return this.inShellOrElse(
      () => callPlugin(() => VoipPlugin.call(options)),
      () => {
        clearTimeout(this.waitingJoin);
        this.agora.init(options.ionContentId ?? 'ionContent');
        this.waitingJoin = setTimeout(() => void this.agora.joinRoom(options), BROWSER_JOIN_DELAY_MS);
        return {};
      },
    );
  }

  hangup(room: { roomId: string } | null): Observable<unknown> {
    return this.inShellOrElse(
      () => callPlugin(() => VoipPlugin.hangup(room)),
      () => {
        clearTimeout(this.waitingJoin);
        this.agora.onLeave();
        return {};
      },
    );
  }

  /** The shell only toggles its own switch, so `isMicOff` is for the browser. */
  toggleMic(room: { roomId: string }, isMicOff: boolean): Observable<unknown> {
    return this.inShellOrElse(
      () => callPlugin(() => VoipPlugin.toggleMic(room)),
      () => this.agora.switchMicrophone(room.roomId, isMicOff),
    );
  }

  toggleMute(room: { roomId: string }): Observable<unknown> {
    return this.inShellOrElse(
      () => callPlugin(() => VoipPlugin.toggleMute(room)),
      () => this.agora.toggleMute(),
    );
  }

  /** Answers whether there was another camera to switch to. */
  switchCamera(room: { roomId: string }): Observable<boolean> {
    const inShell = callPlugin(() => VoipPlugin.switchCamera(room)).pipe(map(() => true));
    return this.isMobile().pipe(switchMap((isShell) => (isShell ? inShell : this.agora.switchCamera())));
  }

  openWebpage(url: string): Observable<{ code?: number; msg?: string }> {
    if (!isWebAddress(url) || !url.toLowerCase().includes('https')) return of({ code: 500, msg: '访问地址异常' });
    return this.inShellOrElse(
      () => callPlugin(() => DravelonPlugin.openWebpage({ url })),
      () => {
        openInNewWindow(url);
        return { code: 200 };
      },
    );
  }

  /** Rings until `closeRingtone`. The shell has already begun by itself when the push arrived. */
  startRingtone(): void {
    if (!Capacitor.isPluginAvailable('DravelonPlugin')) this.ringtone.start();
  }

  closeRingtone(): void {
    this.ringtone.stop();
    callPlugin(() => DravelonPlugin.closeRingtone(null)).subscribe();
  }

  setBackgroundRunning(flag: Flag): void {
    callPlugin(() => DravelonPlugin.setBackgroundRunning(flag)).subscribe();
  }

  toggleFullscreen(flag: Flag['flag']): void {
    if (isAndroid()) callPlugin(() => DravelonPlugin.toggleFullscreen({ flag })).subscribe();
  }

  removeAllListeners(): void {
    callPlugin(() => DravelonPlugin.removeAllListeners()).subscribe();
  }

  exitApp(): void {
    callPlugin(() => AppPlugin.exitApp()).subscribe();
  }

  hideLaunchScreen(): void {
    callPlugin(() => SplashScreenPlugin.hide()).subscribe();
  }

  setLandscape(): Observable<true> {
    return this.lockOrientation('landscape');
  }

  setPortrait(): Observable<true> {
    return this.lockOrientation('portrait');
  }

  private lockOrientation(orientation: 'landscape' | 'portrait'): Observable<true> {
    return of(true as const).pipe(
      tap(() => callPlugin(() => ScreenOrientationPlugin.lock({ orientation })).subscribe()),
    );
  }

  private inShellOrElse<T>(inShell: () => Observable<T>, inBrowser: () => NoInfer<T>): Observable<T> {
    return this.isMobile().pipe(switchMap((isShell) => (isShell ? inShell() : of(inBrowser()))));
  }

  /** Android wants the reason told before its own question, until that was granted once. */
  private requestNativePermissions(request: PermissionRequest): Observable<{ code: number }> {
    const needsTip = isAndroid() && !this.showTips && !GlobalData.getStorageItem(PERMISSION_TIP_KEY);
    if (needsTip) {
      this.showTips = true;
      this.overlays.showAlert('权限申请', '请求相机、麦克风及存储权限,用于提问拍照、视频通话等');
    }
    return timer(needsTip ? PERMISSION_TIP_MS : 0).pipe(
      switchMap(() => callPlugin(() => VoipPlugin.requestPermissions(request))),
      tap(({ code }) => {
        if (code === PERMISSION_REFUSED) this.overlays.showToast(PERMISSION_REFUSED_TEXT);
        else GlobalData.setStorageItem(PERMISSION_TIP_KEY, 'yes');
      }),
    );
  }
}
