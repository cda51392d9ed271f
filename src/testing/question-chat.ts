import { vi } from 'vitest';
import { ChatQuestionComponent } from '@/components/chat-question/chat-question.component';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { embedChat } from './embedded-chat';

export const PUSH = '/velko/questionsChat/push';
export const NOTICE = '/system/oss/sendPtpMessage';
export const TAKEN = { state: '1', kinds: '1', askerId: 'pupil', answererId: 'teacher', sceneName: '初中' };
export const SAID = { id: '1', fromUserId: 'pupil', createTime: '2026-01-01', content: '{"txt":"你好"}' };

/** The chat as a workspace embeds it, showing question 7. */
export function embedQuestion(userId = 'pupil') {
  const follower = { noteCancelled: vi.fn() };
  const bed = embedChat(ChatQuestionComponent, userId, [{ provide: DispatchFollower, useValue: follower }]);
  const select = (id: string) => bed.setInput('question', { id });
  select('7');
  const answerLog = async (...rows: object[]) => {
    for (const load of await bed.take('/velko/questionsChat/loadPage')) load.flush({ code: 200, rows, total: 0 });
  };
  const press = (name: string) => {
    const buttons: HTMLElement[] = [...(bed.text(), bed.fixture.nativeElement).querySelectorAll('button')];
    buttons.find(({ textContent }) => textContent.replace(/\s+/g, ' ').trim() === name)!.click();
  };
  return { ...bed, follower, select, answerLog, press };
}
