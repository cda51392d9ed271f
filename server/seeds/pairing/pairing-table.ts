/** The seeded projects, one in each stage. Tests name them through this table. */
export const PROJECTS = {
  signing: { id: '9100001', title: '山里的书桌', state: '3' },
  running: { id: '9100002', title: '海岛的灯', state: '4' },
  surveyed: { id: '9100003', title: '梯田边的课堂', state: '2' },
  begun: { id: '9100004', title: '草原上的朗读声', state: '1' },
  planned: { id: '9100005', title: '河谷图书角', state: '0' },
} as const;

/** The signed, paid and shipped contract of the first pupil (the citizen) and the pupil without money. */
export const PAIR = {
  id: '9200001',
  citizenContent: '子墨你好！台灯收到了吗？\n周末我们一起把分数应用题弄懂吧。',
  countrymanContent: '收到啦，晚上写作业亮多了。\n下次给你看我们这里退潮后的沙滩！',
  express: '邮政EMS 0000000000000（示例单号）',
};

/** Where a pupil of the roster stands: open without or within a project, teamed, or signed in a project. */
export type Standing = 'open' | 'waiting' | 'teamed' | 'signed' | 'supplied';

/**
 * The approved entries, oldest first; all of them are made up. Those who wait or have signed do so in the project that
 * is signing, the supplied ones in the running one. The first six have statements.
 */
export const ROSTER: [name: string, cityName: string, region: string, Standing][] = [
  ['石小禾', '毕节市', '贵州省毕节市', 'waiting'],
  ['杨春苗', '毕节市', '贵州省毕节市', 'signed'],
  ['田小川', '昭通市', '云南省昭通市', 'open'],
  ['龙晓月', '毕节市', '贵州省毕节市', 'waiting'],
  ['马青山', '定西市', '甘肃省定西市', 'teamed'],
  ['陆海生', '宁德市', '福建省宁德市', 'supplied'],
  ['吴小竹', '毕节市', '贵州省毕节市', 'waiting'],
  ['罗云朵', '毕节市', '贵州省毕节市', 'signed'],
  ['韦星星', '百色市', '广西百色市', 'open'],
  ['潘大树', '毕节市', '贵州省毕节市', 'signed'],
  ['叶小帆', '宁德市', '福建省宁德市', 'supplied'],
  ['李麦穗', '定西市', '甘肃省定西市', 'open'],
  ['向阳', '怀化市', '湖南省怀化市', 'open'],
  ['杨小溪', '昭通市', '云南省昭通市', 'teamed'],
  ['白露', '商洛市', '陕西省商洛市', 'open'],
  ['黄豆豆', '百色市', '广西百色市', 'open'],
  ['谭谷雨', '怀化市', '湖南省怀化市', 'open'],
  ['牛冬冬', '定西市', '甘肃省定西市', 'open'],
  ['何秋实', '巴中市', '四川省巴中市', 'open'],
  ['苗小雨', '昭通市', '云南省昭通市', 'open'],
  ['冉晨光', '巴中市', '四川省巴中市', 'open'],
  ['秦小岭', '商洛市', '陕西省商洛市', 'open'],
];
