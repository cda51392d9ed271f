import { LABELS } from '../catalogue';
import { GOODS } from '../goods-table';
import { PEOPLE } from '../people';
import { described, type Sample } from './sample';

const { secondTeacher } = PEOPLE;
const { chinese, english, universityEnglish } = LABELS;

/** English and Chinese, all by the second teacher. */
export const LANGUAGES: Sample[] = [
  {
    title: '作文面批，让你的开头不再像流水账',
    owner: secondTeacher,
    label: chinese,
    prices: { one: 18, time: 2 },
    resume: '一句一句改给你看',
    content: described(
      '“今天天气晴朗，我和妈妈……”这样的开头，换成<strong>一个画面、一个动作或一句对话</strong>，马上就不一样。',
      ['先读你的原文，圈出最好的一句', '当面改开头和结尾', '留一个十分钟能写完的小练习'],
      '请提前把作文拍好。',
    ),
    pictures: ['goods/essay'],
    daysAgo: 1.5,
    likes: 203,
  },
  {
    ...GOODS.free,
    resume: '定语从句的第一课，免费',
    content: described('先找到从句修饰的那个词：<strong>是人用 who，是物用 which</strong>。再看从句里缺什么。', [
      '只能用 that 的几种情况',
      '关系词什么时候可以省略',
      'where 和 which 的区别',
    ]),
    pictures: ['goods/relative', 'problem-english'],
    daysAgo: 2,
    likes: 97,
  },
  {
    title: '一条时间轴，理清六种时态',
    owner: secondTeacher,
    label: english,
    prices: { one: 8, time: 1.5, fixed: 60 },
    resume: '现在完成时和一般过去时不再混',
    content: described('时态只回答两个问题：<strong>什么时候，做到哪一步了</strong>。把句子放到时间轴上就清楚了。', [
      '标志词只是线索，不是答案',
      'have been to 和 have gone to',
      '主将从现',
    ]),
    pictures: ['goods/tenses'],
    daysAgo: 4,
    likes: 231,
  },
  {
    title: '古诗鉴赏：从一轮月亮读起',
    owner: secondTeacher,
    label: chinese,
    prices: { one: 10, time: 1.5 },
    resume: '认得意象，就读得懂情感',
    content: described('月亮是思念，柳枝是送别，大雁是家书。先看诗里<strong>有什么</strong>，再说诗人在想什么。', [
      '二十个常见意象',
      '炼字题的三句话答法',
      '借景抒情和托物言志',
    ]),
    pictures: ['goods/moon'],
    daysAgo: 10,
    likes: 149,
  },
  {
    title: '词根记单词，一棵树记一串',
    owner: secondTeacher,
    label: english,
    prices: { one: 5 },
    resume: '认识 port，就认识了六个词',
    content: described(
      'port 是“搬运”：搬进来是 import，搬出去是 export。单词是<strong>拼起来的</strong>，不必一个个硬背。',
      ['初中常见的三十个词根', '前缀改意思，后缀改词性', '怎样安排复习的间隔'],
    ),
    pictures: ['goods/roots'],
    daysAgo: 14,
    likes: 118,
  },
  {
    title: '阅读理解，答案都在原文里',
    owner: secondTeacher,
    label: english,
    prices: { time: 1.5 },
    resume: '先读题，再定位',
    content: described('每选一个答案，都要能在文章里<strong>划出那一句</strong>。划不出来，多半是想当然了。', [
      '细节题：找同义替换',
      '猜词题：看前后两句',
      '主旨题：连起每段的首句',
    ]),
    pictures: ['goods/reading'],
    daysAgo: 22,
    likes: 76,
  },
  {
    title: '文言文虚词：之乎者也',
    owner: secondTeacher,
    label: chinese,
    prices: { one: 6, fixed: 48 },
    resume: '用学过的课文，解没见过的句子',
    content: described('虚词的用法不用背表。每一种用法记住<strong>一句课文</strong>，考试时代进去比一比。', [
      '之、其、而、以、于',
      '断句先找虚词',
      '翻译要字字落实',
    ]),
    pictures: ['goods/bamboo'],
    daysAgo: 28,
    likes: 53,
  },
  {
    title: '四级听力，抓住转折后的那一句',
    owner: secondTeacher,
    label: universityEnglish,
    prices: { one: 12, time: 2 },
    resume: '听不全也能选对',
    content: described('不必每个词都听懂。<strong>but、however、actually</strong> 后面，往往就是考点。', [
      '放音前怎样读选项',
      '连读和弱读',
      '每天十五分钟的精听方法',
    ]),
    pictures: ['goods/listening'],
    daysAgo: 32,
    likes: 68,
  },
  {
    title: '不规则动词，分四组来记',
    owner: secondTeacher,
    label: english,
    prices: { one: 3 },
    resume: 'AAA、ABA、ABB、ABC',
    content: described('一百多个不规则动词，其实只有四种变法。按组来读，<strong>读顺了就记住了</strong>。', [
      '每组先记五个最常用的',
      'lie 和 lay 的区别',
      '听写检查，错的再过一遍',
    ]),
    pictures: ['goods/verbs'],
    daysAgo: 44,
    likes: 42,
  },
];
