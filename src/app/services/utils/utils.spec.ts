import { afterEach, describe, expect, it, vi } from 'vitest';
import { USER_AGENTS, useUserAgent } from '../../../testing/app-test-bed';
import { Utils } from './utils';

afterEach(() => vi.restoreAllMocks());

describe('device kind', () => {
  it.each([
    [USER_AGENTS.phone, false, 'android'],
    [USER_AGENTS.tablet, true, 'android'],
    ['Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X) Mobile/15E148', true, 'ios'],
    ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) Mobile/15E148', false, 'ios'],
    ['Mozilla/5.0 (Tablet; rv:130.0) Gecko/130.0 Firefox/130.0', true, 'other'],
    ['Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/140.0.0.0', false, 'other'],
  ])('%s: tablet %s, %s', (userAgent, isTablet, name) => {
    useUserAgent(userAgent);
    expect([Utils.getCurrentOS().isTablet, Utils.getCurrentOsName()]).toEqual([isTablet, name]);
  });
});

describe('addresses from others', () => {
  it.each(['javascript:alert(1)//https://a.cn', ' https://a.cn', 'data:text/html,x', 'file:///etc/passwd'])(
    'never opens %s',
    (url) => {
      const open = vi.spyOn(window, 'open').mockReturnValue(null);
      Utils.openUrl(url);
      expect(open).not.toHaveBeenCalled();
    },
  );

  it('opens a web address without an opener', () => {
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    Utils.openUrl('HTTPS://a.cn/x');
    expect(open).toHaveBeenCalledWith('HTTPS://a.cn/x', '_blank', 'noopener');
  });
});
