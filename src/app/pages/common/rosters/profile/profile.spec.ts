/*
 * Drives whole profiles against a scripted server and checks the buttons they offer, the requests
 * they send and the name they show. Most cases begin with `open`, which answers for the person and
 * both lists and leaves the signing pending, so that each case can settle that itself. `agree` and
 * `refuse` answer waiting requests, while `take` hands them over to be answered later or counted.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { OwnProfile } from '@/shared/user/own-profile';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { AnswererProfile } from '../answerers/answerer-profile';
import { AskerProfile } from '../askers/asker-profile';
import type { Profile, ProfileData } from './profile';

const PERSON = '/velko/userProfile/';
const CHECK = '/velko/userAnswerer/checkSigned';
const SIGNING = '/velko/memberAnswerer/';
const RENAME = '/velko/user/updateName';
/**
 * What somebody on neither list is offered, in the order of the listing's own kinds: white, then
 * black.
 */
const ADD_TO_LISTS = ['+ 粉 丝', '+ 黑名单'];

const texts = (profile: Profile) => profile.actions().map(({ text }) => text);
/**
 * Finds the button by its text at the moment of the tap. A text that isn't offered gives index -1,
 * and the call then throws and fails the test.
 */
const tap = (profile: Profile, button: string) => void profile.actions()[texts(profile).indexOf(button)].run();

/**
 * Confirmation is stubbed to agree at once, and the viewer's id is "me". A profile opened for "me"
 * is therefore one's own, one for "other" a stranger's.
 */
function asViewer<Subject>(create: () => Subject) {
  const bed = withScriptedServer(create);
  Object.assign(bed.utils, { confirm: vi.fn(async () => true) });
  TestBed.inject(GlobalData).updateUserProfile({ userId: 'me' });
  return bed;
}

/** A profile whose person and lists have loaded. Its signing is still under way. */
async function open(
  kind: typeof AskerProfile | typeof AnswererProfile,
  userId: string,
  answererId = '',
  on = '',
  more = {},
) {
  const bed = asViewer<Profile>(() => new kind(() => ({ userId, answererId })));
  // Not awaited, because `load` can finish only after the answers given below.
  void bed.subject.load();
  await bed.agree(PERSON, { id: userId, name: '小满', bewrite: '初三', ...more });
  // `on` is searched for each list's name, so "white black" puts the person on both and an empty
  // text on neither.
  for (const list of ['white', 'black']) await bed.agree(`/velko/${list}list/check`, on.includes(list) ? [{}] : null);
  return { ...bed, profile: bed.subject };
}

describe('a profile', () => {
  it.each([
    ['', ADD_TO_LISTS],
    ['white', ['- 粉 丝']],
    ['black', ['- 黑名单']],
    ['white black', ['- 粉 丝', '- 黑名单']],
  ])('of somebody on the lists "%s" offers %j', async (on, offers) => {
    expect(texts((await open(AskerProfile, 'other', '', on)).profile)).toEqual(offers);
  });

  // The retry has to repeat the list checks as well as the person: `actions` stays empty until
  // both checks have an answer.
  it('offers its buttons again after a retry', async () => {
    const { subject: profile, refuse, agree } = asViewer(() => new AskerProfile(() => ({ userId: 'other' })));
    void profile.load();
    await refuse('/velko/');
    profile.reading.reload();
    await agree(PERSON, { id: 'other' });
    for (const list of ['white', 'black']) await agree(`/velko/${list}list/check`, null);
    expect(texts(profile)).toEqual(ADD_TO_LISTS);
  });

  // Only one's own profile goes on to load the invitation, once the person is known. Its refusal
  // must not undo `isMe` or bring up buttons.
  it('offers oneself nothing, although the spread code is missing', async () => {
    const { profile, agree, refuse } = await open(AnswererProfile, 'me', 'identity');
    await agree(CHECK, 'N');
    await refuse('/velko/user/getMySpreadCode');
    expect([profile.isMe(), texts(profile)]).toEqual([true, []]);
  });

  it('keeps nothing of the former person, nor takes a late answer about them', async () => {
    const data = signal<ProfileData>({ userId: 'first', answererId: 'identity' });
    const { subject: profile, agree, take } = asViewer(() => new AnswererProfile(data));
    void profile.load();
    await agree(PERSON, { id: 'first' });
    await agree(CHECK, 'Y');
    // Holds back the first person's remaining requests, to be answered only after the page has
    // moved on to the second.
    const late = await take('/velko/');

    data.set({ userId: 'second' });
    void profile.load();
    // The answer carries both `data` and `rows`, so it fits a plain list as well as a page. Its
    // `[{}]` would put the person on a list if it were still accepted.
    late.forEach((request) => request.flush({ code: 200, data: [{}], rows: [] }));
    expect(profile.userProfile()).toBeUndefined();
    await agree(`${PERSON}second`, { id: 'second' });
    // The second person's own list checks are still unanswered, so any button here would come from
    // the first person's answers.
    expect(texts(profile)).toEqual([]);
  });
});

