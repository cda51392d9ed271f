/** One entry of a user's black list, white list or follows. */
export interface RosterEntryInfo {
  id: string;
  partnerId: string;
  partnerName: string;
  partnerAvatar: string;
}

/** Names the other user of an entry. */
export type Partner = Pick<RosterEntryInfo, 'partnerId'> & { prefixItem?: null };
