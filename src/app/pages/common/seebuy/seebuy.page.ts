/*
 * Joins the shared room behaviour of `RoomPage` to the sale of goods. `begin` receives the room
 * and builds a `Sale` for it, which looks up the goods and the buyer and closes the cart when the
 * room is left. The page itself keeps only signals for its template: the current sale, whether the
 * menu is open, and the menu's entries.
 */
import { Component, computed, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { cartOutline, micOffOutline, settingsOutline, volumeMuteOutline } from 'ionicons/icons';
import { BoardComponent } from '@/components/board/board.component';
import { ToolMenuComponent } from '@/components/board/tool-menu.component';
import { GoodsBuyComponent } from '@/components/goods-buy/goods-buy.component';
import { OrderViewComponent } from '@/components/order-view/order-view.component';
import { ROOM_BOARD } from '@/shared/board/board-options';
import { BRUSH, CLEAN, SWITCH_CAMERA, type MenuEntry } from '@/shared/board/menu-entries';
import { provideBoard } from '@/shared/board/provide-board';
import { PageExit } from '@/shared/screen/page-exit';
import { LineNoteComponent } from '../room/line-note.component';
import type { Room, RoomConduct } from '../room/room';
import { RoomPage } from '../room/room-page';
import { Sale } from './sale';

/** The room in which a seller shows a product over video, and the buyer orders it. */
@Component({
  selector: 'app-seebuy',
  imports: [BoardComponent, GoodsBuyComponent, IonIcon, LineNoteComponent, OrderViewComponent, ToolMenuComponent],
  providers: [provideBoard(ROOM_BOARD)],
  templateUrl: './seebuy.page.html',
  styleUrl: './seebuy.page.scss',
})
export default class SeebuyPage extends RoomPage {
  /** For the buyer who has paid. The seller isn't told, and stays to ship the order. */
  protected readonly exit = new PageExit();
  protected readonly icons = { cartOutline, settingsOutline };
  /**
   * Undefined until `begin` has run, so readers have to allow for a page without a sale.
   */
  protected readonly sale = signal<Sale | undefined>(undefined);
  protected readonly showMenu = signal(false);

  /**
   * Computed, so the two switches follow the call's microphone and sound. Without a call their
   * `isOn` is undefined.
   */
  protected readonly menuList = computed<MenuEntry[]>(() => [
    BRUSH,
    CLEAN,
    SWITCH_CAMERA,
    { code: 'toggleMic', name: '静音', icon: micOffOutline, isOn: this.call()?.isMicOff() },
    { code: 'toggleMute', name: '禁声', icon: volumeMuteOutline, isOn: this.call()?.isMuted() },
  ]);

  protected override begin(room: Room): RoomConduct {
    this.showMenu.set(false);
    // A fresh `Sale` for the room given, so goods, buyer and cart state aren't carried over from
    // an earlier one. Its constructor uses `inject`, so `begin` has to run in an injection
    // context.
    this.sale.set(new Sale(room));
    return room.conduct;
  }
}
