/*
 * Drives the goods editor through publishing, half-written forms, lost answers, pictures and sale
 * items. A test gets its page from the `user` fixture, signed in as one of two teachers, and
 * reaches the editor either through the 发布 button or straight by the address from `editorOf`. What
 * the page shows is checked first; where the stored result matters, the test then asks the server
 * itself. The form outlives a closed editor within a test, so the order of filling, stepping back,
 * reopening and emptying is part of what is checked.
 */
import type { Page } from '@playwright/test';
import type { Data, Page as Rows } from '@/records/api-response';
import type { GoodsInfo, GoodsSku } from '@/records/goods';
import { GOODS, SKUS } from '../../server/seeds/goods-table';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { detailOf, storedGoods } from '../support/goods-detail';
import { acknowledge } from '../support/login';
import { control } from '../support/media-workbench';
import { filmedVideo, numberedPdf, quarteredPicture } from '../support/sample-files';
import { button, doubleTap, press } from '../support/screen';
import { loseAnswers } from '../support/weak-line';

const { teacher, secondTeacher } = PEOPLE;
const { service, product } = GOODS;
const ANSWERING = { storage: { currentQuestionModel: 'answerer' }, permissions: ['camera', 'microphone'] };

const editorOf = ({ id }: { id: string }) => `/#/goods-edit?id=${id}`;
/**
 * A rich-text box rather than an input: its content is read with toHaveText, while the title and
 * the prices are read with toHaveValue.
 */
const description = (page: Page) => page.getByRole('textbox', { name: '详细描述' });
const publish = (page: Page) => press(page, '发布知识点服务');

/**
 * Puts a generated 400 by 300 picture through the cropper. `chooser` is the label of the file
 * input, so the goods pictures and the picture of a sale item share this helper. It returns once
 * the cropper has gone; until then the cropper could take the clicks meant for the form.
 */
async function choosePicture(page: Page, chooser: string): Promise<void> {
  await page.getByLabel(chooser).setInputFiles(await quarteredPicture(400, 300));
  await control(page, '裁剪').click();
  await expect(page.locator('app-cropper')).toHaveCount(0);
}

test('a teacher publishes a service, which the detail shows and the editor opens filled', async ({ user, server }) => {
  const page = await user(teacher, ANSWERING);
  await page.getByLabel('发布', { exact: true }).click();
  // The form is published while still incomplete, three times over. The checks stop at the first
  // gap, in the order title, description, cover, so each round fills just the field that was asked
  // for.
  await publish(page);
  await acknowledge(page, '请输入商品标题');
  await page.getByLabel('标题', { exact: true }).fill('一次函数看图说话');
  await publish(page);
  await acknowledge(page, '请输入详细描述');
  await description(page).click();
  // Switched on before the text and off after it, so that 先看截距 alone is bold. The detail is later
  // expected to hold a single `b` with exactly this text.
  await press(page, '加粗');
  await page.keyboard.insertText('先看截距');
  await press(page, '加粗');
  await page.keyboard.press('Enter');
  await press(page, '列表');
  await page.keyboard.insertText('再看斜率');
  await page.keyboard.press('Enter');
  // An empty item ends the list.
  await page.keyboard.press('Enter');
  // Here the text comes before the list button: 编号 has to turn the line already begun into an
  // item, and typing must go on in it. That is why the second item is expected as 最后比较, in one
  // piece.
  await page.keyboard.insertText('最后');
  await press(page, '编号');
  await page.keyboard.insertText('比较');
  await publish(page);
  await acknowledge(page, '请至少上传一张封面图片');

  for (const number of [1, 2]) {
    await choosePicture(page, '添加图片');
    await expect(page.getByAltText(`图片${number}`)).toBeVisible();
  }
  // Read before the cover is changed, because the detail must later show this very picture as its
  // first one.
  const cover = (await page.getByAltText('图片2').getAttribute('src'))!;
  await press(page, '设为封面');
  await page.getByLabel('添加视频').setInputFiles(await filmedVideo(page));
  await page.getByLabel('视频点播').fill('3');
  await page.getByLabel('计时答疑').fill('1.5');

  await press(page, '候单人员');
  await page.getByPlaceholder('根据其绑定手机号查询').fill(secondTeacher.id);
  // Ticking a person already saves the goods, before it is published. The wait is set up ahead of
  // the click so that a quick answer isn't missed, and the answer carries the id that the
  // addresses below need.
  const [saved] = await Promise.all([
    page.waitForResponse('**/goods/save'),
    page.getByRole('checkbox', { name: secondTeacher.name }).click(),
  ]);
  const { data: id } = (await saved.json()) as Data<string>;
  await expect(page.locator('app-staff-row')).toContainText(secondTeacher.name);
  // The save waits for this upload.
  const pdf = numberedPdf(1);
  await page.getByLabel('添加文件').setInputFiles(pdf);
  await publish(page);
  // The closed modal is the sign that publishing is over. Opening the detail earlier could show
  // the goods without its file.
  await expect(page.locator('ion-modal')).toHaveCount(0);

  await page.goto(detailOf({ id }));
  const detail = page.locator('goods-view');
  await expect(detail.locator('.rich-text b')).toHaveText('先看截距');
  await expect(detail.locator('.rich-text li')).toHaveText(['再看斜率', '最后比较']);
  await expect(detail.getByAltText('第1张图片')).toHaveAttribute('src', cover);
  // The pattern fixes the order as well as the words: trial notice, file name, then the prices 3
  // and 1.5 entered above. The `\s*` allows for line breaks between an amount and its label.
  await expect(detail).toContainText(new RegExp(`试看60秒.*${pdf.name}.*￥3\\s*视频收费\\s*￥1.5\\s*计时收费`));

  const { sceneName, labelName } = await storedGoods(server, teacher, id);
  await page.goto(editorOf({ id }));
  // The `s` flag lets `.*` run across line breaks, since the label, description, file and person
  // stand in separate parts of the editor.
  await expect(page.locator('goods-edit')).toContainText(
    new RegExp(`${sceneName}${labelName}.*先看截距.*${pdf.name}.*${secondTeacher.name}`, 's'),
  );
  await expect(page.getByLabel('计时答疑')).toHaveValue('1.5');
});

