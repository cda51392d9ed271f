import { inform } from '../data/notices';
import { push } from './publish';

/** Tells a user what has happened without them: at once on the devices that are open, and as a notice. */
export function tellNews(userId: string, fromName: string, title: string, content: string): void {
  inform(userId, fromName, title, content);
  push(userId, { type: 'urge', title });
}
