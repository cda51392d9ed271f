import type { DictData, DictType } from '@/records/dict';

const rows = (labels: Record<string, string>): DictData[] =>
  Object.entries(labels).map(([dictValue, dictLabel]) => ({ dictLabel, dictValue }));

export const DICTIONARIES: Record<DictType, DictData[]> = {
  FREIGHT_LIST: rows({
    SF: '顺丰速运',
    JD: '京东物流',
    ZTO: '中通快递',
    YTO: '圆通速递',
    YD: '韵达快递',
    STO: '申通快递',
    EMS: '邮政EMS',
  }),
  // No guide video has been filmed. Its row would be labelled "PHONE_" or "PAD_" and a user type.
  SYS_GUIDE_URL: [],
  velko_app_categories: rows({ study: '学习辅导', language: '语言学习', reading: '课外阅读', tools: '实用工具' }),
};

/** The system's settings by code. The number is a sample that reaches nobody. */
export const SYSTEM_SETTINGS = new Map([['SERVICE_TEL_NUMBER', '400-000-0000']]);
