import type { SigningState } from '@/records/answerer';
import { PEOPLE } from './people';

const SURNAMES = '赵钱孙李吴郑王冯褚卫蒋沈韩杨朱秦许吕施张孔曹严华金';

/**
 * Teachers of physics at level 1, whom the README doesn't name. Every third lives in the second city, every fourth
 * takes part in charity.
 */
export const PHYSICS_TEACHERS = [...SURNAMES].map((surname, index) => ({
  id: String(13600000101 + index),
  name: `${surname}老师`,
  isFromAfar: index % 3 === 2,
  isCharitable: index % 4 === 3,
}));

export const BADLY_RATED = PHYSICS_TEACHERS[6];
export const UNRATED = PHYSICS_TEACHERS[7];

/** The first pupil's lists. */
export const LISTED = {
  white: PHYSICS_TEACHERS.slice(8, 11),
  black: PHYSICS_TEACHERS.slice(23),
  follow: [...PHYSICS_TEACHERS.slice(10, 14), PEOPLE.teacher],
};

/** Holds the same English membership as the first pupil. */
export const WAITING_PUPIL = { id: '13600000001', name: '唐小棠' };

interface Person {
  id: string;
  name: string;
}

const signing = (id: string, asker: Person, teacher: Person, state: SigningState) => ({ id, asker, teacher, state });

/** The seeded signings, all on English at level 3. Their ids lie far beyond the counted ones. */
export const SIGNINGS = {
  signed: signing('9000101', PEOPLE.pupil, PEOPLE.secondTeacher, 'OK'),
  requested: signing('9000102', PEOPLE.pupil, PHYSICS_TEACHERS[0], 'RE'),
  refused: signing('9000103', PEOPLE.pupil, PHYSICS_TEACHERS[1], 'NO'),
  ended: signing('9000104', PEOPLE.pupil, PHYSICS_TEACHERS[2], 'DL'),
  waiting: signing('9000105', WAITING_PUPIL, PEOPLE.secondTeacher, 'RE'),
};
