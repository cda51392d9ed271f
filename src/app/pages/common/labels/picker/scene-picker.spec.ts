import { describe, expect, it, vi } from 'vitest';
import type { SceneInfo } from '@/records/labels';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { ScenePicker, type PickerOptions } from './scene-picker';

const scene = (id: string, parentId = '0', kinds?: string): SceneInfo => ({ id, name: `场景${id}`, parentId, kinds });
const [school, college] = [scene('1'), scene('2')];
const [junior, senior, basics] = [scene('11', '1', '1'), scene('12', '1', '1'), scene('21', '2', '1')];

const MY_SCENE = '/velko/scene/listMyScene';
const SET_SCENE = '/velko/scene/setMyScene';
const categoriesOf = ({ id }: SceneInfo) => `/velko/scene/listsub?parentId=${id}`;
const labelsOf = ({ id }: SceneInfo) => `/velko/labels/list?sceneCode=${id}`;

function setUp(options?: PickerOptions) {
  const { subject: picker, ...server } = withScriptedServer(() => new ScenePicker(options));
  void picker.loadMyDefaultSceneList();
  const shown = () => [picker.mainScene()?.id, picker.subScene()?.id, ...picker.labelList().map(({ name }) => name)];
  return { picker, shown, ...server };
}

describe('ScenePicker', () => {
  it.each([
    [false, ['11', '13']],
    [true, ['11']],
  ])('with requiresKinds %s lists the categories %j', async (requiresKinds, ids) => {
    const { picker, agree } = setUp({ requiresKinds });
    await agree(MY_SCENE, [school, junior, scene('13', '1'), scene('14', '1', '2'), basics]);
    expect(picker.subSceneList().map(({ id }) => id)).toEqual(ids);
  });

  it.each<[object, string]>([
    [{ isGuide: true }, 'name=&parentId='],
    [{}, 'state=1&name='],
  ])('with %j asks for the catalogue by %s, and sends what it holds along', async (options, catalogueQuery) => {
    const { picker, agree, take } = setUp(options);
    await agree(MY_SCENE, []);
    const [catalogue] = await take('/velko/scene/list?');
    expect(catalogue.request.params.toString()).toBe(catalogueQuery);
    catalogue.flush({ code: 200, data: [school, junior] });
    await agree(labelsOf(junior), []);

    void picker.searchSceneWithName('abc');
    void picker.loadLabelList(junior);
    const requests = [...(await take('/velko/scene/list?')), ...(await take(labelsOf(junior)))];
    const held = { sceneCode: '11', sceneName: junior.name, name: 'abc', parentId: '', pageNum: '1' };
    const sent = requests.map(({ request }) => Object.fromEntries(new URLSearchParams(request.params.toString())));
    expect(sent).toEqual([held, held]);
  });

  it('drops the labels of a category that is no longer chosen', async () => {
    const { picker, shown, agree } = setUp();
    await agree(MY_SCENE, [school, junior, senior]);
    void picker.loadLabelList(senior);
    await agree(labelsOf(senior), [{ name: '高中数学' }]);
    await agree(labelsOf(junior), [{ name: '数学' }]);
    expect(shown()).toEqual(['1', '12', '高中数学']);
  });

  it('keeps a picked scene when the default scene or an earlier pick answers late', async () => {
    const { picker, shown, agree } = setUp();
    void picker.loadSceneSubList2(school);
    void picker.loadSceneSubList2(college);
    await agree(categoriesOf(college), [basics]);
    await agree(labelsOf(basics), [{ name: '高等数学' }]);
    await agree(categoriesOf(school), [junior]);
    await agree(MY_SCENE, [school, junior]);
    expect([shown(), picker.subSceneList()]).toEqual([['2', '21', '高等数学'], [basics]]);
  });

  it('keeps a category chosen while the picked scene was still answering, and does not reload', async () => {
    const reload = vi.fn();
    const { picker, shown, agree } = setUp({ reload });
    await agree(MY_SCENE, [school, junior, senior]);
    void picker.loadSceneSubList2(school);
    await agree(labelsOf(junior), []);
    void picker.loadLabelList(senior);
    await agree(labelsOf(senior), [{ name: '高中数学' }]);
    await agree(categoriesOf(school), [junior, senior]);
    await agree(SET_SCENE);
    expect(shown()).toEqual(['1', '12', '高中数学']);
    expect(reload).not.toHaveBeenCalled();
  });

  it.each([
    ['agree', 1],
    ['refuse', 0],
  ] as const)('when the server does %s to store the picked scene, reloads %i times', async (outcome, reloads) => {
    const reload = vi.fn();
    const server = setUp({ reload });
    void server.picker.loadSceneSubList2(college);
    await server.agree(categoriesOf(college), [basics]);
    await server.agree(labelsOf(basics), []);
    expect(reload).not.toHaveBeenCalled();
    await server[outcome](SET_SCENE);
    expect([server.shown(), reload.mock.calls.length]).toEqual([['2', '21'], reloads]);
  });

  it('shows what the last search found', async () => {
    const { picker, agree } = setUp();
    void picker.searchSceneWithName('old');
    void picker.searchSceneWithName('new');
    await agree('/velko/scene/list?name=new', [college, basics]);
    await agree('/velko/scene/list?name=old', [school]);
    expect(picker.mainSceneList()).toEqual([college]);
  });

  it('tells a search that failed from one that found nothing', async () => {
    const { picker, agree, refuse } = setUp();
    void picker.searchSceneWithName('x');
    await refuse('/velko/scene/list?name=x', '网络断了');
    expect([picker.search.status(), picker.search.error()?.message]).toEqual(['error', '网络断了']);
    void picker.searchSceneWithName('x');
    await agree('/velko/scene/list?name=x', []);
    expect(picker.search.status()).toBe('resolved');
  });

  it('says why a load failed, and can repeat it', async () => {
    const { picker, shown, agree, refuse } = setUp();
    await agree(MY_SCENE, [school, junior]);
    await refuse(labelsOf(junior), '网络断了');
    expect([picker.reading.status(), picker.reading.error()?.message]).toEqual(['error', '网络断了']);
    picker.reading.reload();
    await agree(labelsOf(junior), [{ name: '数学' }]);
    expect([shown(), picker.reading.status()]).toEqual([['1', '11', '数学'], 'resolved']);
  });
});
