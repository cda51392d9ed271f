import { parseString } from '@/basics/values';
import type { ChannelInfo, ChannelMemberInfo } from '@/records/channel';

/** An asker, an answerer. */
export type Role = 'stu' | 'tea';

/** More than anybody has labels in one channel. */
export const ALL_LABELS_PAGE = { pageNum: 1, pageSize: 200 };

/** The rows of one person in one channel as one entry. It counts as approved when any of them is. */
export interface Membership extends ChannelMemberInfo {
  labelNames: string;
  /** How many of the rows are not approved. */
  todoCount: number;
}

/** One channel in the user's list. */
export interface ChannelCard extends Pick<Membership, 'channelCode' | 'labelNames' | 'todoCount' | 'createTime'> {
  name: string;
  logo?: string;
  sceneName?: string;
  /** The places of the user's role, as in "1 / 2"; empty while the channel isn't known. */
  places: string;
}

/** Whether the owner audits the applicants of this role. */
export const isAudited = ({ verifyFlag }: ChannelInfo, role: Role) => verifyFlag?.[role === 'tea' ? 0 : 1] === '1';

/** A waiting applicant counts as being in; somebody who was rejected or removed doesn't. */
export const isLive = ({ state }: ChannelMemberInfo) => state !== '-1';

/** One entry for each person and channel, in the order of their first rows; none where no row is live. */
export function foldRows(rows: readonly ChannelMemberInfo[]): Membership[] {
  const groups = new Map<string, ChannelMemberInfo[]>();
  for (const row of rows) {
    const key = `${row.channelCode} ${row.userId}`;
    groups.set(key, [...(groups.get(key) ?? []), row]);
  }
  return [...groups.values()]
    .filter((group) => group.some(isLive))
    .map((group) => {
      const todoCount = group.filter(({ state }) => state !== '2').length;
      return {
        ...group[0],
        state: todoCount < group.length ? '2' : '1',
        auditMind: group.find(({ auditMind }) => auditMind)?.auditMind ?? '',
        labelNames: joinLabels(group.map(({ labelName }) => labelName)),
        todoCount,
      };
    });
}

/** The own channels first, then the joined ones, which `channels` describes. */
export function channelCards(
  role: Role,
  own: readonly ChannelInfo[],
  rows: readonly ChannelMemberInfo[],
  channels: readonly ChannelInfo[],
): ChannelCard[] {
  const memberships = new Map(foldRows(rows).map((entry) => [entry.channelCode, entry]));
  const ownCards = own.map((channel) => {
    const channelCode = channel.id;
    const { labelNames = '', todoCount = 0 } = memberships.get(channelCode) ?? {};
    memberships.delete(channelCode);
    const allNames = joinLabels([channel.labelNames, ...labelNames.split(',')]);
    return { ...channel, channelCode, labelNames: allNames, todoCount, places: placesOf(channel, role) };
  });
  const joinedCards = [...memberships].map(([channelCode, { channelName, labelNames, todoCount, createTime }]) => {
    const card = { channelCode, name: channelName, labelNames, todoCount, createTime, places: '' };
    const channel = channels.find(({ id }) => id === channelCode);
    if (!channel) return card;
    const { name, logo, sceneName } = channel;
    // An asker may ask under all of the channel's labels.
    const labels = role === 'stu' ? channel.labelNames : labelNames;
    return { ...card, name, logo, sceneName, labelNames: labels, places: placesOf(channel, role) };
  });
  return [...ownCards, ...joinedCards];
}

function placesOf(channel: ChannelInfo, role: Role): string {
  return role === 'stu'
    ? `${channel.askerCount} / ${channel.askerQuota}`
    : `${channel.answererCount} / ${channel.answererQuota}`;
}

/** A name that the list holds already, also within a longer one, is left out. */
function joinLabels(names: readonly (string | undefined)[]): string {
  return names
    .map(parseString)
    .reduce((list, name) => (list.includes(name) ? list : list ? `${list},${name}` : name), '');
}
