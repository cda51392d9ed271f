import type { ChatContent } from '@/records/chat';
import type { QuestionChatLog } from '@/records/question';
import { Kind, type Stored } from '../../frame/store';
import { isParty, questions, requireQuestion, type Question } from './questions';
import { refuseWriting } from '../rosters';
import { faceOf } from '../users';
import { isKeptFrom, mayWrite } from './question-access';

/** A line, with what its question was when it was written: for one answerer, or for all. */
type Message = Stored & Pick<QuestionChatLog, 'relationId' | 'fromUserId' | 'content'> & Pick<Question, 'isForOne'>;

export const messages = new Kind<Message>('questionMessage', { parties: ['fromUserId'] });
const messagesOf = messages.index(({ relationId }) => [relationId]);

/** Stores a line. The flags are no change of the question itself, so its `updateTime` stays. */
export function addMessage(id: string, userId: string, content: ChatContent): Readonly<Message> {
  const question = requireQuestion(id);
  if (!mayWrite(userId, question))
    refuseWriting(userId, [question.askerId, question.answererId], '您不能在该问题下留言');
  questions.update(id, { [userId === question.askerId ? 'answererFlag' : 'askerFlag']: '0', isDiscussed: true });
  const { isForOne } = question;
  return messages.add({ relationId: id, fromUserId: userId, content: JSON.stringify(content), isForOne });
}

/** Takes away what a leaver has written under others' tasks, which everybody reads. */
export function forgetGuestLines(userId: string): void {
  const isGuests = ({ relationId, fromUserId }: Message) =>
    fromUserId === userId && !isParty(requireQuestion(relationId), userId);
  messages.filter(isGuests).forEach(({ id }) => messages.remove(id));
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

/** A question's messages for one of its readers, oldest first. Whoever takes a task also reads what was said before. */
export function logOf(question: Question, readerId: string): QuestionChatLog[] {
  return messagesOf(question.id)
    .filter(({ isForOne }) => isParty(question, readerId) || !isKeptFrom(readerId, { ...question, isForOne }))
    .map(({ isForOne: _, ...message }) => {
      const { name, avatar } = faceOf(message.fromUserId);
      return { ...message, fromUserName: name, fromUserAvatar: avatar };
    });
}

function flagOf({ askerId }: Question, userId: string): 'askerFlag' | 'answererFlag' {
  return userId === askerId ? 'askerFlag' : 'answererFlag';
}
