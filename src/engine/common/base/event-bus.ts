type Handler = (...args: never[]) => unknown
type Requests<Names> = { readonly [Name in keyof Names]: Handler }

/**
 * Lets a model or a view call functions of its owner without depending on it. `Names` is an interface that maps each
 * name to the type of its handler. Modules add their own names to it. Each name has one handler.
 */
export class EventBus<Names extends Requests<Names>> {
  private readonly handlers = new Map<keyof Names, Handler>()
  private readonly passOn: ((name: string, args: readonly unknown[]) => void) | undefined

  /** `passOn` receives the interface events (names that begin with "zyl_on") that have no handler. */
  constructor(passOn?: (name: string, args: readonly unknown[]) => void) {
    this.passOn = passOn
  }

  /** Sets the handler of a name and replaces an earlier one. */
  handle<Name extends keyof Names>(name: Name, handler: Names[Name]): void {
    this.handlers.set(name, handler)
  }

  /** Calls the handler of a name and returns its result, or undefined if there is no handler. */
  trigger<Name extends keyof Names>(name: Name, ...args: Parameters<Names[Name]>): ReturnType<Names[Name]> | undefined {
    const handler = this.handlers.get(name)
    if (handler) return Reflect.apply(handler, undefined, args)
    if (typeof name === 'string' && name.startsWith('zyl_on')) this.passOn?.(name, args)
    return undefined
  }
}
