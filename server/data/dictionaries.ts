import type { DictData, DictType } from '@/records/dict';
import { Kind, type Stored } from '../frame/store';

const rows = (labels: Record<string, string>): DictData[] =>
  Object.entries(labels).map(([dictValue, dictLabel]) => ({ dictLabel, dictValue }));

const FIXED: Record<Exclude<DictType, 'SYS_GUIDE_URL'>, DictData[]> = {
  FREIGHT_LIST: rows({
    SF: '顺丰速运',
    JD: '京东物流',
    ZTO: '中通快递',
    YTO: '圆通速递',
    YD: '韵达快递',
    STO: '申通快递',
    EMS: '邮政EMS',
  }),
  velko_app_categories: rows({ study: '学习辅导', language: '语言学习', reading: '课外阅读', tools: '实用工具' }),
};

/** The beginner's videos, each labelled "PHONE_" or "PAD_" and a user type. Like their files they are stored data. */
export const guideVideos = new Kind<Stored & DictData>('guideVideo');

/** The rows of a dictionary; none for an unknown one. */
export function dictionary(type: string): DictData[] {
  if (type === 'SYS_GUIDE_URL') return guideVideos.all();
  return Object.entries(FIXED).find(([name]) => name === type)?.[1] ?? [];
}

/** The system's settings by code. The number is a sample that reaches nobody. */
export const SYSTEM_SETTINGS = new Map([['SERVICE_TEL_NUMBER', '400-000-0000']]);
