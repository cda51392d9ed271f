import type { ArticleCode, DiscoverInfo } from '@/records/discover';
import { articles } from '../data/articles';

const ARTICLES: Record<ArticleCode, DiscoverInfo> = {
  DRAVELON_EXPLAIN: {
    title: '什么是Mireval计划？',
    content: `<p>Mireval计划让一名城市学生和一名乡村学生结成对子，互相留言，一起完成日常任务。</p>
      <h2>乡村的孩子得到什么</h2>
      <p>一盏智能台灯、一台学习Pad，和一个能说说外面世界的朋友。</p>
      <h2>城市的孩子得到什么</h2>
      <p>认识另一种生活。给别人讲懂一道题，自己也会懂得更深。</p>
      <h2>孩子的信息怎样保护</h2>
      <p>名册只公示脱敏后的联系人、电话和地址。留言只有结对的两个人看得到。</p>`,
  },
  DRAVELON_JOIN: {
    title: '如何参与Mireval计划？',
    content: `<ol>
        <li>在项目的“结对子”里申请，或在“名册公示”里选定一位可组队的同学。</li>
        <li>在“我的Mireval”里写下对小伙伴的要求。</li>
        <li>平台核实双方意愿后签约，并确定帮扶设备。</li>
        <li>和家长商量后支付设备款，平台安排发货。</li>
      </ol>
      <h2>想退出怎么办</h2>
      <p>城市学生随时可以解除结对，双方的留言会一并删除。设备还没有寄出的，设备款全额退回钱包。</p>`,
  },
  DRAVELON_ROSTER: {
    title: '如何申请公益答疑?',
    content: `<ol>
        <li>打开“申请登记”，填写联系人、电话、地址和网络环境。</li>
        <li>上传至少1张、最多5张证明图片，推荐由村、镇或学校开具的证明。</li>
        <li>提交后留意审核状态。没有通过的，可以修改后再次提交。</li>
      </ol>
      <h2>哪些内容会公示</h2>
      <p>审核通过后，姓名、头像、图片和视频对所有登录用户可见，申请也不能再修改。上传前请遮住证件号码和门牌号。</p>`,
  },
};

export function seedArticles(): void {
  for (const [id, { title, content }] of Object.entries(ARTICLES))
    articles.add({ id, title, content: `${content}<p>（本文为示例。）</p>` });
}
