import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { TextModelDirective } from './text-model.directive';

@Component({ selector: 'app-host', imports: [TextModelDirective], template: '<input [(appText)]="text" />' })
class HostComponent {
  readonly text = signal('看这里');
}

it('cuts what has left the text only after the word that is being composed behind it', () => {
  const fixture = TestBed.createComponent(HostComponent);
  fixture.detectChanges();
  const field: HTMLInputElement = fixture.nativeElement.querySelector('input');
  const { text } = fixture.componentInstance;
  const type = (value: string) => {
    field.value = value;
    field.dispatchEvent(new Event('input'));
    fixture.detectChanges();
  };
  field.dispatchEvent(new Event('compositionstart'));
  type('看这里xi');
  text.set('xi');
  fixture.detectChanges();
  expect(field.value).toBe('看这里xi');
  type('看这里谢');
  expect([field.value, text()]).toEqual(['看这里谢', '谢']);
  field.dispatchEvent(new Event('compositionend'));
  expect(field.value).toBe('谢');
  type('谢谢');
  expect(text()).toBe('谢谢');

  // A browser may not tell that a word has ended because its field was emptied.
  field.dispatchEvent(new Event('compositionstart'));
  text.set('');
  fixture.detectChanges();
  type('12');
  text.set('2');
  fixture.detectChanges();
  expect(field.value).toBe('2');
});