describe('the signing on an answerer’s profile', () => {
  it('is not offered after a failed check', async () => {
    const { profile, refuse } = await open(AnswererProfile, 'other', 'identity');
    await refuse(CHECK);
    expect(texts(profile)).toEqual(ADD_TO_LISTS);
  });

  // Each round taps twice and expects one request body. The refusal comes first, so the second
  // round also proves that a refused application can be repeated. Agreement then turns the first
  // button into "- 解 约".
  it('is applied for once by a double tap, and again after a refusal', async () => {
    const { profile, agree, refuse } = await open(AnswererProfile, 'other', 'identity');
    await agree(CHECK, 'N');
    for (const answer of [refuse, agree]) {
      tap(profile, '+ 签 约');
      tap(profile, '+ 签 约');
      expect(await answer('/velko/userAnswerer/signApply')).toEqual([{ answererId: 'identity' }]);
    }
    expect([texts(profile)[0], TestBed.inject(GlobalData).isFlash]).toEqual(['- 解 约', true]);
  });
});

describe('the signing on an asker’s profile', () => {
  // The signing counts only if its `userId` is that of the person shown; otherwise the list
  // buttons appear, as they do with no signing at all. "DL" leaves no button, not even those for
  // the lists.
  it.each([
    [{ userId: 'other', state: 'RE' }, ['+ 签 约', '- 拒 约']],
    [{ userId: 'other', state: 'NO' }, ['+ 签 约']],
    [{ userId: 'other', state: 'OK' }, ['- 解 约']],
    [{ userId: 'other', state: 'DL' }, []],
    [{ userId: 'somebody else', state: 'RE' }, ADD_TO_LISTS],
    [undefined, ADD_TO_LISTS],
  ])('%j offers %j, and nothing before it has come', async (signing, offers) => {
    const { profile, agree } = await open(AskerProfile, 'other', '7');
    expect(texts(profile)).toEqual([]);
    await agree(SIGNING, signing);
    expect(texts(profile)).toEqual(offers);
  });
});

describe('the name dialog', () => {
  // Only the name is changed, yet the check covers both fields, so the missing description raises
  // the alert.
  it('asks whoever has no description for one', async () => {
    const { profile, utils } = await open(AskerProfile, 'me', '', '', { bewrite: null });
    profile.nameEdit.open();
    profile.nameEdit.change({ name: '大满' });
    await profile.nameEdit.updateName();
    expect(utils.showAlert).toHaveBeenCalledWith('提示', '请输入有效的简介[2-30中文]');
  });

  // `userProfile` lays the draft over the stored person, so the new name shows before it is saved.
  // Closing removes the draft and "小满" comes back.
  it('takes back what was typed when it closes unsaved, also after a refusal', async () => {
    const { profile, refuse } = await open(AskerProfile, 'me');
    profile.nameEdit.open();
    profile.nameEdit.change({ name: '大满' });
    void profile.nameEdit.updateName();
    await refuse(RENAME);
    expect([profile.userProfile()?.name, profile.nameEdit.draft()?.name]).toEqual(['大满', '大满']);
    profile.nameEdit.close();
    expect(profile.userProfile()?.name).toBe('小满');
  });

  // The person read again has the same id, "me", so the draft isn't reset.
  it('keeps what is being typed when the profile is read again', async () => {
    const { profile, agree } = await open(AskerProfile, 'me');
    profile.nameEdit.open();
    profile.nameEdit.change({ name: '大满' });
    void profile.load();
    await agree(PERSON, { id: 'me', name: '小满', bewrite: '初三' });
    expect(profile.nameEdit.draft()?.name).toBe('大满');
  });

  it('leaves the own page no former name to show', async () => {
    const { profile, agree } = await open(AskerProfile, 'me');
    const own = TestBed.inject(OwnProfile);
    void own.reload();
    await agree(PERSON, { id: 'me', name: '小满' });
    expect(own.value()?.name).toBe('小满');
    profile.nameEdit.open();
    profile.nameEdit.change({ name: '大满' });
    void profile.nameEdit.updateName();
    await agree(RENAME);
    expect([profile.userProfile()?.name, own.value()]).toEqual(['大满', undefined]);
  });

  // Lengths count after trimming: "满 " is one character and too short, 11 is too long for a name
  // and 31 for a description, while a name of 10 passes. An unchanged name sends nothing and
  // raises no alert.
  it.each([
    [{ name: '小满' }, 0, undefined],
    [{ name: '满 ' }, 0, '请输入有效的姓名[2-10中文]'],
    [{ name: '满'.repeat(11) }, 0, '请输入有效的姓名[2-10中文]'],
    [{ bewrite: '好'.repeat(31) }, 0, '请输入有效的简介[2-30中文]'],
    [{ name: '满'.repeat(10) }, 1, undefined],
  ])('with %j sends %d requests for a double tap', async (changes, requests, alert) => {
    const { profile, take, utils } = await open(AskerProfile, 'me');
    profile.nameEdit.open();
    profile.nameEdit.change(changes);
    void profile.nameEdit.updateName();
    void profile.nameEdit.updateName();
    expect([(await take(RENAME)).length, utils.showAlert.mock.lastCall?.[1]]).toEqual([requests, alert]);
  });
});
