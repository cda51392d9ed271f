import { Component } from '@angular/core';
import { DEFAULT_THEME_COLOR, pickThemeColor, storedThemeColor } from '@/services/core/theme-color';

/** A dot of the theme colour, which opens the device's colour chooser. */
@Component({
  selector: 'app-theme-picker',
  host: { class: 'icon-button' },
  template: `
    <input
      #chooser
      type="color"
      class="upload-file-btn"
      aria-label="主题颜色"
      [value]="colorpicker"
      (input)="pickThemeColor(chooser.value)"
    />
  `,
  styles: `
    :host {
      position: relative;
      isolation: isolate;

      &::before {
        content: '';
        width: 24px;
        height: 24px;
        border-radius: 50%;
        outline: 1.5px solid var(--velko-line-strong);
        outline-offset: 2.5px;
        background: var(--velko-theme-color);
      }

      &:focus-within::before {
        outline-color: var(--velko-theme-ink);
      }
    }
  `,
})
export class ThemePickerComponent {
  protected readonly colorpicker = storedThemeColor() ?? DEFAULT_THEME_COLOR;
  protected readonly pickThemeColor = pickThemeColor;
}
