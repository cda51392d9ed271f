/** The fields of an answer that may hold an id. A `…Code` is the id of a label, a scene or a channel. */
const ID_FIELD = /^(?:id|data|\w*(?:Id|Code))$/;

/**
 * An answer with its ids as texts, as they are in pushes, queries and stored JSON: a backend may send those of its rows
 * as numbers. A number alone in `data` is the id of what was made.
 */
export function withTextIds<Answer>(answer: Answer): Answer {
  if (typeof answer !== 'object' || !answer) return answer;
  if (Array.isArray(answer)) return answer.map(withTextIds) as Answer;
  const read = ([field, value]: [string, unknown]) => [
    field,
    typeof value === 'number' && ID_FIELD.test(field) ? String(value) : withTextIds(value),
  ];
  return Object.fromEntries(Object.entries(answer).map(read));
}
