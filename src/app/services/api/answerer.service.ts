import { Injectable, inject } from '@angular/core';
import {
  type AnswererQuery,
  type AuditRequest,
  type CharityFlag,
  type MemberAnswerer,
  type UserAnswerer,
} from '@/records/answerer';
import type { Data, Page } from '@/records/api-response';
import { HttpService, path } from '@/services/core/http.service';
import type { NewIdentity } from '@/records/labels';
import type { Maybe } from '@/basics/values';

/** The answerers' qualifications, and the signings between askers and answerers. */
@Injectable({ providedIn: 'root' })
export class AnswererService {
  private readonly http = inject(HttpService);

  my = () => this.http.getList<UserAnswerer>('/velko/userAnswerer/my');
  loadInfo = (body: { userId: string; labelCode: string }) =>
    this.http.post<Data<Maybe<UserAnswerer>>>('/velko/userAnswerer/loadInfo', body);
  add = (body: NewIdentity) => this.http.post('/velko/userAnswerer', body);
  delete = (body: { labelCode: string }) => this.http.post('/velko/userAnswerer/delete', body);
  reqAudit = (body: AuditRequest) => this.http.post('/velko/userAnswerer/reqAudit', body);
  /** Without an `id` it holds for all of the user's identities. */
  agreeFree = (body: { free: CharityFlag; id?: string }) => this.http.post('/velko/userAnswerer/agreeFree', body);
  /** `ids` is one identity, `url` all its proof pictures joined by commas. */
  updateCert = (body: { ids: string; url: string }) => this.http.post('/velko/userAnswerer/updateCert', body);
  search = (query: AnswererQuery) => this.http.get<Page<UserAnswerer>>('/velko/userAnswerer/search', query);

  /** Answers "Y" if the user has signed this identity. */
  checkSigned = (body: { answererId: string }) => this.http.post<Data<string>>('/velko/userAnswerer/checkSigned', body);
  /** `answererId` is the answerer's identity. */
  signApply = (body: { answererId: string }) => this.http.post('/velko/userAnswerer/signApply', body);
  /** `memId` is the signing. */
  signReply = (body: { memId: string; state: 'OK' | 'NO' }) => this.http.post('/velko/userAnswerer/signReply', body);
  /** In `answererId` the asker names the answerer's identity, the answerer names the signing. */
  signClose = (body: { answererId: string }) => this.http.post('/velko/userAnswerer/signClose', body);
  listAskers = (body: { remark?: 'answerer' } = {}) =>
    this.http.postList<MemberAnswerer>('/velko/memberAnswerer/listAskers', body);
  listAnswerers = (body: { labelCode?: string; memId?: string } = {}) =>
    this.http.postList<MemberAnswerer>('/velko/memberAnswerer/listAnswerers', body);
  getMemberAnswererInfo = (id: string) => this.http.get<Data<Maybe<MemberAnswerer>>>(path`/velko/memberAnswerer/${id}`);
}