test('a half-written goods is there again after 资格认证 and after a step back, until it is emptied', async ({
  user,
}) => {
  const page = await user(teacher, ANSWERING);
  const title = page.getByLabel('标题', { exact: true });
  const film = page.locator('app-media-grid video');
  const open = () => page.getByLabel('发布', { exact: true }).click();
  await open();
  await title.fill('写了一半');
  await page.getByLabel('添加视频').setInputFiles(await filmedVideo(page));
  // Leaves in the middle of writing. Both the title and the film have to be back afterwards, so
  // the draft covers uploads as well as text.
  await press(page, '资格认证');
  await expectRoute(page, '/tea-labels');
  await page.goBack();
  await open();
  await expect(title).toHaveValue('写了一半');
  await expect(film).toBeVisible();

  await description(page).fill('又写了一句');
  await page.goBack();
  // Waits until the editor has closed, so that `open` presses the button on the page beneath and
  // really starts a new editor.
  await expect(title).toHaveCount(0);
  await open();
  await expect(description(page)).toHaveText('又写了一句');
  await press(page, '清空');
  await answerAlert(page, { message: '您确认清空已填写的内容吗?' }, '确认');
  await expect(title).toHaveValue('');
  await expect(description(page)).toHaveText('');
  await expect(film).toHaveCount(0);
});

test('a goods whose save had no answer is changed by the next save, and joined by another once the form is emptied', async ({
  user,
  server,
}) => {
  const page = await user(secondTeacher, ANSWERING);
  const title = page.getByLabel('标题', { exact: true });
  const notice = page.locator('goods-edit').getByRole('status');
  const open = () => page.getByLabel('发布', { exact: true }).click();
  // Needs a form without pictures: 图片1 would otherwise be visible before the new picture has
  // arrived.
  const fill = async (text: string) => {
    await title.fill(text);
    await description(page).fill('三步看懂');
    await choosePicture(page, '添加图片');
    await expect(page.getByAltText('图片1')).toBeVisible();
  };
  // Asks the server for the teacher's own goods and keeps the titles that begin with 课, the mark
  // of those made here. Other goods of hers don't disturb the comparison.
  const titles = async () => {
    const own = await server.ok<Rows<GoodsInfo>>(secondTeacher.id, 'POST /velko/goods/my', {
      pageNum: 1,
      pageSize: 50,
    });
    return own.rows.map((goods) => goods.title).filter((text) => text.startsWith('课'));
  };
  // Publishes while the answers to the save are lost, so the page can't tell whether the goods was
  // stored. The connection is mended before the editor is reopened, and the form must then warn
  // that the next save changes that goods.
  const publishInVain = async () => {
    const line = await loseAnswers(page, '**/goods/save');
    await publish(page);
    await expectToast(page, '可能已经保存');
    await line.mend();
    await page.goBack();
    await expect(title).toHaveCount(0);
    await open();
    await expect(notice).toContainText('再次保存会修改它，要新建请先清空');
  };
  await open();
  await fill('课三');
  await publishInVain();
  await title.fill('课四');
  await publish(page);
  await expect(title).toHaveCount(0);
  // One title, not two: the save of 课四 went to the goods first stored as 课三.
  expect(await titles()).toEqual(['课四']);

  await open();
  await fill('课五');
  await publishInVain();
  // Emptying the form cuts its tie to 课五, so 课六 becomes a goods of its own.
  await press(page, '清空');
  await answerAlert(page, { message: '您确认清空已填写的内容吗?' }, '确认');
  await fill('课六');
  await publish(page);
  await expect(title).toHaveCount(0);
  // The default sort goes by character code, which puts 五 before 六 and 六 before 四. The expected
  // list follows that order, not the numerical one.
  expect((await titles()).sort()).toEqual(['课五', '课六', '课四']);
});

