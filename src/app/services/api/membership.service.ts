import { Injectable, inject } from '@angular/core';
import { HttpService, path } from '@/services/core/http.service';
import type {
  MemberInfo,
  MemberState,
  MembershipInfo,
  MembershipLabel,
  MembershipSearch,
  PlanDetail,
} from '@/records/membership';

/** Membership plans, and the user's purchases of them. Buying is in `FinanceService`. */
@Injectable({ providedIn: 'root' })
export class MembershipService {
  private readonly http = inject(HttpService);

  my = (query?: { state: MemberState }) => this.http.getList<MemberInfo>('/velko/member/my', query);
  search = (body: MembershipSearch) => this.http.postList<MembershipInfo>('/velko/membership/search', body);
  getInfo = (id: string) => this.http.get<PlanDetail>(path`/velko/membership/${id}`);
  /** `id` holds plan ids joined by commas. */
  getMembershipLabels = (body: { id: string }) =>
    this.http.postList<MembershipLabel>('/velko/membership/getMembershipLabels', body);
}
