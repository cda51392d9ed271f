import { signal } from '@angular/core';
import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { describe, expect, it } from 'vitest';
import type { AddressDraft } from '@/records/user';
import { silence } from '../../../testing/app-test-bed';
import { withScriptedServer } from '../../../testing/scripted-server';
import { AddressBook } from './address-book';
import { regionChoice, withRegion } from './region-choice';

const [SAVE, SET_DEFAULT] = ['/velko/address/save', '/velko/address/setDefault'];
const HOME = {
  id: '1',
  liaison: '小满',
  tel: '139',
  province: '北京市',
  city: '市辖区',
  area: '东城区',
  address: '1号',
  kinds: '1',
} satisfies AddressDraft;
const SCHOOL = { ...HOME, id: '2', address: '2号', kinds: '0' } satisfies AddressDraft;

async function openBook() {
  const { subject: book, ...server } = withScriptedServer(() => new AddressBook());
  void book.read.reload();
  await server.agree('/velko/address/loadMine', [HOME, SCHOOL]);
  return { ...server, book };
}

describe('the address book', () => {
  it('brings the form back after a refusal, and changes the address in its place once the server agrees', async () => {
    const { book, agree, refuse } = await openBook();
    const changed = { ...HOME, liaison: '妈妈' };
    book.draft.set(changed);
    void book.save();
    expect(book.draft()).toBeUndefined();
    await refuse(SAVE);
    expect([book.draft(), book.addressList()]).toEqual([changed, [HOME, SCHOOL]]);

    void book.save();
    void book.save();
    expect(await agree(SAVE, '1')).toHaveLength(1);
    expect(book.addressList()).toEqual([changed, SCHOOL]);
  });

  it.each(['area', 'address'])('has a stored address without its %s completed', async (part) => {
    const { book, take, utils } = await openBook();
    book.edit({ ...HOME, [part]: null });
    await book.save();
    expect([await take(SAVE), utils.showToast.mock.calls.flat()]).toEqual([[], ['您需要补全所有信息哦']]);
  });

  it('learns from the server whether a new address is the default', async () => {
    const { subject: book, agree } = withScriptedServer(() => new AddressBook());
    book.draft.set({ ...SCHOOL, id: undefined });
    void book.save();
    await agree(SAVE, '2');
    await agree('/velko/address/loadMine', [{ ...SCHOOL, kinds: '1' }]);
    expect(book.addressList()).toEqual([{ ...SCHOOL, kinds: '1' }]);
  });

  it('has one address of a save whose answer was lost and what was changed since, and another of the next', async () => {
    const { book, agree, reply, utils } = await openBook();
    const { id: _, ...first } = SCHOOL;
    const changed = { ...first, address: '3号' };
    book.add();
    book.draft.set(first);
    void book.save();
    const [silent] = await reply(SAVE, silence('超时，'));
    expect(utils.showToast).toHaveBeenCalledExactlyOnceWith('超时，可能已经保存，请先核对再重试');
    book.draft.set(changed);
    void book.save();
    expect([await agree(SAVE, '3'), await agree(SAVE, '3')]).toEqual([[silent], [{ ...changed, id: '3' }]]);
    expect(book.addressList().at(-1)).toEqual({ ...changed, id: '3' });

    book.add();
    book.draft.set(first);
    void book.save();
    expect(await agree(SAVE, '4')).toEqual([{ ...first, requestId: expect.any(String) }]);
  });

  it('moves the default only with the word of the server, and never takes it away', async () => {
    const { book, agree, refuse, take } = await openBook();
    const marks = () => book.addressList().map(({ kinds }) => kinds);
    void book.setDefault(HOME);
    expect(await take(SET_DEFAULT)).toEqual([]);
    void book.setDefault(SCHOOL);
    await refuse(SET_DEFAULT);
    expect(marks()).toEqual(['1', '0']);
    void book.setDefault(SCHOOL);
    await agree(SET_DEFAULT);
    expect(marks()).toEqual(['0', '1']);
  });
});

describe('the regions of an address', () => {
  it.each([
    ['province', '天津市', ['天津市', '', '']],
    ['province', '北京市', ['北京市', '市辖区', '东城区']],
    ['city', '县', ['北京市', '县', '']],
    ['area', '西城区', ['北京市', '市辖区', '西城区']],
  ] as const)('picking the %s %s leaves %j', (level, name, left) => {
    const { province, city, area } = withRegion(HOME, level, name);
    expect([province, city, area]).toEqual(left);
  });

  it('offers what lies within the chosen ones, though cities share their names', () => {
    const draft = signal(HOME);
    const { subject: regions } = withScriptedServer(() => regionChoice(draft));
    const files = {
      province: [
        { id: '11', name: '北京市' },
        { id: '12', name: '天津市' },
      ],
      city: [
        { pid: '11', id: '1101', name: '市辖区' },
        { pid: '12', id: '1201', name: '市辖区' },
      ],
      area: [
        { pid: '1101', id: '110101', name: '东城区' },
        { pid: '1201', id: '120101', name: '和平区' },
      ],
    };
    for (const [name, rows] of Object.entries(files))
      TestBed.inject(HttpTestingController).expectOne(`assets/json/${name}.json`).flush(rows);
    const offered = () => [regions.city(), regions.area()].map((rows) => rows.map(({ id }) => id));

    expect(offered()).toEqual([['1101'], ['110101']]);
    draft.set({ ...HOME, province: '天津市' });
    expect(offered()).toEqual([['1201'], ['120101']]);
    draft.set({ ...HOME, province: '不详' });
    expect(offered()).toEqual([[], []]);
  });
});
