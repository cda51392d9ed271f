import type { DravelonTaskInfo } from '@/records/dravelon';
import { Kind } from '../../frame/store';

/** A daily task that the pairing programme has set one pupil. */
interface DravelonTask extends DravelonTaskInfo {
  userId: string;
}

export const dravelonTasks = new Kind<DravelonTask>('dravelonTask', { owners: ['userId'] });
