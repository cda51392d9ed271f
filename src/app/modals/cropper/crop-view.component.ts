import { Component, DestroyRef, ElementRef, ViewEncapsulation, inject, input, signal, viewChild } from '@angular/core';
import Cropper from 'cropperjs';
import { fitPicture } from '@/services/media/fit-picture';
import { toDataAddress } from '@/services/utils/pictures';

const CUT_WIDTH = 1280;
const FIRST_BOX_SHARE = 0.9;

/** A picture with a crop box on it. The host's padding stays free when the picture is fitted in. */
@Component({
  selector: 'app-crop-view',
  template: `<div><img #picture [src]="src()" alt="待裁剪的图片" /></div>`,
  styleUrl: './crop-view.component.scss',
  // The library makes its elements itself.
  encapsulation: ViewEncapsulation.None,
  host: { '(window:resize)': 'followWindow()' },
})
export class CropViewComponent {
  private readonly host: HTMLElement = inject(ElementRef).nativeElement;
  private readonly picture = viewChild.required<ElementRef<HTMLImageElement>>('picture');
  private cropper?: Cropper;

  readonly src = input.required<string>();
  readonly aspectRatio = input<number>();

  readonly isReady = signal(false);

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.cropper?.destroy();
      this.cropper = undefined;
    });
  }

  /** Call it once the host has its size. */
  start(): void {
    this.cropper = new Cropper(this.picture().nativeElement, {
      viewMode: 1,
      aspectRatio: this.aspectRatio() || NaN,
      minCropBoxWidth: 100,
      minCropBoxHeight: 100,
      // Browsers stand a photograph upright by themselves.
      checkOrientation: false,
      ready: () => {
        this.rotateTo(0);
        this.isReady.set(true);
      },
    });
  }

  /** Turns the picture, shows all of it again, and gives it a fresh crop box. */
  rotateTo(angle: number): void {
    if (!this.cropper) return;
    // While there is a box, the picture can't become smaller than that.
    const { width, height } = this.cropper.clear().rotateTo(angle).getCanvasData();
    const picture = fitInto(this.freeArea(), width / height);
    const box = fitInto(picture, this.aspectRatio() || width / height, FIRST_BOX_SHARE);
    this.cropper.setCanvasData(picture).crop().setCropBoxData(box);
  }

  /** What lies in the box, as a JPEG data address. The library's own cut would hold up the page. */
  async cut(): Promise<string> {
    const cut = this.cropper!.getData();
    const picture = await (await fetch(this.src())).blob();
    return toDataAddress(await fitPicture({ picture, cut, width: CUT_WIDTH, type: 'image/jpeg' }));
  }

  /** Keeps the box on its part of the picture. This runs before the library's own handler, which loses it. */
  protected followWindow(): void {
    const box = this.isReady() && this.cropper?.getData();
    if (!box) return;
    requestAnimationFrame(() => {
      this.rotateTo(box.rotate);
      this.cropper?.setData(box);
    });
  }

  private freeArea(): Area {
    const { paddingTop, paddingRight, paddingBottom, paddingLeft } = getComputedStyle(this.host);
    const [top, right, bottom, left] = [paddingTop, paddingRight, paddingBottom, paddingLeft].map(parseFloat);
    return { left, top, width: this.host.clientWidth - left - right, height: this.host.clientHeight - top - bottom };
  }
}

type Area = Cropper.CropBoxData;

/** The largest area of these proportions in the middle of another, or a share of it. */
function fitInto(outer: Area, ratio: number, share = 1): Area {
  const width = Math.min(outer.width, outer.height * ratio) * share;
  const height = width / ratio;
  return { left: outer.left + (outer.width - width) / 2, top: outer.top + (outer.height - height) / 2, width, height };
}
