import { QUESTION_KINDS } from '@/records/question';
import { refuse } from '../../frame/operation';
import { questions, type Question } from '../questions/questions';
import { requireChannel, type Channel } from './channels';
import { isApproved } from './members';

/** The channel in which this user may ask. */
export function requireAskable(channelCode: string, userId: string): Readonly<Channel> {
  const channel = requireChannel(channelCode);
  return channel.userId === userId || isApproved({ channelCode, userId, role: 'asker' })
    ? channel
    : refuse('您还不是该频道的问生');
}

/** What was asked in a channel. A task for a bound account stays in the family, whatever channel was chosen. */
export function questionsOf(channelCode: string): Readonly<Question>[] {
  return questions.filter(
    (question) =>
      question.channelCode === channelCode && question.kinds !== QUESTION_KINDS.familyTask && !question.isDeleted,
  );
}
