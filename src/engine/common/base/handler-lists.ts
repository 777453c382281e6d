type Handler = (...args: never) => void

/** Ordered handlers by name. Whoever builds on it says which names there are, and what their handlers get. */
export class HandlerLists {
  private readonly handlers = new Map<string, readonly Handler[]>()

  /** A handler that is added twice is called twice. */
  add(name: string, handler: Handler): void {
    this.handlers.set(name, [...(this.handlers.get(name) ?? []), handler])
  }

  /** Takes out the first of equal handlers. */
  remove(name: string, handler: Handler): void {
    const handlers = this.handlers.get(name) ?? []
    const at = handlers.indexOf(handler)
    if (at >= 0) this.handlers.set(name, handlers.toSpliced(at, 1))
  }

  /** Calls whoever was there when it began, also when handlers come and go meanwhile. */
  call(name: string, args: readonly unknown[]): void {
    for (const handler of this.handlers.get(name) ?? []) Reflect.apply(handler, undefined, args)
  }
}
