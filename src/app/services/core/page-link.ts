import { Injectable, InjectionToken, inject, reflectComponentType, type Signal, type Type } from '@angular/core';
import { NavigationStart, Router, type ActivatedRouteSnapshot, type Route } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AppHistory } from './app-history';
import { TO_FORMER_PAGE } from './app-nav';
import { Covers } from './covers';
import { Overlays } from './overlays';
import { getCurrentOS } from './device';
import { fetchCode } from './missing-code';

/** A screen that loads when it is first opened. */
export interface ModalLink<Screen = unknown> {
  page: () => Promise<{ default: Type<Screen> }>;
  /** Inputs that the screen always gets, beside the opener's `data`. */
  inputs?: Record<string, unknown>;
  /** False for a room, where somebody waits, and for a modal that must be there, and gone, at once. */
  animated?: boolean;
  /** Nobody has tapped for it, so "back" doesn't mean it while it is still on its way. */
  isUnasked?: boolean;
  /** Somebody waits at the other end, so it stays above a page that opens. */
  isCall?: boolean;
}

export interface PageLink<Screen = unknown> extends ModalLink<Screen> {
  path: string;
  goBack?: true;
}

/** The screens by name. `app.pages.ts` adds its rows here, so that calls are checked without an import of them. */
export interface PageRows {}
export interface ModalRows {}

export type PageName = keyof PageRows;
export type ScreenName = PageName | keyof ModalRows;

/** A page, or the second address that it has below another one's. */
export type PageTarget<Name extends PageName = PageName> = Name | { page: Name; below: string };

/** What a screen takes: the type of its input `data`. */
export type DataOf<Name extends ScreenName, Row = (PageRows & ModalRows)[Name]> =
  Row extends ModalLink<{ data: Signal<infer Data extends object | undefined> }> ? NonNullable<Data> : NoData;

/** For a screen without that input. A type without any field would let every field pass. */
interface NoData {
  data?: never;
}

/** `data` can be left out unless the screen requires a field. No page does, for anybody can type its bare address. */
type ModalArguments<Name extends ScreenName> = [
  ...(object extends DataOf<Name> ? [data?: DataOf<Name>] : [data: DataOf<Name>]),
  cssClass?: ModalClass,
  inputs?: ModalLink['inputs'],
];

/** The rows of `app.pages.ts`, which the app hands over when it starts. */
export const SCREENS = new InjectionToken<Record<PageName, PageLink> & Record<ScreenName, ModalLink>>('screens');

export type ModalClass = 'fullscreen-modal' | 'autoscreen-modal' | 'middle-modal' | 'simulator-modal';

/** The route of a screen. The query becomes the page's input `data`, just as a modal gets it. */
export function toRoute({ path, page, inputs, goBack }: PageLink): Route {
  const data = (route: ActivatedRouteSnapshot) => route.queryParams;
  return {
    path,
    loadComponent: () => fetchCode(page),
    data: { ...inputs, goBack },
    resolve: { data },
    runGuardsAndResolvers: 'always',
  };
}

/** Opens the screens of `app.pages.ts`. */
@Injectable({ providedIn: 'root' })
export class PageLinks {
  private readonly history = inject(AppHistory);
  private readonly nav = inject(NavController);
  private readonly overlays = inject(Overlays);
  private readonly covers = inject(Covers);
  private readonly screens = inject(SCREENS);
  /** The modals that make way for a page, also those that are still on their way. */
  private readonly inTheWay = new Set<AbortController>();

  constructor() {
    inject(Router).events.subscribe((event) => {
      // An address that was typed in takes the page away; what lay above it, a running camera for one, goes with it.
      if (event instanceof NavigationStart && event.navigationTrigger !== 'imperative') void this.overlays.dismissAll();
    });
  }

  /** By its route on a phone, as a modal on a tablet. */
  async open<Name extends PageName>(
    target: PageTarget<Name>,
    data = {} as DataOf<Name>,
    cssClass: ModalClass = 'middle-modal',
  ): Promise<void> {
    const name = typeof target === 'string' ? target : target.page;
    await (getCurrentOS().isTablet ? this.modal<PageName>(name, data, cssClass) : this.go(target, data));
  }

