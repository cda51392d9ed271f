/** The kind of device, as far as the user agent tells. `isTablet` chooses the layout. */
export interface OsInfo {
  isTablet: boolean;
  isPhone: boolean;
  isAndroid: boolean;
  isPc: boolean;
}

const agentHas = (...words: string[]) => words.some((word) => navigator.userAgent.includes(word));

export function getCurrentOS(): OsInfo {
  const isAndroid = agentHas('Android');
  const isTablet =
    agentHas('iPad', 'PlayBook') || (isAndroid && !agentHas('Mobile')) || (agentHas('Firefox') && agentHas('Tablet'));
  const isPhone = agentHas('iPhone') && !isTablet;
  return { isTablet, isPhone, isAndroid, isPc: !isPhone && !isAndroid && !agentHas('SymbianOS', 'Windows Phone') };
}

/** Also true in a desktop browser on a Mac. */
export function isIos(): boolean {
  return agentHas('Mac OS X');
}

export function isAndroid(): boolean {
  return agentHas('Android', 'Adr');
}

/** By its engine: on iOS it runs on Safari's, and calls itself "FxiOS". */
export function isFirefox(): boolean {
  return agentHas('Firefox/');
}

export function getCurrentOsName(): 'android' | 'ios' | 'other' {
  return isAndroid() ? 'android' : isIos() ? 'ios' : 'other';
}
