import type { CallSignal, PushMessages, SolveMessage } from '@/records/push-messages';

/** What travels with each event of the shared pool: the push that caused it. */
export interface AppEvents {
  EVNET_SOLVE: SolveMessage;
  EVNET_URGE: PushMessages['urge'];
  EVNET_CHAT: PushMessages['chat'];
  EVNET_CALL: CallSignal;
  EVNET_SOLVE_CANCEL: SolveMessage;
  EVNET_VOIP_BINDING: PushMessages['voipBinding'];
}

/** Holds one handler for each name: the last one registered. */
export class EventPool<Events> {
  private readonly eventPools: { [Name in keyof Events]?: (value: Events[Name]) => void } = {};

  addEventListener<Name extends keyof Events>(name: Name, handler: (value: Events[Name]) => void): void {
    this.eventPools[name] = handler;
  }

  /** Given the own handler, it leaves one that has taken its place. */
  removeEventListener<Name extends keyof Events>(name: Name, handler = this.eventPools[name]): void {
    if (handler === this.eventPools[name]) delete this.eventPools[name];
  }

  /** Runs the handler and answers whether there was one. Its failure never reaches the raiser. */
  invokingEvent<Name extends keyof Events>(name: Name, value: Events[Name]): boolean {
    const handler = this.eventPools[name];
    try {
      handler?.(value);
    } catch (error) {
      console.warn(name, error);
    }
    return !!handler;
  }
}
