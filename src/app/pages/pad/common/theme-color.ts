import { GlobalData } from '@/services/core/global-data';

const THEME_COLOR_KEY = 'currentColorpickerValue';

/** The colour that the user has picked on this tablet, if any. */
export function storedThemeColor(): string | null {
  return GlobalData.getStorageItem(THEME_COLOR_KEY);
}
