import { CMD, codeOf, type SketchpadCmd } from '@/records/board/sketchpad';
import { SHARED, type Versions } from '@/records/board/versions';
import type { Drawing } from './drawing';

const CREATING: readonly string[] = [
  CMD.path,
  CMD.text,
  CMD.picture,
  CMD.line,
  CMD.rectangle,
  CMD.circle,
  CMD.triangle,
];

/** What of a room's command this board doesn't know yet, or nothing. So none acts twice, or after a later one. */
export function newsIn(command: SketchpadCmd, versions: Versions, drawing: Drawing): SketchpadCmd | undefined {
  const { id, version, subs } = command;
  const isNews = (name: unknown) => typeof name === 'string' && versions.take(name, version);
  // A change to what isn't on the board is left for the hand-over, which brings the whole object.
  const isNewsOfObject = (name: string | undefined) => !!drawing.canvas.find(name) && isNews(name);
  const code = codeOf(command);
  switch (code) {
    case CMD.background:
      return isNews(SHARED.paper) ? command : undefined;
    case CMD.deleted:
      return isNews(id) ? command : undefined;
    case CMD.changed:
      // One that was begun before the document was hidden still counts.
      return drawing.find(id) && isNews(id) ? command : undefined;
    case CMD.selection:
      return { ...command, subs: Array.isArray(subs) ? subs.filter((sub) => isNewsOfObject(sub?.id)) : [] };
    case CMD.cleared: {
      const gone = (Array.isArray(command.gone) ? command.gone : drawing.ids()).filter(isNews);
      return gone.length ? { ...command, gone } : undefined;
    }
  }
  if (!CREATING.includes(code)) return command;
  // Without a version it may be the history of a board on which the object has not been erased yet.
  if (!id || (version === undefined && versions.knows(id)) || !isNews(id)) return undefined;
  return { born: versions.of(id), ...command };
}
