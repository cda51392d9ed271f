import type { ComplaintInfo, FeedbackInfo } from '@/records/user';
import { Kind, type Stored } from '../frame/store';

/** What a user tells the operator about the app. */
interface Feedback extends Stored, Record<Exclude<keyof FeedbackInfo, 'cfg'>, string> {
  userId: string;
  /** The name of an app that the user asks for, or empty. */
  appName: string;
}

/** What a user tells the operator about a question, an order, a chat message or a goods. Fields may be empty. */
interface Complaint extends Stored, Record<Exclude<keyof ComplaintInfo, 'isStu' | 'toName'>, string> {
  userId: string;
}

export const feedbacks = new Kind<Feedback>('feedback', { owners: ['userId'] });
export const complaints = new Kind<Complaint>('complaint', { parties: ['userId', 'toId'] });
