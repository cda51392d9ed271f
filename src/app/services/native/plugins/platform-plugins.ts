import { registerPlugin } from '@capacitor/core';

// The shell's standard plugins, as far as the app uses them. Outside the shell every call fails.

export const AppPlugin = registerPlugin<{ exitApp(): Promise<void> }>('App');

export const SplashScreenPlugin = registerPlugin<{ hide(): Promise<void> }>('SplashScreen');

export const ScreenOrientationPlugin = registerPlugin<{
  lock(options: { orientation: 'landscape' | 'portrait' }): Promise<void>;
}>('ScreenOrientation');

export const CameraPlugin = registerPlugin<{
  /** A JPEG, which the page can fetch at `webPath`. Fails when the user cancels. */
  takePhoto(options: {
    cameraDirection: 'REAR';
    quality: number;
    targetWidth: number;
    targetHeight: number;
    correctOrientation: boolean;
    editable: 'no';
    saveToGallery: boolean;
  }): Promise<{ webPath: string }>;
}>('Camera');
