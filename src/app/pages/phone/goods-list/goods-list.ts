import { inject } from '@angular/core';
import { tap } from 'rxjs';
import { isOk, type Page, type PageQuery } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { parseJsonProc, type ShownGoods } from '@/records/goods-display';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import { GoodsMarks } from '@/shared/goods-marks';
import { PagedList, mapRows } from '@/shared/lists/paged-list';

const PAGE_SIZE = 10;

/** Goods as every feed reads them: newest first, none twice. */
export class GoodsList extends PagedList<ShownGoods> {
  constructor(load: (query: PageQuery) => Answer<Page<GoodsInfo>>) {
    const [marks, utils] = [inject(GoodsMarks), inject(Utils)];
    super(
      (query) =>
        load(query).pipe(
          // After a pull the list's end, which also says so, is far below the screen.
          tap((answer) => (isOk(answer) ? marks.note(answer.rows) : utils.showToast(answer.msg))),
          mapRows(parseJsonProc),
        ),
      { pageSize: PAGE_SIZE },
    );
  }

  doRefresh(): void {
    this.reset({ keepRows: true });
  }
}
