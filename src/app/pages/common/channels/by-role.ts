import { Injectable, inject } from '@angular/core';
import type { Data } from '@/records/api-response';
import type { MemberQuery, MemberRemoval } from '@/records/channel';
import type { LabelPlace } from '@/records/labels';
import { AnswererService } from '@/services/api/answerer.service';
import { AskerService } from '@/services/api/asker.service';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import type { Role } from './member-rows';

/** The mode of this device. */
export const currentRole = (): Role => (GlobalData.isTea() ? 'tea' : 'stu');

/** The operations that exist once for askers and once for answerers. */
@Injectable({ providedIn: 'root' })
export class ByRole {
  private readonly answerers = inject(AnswererService);
  private readonly askers = inject(AskerService);
  private readonly channels = inject(ChannelService);

  myLabels = (role: Role): Answer<Data<LabelPlace[]>> => (role === 'stu' ? this.askers.my() : this.answerers.my());
  searchMembers = (role: Role, query: MemberQuery) =>
    role === 'stu' ? this.channels.searchAsker(query) : this.channels.searchAnswerer(query);
  deleteMember = (role: Role, body: MemberRemoval) =>
    role === 'stu' ? this.channels.deleteAsker(body) : this.channels.deleteAnswerer(body);
}
