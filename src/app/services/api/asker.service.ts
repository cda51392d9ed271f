import { Injectable, inject } from '@angular/core';
import type { UserAsker } from '@/records/asker';
import { HttpService, path } from '@/services/core/http.service';
import type { NewIdentity } from '@/records/labels';

/** The labels that users follow as askers. */
@Injectable({ providedIn: 'root' })
export class AskerService {
  private readonly http = inject(HttpService);

  my = () => this.http.getList<UserAsker>('/velko/userAsker/my');
  search = (query: { userId: string }) => this.http.getList<UserAsker>('/velko/userAsker/search', query);
  /** Those of the user's identities that a bought membership covers. */
  buyed = () => this.http.getList<UserAsker>('/velko/userAsker/buyed');
  add = (body: NewIdentity) => this.http.post('/velko/userAsker', body);
  remove = (id: string) => this.http.delete(path`/velko/userAsker/${id}`);
}
