import { signal } from '@angular/core';
import { isIos } from '@/services/core/device';

/** Whether the phone's tab bar is hidden by the page above it. */
export const tabsHidden = signal(false);

export function isWebAddress(url: string | null | undefined): url is string {
  return /^https?:\/\//i.test(url ?? '');
}

/** Opens a web address in a new window that can't reach back into the app. Any other address is ignored. */
export function openInNewWindow(url: string): void {
  if (isWebAddress(url)) window.open(url, '_blank', 'noopener');
}

export function openUrl(url: string): void {
  // The web view of iOS blocks new windows.
  if (isIos() && isWebAddress(url)) location.assign(url);
  else openInNewWindow(url);
}

/** Lets the browser download or open a file. Anything but a web address is ignored. */
export function downloadFile(url: string): void {
  if (!isWebAddress(url)) return;
  Object.assign(document.createElement('a'), { href: url, download: '', target: '_blank', rel: 'noopener' }).click();
}

/** Copies through a text field, because the clipboard interface is missing on plain http in the local network. */
export function copyToClipboard(text: string): void {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true });
  field.style.cssText = 'position:fixed;opacity:0';
  // A modal pulls the focus back from whatever lies outside it.
  (document.activeElement?.closest('ion-modal') ?? document.body).append(field);
  field.select();
  document.execCommand('copy');
  field.remove();
}
