import type { ApplicationRef } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import type { Routes } from '@angular/router';
import { AppComponent } from './app.component';
import { appConfig } from './app.config';

/** Starts the app, but not within itself: a framed page may lead there, and its login page would end the login. */
export async function startApp(routes: Routes): Promise<ApplicationRef | undefined> {
  if (!liesInOwnOrigin(window)) return bootstrapApplication(AppComponent, appConfig(routes));
  document.body.textContent = '无法在此处打开';
  return undefined;
}

function liesInOwnOrigin(frame: Window): boolean {
  if (frame.parent === frame) return false;
  try {
    if (frame.parent.origin === origin) return true;
  } catch {
    // A foreign page doesn't tell its origin.
  }
  return liesInOwnOrigin(frame.parent);
}
