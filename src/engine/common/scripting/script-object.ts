/**
 * The base of every object that scripts hold. They see the methods and accessors whose names begin with a capital, and those that
 * the class names in a static `scriptMembers`. Nothing else of the object can be reached.
 */
export abstract class ScriptObject {
  static readonly scriptMembers: readonly string[] = []
}

/** What a call throws for the script to catch. Any other error ends the script. */
export class ScriptError extends Error {}

/** What scripts see of an object. */
export interface ScriptMembers {
  readonly methods: readonly string[]
  readonly accessors: readonly string[]
}

/** By the prototype of script objects, and by plain record. */
const knownMembers = new WeakMap<object, ScriptMembers>()

/** Of a plain record they see everything. */
export function membersOf(object: object): ScriptMembers {
  const source: object = object instanceof ScriptObject ? Object.getPrototypeOf(object) : object
  let members = knownMembers.get(source)
  if (!members) {
    members = object instanceof ScriptObject ? collectMembers(source) : describeMembers(object, () => true)
    knownMembers.set(source, members)
  }
  return members
}

function collectMembers(prototype: object): ScriptMembers {
  const levels: ScriptMembers[] = []
  for (let level = prototype; level !== ScriptObject.prototype; level = Object.getPrototypeOf(level)) {
    const { scriptMembers }: typeof ScriptObject = Object(level.constructor)
    levels.push(describeMembers(level, name => /^[A-Z]/.test(name) || scriptMembers.includes(name)))
  }
  return {
    methods: [...new Set(levels.flatMap(({ methods }) => methods))],
    accessors: [...new Set(levels.flatMap(({ accessors }) => accessors))],
  }
}

function describeMembers(object: object, isShown: (name: string) => boolean): ScriptMembers {
  const methods: string[] = []
  const accessors: string[] = []
  for (const [name, { value }] of Object.entries(Object.getOwnPropertyDescriptors(object))) {
    if (isShown(name)) (typeof value === 'function' ? methods : accessors).push(name)
  }
  return { methods, accessors }
}

/** `name=` sets an accessor; without `values` it is read. What scripts do not see answers undefined. */
export function useMember(object: unknown, name: string, values?: readonly unknown[]): unknown {
  if (typeof object === 'function') return Reflect.apply(object, undefined, values ?? [])
  if (typeof object !== 'object' || object === null) return undefined
  const { methods, accessors } = membersOf(object)
  if (!values) return accessors.includes(name) ? Reflect.get(object, name) : undefined
  if (methods.includes(name)) return Reflect.apply(Reflect.get(object, name), object, values)
  if (name.endsWith('=') && accessors.includes(name.slice(0, -1))) Reflect.set(object, name.slice(0, -1), values[0])
  return undefined
}
