import { TestBed } from '@angular/core/testing';
import { DefaultUrlSerializer, type UrlTree } from '@angular/router';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { NativeService } from '@/services/native/native.service';
import { UserService } from '@/services/login/user.service';
import { PageLinks } from '@/services/core/page-link';
import SplashPage from './splash.page';

/** The page just after it was entered. Every question about the network stays open until `network` answers. */
function enter() {
  const network = new Subject<{ type: string }>();
  const login = new Subject<true | UrlTree>();
  const [getNetworkType, checkLogin, goRoot] = [vi.fn(() => network), vi.fn(() => login), vi.fn()];
  TestBed.configureTestingModule({
    providers: [
      { provide: NativeService, useValue: { getNetworkType, hideLaunchScreen: vi.fn() } },
      { provide: UserService, useValue: { checkLogin } },
      {
        provide: GlobalData,
        useValue: { changes: () => 0, getUserProfile: () => ({ token: 'token', userType: 'NEW' }) },
      },
      { provide: PageLinks, useValue: { goRoot } },
    ],
  });
  const fixture = TestBed.createComponent(SplashPage);
  fixture.nativeElement.className = 'ion-page';
  fixture.detectChanges();
  const tell = (name: string) => fixture.nativeElement.dispatchEvent(new CustomEvent(`ionView${name}`));
  tell('DidEnter');
  const screen = (): HTMLElement => (fixture.detectChanges(), fixture.nativeElement);
  return { fixture, tell, screen, network, login, getNetworkType, checkLogin, goRoot };
}

describe('SplashPage', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it.each([
    { answer: true as const, url: '/guide' },
    { answer: new DefaultUrlSerializer().parse('/login-pad'), url: '/login-pad' },
  ])('waits for a network, checks the login once and goes to $url', ({ answer, url }) => {
    const { screen, network, login, getNetworkType, checkLogin, goRoot } = enter();
    network.next({ type: 'NONE' });
    vi.advanceTimersByTime(1500);
    expect(screen().textContent).toMatch(/等待网络连接\.\.\.\s*设置网络/);
    expect(checkLogin).not.toHaveBeenCalled();

    network.next({ type: 'WIFI' });
    vi.advanceTimersByTime(5000);
    expect(screen().textContent.trim()).toBe('自动登录中...');
    expect(getNetworkType).toHaveBeenCalledTimes(4);
    expect(checkLogin).toHaveBeenCalledOnce();

    login.next(answer);
    expect(goRoot.mock.calls).toEqual([[url]]);
  });

  it.each(['left', 'destroyed'])('stops asking, and ignores late answers, once it is %s', (how) => {
    const { fixture, tell, network, getNetworkType, checkLogin } = enter();
    if (how === 'left') tell('DidLeave');
    else fixture.destroy();
    vi.advanceTimersByTime(5000);
    network.next({ type: 'WIFI' });
    expect(getNetworkType).toHaveBeenCalledOnce();
    expect(checkLogin).not.toHaveBeenCalled();
  });

  it.each([
    [100, 'bars'],
    [101, 'lines'],
    [501, 'crossing'],
    [502, 'bars'],
  ])('shows after %i ticks the loader "%s"', (ticks, loader) => {
    const { screen } = enter();
    vi.advanceTimersByTime(ticks * 500);
    expect(screen().querySelector('app-loader div')?.className).toBe(loader);
  });
});
