import { GlobalData } from '@/services/core/global-data';

const LEFT_ROOMS_KEY = 'velko_left_rooms';
const MOST_LEFT_ROOMS = 20;

/** The names of the rooms that the user has left last. */
export function leftRooms(): string[] {
  return GlobalData.getStorageItem(LEFT_ROOMS_KEY)?.split(',') ?? [];
}

export function keepLeftRooms(names: string[]): void {
  GlobalData.setStorageItem(LEFT_ROOMS_KEY, names.slice(-MOST_LEFT_ROOMS).join());
}

export function forgetLeftRooms(): void {
  GlobalData.removeStorageItem(LEFT_ROOMS_KEY);
}
