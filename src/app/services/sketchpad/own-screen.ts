import type { ScreenSize } from '@/records/board/screen-mapping';

/** This device's screen, not its window: the same however it is held and whatever bars it shows. */
export function ownScreen(): ScreenSize {
  return { sw: Math.max(screen.width, screen.height), sh: Math.min(screen.width, screen.height) };
}
