import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { getOrderStateName, type MallOrder } from '@/records/mall';

/** What was ordered, how the order stands and what it cost. Its content stands below the sum; the ground is the host's. */
@Component({
  selector: 'app-order-card',
  imports: [DefaultPicPipe, NgTemplateOutlet],
  templateUrl: './order-card.component.html',
  styleUrl: './order-card.component.scss',
})
export class OrderCardComponent {
  readonly order = input.required<MallOrder>();
  /** Makes the head and the lines one button. */
  readonly opens = input(false);
  readonly opened = output();

  protected readonly stateName = computed(() => getOrderStateName(this.order()));
}
