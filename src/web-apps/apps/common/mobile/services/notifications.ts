type Handler = (...args: never[]) => void

/** Calls handlers by name. The application's own emitter is typed by the interface `Notifications`. */
export class NotificationEmitter {
  private readonly handlers = new Map<string, readonly Handler[]>()

  on(name: string, handler: Handler): void
  on(handlers: Readonly<Record<string, Handler>>): void
  on(names: string | Readonly<Record<string, Handler>>, handler?: Handler): void {
    if (typeof names !== 'string') {
      for (const [name, each] of Object.entries(names)) this.on(name, each)
    } else if (handler) {
      this.handlers.set(names, [...(this.handlers.get(names) ?? []), handler])
    }
  }

  off(name: string, handler: Handler): void {
    const handlers = this.handlers.get(name) ?? []
    const at = handlers.indexOf(handler)
    if (at >= 0) this.handlers.set(name, handlers.toSpliced(at, 1))
  }

  /** Calls whoever was there when it began: a handler may leave, and the next one still runs. */
  trigger(name: string, ...args: unknown[]): void {
    for (const handler of this.handlers.get(name) ?? []) Reflect.apply(handler, undefined, args)
  }
}
