import type { IText } from 'fabric';

/** What the other boards have of a text: nothing of what the user is writing on it. */
export function toldText(text: IText): string {
  return text.isEditing ? text['_textBeforeEdit'] : text.text;
}

/** Takes over what another member has made of a text. Who is writing on it goes on, and his will be the later change. */
export function rewrite(text: IText, told: string): void {
  const hasWritten = text.text !== toldText(text);
  if (text.isEditing) text['_textBeforeEdit'] = told;
  if (hasWritten) return;
  text.set({ text: told });
  if (!text.hiddenTextarea) return;
  text.hiddenTextarea.value = told;
  text.updateFromTextArea();
}
