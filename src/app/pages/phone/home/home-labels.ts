import { GlobalData } from '@/services/core/global-data';
import type { PageTarget } from '@/services/core/page-link';

/** The label picker of the present mode, inside the home's tab. */
export function homeLabelPicker(): PageTarget<'teaLabels' | 'stuLabels'> {
  return { page: GlobalData.isTea() ? 'teaLabels' : 'stuLabels', below: 'phone/home' };
}
