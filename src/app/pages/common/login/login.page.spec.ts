import { TestBed } from '@angular/core/testing';
import { NEVER, of } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { NativeService } from '@/services/native/native.service';
import { Wechat } from '@/services/native/plugins/wechat-plugin';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { PageLinks } from '@/services/core/page-link';
import LoginPage from './login.page';

const ANDROID = 'Mozilla/5.0 (Linux; Android 14) Mobile';
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile';

/** The page inside the native shell, which no browser test can show. */
function openInShell(userAgent: string) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent);
  const utils = { showAlert: vi.fn(), showToast: vi.fn(), showLoading: vi.fn(), dismissLoading: vi.fn() };
  const [loginWithWechat, goRoot] = [vi.fn(() => of({ code: 200 })), vi.fn()];
  const userProfile = () => ({ token: 'token', userType: 'NEW' });
  TestBed.configureTestingModule({
    providers: [
      {
        provide: GlobalData,
        useValue: {
          changes: () => 0,
          targetUrl: '/?bywho=LINK',
          referralCode: 'LINK',
          userProfile,
          getStoredProfile: () => ({}),
        },
      },
      { provide: NativeService, useValue: { isMobile: () => of(true) } },
      { provide: PageLinks, useValue: { goRoot, address: String } },
      { provide: UserService, useValue: { clearLogin: vi.fn(), loginWithWechat, getCodeImg: () => NEVER } },
      { provide: Utils, useValue: utils },
    ],
  });
  const fixture = TestBed.createComponent(LoginPage);
  fixture.detectChanges();
  const screen: HTMLElement = fixture.nativeElement;
  const tap = (text: string) => {
    [...screen.querySelectorAll<HTMLElement>('button, label')].find((e) => e.textContent.trim() === text)!.click();
    fixture.detectChanges();
  };
  return { screen, tap, utils, loginWithWechat, goRoot };
}

describe('LoginPage in the native shell', () => {
  afterEach(() => vi.restoreAllMocks());

  it('offers WeChat on Android only', () => {
    expect(openInShell(IPHONE).screen.textContent).not.toMatch(/微信登录|点击授权/);
  });

  it('answers a tap for a code at once, however long the sum takes to come', () => {
    const { screen, tap } = openInShell(IPHONE);
    tap('获取验证码');
    expect(screen.querySelector('[role=dialog]')?.textContent).toContain('加载中');
  });

  it('logs in with WeChat once agreed, and goes to the home instead of the return address', async () => {
    const isInstalled = vi.spyOn(Wechat, 'isInstalled').mockResolvedValue(true);
    vi.spyOn(Wechat, 'auth').mockResolvedValue({ code: 'granted' });
    const { tap, loginWithWechat, goRoot } = openInShell(ANDROID);
    tap('点击授权');
    expect(isInstalled).not.toHaveBeenCalled();

    tap('已同意');
    tap('点击授权');
    await vi.waitFor(() => expect(goRoot.mock.calls).toEqual([['/guide']]));
    expect(loginWithWechat).toHaveBeenCalledWith({ js_code: 'granted', spreadCode: 'LINK', tenantId: '' });
  });

  it.each([
    ['请先安装微信', () => Promise.resolve(false)],
    ['请先安装微信', () => Promise.reject(new Error('no plugin'))],
    ['微信授权失败', () => Promise.resolve(true)],
  ])('says "%s" and asks the server nothing (%#)', async (message, isInstalled) => {
    vi.spyOn(Wechat, 'isInstalled').mockImplementation(isInstalled);
    vi.spyOn(Wechat, 'auth').mockRejectedValue(new Error('cancelled'));
    const { tap, utils, loginWithWechat } = openInShell(ANDROID);
    tap('已同意');
    tap('点击授权');
    await vi.waitFor(() => expect(utils.showToast).toHaveBeenCalledWith(message));
    expect(loginWithWechat).not.toHaveBeenCalled();
  });
});
