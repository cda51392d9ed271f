import type { Data } from '@/records/api-response';
import type { LabelInfo, SceneInfo } from '@/records/labels';
import { NO_PARENT, defaultScenes, labelInfo, labels, scenes, type Scene } from '../data/labels';
import { filter, matches, text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';

export const labelRoutes: Routes = {
  'GET /velko/scene/list': ({ query }): Data<SceneInfo[]> => {
    const words = filter(query['name'])?.trim() ?? '';
    const trees = scenes.filter(({ parentId }) => parentId === NO_PARENT).map(({ id }) => treeOf(id));
    // A category's name finds its main scene too: people look for "考研" without knowing where it hangs.
    return rows(trees.filter((tree) => tree.some(({ name }) => name.includes(words))).flat());
  },
  'GET /velko/scene/listsub': ({ query }): Data<SceneInfo[]> =>
    rows(
      scenes.filter(
        ({ parentId, isSuggested }) =>
          matches(query['parentId'], parentId) && matches(query['suggest'], isSuggested ? '1' : '0'),
      ),
    ),
  'GET /velko/scene/listMyScene': ({ userId }): Data<SceneInfo[]> => {
    const chosen = defaultScenes.get(userId);
    return rows(chosen ? treeOf(chosen.sceneId) : []);
  },
  'POST /velko/scene/setMyScene': ({ userId, body }): void => {
    const sceneId = text(body['id']);
    if (scenes.get(sceneId)?.parentId !== NO_PARENT) refuse('场景不存在');
    if (defaultScenes.get(userId)) defaultScenes.update(userId, { sceneId });
    else defaultScenes.add({ id: userId, sceneId });
  },
  // Clients may send the words of an earlier scene search along. They are no filter here.
  'GET /velko/labels/list': ({ query }): Data<LabelInfo[]> => ({
    data: labels.filter(({ sceneCode }) => matches(query['sceneCode'], sceneCode)).map(labelInfo),
  }),
};

/** A main scene and its categories. */
function treeOf(sceneId: string): Scene[] {
  return scenes.filter(({ id, parentId }) => id === sceneId || parentId === sceneId);
}

function rows(found: Scene[]): { data: SceneInfo[] } {
  const data = found.map(({ id, name, parentId }) => ({
    id,
    name,
    parentId,
    kinds: parentId === NO_PARENT ? '0' : '1',
  }));
  return { data };
}
