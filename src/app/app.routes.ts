import type { Route, Routes } from '@angular/router';
import { PAGES } from './app.pages';
import { keepLoginGuard } from './guard/keep-login.guard';
import { LoginGuard } from './guard/login.guard';
import { RoleGuard } from './guard/role.guard';
import { unknownAddressGuard } from './guard/unknown-address.guard';
import { fetchCode } from './services/core/missing-code';
import { toRoute, type PageLink } from './services/core/page-link';

const { splash, guide, phone, pad, ...screens } = PAGES;

/** The rows from one address down, under another address. */
function mirror(from: PageLink, to: string): PageLink[] {
  return Object.values(screens)
    .filter(({ path }) => `${path}/`.startsWith(`${from.path}/`))
    .map((link) => ({ ...link, path: link.path.replace(from.path, to) }));
}

/** Every screen, and the second address that some of them have. */
const LINKS: PageLink[] = [
  ...Object.values(screens),
  ...mirror(PAGES.login, 'login-pad'),
  ...mirror(PAGES.notice, 'phone/home/notice'),
  ...mirror(PAGES.questions, 'phone/home/questions'),
  ...mirror(PAGES.channels, 'phone/channels'),
  ...[PAGES.home.path, PAGES.questions.path, 'phone/home/questions'].flatMap((tab) =>
    [PAGES.stuLabels, PAGES.teaLabels].flatMap((labels) => mirror(labels, `${tab}/${labels.path}`)),
  ),
  ...mirror(PAGES.orderDetail, 'order-detail'),
];

const isInside = (shell: PageLink, { path }: PageLink) => path.startsWith(`${shell.path}/`);

/** A tab shell with all screens whose address lies below its own. */
function shellRoute(shell: PageLink, first: PageLink): Route {
  const children = LINKS.filter((link) => isInside(shell, link)).map((link) =>
    toRoute({ ...link, path: link.path.slice(shell.path.length + 1) }),
  );
  return {
    path: shell.path,
    loadComponent: () => fetchCode(shell.page),
    canActivate: [LoginGuard],
    children: [...children, { path: '', pathMatch: 'full', redirectTo: `/${first.path}` }],
  };
}

function plainRoute(link: PageLink): Route {
  return { ...toRoute(link), canActivate: link.path.startsWith(PAGES.login.path) ? [keepLoginGuard] : [] };
}

export const ROUTES: Routes = [
  { path: '', pathMatch: 'full', redirectTo: splash.path },
  { ...toRoute(splash), canActivate: [RoleGuard] },
  { ...toRoute(guide), canActivate: [LoginGuard] },
  shellRoute(phone, PAGES.home),
  shellRoute(pad, PAGES.stuHome),
  ...LINKS.filter((link) => !isInside(phone, link) && !isInside(pad, link)).map(plainRoute),
  { path: '**', canActivate: [unknownAddressGuard], children: [] },
];
