import { PAGES } from '@/app.pages';
import { GlobalData } from '@/services/core/global-data';
import type { PageLink } from '@/services/core/page-link';

/** The label picker of the present mode, inside the home's tab. */
export function homeLabelPicker(): PageLink {
  const picker = GlobalData.isTea() ? PAGES.teaLabels : PAGES.stuLabels;
  return { ...picker, path: `${PAGES.home.path}/${picker.path}` };
}
