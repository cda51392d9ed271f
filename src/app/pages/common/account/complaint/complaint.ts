import type { ComplaintInfo, ComplaintKind } from '@/records/user';
import type { Choice } from '../report/report-form.component';

/** What the opener says about the matter. */
export type ComplaintSubject = Omit<ComplaintInfo, 'cause'>;
export type ComplaintQuery = Partial<Record<keyof ComplaintSubject, string>>;

/** The kinds that the asker of a question, or anybody else, can choose. */
export function complaintKinds(isStu: boolean | undefined): Choice<ComplaintKind>[] {
  return [
    isStu ? { value: 'B', text: '答疑完全没有解决问题' } : { value: 'E', text: '故意给与低评分' },
    { value: 'P', text: '存在政治敏感内容' },
    { value: 'C', text: '存在少儿不宜内容' },
    { value: 'O', text: '其它' },
  ];
}

/** Reads a route's query. What is missing or empty there gets its starting value. */
export function parseVar(query: ComplaintQuery): ComplaintSubject {
  return {
    questionId: query.questionId || '',
    kinds: 'P',
    relationType: query.relationType || 'A',
    relationId: query.relationId || '',
    isStu: query.isStu === 'true',
    toId: query.toId || null,
    toName: query.toName || null,
  };
}
