/** Those of the first pupil's past questions that stand out. Their ids lie far beyond the counted ones. */
export const PAST_QUESTIONS = {
  /** On maths like the next, with a line from the first teacher that she has not read. */
  unreadByPupil: { id: '9190001' },
  /** With a line from her that he has not read. */
  unreadByTeacher: { id: '9190002' },
  /** On English, explained today by the second teacher. */
  toBeRated: { id: '9190000' },
} as const;
