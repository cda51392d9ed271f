/*
 * Checks which side of a pair a user is shown, and how a task's recording settings merge with its
 * text.
 */
import { describe, expect, it } from 'vitest';
import { parsePartner, parseTaskContent, type DravelonContractInfo } from './dravelon';

const CITIZEN = { citizenId: '1', citizenName: '小满', citizenAvatar: 'a', citizenCityName: '杭州市' };
const COUNTRYMAN = { countrymanId: '2', countrymanName: '阿木', countrymanAvatar: 'b', countrymanCityName: '昭通市' };
const NOTHING = { type: null, url: null, duration: null, taskIds: null, message: null };

describe('parsePartner', () => {
  // User 3 is on neither side and still gets the countryman, the default for everybody but the
  // countryman.
  it.each([
    ['1', ['2', '阿木', 'b', '昭通市']],
    ['2', ['1', '小满', 'a', '杭州市']],
    ['3', ['2', '阿木', 'b', '昭通市']],
  ])('shows user %s the side %j', (userId, [partnerId, partnerName, partnerAvatar, partnerCity]) => {
    const contract = { ...CITIZEN, ...COUNTRYMAN } as DravelonContractInfo;
    expect(parsePartner(userId, contract)).toEqual({ partnerId, partnerName, partnerAvatar, partnerCity });
  });
});

describe('parseTaskContent', () => {
  // With empty settings the text is dropped too, while broken or non-object settings still let it
  // through. An empty text leaves the message of the settings in place, and a duration of 7.1
  // comes out as 8.
  it.each([
    [
      '{"type":"voice","url":"u","duration":7.1,"message":"旧"}',
      '读',
      { type: 'voice', url: 'u', duration: 8, message: '读' },
    ],
    ['{"duration":0,"message":"旧"}', '', { duration: 0, message: '旧' }],
    ['', '读', {}],
    ['{type', '读', { message: '读' }],
    ['666', '读', { message: '读' }],
    ['null', '读', { message: '读' }],
    ['666', '', {}],
  ])('reads %j with the text %j as %j', (cfgJson, contents, content) => {
    expect(parseTaskContent({ cfgJson, contents })).toEqual({ ...NOTHING, ...content });
  });
});
