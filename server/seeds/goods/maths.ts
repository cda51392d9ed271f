import { LABELS } from '../catalogue';
import { GOODS } from '../goods-table';
import { PEOPLE } from '../people';
import { described, type Sample } from './sample';

const { teacher, secondTeacher, thirdTeacher } = PEOPLE;
const { maths } = LABELS;

/** Twelve audited goods on the label that every pupil follows, and a returned one. */
export const MATHS: Sample[] = [
  {
    ...GOODS.service,
    resume: '不背公式也能做对的压轴题',
    content:
      '<p>很多同学一看到“最大利润”“最大面积”就慌。其实只要做好三件事：<strong>设对变量、画出草图、看清范围</strong>。</p>' +
      '<p>这份讲解配了12道练习，把每一步为什么这样做说清楚。看完还有不懂的地方，可以直接来问我。</p>',
    pictures: ['goods/parabola', 'goods/parabola-wide', 'goods/parabola-steps'],
    video: 'parabola.webm',
    docs: { 'extreme-values.pdf': '最值问题12题（含答案）.pdf', 'parabola-grid.pdf': '抛物线草图模板.pdf' },
    daysAgo: 0.1,
    likes: 328,
  },
  {
    ...GOODS.onlyFixed,
    resume: '三线合一，一条线打开局面',
    content: described(
      '看到等腰三角形，先想<strong>底边上的高</strong>。它同时是中线和角平分线，一大半的题到这里就通了。',
      ['什么时候作高，什么时候作平行线', '倍长中线和截长补短', '顶角不确定时怎样分类'],
      '一口价，问到你会为止。',
    ),
    pictures: ['goods/isosceles', 'problem-triangle'],
    daysAgo: 1,
    likes: 86,
  },
  {
    ...GOODS.product,
    resume: '按“原题、错因、订正、再做”分栏',
    content: described(
      '我带毕业班用了六年的格式，请印厂做成了本子。每页一道题，<strong>错因单独一栏</strong>，复习时遮住右边就能重做。',
      ['B5 大小，100 克护眼纸，不透墨', '线圈装订，可以完全摊平', '每册 60 页，附目录和复习打卡表'],
      '想先看看内页，可以点“视频购买”，我翻给你看。',
    ),
    pictures: ['goods/notebook', 'goods/notebook-page'],
    daysAgo: 3,
    likes: 214,
  },
  {
    title: '勾股定理，拼一拼就证出来了',
    owner: teacher,
    label: maths,
    prices: { one: 8, time: 2 },
    resume: '从面积看懂 a² + b² = c²',
    content: described(
      '定理人人会背，难的是在图里<strong>找到那个直角三角形</strong>。我们先动手拼一次，再看它怎么用。',
      ['赵爽弦图的证明', '折叠问题：设一条边，列一个方程', '蚂蚁爬盒子的最短路线'],
    ),
    pictures: ['goods/pythagoras'],
    daysAgo: 6,
    likes: 173,
  },
  {
    title: '一次函数图像：k 和 b 各管什么',
    owner: secondTeacher,
    label: maths,
    prices: { one: 5, time: 1.5 },
    resume: '看一眼解析式，就知道直线过哪几个象限',
    content: described('<strong>k 管方向，b 管高低。</strong>记住这一句，再配上草图，选择题基本不用算。', [
      '由图像判断 k、b 的符号',
      '待定系数法求解析式',
      '用交点解方程组和不等式',
    ]),
    pictures: ['goods/lines'],
    daysAgo: 9,
    likes: 64,
  },
  {
    title: '圆周角：同一段弧，同一个角',
    owner: teacher,
    label: maths,
    prices: { one: 10, time: 2, fixed: 68 },
    resume: '圆里的角，顺着弧去找',
    content: described(
      '圆的题线条多，容易看花眼。我的办法是<strong>先描弧，再找角</strong>。',
      ['圆周角是圆心角的一半', '见直径，连直角', '圆内接四边形的对角互补'],
      '带着卡住的题来，我们一起描。',
    ),
    pictures: ['goods/circle'],
    daysAgo: 13,
    likes: 142,
  },
  {
    title: '用面积图看懂完全平方公式',
    owner: thirdTeacher,
    label: maths,
    prices: { time: 1 },
    resume: '再也不会漏掉 2ab',
    content: described('把边长为 a + b 的正方形切成四块，公式就摆在眼前了。', [
      '完全平方和平方差的图形解释',
      '因式分解：一提、二套、三检查',
      '十字相乘怎样试得快',
    ]),
    pictures: ['goods/square'],
    daysAgo: 17,
    likes: 58,
  },
  {
    ...GOODS.secondProduct,
    resume: '考场能带，画圆不跑针',
    content: described('作图题丢分，常常只是因为圆规松了。这一套我自己上课也在用。', [
      '金属圆规，双侧锁紧',
      '两块三角板、量角器、15 厘米直尺',
      '透明无字，附橡皮',
    ]),
    pictures: ['goods/tools'],
    daysAgo: 21,
    likes: 47,
  },
  {
    title: '概率题，画棵树就不会漏',
    owner: secondTeacher,
    label: maths,
    prices: { one: 4 },
    resume: '放回还是不放回，先问这一句',
    content: described('两步以上的试验，用树状图把所有结果<strong>不重不漏</strong>地列出来，剩下的只是数数。', [
      '列表法和树状图怎么选',
      '摸球、转盘、抽卡片',
      '游戏公平吗：答题的规范写法',
    ]),
    pictures: ['goods/tree'],
    daysAgo: 27,
    likes: 39,
  },
  {
    title: '相似三角形：用影子量出树高',
    owner: thirdTeacher,
    label: maths,
    prices: { one: 6, time: 1.5 },
    resume: 'A 字型、8 字型一次认全',
    content: described('同一时刻，物高和影长成正比。从这个小实验出发，把常见的相似模型过一遍。', [
      '对应边怎样找才不会写反',
      '一线三等角',
      '影子落在墙上怎么办',
    ]),
    pictures: ['goods/shadow'],
    daysAgo: 34,
    likes: 91,
  },
  {
    title: '不等式组，数轴上一画就清楚',
    owner: thirdTeacher,
    label: maths,
    prices: { one: 3, fixed: 20 },
    resume: '空心还是实心，等号取不取',
    content: described('口诀会记混，数轴不会。每个解集画一条线，<strong>重叠的部分</strong>就是答案。', [
      '两边同乘负数要变号',
      '整数解有几个',
      '含参数的题单独检验端点',
    ]),
    pictures: ['goods/number-line'],
    daysAgo: 41,
    likes: 26,
  },
  {
    ...GOODS.withoutPicture,
    resume: '先定符号，再算数值',
    content: described('初一的计算错误，多半出在符号上。我们把每一步拆开写，写熟了再合起来。', [
      '减法先变加法',
      '−2² 和 (−2)² 的区别',
      '去括号时每一项都要变号',
    ]),
    pictures: [],
    daysAgo: 48,
    likes: 12,
  },
  {
    ...GOODS.returned,
    resume: '考前一周练手感',
    content: described('按近五年的题型分布编了三套卷，每套限时 120 分钟。', ['附评分标准', '做完可以约我逐题讲评']),
    pictures: ['goods/papers'],
    daysAgo: 15,
    likes: 0,
  },
];
