import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LocationStrategy } from '@angular/common';
import { provideRouter, type Routes } from '@angular/router';
import { expect, it } from 'vitest';
import { AppHistory } from './app-history';
import { AppNav } from './app-nav';

@Component({ template: '' })
class AnyPage {}

const ROUTES: Routes = [
  { path: '', component: AnyPage },
  { path: 'login', loadComponent: async () => AnyPage },
  { path: 'wallet', loadComponent: async () => AnyPage },
  { path: 'home', redirectTo: () => 'login' },
];

it.each<[string, (nav: AppNav) => Promise<boolean>[], string]>([
  ['one login that ends twice', (nav) => [nav.navigateRoot('/login'), nav.navigateRoot('/login')], 'root'],
  [
    'a login that ends while a page opens',
    (nav) => [nav.navigateForward('/wallet'), nav.navigateRoot('/login')],
    'root',
  ],
  ['a page that opens after all', (nav) => [nav.navigateRoot('/login'), nav.navigateForward('/wallet')], 'forward'],
])('keeps the direction of the last way: %s', async (_, go, direction) => {
  TestBed.configureTestingModule({
    providers: [AppNav, provideRouter(ROUTES), { provide: LocationStrategy, useExisting: AppHistory }],
  });
  const nav = TestBed.inject(AppNav);
  expect(await Promise.all(go(nav))).toEqual([false, true]);
  expect(nav.consumeTransition().direction).toBe(direction);
});
