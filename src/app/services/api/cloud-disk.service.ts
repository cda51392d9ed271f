import { Injectable, inject } from '@angular/core';
import { defer, of, type Observable } from 'rxjs';
import type { ApiResponse } from '@/records/api-response';
import type { CloudFilePage, CloudFileQuery } from '@/records/cloud-disk';
import { Overlays } from '@/services/core/overlays';

export const RETIRED = '此方法已作废';

/** The cloud disk is retired: each operation says so, answers that text and asks no server. */
@Injectable({ providedIn: 'root' })
export class CloudDiskService {
  private readonly overlays = inject(Overlays);

  loadFilePage = (_query: CloudFileQuery) => this.retired<CloudFilePage>();
  deleteFile = (_file: { id: string }) => this.retired();

  private retired<T>(): Observable<ApiResponse<T> | typeof RETIRED> {
    return defer(() => {
      this.overlays.showAlert('提示', RETIRED);
      return of<typeof RETIRED>(RETIRED);
    });
  }
}
