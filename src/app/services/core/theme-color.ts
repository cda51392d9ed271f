import { GlobalData } from './global-data';

const THEME_COLOR_KEY = 'currentColorpickerValue';

/** The colour of the stylesheets, for a colour input, which can't read it there. */
export const DEFAULT_THEME_COLOR = '#44b0a0';

/** The colour that the user has picked on this tablet, if any. */
export function storedThemeColor(): string | null {
  const color = GlobalData.getStorageItem(THEME_COLOR_KEY);
  return color && /^#[\da-f]{6}$/i.test(color) ? color : null;
}

/** Gives the whole app the picked colour. Without one the stylesheets' own stays. */
export function applyThemeColor(color = storedThemeColor()): void {
  if (color) document.documentElement.style.setProperty('--velko-theme-color', color);
}

export function pickThemeColor(color: string): void {
  GlobalData.setStorageItem(THEME_COLOR_KEY, color);
  applyThemeColor(color);
}
