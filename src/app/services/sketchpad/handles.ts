import { FabricObject, controlsUtils } from 'fabric';
import { ownScreen } from './own-screen';

/** A handle is this part of the screen's short side wide. */
const HANDLE_SIZE = 0.05;
const LEAST_TOUCH_SIZE = 24;

/** One set serves all objects. */
export const HANDLES = controlsUtils.createObjectDefaultControls();

/** Sets how the objects made from now on are placed, and how they look when selected. */
export function setObjectDefaults(): void {
  const cornerSize = ownScreen().sh * HANDLE_SIZE;
  // On the frame itself they would cover a word or a small stroke, which could then be neither moved nor edited.
  for (const handle of Object.values(HANDLES)) {
    Object.assign(handle, { offsetX: handle.x * cornerSize, offsetY: handle.y * cornerSize });
  }
  HANDLES['mtr'].offsetY = -2 * cornerSize;
  const themeColor = getComputedStyle(document.documentElement).getPropertyValue('--velko-theme-color');
  Object.assign(FabricObject.ownDefaults, {
    originX: 'left',
    originY: 'top',
    objectCaching: false,
    // No command carries a flip.
    lockScalingFlip: true,
    controls: HANDLES,
    padding: 5,
    cornerSize,
    touchCornerSize: Math.max(cornerSize, LEAST_TOUCH_SIZE),
    cornerStyle: 'circle',
    transparentCorners: false,
    cornerColor: themeColor,
    borderColor: themeColor,
  });
}
