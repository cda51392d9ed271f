import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import type { LabelInfo, NewIdentity, SceneInfo, SceneQuery } from '@/records/labels';
import { LabelsService } from '@/services/api/labels.service';
import { Utils } from '@/services/utils/utils';
import type { LoadState } from '@/shared/lists/load-state.component';

export interface PickerOptions {
  /** Leaves out the categories of a loaded tree that don't say whether they hold labels. */
  requiresKinds?: boolean;
  /** Shows nothing to a user without a default scene. */
  defaultOnly?: boolean;
  /** The guide asks for the whole catalogue with its query, the label pages for the valid scenes. */
  isGuide?: boolean;
  /** Reloads the page, once a scene picked in the dialog is stored as the user's default. */
  reload?: () => void;
}

const HOLDS_LABELS = '1';
const isMain = ({ parentId }: SceneInfo) => parentId === 0;

/** A walk through the catalogue: a main scene, one of its categories, and that category's labels. */
export class ScenePicker {
  private readonly catalogue = inject(LabelsService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);

  /** The last loaded scenes, of both levels. */
  private sceneList: SceneInfo[] = [];
  /** Counts the choices of a scene or a category. An answer to an earlier one is dropped. */
  private choice = 0;
  private search = 0;
  private lastSearch: SceneQuery;

  readonly mainSceneList = signal<SceneInfo[]>([]);
  readonly mainScene = signal<SceneInfo | undefined>(undefined);
  readonly subSceneList = signal<SceneInfo[]>([]);
  readonly subScene = signal<SceneInfo | undefined>(undefined);
  readonly labelList = signal<LabelInfo[]>([]);
  /** How the loading of the labels stands, and the server's message if it failed. */
  readonly state = signal<LoadState>('loading');
  readonly failure = signal('');
  /** Why the last search found nothing, if it failed. */
  readonly searchFailure = signal<string | null>(null);
  /** Whether the scene dialog is open. */
  readonly showConfirm = signal(false);

  readonly currentMainSceneName = computed(() => this.mainScene()?.name ?? '');

  constructor(private readonly options: PickerOptions = {}) {
    this.lastSearch = options.isGuide ? { name: '' } : {};
  }

  /** Opens on the user's default scene, or on the first of the catalogue. */
  async loadMyDefaultSceneList(): Promise<void> {
    const choice = ++this.choice;
    let scenes = await this.load(this.catalogue.listMyScene(), choice);
    if (scenes?.length === 0 && !this.options.defaultOnly)
      scenes = await this.load(this.catalogue.listScene(this.catalogueQuery()), choice);
    if (!scenes) return;
    this.sceneList = scenes;
    if (!this.showConfirm()) this.mainSceneList.set(scenes.filter(isMain));
    const first = scenes.find(isMain);
    if (first) await this.loadSceneSubList(first);
  }

  /** Answers whether the category's labels are now shown. */
  async loadLabelList(subScene: SceneInfo): Promise<boolean> {
    const choice = ++this.choice;
    if (subScene.id !== this.subScene()?.id) this.labelList.set([]);
    this.subScene.set(subScene);
    const labels = await this.load(this.catalogue.list(this.query()), choice);
    if (labels) this.labelList.set(labels);
    return !!labels;
  }

  /** Repeats the load that failed. */
  retry(): void {
    const subScene = this.subScene();
    void (subScene ? this.loadLabelList(subScene) : this.loadMyDefaultSceneList());
  }

  /** Opens the dialog, with the recommended scenes after those that are known already. */
  async showSwitchScene(): Promise<void> {
    const answer = await firstValueFrom(this.catalogue.listSubScene({ parentId: '0', state: '1', suggest: '1' }));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.mainSceneList.update((known) => [
      ...known,
      ...answer.data.filter(({ id }) => !known.some((scene) => scene.id === id)),
    ]);
    this.showConfirm.set(true);
  }

