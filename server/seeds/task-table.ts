import { LABELS } from './catalogue';
import { PEOPLE } from './people';

const { pupil, secondPupil, pupilWithoutMoney } = PEOPLE;

/** The seeded tasks, all of level 1. Their ids lie far beyond the counted ones, so no other seed can shift them. */
export const TASKS = {
  /** Has waited for an hour. */
  open: { id: '9000001', asker: pupil, label: LABELS.physics },
  /** Taken by the first teacher. */
  held: { id: '9000002', asker: pupil, label: LABELS.physics },
  /** Explained by him and not yet rated, with a text, a picture, a voice and a file in its chat. */
  answered: { id: '9000003', asker: pupil, label: LABELS.physics },
  /** Open like all below. Its reward of 5 yuan is the only money that a seeded task holds. */
  rewarded: { id: '9000004', asker: secondPupil, label: LABELS.maths },
  equation: { id: '9000005', asker: pupilWithoutMoney, label: LABELS.maths },
  parabola: { id: '9000006', asker: pupil, label: LABELS.maths },
  english: { id: '9000007', asker: secondPupil, label: LABELS.english },
  charity: { id: '9000008', asker: pupilWithoutMoney, label: LABELS.charity },
} as const;
