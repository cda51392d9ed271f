import type { Provider, Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { Subject } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import type { NetEvents } from '@/records/net';
import { EventPool } from '@/services/core/event-pool';
import { GlobalData } from '@/services/core/global-data';
import { NetService } from '@/services/net/net.service';
import { ChatComponent } from '@/shared/chat/chat.component';
import { withScriptedServer } from './scripted-server';

/** A component that shows a chat, for a logged-in user, over a scripted server and a socket that the test speaks for. */
export function embedChat<T>(component: Type<T>, userId: string, providers: Provider[] = []) {
  const observer = vi.fn(
    class {
      observe = vi.fn();
      disconnect = vi.fn();
    },
  );
  for (const name of ['IntersectionObserver', 'ResizeObserver']) vi.stubGlobal(name, observer);
  onTestFinished(() => void vi.unstubAllGlobals());
  const line = { openings: new Subject<void>(), visit: vi.fn(() => vi.fn()), sendChat: vi.fn() };
  const net = Object.assign(new EventPool<NetEvents>(), line);
  const { subject: fixture, ...server } = withScriptedServer(() => {
    TestBed.inject(GlobalData).updateUserProfile({ userId, token: 'token' });
    return TestBed.createComponent(component);
  }, [{ provide: NetService, useValue: net }, providers]);
  const setInput = (name: string, value: unknown) => {
    fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
  };
  const text = (): string => {
    fixture.detectChanges();
    return fixture.nativeElement.textContent;
  };
  const chat = () =>
    (fixture.debugElement.query(By.directive(ChatComponent)).componentInstance as ChatComponent).chat();
  return { ...server, fixture, net, setInput, text, chat };
}
