import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { GoodsViewComponent } from './goods-view.component';

it('says that there is no goods where none is named', async () => {
  const { subject: fixture } = withScriptedServer(() => TestBed.createComponent(GoodsViewComponent));
  fixture.detectChanges();
  await fixture.whenStable();
  fixture.detectChanges();
  expect(fixture.nativeElement.textContent).toContain('未找到相应记录');
});
