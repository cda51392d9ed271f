import { Component } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/** The frame of the tablet layout. The workspace inside takes the whole screen. */
@Component({ selector: 'app-pad', imports: [IonRouterOutlet], template: '<ion-router-outlet />' })
export default class TabsPage {}
