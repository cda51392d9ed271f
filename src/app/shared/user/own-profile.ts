import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type ApiResponse, type Data } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { UserProfileInfo } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Reading } from '../reading';

/** The signed-in user's profile as the server has it. What the editor saves here, the own page shows at once. */
@Injectable({ providedIn: 'root' })
export class OwnProfile extends Reading<Data<UserProfileInfo>, string | null | undefined> {
  private readonly users = inject(UserService);
  private readonly globalData = inject(GlobalData);

  constructor() {
    const { userProfile } = inject(GlobalData);
    super(() => this.users.getUserProfile('self'), { about: () => userProfile().userId });
  }

  override async reload(): Promise<UserProfileInfo | undefined> {
    const profile = await super.reload();
    if (profile) this.noteName(profile);
    return profile;
  }

  async save(profile: UserProfileInfo): Promise<ApiResponse> {
    const { id, name, avatar, background, bewrite, gender, birthday } = profile;
    const answer = await firstValueFrom(
      this.users.updateInfo({ id, name, avatar, background, bewrite, gender, birthday }),
    );
    if (!isOk(answer)) return answer;
    this.update(() => profile);
    this.noteName(profile);
    return answer;
  }

  /** A refused picture is shown nowhere. */
  async updateAvatar(url: string): Promise<ApiResponse> {
    const answer = await firstValueFrom(this.users.updateAvatar({ url }));
    if (!isOk(answer)) return answer;
    this.change({ avatar: url });
    this.globalData.updateUserProfile({ avatar: url });
    return answer;
  }

  /** Takes the city from the device's network address. */
  async locationCity(): Promise<ApiResponse> {
    const answer = await firstValueFrom(this.users.locationCity());
    if (isOk(answer)) this.change({ cityCode: answer.cityCode, cityName: answer.cityName });
    return answer;
  }

  /** After a change of its counters: the own page would not ask again, and keeps what it shows meanwhile. */
  refresh(): void {
    if (this.value()) void this.reload();
  }

  private change(changes: Partial<UserProfileInfo>): void {
    this.update((profile) => profile && { ...profile, ...changes });
  }

  private noteName({ avatar, name: userName }: UserProfileInfo): void {
    this.globalData.updateUserProfile({ avatar, userName });
  }
}
