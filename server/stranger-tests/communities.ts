import { infoOf, priceCfg } from '../data/channels/testing';
import { members } from '../data/channels/members';
import { SIGNED, addContract } from '../data/pairing/contracts';
import { dravelonTasks } from '../data/pairing/daily-tasks';
import { entries } from '../data/pairing/entries';
import { chen, he, otherPupil, poor, pupil } from '../data/questions/testing';
import { LABELS } from '../seeds/catalogue';
import { CHANNELS } from '../seeds/channel-table';
import { PAIR, PROJECTS } from '../seeds/pairing/pairing-table';
import { UPLOADED } from '../testing';
import { forAll, onlyFor, type Rules } from './rule';

const { maths, physics } = LABELS;
const [OPEN, PRIVATE] = [CHANNELS.geometry, CHANNELS.contest].map(({ id }) => ({ id, ids: id, channelCode: id }));
const PROOF = { certUrl: UPLOADED, auditMind: '请通过' };
const CONTACT = { contactName: '王大山', contactTel: '13812345678', address: '云南省大理州云龙县诺邓镇山前村12号' };

const privateMember = (role: 'asker' | 'answerer', userId: string, labelCode: string) => () => {
  members.add({ channelCode: PRIVATE.id, userId, role, labelCode, state: '2', pictures: [], auditMind: '' });
  return PRIVATE;
};
const unpaidPair = () => ({ id: addContract({ citizenId: otherPupil, ...SIGNED }).id });
const child = () => ({ id: entries.all()[0].id, rosterId: entries.all()[0].id });

export const COMMUNITY_RULES: Rules = {
  'GET /velko/channel/search': forAll(),
  'POST /velko/channel/searchOwn': onlyFor(chen),
  'POST /velko/channel/searchWithIds': forAll(OPEN),
  'GET /velko/channel/:id': forAll(OPEN),
  'POST /velko/channelLabels/search': forAll(OPEN),
  'POST /velko/channel/seekPrice': forAll({ channel: OPEN.id }),
  'GET /velko/questions/channel': forAll(OPEN),
  'POST /velko/channel/save': onlyFor(chen, async () => ({
    ...(await infoOf(OPEN.id)),
    name: '改名',
    priceListCfg: priceCfg([maths.labelCode, physics.labelCode]),
  })),
  'POST /velko/channel/dissolution': onlyFor(he, PRIVATE),
  'GET /velko/channelAsker/search': onlyFor(pupil, privateMember('asker', pupil, '')),
  'POST /velko/channelAsker/apply': { ...onlyFor(poor, { ...OPEN, ...PROOF }), changes: ['notice'] },
  'POST /velko/channelAsker/audit': onlyFor(chen, { ...OPEN, userId: otherPupil, state: '2' }),
  'POST /velko/channelAsker/delete': onlyFor(pupil, OPEN),
  'GET /velko/channelAnswerer/search': onlyFor(chen, privateMember('answerer', chen, maths.labelCode)),
  'POST /velko/channelAnswerer/apply': {
    ...onlyFor(chen, { ...PRIVATE, ...PROOF, labelCode: maths.labelCode }),
    changes: ['notice'],
  },
  'POST /velko/channelAnswerer/audit': onlyFor(chen, { ...OPEN, userId: he, labelCode: `${physics.labelCode}_Y` }),
  'POST /velko/channelAnswerer/delete': onlyFor(he, { channelCode: OPEN.id }),

  'GET /velko/dravelonProject/list': forAll(),
  'GET /velko/dravelonProject/:id': forAll(PROJECTS.signing),
  'POST /velko/dravelonContract/my': onlyFor(pupil),
  'GET /velko/dravelonContract/search': forAll({ projectId: PROJECTS.running.id }),
  'GET /velko/dravelonContract/:id': forAll({ id: PAIR.id }),
  'POST /velko/dravelonContract/apply': forAll({ userId: pupil, projectId: PROJECTS.signing.id }, 'dravelonContract'),
  'POST /velko/dravelonContract/updateMate': onlyFor(pupil, { id: PAIR.id, citizenContent: '你好' }),
  'POST /velko/dravelonContract/generateOrder': onlyFor(otherPupil, unpaidPair),
  'POST /velko/dravelonContract/cancel': onlyFor(otherPupil, unpaidPair),
  'GET /velko/dravelonRoster/list': forAll({ pageSize: 50 }),
  'GET /velko/dravelonRoster/mine': onlyFor('sample-pupil-0'),
  'GET /velko/dravelonRoster/:id': forAll(child),
  'POST /velko/dravelonRoster/apply': onlyFor(otherPupil, { ...CONTACT, kinds: '1', netType: '4G', pics: UPLOADED }),
  'GET /velko/dravelonCertifier/list': forAll(child),
  'GET /velko/dravelonTasks/listMy': onlyFor(pupil),
  'POST /velko/dravelonTasks/updateTask': onlyFor(pupil, () => ({
    id: dravelonTasks.find(({ userId, state }) => userId === pupil && state === '0')!.id,
    state: '1',
  })),
};
