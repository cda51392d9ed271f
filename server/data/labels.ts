import type { LabelInfo, LabelPlace, LevelPrices } from '@/records/labels';
import { refuse } from '../frame/operation';
import { Kind, type Stored } from '../frame/store';

/** The `parentId` of a main scene. */
export const NO_PARENT = '0';

/** A main scene or one of its categories. */
export interface Scene extends Stored {
  name: string;
  parentId: string;
  /** Offered in the scene dialog without a search. */
  isSuggested: boolean;
}

/** A subject with its standard prices, which hold outside channels. Its id is the `labelCode` of other records. */
export interface Label extends Stored {
  name: string;
  /** The category that holds it. */
  sceneCode: string;
  /** Asking is free here, whatever the prices say. */
  isCharity: boolean;
  pricePiece: LevelPrices;
  priceTime: LevelPrices;
}

/** The main scene on which a user's pickers open, under the user's id. */
interface DefaultScene extends Stored {
  sceneId: string;
}

const FREE: LevelPrices = { L1: 0, L2: 0, L3: 0 };

/** What a charity label costs. */
export const FREE_PRICES = { pricePiece: FREE, priceTime: FREE };

export const scenes = new Kind<Scene>('scene');
export const labels = new Kind<Label>('label');
export const defaultScenes = new Kind<DefaultScene>('defaultScene', { owners: ['id'] });

export function requireLabel(labelCode: string): Readonly<Label> {
  return labels.get(labelCode) ?? refuse('标签不存在');
}

/** The codes and names with which a label appears in other rows. */
export function placeOf(labelCode: string): LabelPlace {
  const { name, sceneCode } = requireLabel(labelCode);
  return { sceneCode, sceneName: scenes.get(sceneCode)?.name ?? '', labelCode, labelName: name };
}

/** With the prices that are charged. */
export function labelInfo(label: Label): LabelInfo {
  const { id, name, pricePiece, priceTime } = label.isCharity ? { ...label, ...FREE_PRICES } : label;
  return { id, name, pricePiece: JSON.stringify(pricePiece), priceTime: JSON.stringify(priceTime) };
}
