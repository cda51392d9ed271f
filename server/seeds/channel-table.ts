import { PEOPLE } from './people';

/** The seeded channels. Their ids lie far beyond the counted ones. */
export const CHANNELS = {
  /** Public, audits both roles, askers pay. Maths and physics, with members, applicants and two settled questions. */
  geometry: { id: '800001', name: '陈老师几何班', owner: PEOPLE.teacher },
  /** Public, audits answerers, pays from its 300 yuan. The pupil without money asks, the third teacher answers. */
  evening: { id: '800002', name: '晚自习互助班', owner: PEOPLE.secondTeacher },
  /** Private, for physics and maths, without members. */
  contest: { id: '800003', name: '物理竞赛小组', owner: PEOPLE.thirdTeacher },
} as const;

/** The first pupil's settled lessons in the geometry channel. */
export const CHANNEL_QUESTIONS = { timed: '9100001', single: '9100002' } as const;
