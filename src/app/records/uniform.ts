/** The fields of an answer that may hold an id. A `…Code` is the id of a label, a scene or a channel. */
const ID_FIELD = /^(?:id|data|\w*(?:Id|Code))$/;

/**
 * An answer as the records describe it, whichever backend has sent it. Ids are texts, as they are in pushes, queries and
 * stored JSON, though those of rows may come as numbers; a number alone in `data` is the id of what was made. What has no
 * value is missing, though it may come as null; a page that comes so has no rows.
 */
export function uniform<Answer>(answer: Answer): Answer {
  if (typeof answer !== 'object' || !answer) return answer;
  if (Array.isArray(answer)) return answer.map(uniform) as Answer;
  const read = ([field, value]: [string, unknown]) => [
    field,
    typeof value === 'number' && ID_FIELD.test(field)
      ? String(value)
      : (uniform(value) ?? (field === 'rows' ? [] : undefined)),
  ];
  return Object.fromEntries(Object.entries(answer).map(read));
}
