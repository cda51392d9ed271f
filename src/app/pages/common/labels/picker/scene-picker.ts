import { computed, inject, signal } from '@angular/core';
import { firstValueFrom, of, switchMap } from 'rxjs';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { LabelInfo, NewIdentity, SceneInfo, SceneQuery } from '@/records/labels';
import { LabelsService } from '@/services/api/labels.service';
import { Utils } from '@/services/utils/utils';
import { Reading, allOf, withRetry } from '@/shared/reading';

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
const RECOMMENDED = { parentId: '0', state: '1', suggest: '1' } as const;
const isMain = ({ parentId }: SceneInfo) => parentId === '0';

/** A walk through the catalogue: a main scene, one of its categories, and that category's labels. */
export class ScenePicker {
  private readonly catalogue = inject(LabelsService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);

  /** The last loaded scenes, of both levels. */
  private sceneList: readonly SceneInfo[] = [];
  private lastSearch: SceneQuery;

  readonly mainSceneList = signal<readonly SceneInfo[]>([]);
  readonly mainScene = signal<SceneInfo | undefined>(undefined);
  readonly subSceneList = signal<readonly SceneInfo[]>([]);
  readonly subScene = signal<SceneInfo | undefined>(undefined);
  /** Whether the scene dialog is open. */
  readonly showConfirm = signal(false);

  readonly currentMainSceneName = computed(() => this.mainScene()?.name ?? '');

  private readonly defaults = new Reading(() => this.listDefaults());
  private readonly recommended = new Reading(() => this.catalogue.listSubScene(RECOMMENDED));
  private readonly categories = new Reading((scene) => scene && this.catalogue.listSubScene({ parentId: scene.id }), {
    about: this.mainScene,
  });
  private readonly labels = new Reading((subScene) => subScene && this.catalogue.list(this.query()), {
    about: this.subScene,
  });
  private readonly found = new Reading(() => this.catalogue.listScene(this.query()), { isQuiet: true });

  readonly labelList = computed((): readonly LabelInfo[] => this.labels.value() ?? []);
  /** How the labels stand, and the scenes that lead to them. */
  readonly reading = withRetry(allOf(this.defaults, this.labels), () => this.retry());
  readonly search = withRetry(this.found, () => this.findScenes());

  constructor(private readonly options: PickerOptions = {}) {
    this.lastSearch = options.isGuide ? { name: '' } : {};
  }

  /** Opens on the user's default scene, or on the first of the catalogue. */
  async loadMyDefaultSceneList(): Promise<void> {
    const [mainScene, subScene] = [this.mainScene(), this.subScene()];
    const scenes = await this.defaults.reload();
    // What the user has chosen meanwhile stays.
    if (!scenes || mainScene !== this.mainScene() || subScene !== this.subScene()) return;
    this.sceneList = scenes;
    if (!this.showConfirm()) this.mainSceneList.set(scenes.filter(isMain));
    this.enter(scenes.find(isMain));
    await this.loadLabelList(this.subSceneList().at(0));
  }

  /** Answers whether the category's labels are now shown. */
  async loadLabelList(subScene: SceneInfo | undefined): Promise<boolean> {
    this.subScene.set(subScene);
    return !!(await this.labels.reload());
  }

  /** Opens the dialog, with the recommended scenes after those that are known already. */
  async showSwitchScene(): Promise<void> {
    const recommended = await this.recommended.reload();
    if (!recommended) return;
    this.mainSceneList.update((known) => [
      ...known,
      ...recommended.filter(({ id }) => !known.some((scene) => scene.id === id)),
    ]);
    this.showConfirm.set(true);
  }

  async searchSceneWithName(name: string): Promise<void> {
    this.lastSearch = { name, parentId: '', pageNum: 1 };
    await this.findScenes();
  }

  /** Takes a scene picked in the dialog, and makes it the user's default. */
  async loadSceneSubList2(scene: SceneInfo): Promise<void> {
    const [isShown, isStored] = await Promise.all([this.enterPicked(scene), this.storeDefault(scene)]);
    const isUntouched = this.mainScene() === scene && this.subScene()?.id === this.subSceneList().at(0)?.id;
    if (!isShown || !isStored || !isUntouched || !this.options.reload) return;
    this.globalData.isFlash = true;
    this.options.reload();
  }

  /** What is sent to follow a shown label or to apply for it. */
  identityFor(label: LabelInfo): NewIdentity {
    const { id = '', name = '' } = this.subScene() ?? {};
    return { sceneCode: id, sceneName: name, labelCode: label.id, labelName: label.name, state: '0' };
  }

  /** The default scene, or else the catalogue. */
  private listDefaults() {
    return this.catalogue.listMyScene().pipe(
      switchMap((answer) => {
        const isDone = !isOk(answer) || answer.data.length || this.options.defaultOnly;
        return isDone ? of(answer) : this.catalogue.listScene(this.catalogueQuery());
      }),
    );
  }

  /** Repeats the load that failed. */
  private retry(): void {
    const isLost = this.defaults.status() === 'error';
    void (isLost ? this.loadMyDefaultSceneList() : this.loadLabelList(this.subScene()));
  }

  private async findScenes(): Promise<void> {
    const scenes = await this.found.reload();
    if (scenes) this.sceneList = scenes;
    if (scenes || this.found.status() === 'error') this.mainSceneList.set(scenes?.filter(isMain) ?? []);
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

  /** Chooses a main scene, with the categories that the loaded tree knows of it. */
  private enter(scene: SceneInfo | undefined): void {
    const holdsLabels = ({ kinds }: SceneInfo) => (kinds ? kinds === HOLDS_LABELS : !this.options.requiresKinds);
    this.mainScene.set(scene);
    this.subScene.set(undefined);
    this.subSceneList.set(this.sceneList.filter((row) => row.parentId === scene?.id && holdsLabels(row)));
  }

  /** Shows at once what the loaded tree knows of a scene, then what the server says. Answers whether it has categories. */
  private async enterPicked(scene: SceneInfo): Promise<boolean> {
    const show = async (subScene: SceneInfo | undefined) => {
      if (await this.loadLabelList(subScene)) this.showConfirm.set(false);
    };
    this.enter(scene);
    const known = this.subSceneList().at(0);
    const isShown = known && show(known);
    const categories = await this.categories.reload();
    if (!categories) return false;
    this.subSceneList.set(categories);
    const keepsChoice = known && categories.some(({ id }) => id === this.subScene()?.id);
    await (keepsChoice ? isShown : show(categories.at(0)));
    return categories.length > 0;
  }

  private async storeDefault({ id }: SceneInfo): Promise<boolean> {
    const answer = await firstValueFrom(this.catalogue.setMyScene({ id }));
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    return isOk(answer);
  }
}
