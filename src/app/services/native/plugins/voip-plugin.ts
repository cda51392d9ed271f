import { registerPlugin } from '@capacitor/core';

export interface RtcCallOptions {
  /** The room, which is also the audio/video channel. */
  roomId: string;
  localId: string;
  initiator: '0' | '1';
  videoEnable: boolean;
  type?: 'fast';
  /** The channel token; only with the type "fast". */
  token?: string;
  /** In a browser, the element that receives the remote video. */
  ionContentId?: string;
}

export type PermissionRequest = { type: 'checkMC' } | null;
type Room = { roomId: string };

/** The native shell's calls and their controls. */
export interface VoipMethods {
  /** `code` -1: camera or microphone refused. */
  requestPermissions(request: PermissionRequest): Promise<{ code: number }>;
  /** `code` 0: another app holds camera or microphone. */
  call(options: RtcCallOptions): Promise<{ code?: number }>;
  /** Null ends whatever call is active. */
  hangup(room: Room | null): Promise<unknown>;
  switchCamera(room: Room): Promise<unknown>;
  toggleMic(room: Room): Promise<unknown>;
  toggleMute(room: Room): Promise<unknown>;
  screenShare(options: { flag: boolean }): Promise<unknown>;
  switchRemoteVideo(clients: { teaClientId: string; stuClientId: string | null }): Promise<unknown>;
}

export const VoipPlugin = registerPlugin<VoipMethods>('VoipPlugin');