  /** Like `open`, but on a tablet in place of the top modal. */
  async openInstead<Name extends PageName>(target: PageTarget<Name>, data?: DataOf<Name>): Promise<void> {
    await this.overlays.dismissModal();
    await this.open(target, data);
  }

  /** By its route on both layouts. Every modal makes way, for the page would open beneath it. */
  go<Name extends PageName>(target: PageTarget<Name>, data = {} as DataOf<Name>): Promise<boolean> {
    const given = Object.entries(data).filter(([, value]) => (value ?? null) !== null);
    // Ionic would hand the values on as they are, and the page would get other types after a reload.
    const queryParams = Object.fromEntries(given.map(([name, value]) => [name, String(value)]));
    const { animated } = this.screens[typeof target === 'string' ? target : target.page];
    for (const wish of this.inTheWay) wish.abort();
    return this.nav.navigateForward(this.address(target), { queryParams, animated });
  }

  /**
   * As a modal on both layouts. Answers when it has closed, with what the screen handed back.
   * A second tap, which comes while the screen is still on its way, opens nothing.
   * `inputs` are for a screen that takes more than `data`.
   */
  modal<Name extends ScreenName, Result = void>(name: Name, ...more: ModalArguments<Name>): Promise<Result | undefined>;
  async modal<Name extends ScreenName, Result>(
    name: Name,
    data = {} as DataOf<Name>,
    cssClass: ModalClass = 'middle-modal',
    inputs?: ModalLink['inputs'],
  ): Promise<Result | undefined> {
    const { arriving } = this.covers;
    if (arriving.has(name)) return undefined;
    const link = this.screens[name];
    const wish = new AbortController();
    if (!link.isUnasked) arriving.set(name, wish);
    if (!link.isCall) this.inTheWay.add(wish);
    const arrive = () => arriving.get(name) === wish && arriving.delete(name);
    wish.signal.addEventListener('abort', arrive);
    const closed = this.overlays.present<Result>(async () => {
      const modal = await this.createModal({ ...link, inputs: { ...link.inputs, ...inputs } }, data, cssClass);
      modal.addEventListener('willPresent', arrive);
      return modal;
    }, wish.signal);
    const closing = await closed.finally(() => {
      arrive();
      this.inTheWay.delete(wish);
    });
    return closing?.data;
  }

  /** Of a page, from the root. */
  address(target: PageTarget): string {
    if (typeof target === 'string') return `/${this.screens[target].path}`;
    return `/${target.below}/${this.screens[target.page].path}`;
  }

  /** Fetches a screen's code while there is time. */
  prepare(name: ScreenName): void {
    this.screens[name].page().catch(console.warn);
  }

  /** Starts afresh at an address: no overlay, no page beneath, and no way back to the current page. */
  async goRoot(url: string): Promise<boolean> {
    await this.overlays.dismissAll();
    return this.nav.navigateRoot(url, { replaceUrl: true });
  }

  /** To the page beneath; to the home when there is none. */
  async back(): Promise<void> {
    if (!(await this.uncover())) await this.goRoot('/');
  }

  /** Like `back`, or with an address like `goRoot`, but an alert that says why the page has gone stays to be read. */
  async backUnderOverlays(url?: string): Promise<void> {
    if (url || !(await this.uncover())) await this.nav.navigateRoot(url ?? '/', { replaceUrl: true });
  }

  /** After a reload the page beneath has to be made anew. */
  private async uncover(): Promise<boolean> {
    if (await this.nav.pop()) return true;
    const { beneath } = this.history;
    if (!beneath) return false;
    // A second tap, or a page that opens meanwhile, calls this off, and has its own place to go.
    await this.nav.navigateBack(beneath, TO_FORMER_PAGE);
    return true;
  }

  private async createModal({ page, inputs, animated = true }: ModalLink, data: object, cssClass: ModalClass) {
    const [{ default: component }, { modals }] = await Promise.all([fetchCode(page), this.overlays.loadKit()]);
    const takesData = reflectComponentType(component)?.inputs.some(({ templateName }) => templateName === 'data');
    const componentProps = takesData ? { ...inputs, data } : inputs;
    return modals.create({
      component,
      componentProps,
      cssClass: [cssClass, animated ? '' : 'instant-modal'],
      animated,
    });
  }
}
