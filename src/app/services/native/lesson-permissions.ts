import { firstValueFrom } from 'rxjs';
import { PERMISSION_REFUSED } from '@/services/core/permissions';
import type { NativeService } from './native.service';

/** Asks for camera and microphone. A refusal has shown its own toast. */
export async function hasLessonPermissions(native: NativeService): Promise<boolean> {
  const { code } = await firstValueFrom(native.requestPermissions({ type: 'checkMC' }));
  return code !== PERMISSION_REFUSED;
}
