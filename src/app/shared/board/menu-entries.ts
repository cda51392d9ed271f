import {
  arrowRedoOutline,
  arrowUndoOutline,
  brush,
  cameraReverseOutline,
  easelOutline,
  settingsOutline,
  syncOutline,
  trashOutline,
} from 'ionicons/icons';

/** A button of the tool menu. One whose code the board doesn't know is the page's own. */
export interface MenuEntry {
  /** A pen colour is its own code, and has no icon. */
  code: string;
  name: string;
  icon?: string;
  /** For a switch of the page's own. */
  isOn?: boolean;
  /** The row that a tap opens beside it. */
  subMenu?: MenuEntry[];
}

export const BRUSH: MenuEntry = {
  code: 'brush',
  name: '画笔',
  icon: brush,
  subMenu: [
    { code: '#FF0000', name: '红色' },
    { code: '#FFFF00', name: '黄色' },
    { code: '#0000FF', name: '蓝色' },
    { code: '#8A2BE2', name: '紫色' },
    { code: '#00FF00', name: '绿色' },
  ],
};
export const ERASER: MenuEntry = { code: 'eraser', name: '删除', icon: trashOutline };
export const CLEAN: MenuEntry = { code: 'clean', name: '清除', icon: syncOutline };
const UNDO: MenuEntry = { code: 'undo', name: '后退', icon: arrowUndoOutline };
const REDO: MenuEntry = { code: 'redo', name: '恢复', icon: arrowRedoOutline };
const PAPER: MenuEntry = { code: 'bg', name: '背景白纸', icon: easelOutline };
export const SWITCH_CAMERA: MenuEntry = { code: 'switchCamera', name: '切换摄像头', icon: cameraReverseOutline };
/** The rarer tools, folded away where a room needs the place. */
export const SETTING: MenuEntry = {
  code: 'setting',
  name: '更多工具',
  icon: settingsOutline,
  subMenu: [UNDO, REDO, PAPER],
};

export const RECORDING_MENU = [CLEAN, BRUSH, ERASER, UNDO, REDO, PAPER];
