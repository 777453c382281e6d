type Handler = (...args: never) => void

/**
 * Ordered lists of event handlers by name. The callers define which names exist and which arguments their handlers get.
 */
export class HandlerLists {
  private readonly handlers = new Map<string, readonly Handler[]>()

  /** Adds a handler at the end of the list. A handler that is added twice is called twice. */
  add(name: string, handler: Handler): void {
    this.handlers.set(name, [...(this.handlers.get(name) ?? []), handler])
  }

  /** Removes a handler. If it was added several times, only the first one is removed. */
  remove(name: string, handler: Handler): void {
    const handlers = this.handlers.get(name) ?? []
    const at = handlers.indexOf(handler)
    if (at >= 0) this.handlers.set(name, handlers.toSpliced(at, 1))
  }

  /** Calls all handlers of a name. Handlers that are added or removed during the call don't affect it. */
  call(name: string, args: readonly unknown[]): void {
    for (const handler of this.handlers.get(name) ?? []) Reflect.apply(handler, undefined, args)
  }
}
