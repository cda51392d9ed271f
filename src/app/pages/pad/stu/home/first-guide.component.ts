import { Component, signal } from '@angular/core';
import { GlobalData } from '@/services/core/global-data';
import { GuideVideo } from '@/shared/guide-video';

const SKIP_KEY = 'skip_guide_velko';

/** The beginner's video, offered at every start until the user has had enough of it on this device. */
@Component({
  selector: 'app-first-guide',
  template: `
    @if (guideUrl(); as url) {
      <div class="confirm-box">
        <div class="confirm-mask"></div>
        <div class="confirm-content" role="dialog" aria-label="新手指南">
          <h2 class="title">新手指南</h2>
          <video controls playsinline [src]="url">您的设备不支持播放。</video>
          <div class="btns"><button type="button" (click)="skipGuide()">不再显示</button></div>
        </div>
      </div>
    }
  `,
  styles: `
    .confirm-content {
      --max-width: 680px;
    }
  `,
})
export class FirstGuideComponent {
  protected readonly guideUrl = signal<string | null>(null);

  constructor() {
    if (GlobalData.getStorageItem(SKIP_KEY) !== 'YES') void new GuideVideo().find().then(this.guideUrl.set);
  }

  protected skipGuide(): void {
    this.guideUrl.set(null);
    GlobalData.setStorageItem(SKIP_KEY, 'YES');
  }
}
