/*
 * Passes the requests of the pairing programme to `HttpService`, with one group of members for
 * each of projects, contracts, tasks and the roster. Lists come a page at a time, except the
 * user's own contracts, which come whole. No result is stored, so after a change such as `apply`
 * or `cancel` a screen has to load again to show the new state.
 */
import { Injectable, inject } from '@angular/core';
import type { Data, Page, PageQuery } from '@/records/api-response';
import {
  type ContractApplication,
  type DravelonCertifierInfo as Certifier,
  type DravelonContractInfo as Contract,
  type DravelonProjectInfo as Project,
  type DravelonRosterInfo as Roster,
  type DravelonTaskInfo as Task,
  type RosterApplication,
  type RosterQuery,
  type RosterRow,
} from '@/records/dravelon';
import { HttpService, path } from '@/services/core/http.service';
import type { Maybe } from '@/basics/values';

/**
 * Narrows a paged list to one project; the contracts and the certifiers both need it.
 */
type ProjectQuery = PageQuery & { projectId: string };

/** The pairing programme: its projects, contracts and daily tasks, and the roster of pupils in need. */
@Injectable({ providedIn: 'root' })
export class DravelonService {
  private readonly http = inject(HttpService);

  list = (query: PageQuery & { title?: string }) => this.http.get<Page<Project>>('/velko/dravelonProject/list', query);
  getInfo = (id: string) => this.http.get<Data<Project>>(path`/velko/dravelonProject/${id}`);

  /**
   * The request names no user and takes no page, unlike `listContract`, which pages through one
   * project's contracts.
   */
  my = () => this.http.postList<Contract>('/velko/dravelonContract/my');
  listContract = (query: ProjectQuery) => this.http.get<Page<Contract>>('/velko/dravelonContract/search', query);
  getContractInfo = (id: string) => this.http.get<Data<Contract>>(path`/velko/dravelonContract/${id}`);
  apply = (body: ContractApplication) => this.http.post('/velko/dravelonContract/apply', body);
  cancel = (body: { id: string }) => this.http.post('/velko/dravelonContract/cancel', body);
  /** Saves the user's own text; the other side's travels as null. */
  updateMate = (body: Contract) => this.http.post('/velko/dravelonContract/updateMate', body);

  listTaskPage = (query: PageQuery) => this.http.get<Page<Task>>('/velko/dravelonTasks/listMy', query);
  /**
   * Takes the whole task, not just the changed fields.
   */
  updateTask = (body: Task) => this.http.post('/velko/dravelonTasks/updateTask', body);

  listRoster = (query: RosterQuery) => this.http.get<Page<RosterRow>>('/velko/dravelonRoster/list', query);
  /**
   * `Maybe` makes callers deal with a user who has no roster entry; `getRosterInfo` asks the same
   * of them for an id.
   */
  loadMineRoster = () => this.http.get<Data<Maybe<Roster>>>('/velko/dravelonRoster/mine');
  getRosterInfo = (id: string) => this.http.get<Data<Maybe<Roster>>>(path`/velko/dravelonRoster/${id}`);
  applyRoster = (body: RosterApplication) => this.http.post('/velko/dravelonRoster/apply', body);
  /**
   * Needs both the project and the roster entry, besides the page.
   */
  listCertifier = (query: ProjectQuery & { rosterId: string }) =>
    this.http.get<Page<Certifier>>('/velko/dravelonCertifier/list', query);
}
