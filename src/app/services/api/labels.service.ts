import { Injectable, inject } from '@angular/core';
import { HttpService } from '@/services/core/http.service';
import type { LabelInfo, SceneInfo, SceneQuery } from '@/records/labels';

/** The catalogue of scenes and labels, and the user's default scene. */
@Injectable({ providedIn: 'root' })
export class LabelsService {
  private readonly http = inject(HttpService);

  listScene = (query: SceneQuery) => this.http.getList<SceneInfo>('/velko/scene/list', query);
  /** The default main scene with its categories; empty if the user has none. */
  listMyScene = () => this.http.getList<SceneInfo>('/velko/scene/listMyScene');
  setMyScene = (body: { id: string }) => this.http.post('/velko/scene/setMyScene', body);
  listSubScene = (query: SceneQuery) => this.http.getList<SceneInfo>('/velko/scene/listsub', query);
  list = (query: SceneQuery) => this.http.getList<LabelInfo>('/velko/labels/list', query);
}
