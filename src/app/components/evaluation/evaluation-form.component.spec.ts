import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { silence } from '../../../testing/app-test-bed';
import { withScriptedServer } from '../../../testing/scripted-server';
import { EvaluationFormComponent } from './evaluation-form.component';

const EVALUATE = '/velko/questions/evaluate';

function openForm() {
  const { subject: fixture, ...server } = withScriptedServer(() => TestBed.createComponent(EvaluationFormComponent));
  const find = <Found extends HTMLElement>(selector: string): Found => {
    fixture.detectChanges();
    return fixture.nativeElement.querySelector(selector);
  };
  const box = () => find<HTMLTextAreaElement>('textarea');
  const type = (text: string) => {
    box().dispatchEvent(new Event('beforeinput'));
    box().value += text;
    box().dispatchEvent(new Event('input'));
    box().dispatchEvent(new Event('blur'));
  };
  const unsolve = () => find('ion-toggle').dispatchEvent(new CustomEvent('ionChange', { detail: { checked: false } }));
  fixture.componentRef.setInput('questionId', '7');
  fixture.componentInstance.open();
  return { ...server, fixture, form: fixture.componentInstance, find, box, type, unsolve };
}

describe('the evaluation form', () => {
  it.each([
    { length: 76, solved: true, isSent: true },
    { length: 77, solved: true, isSent: false },
    { length: 76, solved: false, isSent: false },
  ])('counts the whole JSON text: %o', async ({ length, solved, isSent }) => {
    const { find, type, unsolve, take, utils } = openForm();
    type('好'.repeat(length));
    if (!solved) unsolve();
    find('.post').click();
    expect(await take(EVALUATE)).toHaveLength(isSent ? 1 : 0);
    expect(utils.showToast.mock.calls.flat()).toEqual(isSent ? [] : ['评价过长，请减少字数']);
  });

  it('stays open after a refusal, and rates once on a double tap', async () => {
    const { form, find, agree, refuse } = openForm();
    const evaluated = vi.fn();
    form.evaluated.subscribe(evaluated);
    find('[aria-label="3星"]').click();
    find('.post').click();
    await refuse(EVALUATE);
    expect(evaluated).not.toHaveBeenCalled();

    const post = find('.post');
    post.click();
    post.click();
    expect(await agree(EVALUATE)).toMatchObject([{ questionId: '7', stars: 3, evaluateDesc: '{"solved":true}' }]);
    expect([find('.post'), evaluated.mock.calls, TestBed.inject(GlobalData).isFlash]).toEqual([null, [['7']], true]);
  });

  it.each([
    ['3', null],
    ['-3', null],
    ['2', 'toast'],
  ])('learns from the question whether a rating without an answer has counted: %s', async (state, told) => {
    const { find, reply, agree, utils } = openForm();
    find('.post').click();
    await reply(EVALUATE, silence('toast'));
    await agree('/velko/questions/7', { state });
    expect([!find('.post'), utils.showToast.mock.calls]).toEqual([!told, [[told ?? '评价成功']]]);
  });

  it('rates another question whatever has become of a silent rating', async () => {
    const { fixture, form, find, reply, agree, utils } = openForm();
    find('.post').click();
    await reply(EVALUATE, silence('toast'));
    await reply('/velko/questions/7', silence());
    fixture.componentRef.setInput('questionId', '8');
    form.open();
    find('.post').click();
    expect(await agree(EVALUATE)).toMatchObject([{ questionId: '8' }]);
    expect(utils.showToast.mock.calls).toEqual([['toast'], ['评价成功']]);
  });

  it('keeps the words, but not the rating, until they are edited again or the question changes', () => {
    const { fixture, form, find, box, type } = openForm();
    type('很清楚');
    find('[aria-label="2星"]').click();
    find('.close').click();
    form.open();
    expect([box().value, find('[aria-label="5星"]').getAttribute('aria-pressed')]).toEqual(['很清楚', 'true']);
    type('谢谢');
    expect(box().value).toBe('谢谢');

    fixture.componentRef.setInput('questionId', '8');
    expect(box()).toBeNull();
    form.open();
    expect(box().value).toBe('');
  });
});
