import { NO_PARENT, labels, scenes } from '../data/labels';
import { CATEGORIES, LABELS, MAIN_SCENES, STANDARD_PRICES } from './catalogue';

export function seedLabels(): void {
  for (const scene of Object.values(MAIN_SCENES)) scenes.add({ ...scene, parentId: NO_PARENT });
  for (const category of Object.values(CATEGORIES)) scenes.add({ ...category, isSuggested: false });
  for (const { labelCode, labelName, sceneCode } of Object.values(LABELS)) {
    const isAtSchool = scenes.get(sceneCode)?.parentId === MAIN_SCENES.school.id;
    const isCharity = labelCode === LABELS.charity.labelCode;
    const prices = STANDARD_PRICES[isAtSchool ? 'school' : 'other'];
    labels.add({ id: labelCode, name: labelName, sceneCode, isCharity, ...prices });
  }
}
