import { Component, input } from '@angular/core';

/** One chapter of a legal document. Its heading also goes into the table of contents. */
@Component({ selector: 'app-chapter', template: '<h3>{{ heading() }}</h3><ng-content />' })
export class ChapterComponent {
  readonly heading = input.required<string>();
}
