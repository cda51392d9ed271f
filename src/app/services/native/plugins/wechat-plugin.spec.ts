import { describe, expect, it } from 'vitest';
import { Wechat, authorize } from './wechat-plugin';

describe('the WeChat authorisation', () => {
  it('gives the code that answers this request', async () => {
    expect(await authorize(async ({ state }) => ({ code: 'c', state }))).toEqual({ code: 'c' });
  });

  it.each([
    ['another state', { code: 'c', state: '_1' }],
    ['no state', { code: 'c', state: undefined }],
    ['no code', { code: '' }],
  ])('fails with %s', async (_, answer) => {
    await expect(authorize(async ({ state }) => ({ state, ...answer }))).rejects.toThrow();
  });

  it('fails outside the shell', () => expect(Wechat.auth()).rejects.toThrow());
});
