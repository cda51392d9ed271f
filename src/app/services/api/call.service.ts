/*
 * Sends the requests about direct calls: creating a log, reading it, and starting and stopping its
 * timing. It keeps no state, so callers hold the call's id themselves.
 */
import { Injectable, inject } from '@angular/core';
import type { Data, Once } from '@/records/api-response';
import type { CallLog, NewCall } from '@/records/call';
import { HttpService, path } from '@/services/core/http.service';
import type { Timing } from '@/records/question';

/** The log of direct calls between two users. */
@Injectable({ providedIn: 'root' })
export class CallService {
  private readonly http = inject(HttpService);

  loadCall = (id: string) => this.http.get<Data<CallLog>>(path`/velko/callLog/${id}`);
  startTiming = (body: Omit<Timing, 'pauseSeconds'>) => this.http.post('/velko/callLog/startTiming', body);
  /**
   * Only the stop carries `pauseSeconds`; the type of the start leaves it out.
   */
  stopTiming = (body: Timing) => this.http.post('/velko/callLog/stopTiming', body);
  createCall = (body: Once<NewCall>) => this.http.post<Data<string>>('/velko/callLog/create', body);
}
