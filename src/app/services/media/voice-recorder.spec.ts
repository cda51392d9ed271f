import { Blob } from 'node:buffer';
import { expect, it, vi } from 'vitest';
import { VoiceRecorder } from './voice-recorder';

/** The head of a cluster and two blocks, as Firefox writes them. */
const CLUSTER = [0x1f, 0x43, 0xb6, 0x75, 0x01, 255, 255, 255, 255, 255, 255, 255, 0xe7, 0x81, 0];
const block = (flags: number) => [0xa3, 0x10, 0, 0, 6, 0x82, 0, 20, flags, 0xa3, 0x10];

it.each([
  ['marks each block of a WebM as one to start from', 'audio/webm;codecs=opus', 0x80],
  ['leaves other sounds as they are', 'audio/mp4', 0],
])('%s', async (_, type, flags) => {
  const sound = new Blob([new Uint8Array([...CLUSTER, ...block(0), ...block(0)])], { type });
  const recorder = { state: 'recording', stream: { getTracks: () => [] }, start: vi.fn(), stop: () => end() };
  const end = () => {
    Object.assign(recorder, { state: 'inactive' });
    Reflect.get(recorder, 'ondataavailable')({ data: sound });
    Reflect.get(recorder, 'onstop')();
  };
  // That of the test's page can't be read.
  vi.stubGlobal('Blob', Blob);
  vi.stubGlobal(
    'MediaRecorder',
    Object.assign(
      function () {
        return recorder;
      },
      { isTypeSupported: () => true },
    ),
  );
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: async () => recorder.stream } });
  const voice = new VoiceRecorder();
  await voice.start();
  voice.stop();
  const bytes = new Uint8Array(await (await voice.sound())!.arrayBuffer());
  expect([...bytes]).toEqual([...CLUSTER, ...block(flags), ...block(flags)]);
});
