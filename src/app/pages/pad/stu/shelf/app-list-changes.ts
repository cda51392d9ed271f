import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** The store tells the shelf here, because its request may be answered only after the pupil has gone back. */
@Injectable({ providedIn: 'root' })
export class AppListChanges extends Subject<void> {}