  async searchSceneWithName(name: string): Promise<void> {
    const search = ++this.search;
    this.lastSearch = { name, parentId: '', pageNum: 1 };
    const answer = await firstValueFrom(this.catalogue.listScene(this.query()));
    if (search !== this.search) return;
    if (isOk(answer)) this.sceneList = answer.data;
    this.searchFailure.set(isOk(answer) ? null : answer.msg);
    this.mainSceneList.set(isOk(answer) ? answer.data.filter(isMain) : []);
  }

  /** Takes a scene picked in the dialog, and makes it the user's default. */
  async loadSceneSubList2(scene: SceneInfo): Promise<void> {
    // Whatever is still on its way belongs to the former scene.
    this.choice++;
    this.state.set('loaded');
    const [isShown, isStored] = await Promise.all([this.enterPicked(scene), this.storeDefault(scene)]);
    const isUntouched = this.mainScene() === scene && this.subScene()?.id === this.subSceneList().at(0)?.id;
    if (!isShown || !isStored || !isUntouched || !this.options.reload) return;
    this.globalData.isFlash = true;
    this.options.reload();
  }

  /** What is sent to follow a shown label or to apply for it. */
  identityFor(label: LabelInfo): NewIdentity {
    const { id = '', name = '' } = this.subScene() ?? {};
    return { sceneCode: String(id), sceneName: name, labelCode: String(label.id), labelName: label.name, state: '0' };
  }

  /** The chosen category and the last search travel with every search and every request for labels. */
  private query(): SceneQuery {
    return { sceneCode: this.subScene()?.id, sceneName: this.subScene()?.name, ...this.lastSearch };
  }

  private catalogueQuery(): SceneQuery {
    if (!this.options.isGuide) return { state: '1', name: this.lastSearch.name ?? '' };
    this.lastSearch = { ...this.lastSearch, parentId: '' };
    return this.query();
  }

  /** Chooses a main scene of the loaded tree, and its first category. */
  private async loadSceneSubList(scene: SceneInfo): Promise<boolean> {
    const holdsLabels = ({ kinds }: SceneInfo) => (kinds ? kinds === HOLDS_LABELS : !this.options.requiresKinds);
    const subScenes = this.sceneList.filter((row) => row.parentId === scene.id && holdsLabels(row));
    this.mainScene.set(scene);
    this.subSceneList.set(subScenes);
    return subScenes.length > 0 && this.loadLabelList(subScenes[0]);
  }

  /** Shows at once what the loaded tree knows of a scene, then what the server says. Answers whether it has categories. */
  private async enterPicked(scene: SceneInfo): Promise<boolean> {
    const closeDialog = (isShown: boolean) => isShown && this.showConfirm.set(false);
    const known = this.loadSceneSubList(scene).then(closeDialog);
    const wasKnown = this.subSceneList().length > 0;
    const answer = await firstValueFrom(this.catalogue.listSubScene({ parentId: scene.id }));
    if (this.mainScene() !== scene) return false;
    if (!isOk(answer)) {
      this.utils.showToast(answer.msg);
      return false;
    }
    this.subSceneList.set(answer.data);
    if (!answer.data.length) return false;
    const keepsChoice = wasKnown && answer.data.some(({ id }) => id === this.subScene()?.id);
    await (keepsChoice ? known : this.loadLabelList(answer.data[0]).then(closeDialog));
    return true;
  }

  private async storeDefault({ id }: SceneInfo): Promise<boolean> {
    const answer = await firstValueFrom(this.catalogue.setMyScene({ id }));
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    return isOk(answer);
  }

  /** The rows of an answer; nothing if it failed or the user has chosen something else since. */
  private async load<Row>(request: Answer<Data<Row[]>>, choice: number): Promise<Row[] | undefined> {
    this.state.set('loading');
    const answer = await firstValueFrom(request);
    if (choice !== this.choice) return undefined;
    this.state.set(isOk(answer) ? 'loaded' : 'failed');
    if (isOk(answer)) return answer.data ?? [];
    this.failure.set(answer.msg);
    this.utils.showToast(answer.msg);
    return undefined;
  }
}