test('on a narrow phone a tap on a picture opens it, a double tap on its bin takes it alone, and a film for no browser is told', async ({
  user,
}) => {
  const path = editorOf(service);
  const page = await user(teacher, { ...ANSWERING, path, clock: true, viewport: { width: 320, height: 640 } });
  const pictures = page.getByAltText(/^图片\d$/);
  await expect(pictures).toHaveCount(3);
  // A trial click runs the checks for a click without making it. It fails if something else, such
  // as the bin, covers the middle of the picture at this width.
  await pictures.first().click({ trial: true });
  // After the first tap the next picture may move under the finger. The second tap must not take
  // it too, so three pictures become two, not one.
  await doubleTap(button(page, '删除图片').first());
  await expect(pictures).toHaveCount(2);

  // Four bytes with the name and type of an AVI film: nothing here can be played, so the form has
  // to say so.
  const film = { name: 'film.avi', mimeType: 'video/x-msvideo', buffer: Buffer.from('RIFF') };
  await page.getByLabel('添加视频').setInputFiles(film);
  await expect(page.getByText('可能无法播放，请换成 MP4')).toBeVisible();
});

test("another's goods doesn't open, and 资格认证 leaves the editor", async ({ user }) => {
  const page = await user(secondTeacher, { path: editorOf(service) });
  await expect(page.getByText('只能修改自己发布的商品')).toBeVisible();
  await expect(page.getByLabel('标题', { exact: true })).toHaveCount(0);

  await press(page, '资格认证');
  await expectRoute(page, '/tea-labels');
  await expect(page.locator('goods-edit')).toHaveCount(0);
});

test("a product's sale items are changed, added and deleted at once, but not by a form that is given up", async ({
  user,
  server,
}) => {
  const page = await user(teacher, { path: editorOf(product) });
  const item = (name: string) => page.locator('app-sku-list').getByRole('button', { name });
  // Reads the sale items from the server, because the list on the page could show a change that
  // was not stored.
  const stored = async () =>
    (await server.ok<Data<GoodsSku[]>>(teacher.id, 'POST /velko/goods/loadSku', { spuId: product.id })).data;

  await item(SKUS.notebook.name).click();
  await page.getByLabel('单品名称(必填)').fill('半途而废');
  // Gives up the new name. The next line finds the item under its old name, and the last check
  // finds that name on the server.
  await page.goBack();
  await item(SKUS.notebook.name).click();
  await page.getByLabel('库存(选填)').fill('10件');
  await press(page, '保存');
  await acknowledge(page, '价格、重量和库存只能填写数字');
  // Zero is a real stock and must be kept, not taken for an empty field.
  await page.getByLabel('库存(选填)').fill('0');
  await press(page, '保存');
  await expect(item(SKUS.notebook.name)).toContainText('库存 0');

  await item('添加单品').click();
  await press(page, '保存');
  await acknowledge(page, '请上传单品图片');
  await page.getByLabel('单品名称(必填)').fill('索引标签');
  await page.getByLabel('价格(必填)').fill('3.5');
  await choosePicture(page, '点击上传(必填)');
  await press(page, '保存');
  await expect(item('索引标签')).toBeVisible();

  await item(SKUS.notebookBox.name).click();
  await press(page, '删除');
  await answerAlert(page, { message: '您确认删除吗?' }, '确认');
  await expect(page.getByRole('dialog', { name: '单品' })).toHaveCount(0);
  // Polled because the server may still be at work when the dialog closes. Arrays must agree in
  // length here, so the two entries also prove that the deleted box is gone.
  await expect.poll(stored).toMatchObject([
    { name: SKUS.notebook.name, stock: 0 },
    { name: '索引标签', price: 3.5 },
  ]);
});
