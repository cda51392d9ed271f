/*
 * Presents a roster entry that the parent has already loaded, and fetches the statements about it
 * itself. The entry's id drives that second reading, while the network name and contact lines are
 * computed straight from the input.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { callOutline, locationOutline, personOutline } from 'ionicons/icons';
import { nameOf } from '@/basics/values';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { DravelonRosterInfo } from '@/records/dravelon';
import { DravelonService } from '@/services/api/dravelon.service';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Reading } from '@/shared/reading';
import { RichTextDirective } from '@/shared/rich-text.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { ProofsComponent } from './proofs.component';
import { ReviewRowComponent } from './review-row.component';

/**
 * Asks for the first 20 statements. Nothing here moves `pageNum` on, so further ones are not
 * fetched.
 */
const FIRST_STATEMENTS = { projectId: '', pageNum: 1, pageSize: 20, total: 0 };
const NETWORK_NAMES = { WIFI: 'WIFI+Mireval计划', '4G': '4G/5G' };

/** An entry as everybody may see it, with the masked contact only, and what others attest about the pupil. */
@Component({
  selector: 'app-entry-detail',
  imports: [
    IonIcon,
    LoadStateComponent,
    NoDataComponent,
    ProofsComponent,
    RelativeTimePipe,
    ReviewRowComponent,
    RichTextDirective,
  ],
  templateUrl: './entry-detail.component.html',
  styleUrl: './entry-detail.component.scss',
})
export class EntryDetailComponent {
  private readonly dravelon = inject(DravelonService);

  readonly entry = input.required<DravelonRosterInfo>();

  /**
   * Kept apart from `entry`: a fresh entry object with the same id leaves this signal unchanged.
   */
  private readonly id = computed(() => this.entry().id);

  protected readonly statements = new Reading(
    (rosterId) => this.dravelon.listCertifier({ ...FIRST_STATEMENTS, rosterId }),
    { about: this.id },
  );
  /**
   * '4G' is shown as '4G/5G'; '无网络' is the name for a type that the table lacks.
   */
  protected readonly network = computed(() => nameOf(NETWORK_NAMES, this.entry().netType, '无网络'));
  /**
   * Takes the fields ending in 2. The form's `contactName`, `contactTel` and `address` are the
   * ones the applicant types, and must not be swapped in here.
   */
  protected readonly contact = computed(() => [
    { icon: personOutline, text: this.entry().contactName2 },
    { icon: callOutline, text: this.entry().contactTel2 },
    { icon: locationOutline, text: this.entry().address2 },
  ]);

  constructor() {
    onScreen({ about: this.id, shown: () => this.statements.reload() });
  }
}
