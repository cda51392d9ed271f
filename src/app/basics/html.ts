import type { Maybe } from './values';

/** The words of an HTML text on one line. It is read in a document of its own, where nothing runs or loads. */
export function plainText(html: Maybe<string>): string {
  const { body } = new DOMParser().parseFromString(html ?? '', 'text/html');
  body.querySelectorAll('script, style').forEach((code) => code.remove());
  body.querySelectorAll('p, div, li, br, td, h1, h2, h3, h4').forEach((block) => block.before(' '));
  return body.textContent.replace(/\s+/g, ' ').trim();
}
