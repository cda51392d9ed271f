/** The seeded people by the part they play. Other seeds, the tests and the terminal name them through this table. */
export const PEOPLE = {
  pupil: { id: '13800000001', name: '小满', kinds: 'STU' },
  secondPupil: { id: '13800000002', name: '林一诺', kinds: 'STU' },
  pupilWithoutMoney: { id: '13800000003', name: '周子墨', kinds: 'STU' },
  blankPupil: { id: '13800000009', name: '新同学', kinds: 'STU' },
  teacher: { id: '13800000011', name: '陈老师', kinds: 'TEA' },
  secondTeacher: { id: '13800000012', name: '苏老师', kinds: 'TEA' },
  thirdTeacher: { id: '13800000013', name: '何老师', kinds: 'TEA' },
  blankTeacher: { id: '13800000019', name: '新老师', kinds: 'TEA' },
  /** Bound by the first pupil, and certified on nothing. */
  parent: { id: '13800000021', name: '小满妈妈', kinds: 'TEA' },
  /** Came in through WeChat, so the id is no mobile number and no SMS code leads here. */
  wechatTeacher: { id: 'wx-7f3a9c21', name: '顾老师', kinds: 'TEA' },
} as const;
