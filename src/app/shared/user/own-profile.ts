import { Injectable, computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type ApiResponse, type Data } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { UserProfileInfo } from '@/records/user';
import { UserService } from '@/services/login/user.service';

/** The signed-in user's profile as the server has it. What the editor saves here, the own page shows at once. */
@Injectable({ providedIn: 'root' })
export class OwnProfile {
  private readonly users = inject(UserService);
  private readonly globalData = inject(GlobalData);
  private readonly latest = signal<UserProfileInfo | null>(null);

  /** Null until it has loaded for the user who is signed in now. */
  readonly info = computed(() => (this.latest()?.id === this.globalData.userProfile().userId ? this.latest() : null));

  async load(): Promise<ApiResponse<Data<UserProfileInfo>>> {
    const answer = await firstValueFrom(this.users.getUserProfile('self'));
    if (isOk(answer)) this.keep(answer.data);
    return answer;
  }

  async save(profile: UserProfileInfo): Promise<ApiResponse> {
    const { id, name, avatar, background, bewrite, gender, birthday } = profile;
    const answer = await firstValueFrom(
      this.users.updateInfo({ id, name, avatar, background, bewrite, gender, birthday }),
    );
    if (isOk(answer)) this.keep(profile);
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

  /** After a change that was made elsewhere, so that the own page loads it again. */
  forget(): void {
    this.latest.set(null);
  }

  /** After a change of its counters: the own page would not ask again, and keeps what it shows meanwhile. */
  refresh(): void {
    if (this.info()) void this.load();
  }

  private change(changes: Partial<UserProfileInfo>): void {
    this.latest.update((profile) => profile && { ...profile, ...changes });
  }

  private keep(profile: UserProfileInfo): void {
    this.latest.set(profile);
    this.globalData.updateUserProfile({ avatar: profile.avatar, userName: profile.name });
  }
}
