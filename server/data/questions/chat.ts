import type { ChatContent } from '@/records/chat';
import type { QuestionChatLog } from '@/records/question';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';
import { isParty, questions, requireQuestion, type Question } from './questions';
import { faceOf } from '../users';
import { mayWrite } from './question-access';

type Message = Stored & Pick<QuestionChatLog, 'relationId' | 'fromUserId' | 'content'>;

export const messages = new Kind<Message>('questionMessage', { parties: ['fromUserId'] });
const messagesOf = messages.index(({ relationId }) => [relationId]);

/** Stores a line. The flags are no change of the question itself, so its `updateTime` stays. */
export function addMessage(id: string, userId: string, content: ChatContent): Readonly<Message> {
  const question = requireQuestion(id);
  if (!mayWrite(userId, question)) refuse('您不能在该问题下留言');
  questions.update(id, { [userId === question.askerId ? 'answererFlag' : 'askerFlag']: '0' });
  return messages.add({ relationId: id, fromUserId: userId, content: JSON.stringify(content) });
}

export function markRead(id: string, userId: string): void {
  const question = requireQuestion(id);
  if (isParty(question, userId) && isUnread(question, userId))
    questions.update(id, { [flagOf(question, userId)]: '1' });
}

/** Whether messages wait for this party. */
export function isUnread(question: Question, userId: string): boolean {
  return question[flagOf(question, userId)] === '0';
}

/** A question's messages, oldest first. */
export function logOf(id: string): QuestionChatLog[] {
  return messagesOf(id).map((message) => {
    const { name, avatar } = faceOf(message.fromUserId);
    return { ...message, fromUserName: name, fromUserAvatar: avatar };
  });
}

function flagOf({ askerId }: Question, userId: string): 'askerFlag' | 'answererFlag' {
  return userId === askerId ? 'askerFlag' : 'answererFlag';
}
