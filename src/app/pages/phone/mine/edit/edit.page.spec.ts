import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import MineEditPage from './edit.page';

it('the profile editor asks whoever has no description for one', async () => {
  const { subject: fixture, agree, utils } = withScriptedServer(() => TestBed.createComponent(MineEditPage));
  void fixture.componentInstance['stored'].reload();
  await agree('/velko/userProfile/self', { id: '1', name: '小满', bewrite: null });
  await fixture.componentInstance['updatePost']();
  expect(utils.showAlert).toHaveBeenCalledWith('提示', '请输入有效的简介[2-30中文]');
});
