import { Component } from '@angular/core';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { IonTabs } from '@ionic/angular/ion-tabs';

/** The frame of the phone layout. */
@Component({
  selector: 'app-phone',
  imports: [IonTabs, IonTabBar, IonTabButton],
  template: `
    <ion-tabs>
      <ion-tab-bar slot="bottom">
        <ion-tab-button tab="home">首页</ion-tab-button>
        <ion-tab-button tab="questions">问答</ion-tab-button>
        <ion-tab-button tab="channels">频道</ion-tab-button>
        <ion-tab-button tab="mine">我的</ion-tab-button>
      </ion-tab-bar>
    </ion-tabs>
  `,
})
export default class TabsPage {}
