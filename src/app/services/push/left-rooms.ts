import { readStored, store } from '@/services/core/storage';

const LEFT_ROOMS_KEY = 'velko_left_rooms';
const MOST_LEFT_ROOMS = 20;

/** The names of the rooms that the user has left last, be it before a reload. */
export function leftRooms(): string[] {
  return readStored(LEFT_ROOMS_KEY)?.split(',') ?? [];
}

/** For a change of page: neither need be a room. */
export function noteLeftRoom(left: string | undefined, entered: string | undefined): void {
  const names = [...leftRooms(), left].filter((name) => name && name !== entered);
  store(LEFT_ROOMS_KEY, names.slice(-MOST_LEFT_ROOMS).join());
}

export function forgetLeftRooms(): void {
  store(LEFT_ROOMS_KEY, null);
}
