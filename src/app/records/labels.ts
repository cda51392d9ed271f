import { parseString } from '@/basics/values';

/** A main scene (`parentId` "0") or one of its categories. */
export interface SceneInfo {
  id: string;
  name: string;
  parentId: string;
  /** "1" marks a category that holds labels. */
  kinds?: string;
}

/** Prices in yuan for a junior, an intermediate and a senior answerer. */
export interface LevelPrices {
  L1: number;
  L2: number;
  L3: number;
}

/** A subject of a category. Identities and questions keep its `id` as `labelCode`. */
export interface LabelInfo {
  id: string;
  name: string;
  /** `LevelPrices` per question, as JSON. */
  pricePiece: string;
  /** `LevelPrices` per minute, as JSON. */
  priceTime: string;
}

/** Filters of the scene and label lists; "1" means valid for `state` and recommended for `suggest`. */
export interface SceneQuery {
  name?: string;
  parentId?: string;
  state?: '1';
  suggest?: '1';
  /** The category whose labels are asked for. */
  sceneCode?: string;
  sceneName?: string;
  pageNum?: number;
}

/** Where an identity belongs: its label, and the category that holds the label. */
export interface LabelPlace {
  sceneCode: string;
  sceneName: string;
  labelCode: string;
  labelName: string;
}

/** What is sent to follow a label or to apply for it. */
export interface NewIdentity extends LabelPlace {
  state: '0';
}

/** The identities of one category. */
export interface SceneGroup<Identity extends LabelPlace> extends Pick<LabelPlace, 'sceneCode' | 'sceneName'> {
  labelList: Identity[];
}

/** One group for each category, in the order in which they first occur. A code may come as a number or not at all. */
export function groupByScene<Identity extends LabelPlace>(identities: readonly Identity[]): SceneGroup<Identity>[] {
  const groups = new Map<string, SceneGroup<Identity>>();
  for (const identity of identities) {
    const sceneCode = parseString(identity.sceneCode);
    const group = groups.get(sceneCode) ?? { sceneCode, sceneName: identity.sceneName, labelList: [] };
    group.labelList.push(identity);
    groups.set(sceneCode, group);
  }
  return [...groups.values()];
}

/** Askers' identities carry the charity mark as "Y", answerers' as "y". */
export function isCharity({ free }: { free?: string }): boolean {
  return free === 'y' || free === 'Y';
}

/** The first identity of a label name, standing for that name in every scene. */
export type MergedLabel<Identity extends LabelPlace = LabelPlace> = Identity & { labelCodeArr: string[] };

/** One entry for each label name, in the order in which the names first occur. */
export function mergeLabels<Identity extends LabelPlace>(identities: readonly Identity[]): MergedLabel<Identity>[] {
  const merged = new Map<string, MergedLabel<Identity>>();
  for (const identity of identities) {
    const entry = merged.get(identity.labelName) ?? { ...identity, labelCodeArr: [] };
    entry.labelCodeArr.push(identity.labelCode);
    merged.set(identity.labelName, entry);
  }
  return [...merged.values()];
}
