import { registerPlugin } from '@capacitor/core';

// The shell's standard plugins, as far as the app uses them. Outside the shell every call fails.

export const AppPlugin = registerPlugin<{ exitApp(): Promise<void> }>('App');

export const SplashScreenPlugin = registerPlugin<{ hide(): Promise<void> }>('SplashScreen');

export const ScreenOrientationPlugin = registerPlugin<{
  lock(options: { orientation: 'landscape' | 'portrait' }): Promise<void>;
}>('ScreenOrientation');
