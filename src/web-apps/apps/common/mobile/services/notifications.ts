import { HandlerLists } from '../../../../../engine/common/base/handler-lists'

type Handler = (...args: never) => void

/** Emitter that calls handlers by name. The interface `Notifications` gives the application's own emitter its types. */
export class NotificationEmitter {
  private readonly handlers = new HandlerLists()

  on(name: string, handler: Handler): void
  on(handlers: Readonly<Record<string, Handler | undefined>>): void
  on(names: string | Readonly<Record<string, Handler | undefined>>, handler?: Handler): void {
    if (typeof names !== 'string') {
      for (const [name, each] of Object.entries(names)) if (each) this.handlers.add(name, each)
    } else if (handler) {
      this.handlers.add(names, handler)
    }
  }

  off(name: string, handler: Handler): void {
    this.handlers.remove(name, handler)
  }

  trigger(name: string, ...args: unknown[]): void {
    this.handlers.call(name, args)
  }
}
