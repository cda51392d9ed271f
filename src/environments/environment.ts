import { BUCKETS } from './buckets';
import { TEST_CHANNEL } from '@/records/signalling';

const { origin, protocol, hostname, host } = location;
/** The app's own folder on its web server. */
const folder = new URL('.', document.baseURI).href;
const isSecure = protocol === 'https:';
const port = Number(location.port) || (isSecure ? 443 : 80);
const files = `${protocol}//${hostname}:${port + 1}/`;

/** Where the local server that delivered this page offers each thing. */
const LOCAL = {
  openApiUrl: `${origin}/prod-api`,
  websocketUrl: `${origin}/`,
  uploadUrl: files,
  imagesCloudUrl: `${files}${BUCKETS[1]}/`,
  videosCloudUrl: `${files}${BUCKETS[2]}/`,
  voicesCloudUrl: `${files}${BUCKETS[3]}/`,
  diskCloudUrl: `${files}${BUCKETS[4]}/`,
  shareRegUrl: `${origin}/velko/reg`,
  shareGoodsUrl: `${origin}/velko/goods`,
  shareThumbUrl: `${folder}assets/icon/share.png`,
  ringtoneUrl: `${folder}apk/ling.mp3`,
  domain: host,
  /** The app's filing number, which the settings page shows. */
  filingNumber: 'ICP备00000000号（示例）',
  /** The number that the wallet names for help. */
  serviceTel: '400-000-0000',
  pushProtocol: (isSecure ? 'wss' : 'ws') as 'ws' | 'wss',
  pushHost: hostname,
  pushPort: port + 2,
  pushPath: '/',
  pushUser: 'dravelon',
  /** While empty, users sign in to the broker with their own id and login token. */
  pushPassword: '',
  /** Without STUN or TURN servers, a call only connects browsers that reach each other directly. */
  iceServers: [] as RTCIceServer[],
  /** Where the call test page meets, and whom it rings. */
  testChannel: TEST_CHANNEL,
  testUserId: '13800000019',
};

/** Where a push broker that the build names listens, unless the build says otherwise. */
const BROKER = { pushProtocol: 'wss', pushPort: 61615 } as const;

type Settings = typeof LOCAL;

export function settingsOf(build: Partial<Settings>): Settings {
  return { ...LOCAL, ...(build.pushHost && BROKER), ...build };
}

/** Set by `ng build --define BUILD_SETTINGS='{"openApiUrl":"https://…"}'`. */
declare const BUILD_SETTINGS: Partial<Settings> | undefined;

/** The settings of this build. */
export const environment = settingsOf(typeof BUILD_SETTINGS === 'undefined' ? {} : BUILD_SETTINGS);
