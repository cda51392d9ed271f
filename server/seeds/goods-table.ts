import { LABELS } from './catalogue';
import { PEOPLE } from './people';

const { teacher, secondTeacher, thirdTeacher } = PEOPLE;
const { maths, physics, english } = LABELS;

/** The seeded goods that flows name, with their prices in yuan. Their ids lie far beyond the counted ones. */
export const GOODS = {
  /** Has a video and documents, and the third teacher as staff. */
  service: {
    id: '7000001',
    title: '二次函数求最值，三步画图就懂',
    owner: teacher,
    label: maths,
    prices: { play: 6, one: 12, time: 2, fixed: 98 },
  },
  /** Has the third teacher as staff. */
  product: { id: '7000002', title: '错题本套装', owner: teacher, label: maths },
  secondProduct: { id: '7000003', title: '几何作图工具六件套', owner: teacher, label: maths },
  onlyFixed: { id: '7000004', title: '等腰三角形的辅助线', owner: teacher, label: maths, prices: { fixed: 30 } },
  withoutVideo: {
    id: '7000005',
    title: '浮力题先画箭头',
    owner: thirdTeacher,
    label: physics,
    prices: { one: 8, time: 1.5, fixed: 58 },
  },
  free: { id: '7000006', title: 'who 和 which 怎么选', owner: secondTeacher, label: english },
  returned: { id: '7000007', title: '中考数学押题三套卷', owner: teacher, label: maths, prices: { one: 20 } },
  withoutPicture: { id: '7000008', title: '有理数运算，符号不再错', owner: teacher, label: maths, prices: { one: 3 } },
} as const;

const { product, secondProduct } = GOODS;

/** Their sale items. `stock` is what is left after the seeded orders. */
export const SKUS = {
  notebook: {
    id: '7100001',
    goodsId: product.id,
    name: '错题本两册',
    subtitle: 'B5 方格 · 附订正贴纸',
    price: 19.9,
    stock: 120,
  },
  notebookBox: {
    id: '7100002',
    goodsId: product.id,
    name: '全科礼盒',
    subtitle: '五册 · 附三色笔',
    price: 45,
    stock: 30,
  },
  tools: {
    id: '7100003',
    goodsId: secondProduct.id,
    name: '六件套',
    subtitle: '圆规、三角板、量角器',
    price: 12.8,
    stock: 80,
  },
  /** Has no limit. */
  compass: { id: '7100004', goodsId: secondProduct.id, name: '金属圆规', subtitle: '附替换铅芯', price: 6.5 },
} as const;
