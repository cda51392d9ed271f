import { computed, inject, signal } from '@angular/core';
import { from, timer, zip } from 'rxjs';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { insist } from '@/services/core/insist';
import { OssService } from '@/services/media/oss.service';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { LiveRooms } from '@/services/push/live-rooms';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { Utils } from '@/services/utils/utils';
import { BoardTools } from '@/shared/board/board-tools';
import type { Room } from './room';

const CALL_DELAY_MS = 500;
const DEVICE_OCCUPIED = 0;
const UNSUPPORTED_TEXT = '当前设备不支持此操作';

/** Picture and sound of one entry: placing the call, its controls, and what ends it from outside. */
export class RoomCall {
  private readonly globalData = inject(GlobalData);
  private readonly native = inject(NativeService);
  private readonly oss = inject(OssService);
  private readonly rooms = inject(LiveRooms);
  private readonly sketchpad = inject(Sketchpad);
  private readonly tools = inject(BoardTools);
  private readonly utils = inject(Utils);
  private readonly channel: { roomId: string };
  /** The pupil whose picture was last made the large one. */
  private remoteVoipClientId: string | null = null;

  private readonly wantsMicOff = signal(false);
  /** Also while there is none. */
  readonly isMicOff = computed(() => this.wantsMicOff() || this.native.lacksMicrophone());
  readonly isMuted = signal(false);
  readonly isScreenShare = signal(false);

  constructor(private readonly room: Room) {
    this.channel = { roomId: room.query.roomId ?? '' };
  }

  /** Call it once the board runs, which drops earlier listeners when it starts. */
  start(): void {
    const { room, globalData } = this;
    globalData.addEventListener('EVNET_SOLVE_CANCEL', () => this.endCancelled());
    globalData.addEventListener('EVNET_VOIP_BINDING', ({ clientId }) => this.announceClient(clientId));
    this.sketchpad.addListener('syncMemberList', () => this.showTeacher());
    room.onLeave(() => {
      globalData.removeEventListener('EVNET_SOLVE_CANCEL');
      globalData.removeEventListener('EVNET_VOIP_BINDING');
      this.native.hangup(this.channel).subscribe();
    });
    if (!this.channel.roomId) return;
    // The page may only have been loaded anew.
    if (this.native.isMicOffIn(this.channel)) this.switchMicrophone(true);
    room.follow(from(hasLessonPermissions(this.native)), (isPermitted) => isPermitted && this.call());
    room.follow(this.rooms.hangUpIn(this.channel.roomId), () => {
      this.utils.showToast('对方挂断');
      room.onExit(false);
    });
  }

  /** Serves the call's entries of a tool menu, and lets the others pass. */
  menuClick(code: string): void {
    const { room, native, channel } = this;
    if (room.hasLeft) return;
    switch (code) {
      case 'toggleMic':
        return this.switchMicrophone(!this.isMicOff());
      case 'toggleMute':
        this.isMuted.update((isMuted) => !isMuted);
        return void native.toggleMute(channel).subscribe();
      case 'switchCamera':
        return room.follow(native.switchCamera(channel), (isDone) => isDone || this.utils.showToast(UNSUPPORTED_TEXT));
    }
  }

  screenShare(): void {
    this.room.follow(this.native.isMobile(), (isShell) => {
      if (!isShell) return this.utils.showToast(UNSUPPORTED_TEXT);
      const flag = !this.isScreenShare();
      this.isScreenShare.set(flag);
      this.tools.cleanCanvas();
      this.room.follow(this.native.screenShare({ flag }), () => {
        this.sketchpad.setDisablePath(flag);
        if (flag) this.utils.showToast('开始屏幕共享');
      });
    });
  }

  /** Tells the shell whose picture is the large one. */
  switchRemoteVideo(teaClientId: string, stuClientId: string | null): void {
    this.remoteVoipClientId = stuClientId;
    this.native.switchRemoteVideo({ teaClientId, stuClientId }).subscribe();
  }

  private switchMicrophone(isOff: boolean): void {
    this.wantsMicOff.set(isOff);
    this.native.toggleMic(this.channel, isOff).subscribe();
  }

  private call(): void {
    const { room, channel } = this;
    this.sketchpad.GLOBAL_VOIP_CLIENT_ID = '';
    // The token travels during the delay, so that the picture doesn't wait for both in turn.
    const token = insist(() => this.oss.getRtcToken(channel.roomId));
    room.follow(zip(token, timer(CALL_DELAY_MS)), ([answer]) => {
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      const member = { localId: room.userId, initiator: room.initiator, token: answer.token };
      room.follow(this.native.call({ ...channel, ...member, videoEnable: true, type: 'fast' }), (placed) => {
        if (placed?.code !== DEVICE_OCCUPIED) return;
        this.utils.showAlert('提示', '设备被占用，请检查后重试！');
        room.onExit(true);
      });
    });
  }

  private announceClient(clientId: string): void {
    this.sketchpad.GLOBAL_VOIP_CLIENT_ID = clientId;
    this.sketchpad.sendMemberAttr(this.room.userId, 'voipClientId', clientId);
  }

  private showTeacher(): void {
    const { voipClientId } = this.sketchpad.getMemberInfo('TEA');
    if (voipClientId && !this.remoteVoipClientId) this.switchRemoteVideo(voipClientId, null);
  }

  private endCancelled(): void {
    this.native.hangup(null).subscribe();
    this.utils.showAlert('提示', '用户订单取消');
    this.room.goBack(false);
  }
}
