import { statSync } from 'node:fs';
import { join } from 'node:path';
import type { GoodsDoc } from '@/records/goods';
import { addAppraisal } from '../../data/goods/appraisals';
import { allGoods, requireGoods, type Goods } from '../../data/goods/goods';
import { setMark } from '../../data/goods/marks';
import { skus } from '../../data/goods/skus';
import { addStaff } from '../../data/goods/staff';
import { DAY, timeText } from '../../frame/time';
import { GOODS, SKUS } from '../goods-table';
import { PEOPLE } from '../people';
import { seedDocument, seedPicture, seedVideo } from '../seed-files';
import { LANGUAGES } from './languages';
import { MATHS } from './maths';
import type { Sample } from './sample';
import { SCIENCES } from './sciences';

const { pupil, secondPupil, pupilWithoutMoney, teacher, thirdTeacher, parent } = PEOPLE;

/** After those of the table. */
const FIRST_UNNAMED_ID = 7000101;

const SKU_PICTURES: Record<keyof typeof SKUS, string> = {
  notebook: 'sku-notebook',
  notebookBox: 'sku-notebook-box',
  tools: 'sku-tools',
  compass: 'sku-compass',
};

/** The first pupil's likes and favourites. Here and below a goods is named by its cover. */
const MARKED = {
  goodjob: ['pythagoras', 'moon', 'tenses', 'circuit', 'essay'],
  favorites: ['circle', 'roots', 'lens', 'tenses'],
};

/** In the order in which they were written. */
const COMMENTS: [cover: string, author: { id: string }, content: string][] = [
  ['parabola', pupil, '讲得很慢，跟得上。'],
  ['parabola', secondPupil, '第二步画草图真的有用，以前老是忘记看取值范围。'],
  ['parabola', parent, '孩子看了两遍，自己把练习做完了。'],
  ['buoyancy', secondPupil, '原来沉底的时候还有一个支持力，难怪我总算不对。'],
  ['essay', pupil, '开头改成了外婆掀锅盖的那一下，老师在班上念了。'],
  ['isosceles', secondPupil, '问了三次，每次都很耐心。'],
  ['notebook', secondPupil, '请问方格是多大的？'],
  ['notebook', teacher, '5 毫米的方格，画函数图像正合适。'],
  ['circuit', pupil, '把电压表拿掉再看，一下子就清楚了。'],
  ['tenses', secondPupil, '时间轴那张图我抄在笔记本第一页了。'],
  ['pizza', pupilWithoutMoney, '听懂了，就是有点饿。'],
  ['lamp', pupilWithoutMoney, '谢谢陈老师，我周四还来。'],
  ['moon', pupil, '再读《水调歌头》，感觉不一样了。'],
];

/** What the three teachers have published, and what others have made of it. */
export function seedGoods(): void {
  const samples = [...MATHS, ...SCIENCES, ...LANGUAGES].toSorted((a, b) => b.daysAgo - a.daysAgo);
  const stored = samples.map((sample, index) => allGoods.add(goodsOf(sample, String(FIRST_UNNAMED_ID + index))));
  const indexOf = (cover: string) => samples.findIndex(({ pictures }) => pictures[0] === `goods/${cover}`);

  for (const { id } of [GOODS.service, GOODS.product]) addStaff(requireGoods(id), thirdTeacher.id);
  for (const name of Object.keys(SKUS) as (keyof typeof SKUS)[]) {
    const { price, ...sku } = SKUS[name];
    skus.add({ ...sku, priceFen: fenOf(price), url: seedPicture(`goods/${SKU_PICTURES[name]}.webp`) });
  }
  for (const kind of ['goodjob', 'favorites'] as const) {
    for (const cover of MARKED[kind]) setMark({ userId: pupil.id, goodsId: stored[indexOf(cover)].id, kind }, true);
  }
  COMMENTS.forEach(([cover, author, content], index) => {
    const daysAgo = samples[indexOf(cover)].daysAgo * (1 - (index + 1) / (COMMENTS.length + 2));
    addAppraisal({ goodsId: stored[indexOf(cover)].id, userId: author.id, content, createTime: timeAgo(daysAgo) });
  });
}

function goodsOf(sample: Sample, unnamedId: string): Goods {
  const { id = unnamedId, title, resume, content, prices = {}, video, docs, likes } = sample;
  return {
    ...{ id, title, resume, content, createTime: timeAgo(sample.daysAgo) },
    kinds: Object.values(SKUS).some(({ goodsId }) => goodsId === id) ? 'P' : 'S',
    state: id === GOODS.returned.id ? '-1' : '1',
    ownerId: sample.owner.id,
    labelCode: sample.label.labelCode,
    logo: sample.pictures.map((name) => seedPicture(`${name}.webp`)).join(),
    videoUrl: video ? seedVideo(video) : '',
    docs: docs ? JSON.stringify(Object.entries(docs).map(docOf)) : '',
    prices: { play: fenOf(prices.play), one: fenOf(prices.one), time: fenOf(prices.time), fixed: fenOf(prices.fixed) },
    ...{ goodjob: likes, favorites: Math.floor(likes / 2.8), share: Math.floor(likes / 12), appraise: 0, grade: 0 },
  };
}

function docOf([fileName, name]: [string, string]): GoodsDoc {
  return { url: seedDocument(fileName), name, size: statSync(join('server/seeds/documents', fileName)).size };
}

function fenOf(yuan = 0): number {
  return Math.round(yuan * 100);
}

function timeAgo(days: number): string {
  return timeText(Date.now() - days * DAY);
}
