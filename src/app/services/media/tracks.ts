/** Gives camera and microphone back, which also turns their lights off. */
export function closeTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
