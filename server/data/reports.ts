import { Kind, type Stored } from '../frame/store';

/** What a user tells the operator about the app. */
interface Feedback extends Stored {
  userId: string;
  kinds: string;
  description: string;
  /** The name of an app that the user asks for, or empty. */
  appName: string;
}

/** What a user tells the operator about a question, an order, a chat message or a goods. */
interface Complaint extends Stored {
  userId: string;
  /** Empty if the user chose none. */
  kinds: string;
  cause: string;
  /** A question's or an order's id. */
  questionId: string;
  relationType: string;
  relationId: string;
  toId: string;
}

export const feedbacks = new Kind<Feedback>('feedback', { owners: ['userId'] });
export const complaints = new Kind<Complaint>('complaint', { parties: ['userId', 'toId'] });
