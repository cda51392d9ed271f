import { registerPlugin, type PluginListenerHandle } from '@capacitor/core';

/** A push as JSON text, and when this device received it, in milliseconds since 1970. */
export interface PushPacket {
  message: string;
  time: number;
}

/** An app installed on the tablet. `logo` is a data address. */
export interface LocalAppInfo {
  packageName: string;
  name: string;
  logo: string;
}

export type Flag = { flag: 'YES' | 'NO' };

/** What the native shell itself offers. */
export interface DravelonMethods {
  /** "NONE" means no connection. */
  getNetworkType(options: object): Promise<{ code?: number; type: string }>;
  setNetwork(options: null): Promise<unknown>;
  initPush(login: { userId: string; token: string }): Promise<unknown>;
  exitPush(options: object): Promise<unknown>;
  /** `result` is a JSON list of the packets that arrived while the app was away. */
  loadPushMessage(options: null): Promise<{ result?: string }>;
  closeRingtone(options: null): Promise<unknown>;
  setBackgroundRunning(options: Flag): Promise<unknown>;
  toggleFullscreen(options: Flag): Promise<unknown>;
  openWebpage(options: { url: string }): Promise<{ code?: number; msg?: string }>;
  loadApps(options: { redo: 'YES' } | null): Promise<{ apps: LocalAppInfo[] }>;
  installApp(app: { packageName: string; fileName: string; url: string }): Promise<unknown>;
  uninstallApp(app: { packageName: string }): Promise<unknown>;
  openApp(app: { packageName: string }): Promise<unknown>;
  hasUsbCamera(options: object): Promise<{ data: boolean }>;
  /** `data` is a JPEG in Base64, with or without a data prefix; empty when no picture was taken. */
  capturePicture(options: { save?: boolean }): Promise<{ data?: string }>;
  addListener(event: 'onPushMessage', handler: (packet: PushPacket) => void): Promise<PluginListenerHandle>;
  removeAllListeners(): Promise<void>;
}

/** It has no web side on purpose: that every call fails outside the shell is how the app knows where it runs. */
export const DravelonPlugin = registerPlugin<DravelonMethods>('DravelonPlugin');
