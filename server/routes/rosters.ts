import type { Data, Page } from '@/records/api-response';
import type { RosterEntryInfo } from '@/records/rosters';
import { isListed, rosterEntries, rosterOf, type RosterEntry, type RosterList } from '../data/rosters';
import { faceOf, requireUser } from '../data/users';
import { text } from '../frame/fields';
import { refuse, type Operation, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const rosters: Routes = {
  'POST /velko/whitelist/my': load('white'),
  'POST /velko/whitelist/check': check('white'),
  'POST /velko/whitelist/add': add('white'),
  'POST /velko/whitelist/delete': remove('white'),

  'POST /velko/blacklist/my': load('black'),
  'POST /velko/blacklist/check': check('black'),
  'POST /velko/blacklist/add': add('black'),
  'POST /velko/blacklist/delete': remove('black'),

  'POST /velko/follow/check': check('follow'),
  'POST /velko/follow/add': add('follow'),
  'POST /velko/follow/delete': remove('follow'),
};

function load(list: RosterList): Operation<Page<RosterEntryInfo>> {
  return ({ userId, body }) => {
    const { rows, total } = page(rosterOf(userId, list), body);
    return { rows: rows.map(entryInfo), total };
  };
}

function check(list: RosterList): Operation<Data<RosterEntryInfo[]>> {
  return ({ userId, body }) => ({
    data: rosterOf(userId, list)
      .filter(({ partnerId }) => partnerId === text(body['partnerId']))
      .map(entryInfo),
  });
}

function add(list: RosterList): Operation<void> {
  return ({ userId, body }) => {
    const partnerId = requireUser(text(body['partnerId'])).id;
    if (partnerId === userId) refuse('不能添加自己');
    if (!isListed(userId, list, partnerId)) rosterEntries.add({ userId, partnerId, list });
  };
}

/** A list page names the entry, a profile page the partner. */
function remove(list: RosterList): Operation<void> {
  return ({ userId, body }) =>
    rosterOf(userId, list)
      .filter(({ id, partnerId }) => id === text(body['id']) || partnerId === text(body['partnerId']))
      .forEach(({ id }) => rosterEntries.remove(id));
}

function entryInfo({ id, partnerId }: RosterEntry): RosterEntryInfo {
  const { name, avatar } = faceOf(partnerId);
  return { id, partnerId, partnerName: name, partnerAvatar: avatar };
}
