import { Component } from '@angular/core';

/** A dog that peeps out from behind a card about yesterday's homework. The card's text is fixed. */
@Component({ selector: 'puppy', templateUrl: './puppy.component.html', styleUrl: './puppy.component.scss' })
export class PuppyComponent {
  /** The left half is the right one, mirrored. */
  protected readonly sides = [-1, 1];
}
