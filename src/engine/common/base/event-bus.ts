type Handler = (...args: never[]) => unknown
type Requests<Names> = { readonly [Name in keyof Names]: Handler }

/**
 * Lets a model or a view ask whoever holds it, without knowing him. `Names` is an interface that maps each name to the
 * function that answers it; modules add their names to it. Each name has one handler.
 */
export class EventBus<Names extends Requests<Names>> {
  private readonly handlers = new Map<keyof Names, Handler>()
  private readonly passOn: ((name: string, args: readonly unknown[]) => void) | undefined

  /** `passOn` gets what is triggered under the names of the interface's events, which begin with "zyl_on". */
  constructor(passOn?: (name: string, args: readonly unknown[]) => void) {
    this.passOn = passOn
  }

  /** Answers the name from now on, in place of an earlier handler. */
  handle<Name extends keyof Names>(name: Name, handler: Names[Name]): void {
    this.handlers.set(name, handler)
  }

  /** The handler's result; undefined when nobody answers. */
  trigger<Name extends keyof Names>(name: Name, ...args: Parameters<Names[Name]>): ReturnType<Names[Name]> | undefined {
    const handler = this.handlers.get(name)
    if (handler) return Reflect.apply(handler, undefined, args)
    if (typeof name === 'string' && name.startsWith('zyl_on')) this.passOn?.(name, args)
    return undefined
  }
}
