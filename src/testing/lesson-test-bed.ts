import { Lesson } from '@/pages/common/tutor/lesson';
import { pass, setUpRoom } from './room-test-bed';

/** The question and the call "7", in which she is on the asker's side. */
export function setUpLesson(type = 'answer', state = '1', timing?: object) {
  const room = setUpRoom({
    'questions/7': { code: 200, data: { id: '7', askerId: 'she', state, timing } },
    'callLog/7': { code: 200, data: { id: '7', toUserId: 'she', state } },
  });
  const enter = (userId: 'she' | 'he') => {
    const initiator = userId === 'he' ? '1' : '0';
    const member = room.enter(userId, { roomId: 'R7', type, key: '7', initiator, backUrl: '/' });
    const lesson = member.create(() => new Lesson(member.room, member.call));
    member.room.conduct = lesson;
    const operations = () => member.posted.map(([operation]) => operation.replace('questions/', ''));
    const bodies = (name: string) => member.posted.filter(([path]) => path.endsWith(name)).map(([, body]) => body);
    return { ...member, timing: lesson.timing, exit: lesson.exit, operations, bodies };
  };
  return { answers: room.answers, enter };
}

/** Both are in the room, and half a second of the clock has passed. */
export async function startedLesson(type?: string) {
  const lesson = setUpLesson(type);
  const [she, he] = [lesson.enter('she'), lesson.enter('he')];
  await pass(30_500);
  return { ...lesson, she, he, shown: () => [she, he].map(({ timing }) => timing.secondShow()) };
}
