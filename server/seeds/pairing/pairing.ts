import { openAccount } from '../../data/accounts';
import { SIGNED, addContract, type Contract } from '../../data/pairing/contracts';
import { entries, statements } from '../../data/pairing/entries';
import { HOME_CITY } from '../../data/users';
import { DAY, timeText } from '../../frame/time';
import { PEOPLE } from '../people';
import { seedPicture } from '../seed-files';
import { PAIR, PROJECTS, ROSTER, type Standing } from './pairing-table';
import { seedProjects } from './projects';

const CITIZENS = ['方知远', '程悦', '江予安', '夏天', '陆一帆', '孟书瑶', '邵子航'];
const DRAWINGS = ['sunflower', 'kite', 'cat', 'boat'];
const NET_TYPES = ['4G', 'WIFI', '4G', 'NONE'] as const;
const WITH_STATEMENTS = 6;

const STATEMENTS = [
  { kinds: '1', name: '村民委员会（示例）', content: '<p>该生家住本村，父母常年在外务工，由祖辈照看，情况属实。</p>' },
  { kinds: '2', name: '班主任（示例）', content: '<p>学习很用功，<b>最喜欢画画</b>。回家后没有人能辅导功课。</p>' },
  { kinds: '3', name: '家访志愿者（示例）', content: '<p>已上门走访，所填的家庭情况和网络环境与实际相符。</p>' },
] as const;

/** Shipped devices are never refunded, so their payment needs no past in the ledger. */
const SUPPLIED = { projectId: PROJECTS.running.id, ...SIGNED, payed: '1', express: PAIR.express } as const;

const CONTRACTS: Record<Exclude<Standing, 'open'>, Partial<Contract>> = {
  waiting: { projectId: PROJECTS.signing.id },
  // Without an end of its review it stays teamed, so that the roster always shows this stage too.
  teamed: {},
  signed: { projectId: PROJECTS.signing.id, ...SIGNED },
  supplied: SUPPLIED,
};

/** The projects, the roster and the pairs. An id that is no mobile number can't log in. */
export function seedPairing(): void {
  seedProjects();
  addContract({ ...SUPPLIED, ...PAIR, citizenId: PEOPLE.pupil.id, countrymanId: PEOPLE.pupilWithoutMoney.id });

  const drawings = DRAWINGS.map((name) => seedPicture(`drawing-${name}.webp`));
  const citizenIds = CITIZENS.map((name, index) => {
    openAccount(`sample-citizen-${index}`, { name, kinds: 'STU', ...HOME_CITY });
    return `sample-citizen-${index}`;
  });
  ROSTER.forEach(([name, cityName, region, standing], index) => {
    const id = `sample-pupil-${index}`;
    const [avatar, ...others] = drawings.map((_, step) => drawings[(index + step) % drawings.length]);
    const createTime = timeText(Date.now() - (60 - 2 * index) * DAY);
    openAccount(id, { name, kinds: 'STU', avatar, cityName, bewrite: '示例账号' });
    entries.add({
      id,
      kinds: standing === 'open' && index % 2 === 0 ? '2' : '1',
      contactName: `${name[0]}家长`,
      contactTel: String(13900000101 + index),
      address: `${region}示例县示例乡示例村${index + 1}号`,
      netType: NET_TYPES[index % NET_TYPES.length],
      pics: others.slice(1).join(),
      video: '',
      state: '3',
      createTime,
      updateTime: createTime,
    });
    if (index < WITH_STATEMENTS) seedStatements(id, others[0], createTime);
    if (standing === 'open') return;
    addContract({
      ...CONTRACTS[standing],
      countrymanId: id,
      citizenId: standing === 'waiting' ? '' : citizenIds.pop(),
    });
  });
}

/** One of each kind; the teacher's comes with a drawing by the pupil. */
function seedStatements(rosterId: string, drawing: string, createTime: string): void {
  for (const statement of STATEMENTS)
    statements.add({ ...statement, rosterId, pics: statement.kinds === '2' ? drawing : '', createTime });
}
