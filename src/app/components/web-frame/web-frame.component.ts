import { Component, computed, inject, input } from '@angular/core';
import { Utils } from '@/services/utils/utils';
import { BLANK_ADDRESS, resourceAddress } from '@/services/utils/page';

/** A page of the app's own origin could reach out of its frame, and into the app's storage. */
function isForeign(url: string): boolean {
  try {
    return resourceAddress(url) !== BLANK_ADDRESS && new URL(url).origin !== location.origin;
  } catch {
    return false;
  }
}

/** Somebody else's web page, which can't navigate the app away. With a blank or unsafe address there is no frame. */
@Component({
  selector: 'web-frame',
  template: `
    @if (source(); as source) {
      <iframe
        [src]="source"
        title="网页"
        sandbox="allow-scripts allow-forms allow-same-origin"
        referrerpolicy="no-referrer"
      ></iframe>
    }
  `,
  styles: ':host, iframe { display: block; width: 100%; height: 100%; border: 0; }',
})
export class WebFrameComponent {
  private readonly utils = inject(Utils);

  readonly url = input.required<string>();

  protected readonly source = computed(() =>
    isForeign(this.url()) ? this.utils.bypassSecurityTrustResourceUrl(this.url()) : null,
  );
}
