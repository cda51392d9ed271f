/*
 * Checks which addresses get a frame. The app's own origin gets none, even when disguised by
 * capitals, a user name or a blob address, and neither does an address that can't be parsed or
 * that runs a script.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { WebFrameComponent } from './web-frame.component';

it.each([
  ['https://school.test/', true],
  [`${location.origin}/#/login`, false],
  [`HTTP://user@${location.host}`, false],
  [`blob:${location.origin}/1`, false],
  ['http://', false],
  ['javascript:alert(1)', false],
])('frames %s: %s', (url, isFramed) => {
  setUpApp();
  const fixture = TestBed.createComponent(WebFrameComponent);
  fixture.componentRef.setInput('url', url);
  fixture.detectChanges();
  expect(!!fixture.nativeElement.querySelector('iframe')).toBe(isFramed);
});
