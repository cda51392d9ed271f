import { Component, inject, input } from '@angular/core';
import { StateService } from '@/services/state.service';
import PlaceholderPage from './placeholder.page';

/** The plain page in place of a live room. Like a room, it frees the user who leaves it. */
@Component({
  selector: 'app-room-placeholder',
  imports: [PlaceholderPage],
  template: `<app-placeholder class="ion-page" [heading]="heading()" />`,
})
export default class RoomPlaceholderPage {
  private readonly state = inject(StateService);

  readonly heading = input.required<string>();

  ionViewWillLeave(): void {
    this.state.setUserBusying(false);
  }
}
