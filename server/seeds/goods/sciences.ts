import { LABELS } from '../catalogue';
import { GOODS } from '../goods-table';
import { PEOPLE } from '../people';
import { described, type Sample } from './sample';

const { teacher, thirdTeacher } = PEOPLE;
const { physics, seniorMaths, seniorPhysics, primaryMaths, charity } = LABELS;

/** Physics, the maths of other years, and charity. */
export const SCIENCES: Sample[] = [
  {
    ...GOODS.withoutVideo,
    resume: '受力图画对，方程自己就出来了',
    content: described(
      '浮力的公式有四个，不知道用哪个，是因为还没有<strong>画受力图</strong>。',
      ['漂浮、悬浮、沉底各画几个箭头', '称重法和阿基米德原理', '冰化了，液面升还是降'],
      '把题拍给我，我们在白板上一起画。',
    ),
    pictures: ['goods/buoyancy', 'problem-buoyancy'],
    daysAgo: 0.4,
    likes: 126,
  },
  {
    title: '串联还是并联？跟着电流走一遍',
    owner: teacher,
    label: physics,
    prices: { one: 8, time: 1.5 },
    resume: '电表先拿掉，电路就简单了',
    content: described('从正极出发，用笔描出电流的路。<strong>遇到岔路是并联，一路到底是串联。</strong>', [
      '电压表测的是谁',
      '滑片移动，示数怎样变',
      '短路和断路的判断',
    ]),
    pictures: ['goods/circuit', 'problem-circuit', 'notes-circuit'],
    docs: { 'ohms-law.pdf': '欧姆定律.pdf' },
    daysAgo: 2.5,
    likes: 157,
  },
  {
    title: '凸透镜成像，两条光线就够了',
    owner: thirdTeacher,
    label: physics,
    prices: { one: 6, time: 1.5, fixed: 45 },
    resume: '表格不用背，现场画出来',
    content: described('平行于主光轴的光过焦点，过光心的光不拐弯。两条线的交点，就是像的位置。', [
      '照相机、投影仪、放大镜',
      '物近像远像变大',
      '近视眼和远视眼的矫正',
    ]),
    pictures: ['goods/lens'],
    daysAgo: 7,
    likes: 112,
  },
  {
    title: '杠杆的力臂到底怎么画',
    owner: teacher,
    label: physics,
    prices: { time: 1.5 },
    resume: '是点到线的距离，不是点到点',
    content: described('力臂画错，后面全错。按<strong>找支点、延长力的作用线、作垂线</strong>三步来。', [
      '最小的力在哪里',
      '省力杠杆和费力杠杆',
      '动态平衡问题',
    ]),
    pictures: ['goods/lever', 'problem-lever'],
    daysAgo: 19,
    likes: 73,
  },
  {
    title: '音调、响度、音色，看波形就分清',
    owner: thirdTeacher,
    label: physics,
    prices: { one: 3 },
    resume: '声现象的分，一分都不该丢',
    content: described('疏密看音调，高低看响度，形状看音色。', [
      '敲瓶子和吹瓶子，谁在振动',
      '回声测距',
      '控制噪声的三个环节',
    ]),
    pictures: ['goods/waves'],
    daysAgo: 30,
    likes: 35,
  },
  {
    title: '单位圆里的三角函数',
    owner: teacher,
    label: seniorMaths,
    prices: { one: 15, time: 3, fixed: 128 },
    resume: '诱导公式不用背三十六个',
    content: described('横坐标是余弦，纵坐标是正弦。让点在圆上转起来，图像和性质都能<strong>看出来</strong>。', [
      '弧度制和任意角',
      '用对称性得出诱导公式',
      '图像的平移和伸缩',
    ]),
    pictures: ['goods/unit-circle'],
    daysAgo: 11,
    likes: 188,
  },
  {
    title: '平抛运动：拆成两个方向来想',
    owner: thirdTeacher,
    label: seniorPhysics,
    prices: { one: 10, time: 2 },
    resume: '水平匀速，竖直自由落体',
    content: described('两个方向各走各的，只有<strong>时间</strong>是共同的。所以第一步永远是求时间。', [
      '速度偏角和位移偏角',
      '落在斜面上的平抛',
      '用频闪照片求初速度',
    ]),
    pictures: ['goods/projectile'],
    daysAgo: 5,
    likes: 104,
  },
  {
    title: '分披萨，学分数',
    owner: thirdTeacher,
    label: primaryMaths,
    prices: { one: 2, time: 1 },
    resume: '适合三到五年级',
    content: described(
      '先切一切、涂一涂，再写算式。孩子明白了<strong>平均分</strong>，通分就不难了。',
      ['分子和分母各表示什么', '比较大小', '异分母分数的加减'],
      '欢迎家长一起旁听。',
    ),
    pictures: ['goods/pizza'],
    daysAgo: 8,
    likes: 81,
  },
  {
    title: '相遇和追及，先画线段图',
    owner: thirdTeacher,
    label: primaryMaths,
    prices: { one: 3 },
    resume: '把一段话变成一张图',
    content: described('读一句，画一笔。题读完了，谁走了多少路也就看清了。', [
      '相遇看速度和，追及看速度差',
      '火车过桥',
      '环形跑道',
    ]),
    pictures: ['goods/meeting'],
    daysAgo: 24,
    likes: 44,
  },
  {
    title: '晚自习陪伴答疑（公益）',
    owner: teacher,
    label: charity,
    resume: '每周二、四晚上七点到九点',
    content: described('家里没有人可以问的同学，来这里问我。<strong>不收费，多简单的问题都可以。</strong>', [
      '小学和初中的数学、物理',
      '请先把题目拍清楚',
      '人多的时候，每人先讲一道',
    ]),
    pictures: ['goods/lamp'],
    daysAgo: 37,
    likes: 266,
  },
];
