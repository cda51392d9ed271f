/** The seeded main scenes. Only a search finds one that is not suggested. */
export const MAIN_SCENES = {
  school: { id: '1', name: '中小学', isSuggested: true },
  university: { id: '2', name: '大学', isSuggested: true },
  hobbies: { id: '3', name: '兴趣特长', isSuggested: false },
} as const;

/** Their categories, in the order shown. */
export const CATEGORIES = {
  junior: { id: '11', name: '初中', parentId: MAIN_SCENES.school.id },
  senior: { id: '12', name: '高中', parentId: MAIN_SCENES.school.id },
  primary: { id: '13', name: '小学', parentId: MAIN_SCENES.school.id },
  basics: { id: '21', name: '公共课', parentId: MAIN_SCENES.university.id },
  exams: { id: '22', name: '考研', parentId: MAIN_SCENES.university.id },
  arts: { id: '31', name: '才艺', parentId: MAIN_SCENES.hobbies.id },
} as const;

const { junior, senior, primary, basics, exams, arts } = CATEGORIES;
const label = (code: string, name: string, category: { id: string; name: string }) => ({
  labelCode: code,
  labelName: name,
  sceneCode: category.id,
  sceneName: category.name,
});

/** The seeded labels. Other seeds and the tests name them through this table. */
export const LABELS = {
  /** Every pupil follows it and all three teachers are certified on it. No membership covers it. */
  maths: label('101', '数学', junior),
  chinese: label('102', '语文', junior),
  /** Covered by the first pupil's membership. Its name exists at university too. */
  english: label('103', '英语', junior),
  physics: label('104', '物理', junior),
  /** Nobody is certified on it. */
  chemistry: label('105', '化学', junior),
  biology: label('106', '生物', junior),
  history: label('107', '历史', junior),
  geography: label('108', '地理', junior),
  /** The charity label. */
  charity: label('109', '公益辅导', junior),
  seniorMaths: label('111', '高中数学', senior),
  seniorChinese: label('112', '高中语文', senior),
  seniorEnglish: label('113', '高中英语', senior),
  seniorPhysics: label('114', '高中物理', senior),
  seniorChemistry: label('115', '高中化学', senior),
  seniorBiology: label('116', '高中生物', senior),
  primaryMaths: label('121', '小学数学', primary),
  primaryChinese: label('122', '小学语文', primary),
  primaryEnglish: label('123', '小学英语', primary),
  primaryScience: label('124', '科学', primary),
  olympiad: label('125', '思维拓展', primary),
  composition: label('126', '看图写话', primary),
  calculus: label('201', '高等数学', basics),
  algebra: label('202', '线性代数', basics),
  probability: label('203', '概率统计', basics),
  universityEnglish: label('204', '英语', basics),
  universityPhysics: label('205', '大学物理', basics),
  programming: label('206', '程序设计', basics),
  examMaths: label('211', '考研数学', exams),
  examEnglish: label('212', '考研英语', exams),
  examPolitics: label('213', '考研政治', exams),
  calligraphy: label('301', '书法', arts),
  drawing: label('302', '绘画', arts),
  piano: label('303', '钢琴', arts),
  guitar: label('304', '吉他', arts),
  go: label('305', '围棋', arts),
  photography: label('306', '摄影', arts),
} as const;

/** The standard prices in yuan, per question and per minute: at school, and everywhere else. */
export const STANDARD_PRICES = {
  school: { pricePiece: { L1: 2, L2: 4, L3: 8 }, priceTime: { L1: 1, L2: 1.5, L3: 2 } },
  other: { pricePiece: { L1: 5, L2: 8, L3: 12 }, priceTime: { L1: 1.5, L2: 2, L3: 3 } },
} as const;
