import { guideVideos } from '../data/dictionaries';
import { helpEntries, type HelpEntry } from '../data/help';
import { seedVideo } from './seed-files';

const ENTRIES: Pick<HelpEntry, 'scope' | 'kinds' | 'title' | 'content'>[] = [
  {
    scope: 'STU',
    kinds: '提问',
    title: '怎样提问，老师来得最快？',
    content: `<ol>
      <li>选对标签。问题只会派给这个标签下的老师。</li>
      <li>把题目拍正、拍全，一次只问一道。</li>
      <li>用一句语音说说卡在哪一步，老师就能从那里讲起。</li>
    </ol>`,
  },
  {
    scope: 'STU',
    kinds: '提问',
    title: '没有老师接单怎么办？',
    content: `<p>60秒内没有老师接单时，可以让系统在后台继续派单。请开着应用留意，老师接单后会直接进入答疑。</p>
      <p>不着急的问题可以发布为任务。老师会录好讲解，您随时回放。</p>`,
  },
  {
    scope: 'STU',
    kinds: '费用',
    title: '答疑怎样收费？',
    content: `<p>答疑按题或按分钟计费。价格取决于标签和老师的级别，提问前就能看到。</p>
      <p>费用从钱包余额中扣除，每一笔都能在余额明细里查到。公益标签下的答疑免费。</p>`,
  },
  {
    scope: 'TEA',
    kinds: '认证',
    title: '怎样通过认证，开始答疑？',
    content: `<ol>
      <li>选择您擅长的标签。</li>
      <li>上传教师资格证、学生证等证明，最多5张。</li>
      <li>审核通过后保持在线，就会收到这个标签下的问题。</li>
    </ol>`,
  },
  {
    scope: 'TEA',
    kinds: '接单',
    title: '为什么收不到派单？',
    content: `<p>请依次检查：</p>
      <ul>
        <li>标签已经通过认证。</li>
        <li>状态是在线。离开时和答疑中都不会派单。</li>
        <li>网络正常，应用没有被关闭。</li>
      </ul>
      <p>同一道题会派给多位老师，先抢到的来讲。手机首页“抢答”和平板“任务大厅”里的问题随时可以领取。</p>`,
  },
  {
    scope: '',
    kinds: '设备',
    title: '听不到声音或看不到画面怎么办？',
    content: `<p>请在系统或浏览器的设置里允许使用麦克风和摄像头，并确认它们没有被其它应用占用。</p>
      <p>网络不稳时可以关掉摄像头，只用语音和白板。</p>`,
  },
  {
    scope: '',
    kinds: '',
    title: '遇到不当内容，怎样投诉？',
    content: `<p>在问题或订单的对话页点“投诉”，选择类型，写下经过（300字以内）。</p>
      <p>对方还没有回复，或者对应用本身有意见时，请写在设置的“问题反馈”里。</p>`,
  },
  {
    scope: '',
    kinds: '账号',
    title: '怎样更换手机号或注销账号？',
    content: `<p>在设置里点“绑定手机”，验证新号码后，账号就转到新号码下。如果新号码已有账号，只有余额会并入那个账号。要保留现在的账号，请先用新号码登录，注销那边的账号，再来绑定。</p>
      <p>“账户注销”会清空全部数据，无法恢复。还有余额时，请按提示提现后再注销。</p>`,
  },
];

export function seedHelp(): void {
  ENTRIES.forEach((entry, sortSn) => helpEntries.add({ ...entry, sortSn }));
  const dictValue = seedVideo('guide.webm');
  for (const layout of ['PHONE', 'PAD'])
    for (const userType of ['NEW', 'STU', 'TEA']) guideVideos.add({ dictLabel: `${layout}_${userType}`, dictValue });
}
