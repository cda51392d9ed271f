const app = (id: string, key: string, name: string, kinds: string) => ({
  id,
  name,
  kinds,
  packageName: `com.example.${key}`,
  url: `https://example.com/apps/${key}.apk`,
});

/** The store's sample apps. Each has a logo under its key in `pictures/apps`. */
export const APPS = {
  sums: app('9000301', 'sums', '口算练习', 'study'),
  geometry: app('9000302', 'geometry', '图形乐园', 'study'),
  lab: { ...app('9000303', 'lab', '科学实验室', 'study'), url: '' },
  words: app('9000304', 'words', '英语单词卡', 'language'),
  listening: app('9000305', 'listening', '英语听力屋', 'language'),
  poems: app('9000306', 'poems', '古诗小集', 'reading'),
  stories: app('9000307', 'stories', '睡前故事', 'reading'),
  timetable: app('9000308', 'timetable', '我的课程表', 'tools'),
  notes: app('9000309', 'notes', '错题笔记', 'tools'),
};

/** On the first pupil's list. */
export const CHOSEN_APPS = [APPS.sums, APPS.words];

export const WHITE_LIST = ['calculator', 'dictionary', 'reading'];

export const RES_LINKS = {
  lessons: { name: '同步微课', url: 'https://example.com/lessons' },
  library: { name: '少儿图书馆', url: 'https://example.com/library' },
  planets: { name: '天文科普', url: 'https://example.com/planets' },
};
