import { Injectable, inject } from '@angular/core';
import type { Page, PageQuery } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { HttpService } from '@/services/core/http.service';
import { isPersonal, type NoticeInfo, type NoticeState } from '@/records/notice';
import { readNoticeContent } from '@/records/notice-content';
import { jsonList, looselyEqual } from '@/basics/values';

const MARKS_KEY = 'VELKO_LOCAL_NOTICE_STATUS';
const MARK_LIFE_MS = 360 * 24 * 60 * 60 * 1000;

/** This device's read mark of a broadcast notice, whoever is signed in. */
interface LocalNoticeState {
  id: string;
  /** When it was made, in ISO 8601. */
  time: string;
  state: NoticeState;
}

type Marked = Pick<NoticeInfo, 'id' | 'toType' | 'state'>;

/** Notices and their read marks: the server keeps those of personal notices, the device those of broadcasts. */
@Injectable({ providedIn: 'root' })
export class NoticeService {
  private readonly http = inject(HttpService);

  /** Without an order the newest come, oldest first. */
  loadNoticePage = (query: PageQuery) => this.http.get<Page<NoticeInfo>>('/velko/notice/loadNoticePage', query);
  updateNotice = (body: NoticeInfo) => this.http.post('/velko/notice/updateNotice', body);
  parseNoticeContent = ({ content }: Pick<NoticeInfo, 'content'>) => readNoticeContent(content);

  /** Keeps the state of a broadcast notice on this device, and forgets the marks that have grown old. */
  setLocalNoticeState(notice: Marked): void {
    if (isPersonal(notice)) return;
    const isOld = ({ time }: LocalNoticeState) => Date.now() - Date.parse(time) > MARK_LIFE_MS;
    const others = storedMarks().filter((mark) => !looselyEqual(mark.id, notice.id) && !isOld(mark));
    const mark: LocalNoticeState = { id: notice.id, time: new Date().toISOString(), state: notice.state };
    GlobalData.setStorageItem(MARKS_KEY, JSON.stringify([...others, mark]));
  }

  /** The state that counts for a notice of either kind. */
  getLocalNoticeState(notice: Marked): NoticeState {
    if (isPersonal(notice)) return notice.state;
    const marks = storedMarks().filter(({ id }) => looselyEqual(id, notice.id));
    return marks.at(-1)?.state ?? '0';
  }
}

function storedMarks(): LocalNoticeState[] {
  return jsonList(GlobalData.getStorageItem(MARKS_KEY));
}
