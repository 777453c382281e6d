/**
 * Base class of all objects that scripts can use. Scripts can access only methods and accessors whose names begin with
 * a capital letter, and those listed in the static `scriptMembers` of the class.
 */
export abstract class ScriptObject {
  static readonly scriptMembers: readonly string[] = []
}

/** An error that a script can catch. Any other error in a call ends the script. */
export class ScriptError extends Error {}

/** Names of the members of an object that scripts can access. */
export interface ScriptMembers {
  readonly methods: readonly string[]
  readonly accessors: readonly string[]
}

/** Members by the prototype of script objects, or by the plain record itself. */
const knownMembers = new WeakMap<object, ScriptMembers>()

/** Returns the members that scripts can access. For a plain record, these are all its members. */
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

/**
 * Calls `object` if it is a function. Otherwise calls its method `name`, or reads its accessor `name` if `values` is
 * undefined. A name that ends in "=" sets an accessor. Returns undefined for members that scripts can't access.
 */
export function useMember(object: unknown, name: string, values?: readonly unknown[]): unknown {
  if (typeof object === 'function') return Reflect.apply(object, undefined, values ?? [])
  if (typeof object !== 'object' || object === null) return undefined
  const { methods, accessors } = membersOf(object)
  if (!values) return accessors.includes(name) ? Reflect.get(object, name) : undefined
  if (methods.includes(name)) return Reflect.apply(Reflect.get(object, name), object, values)
  if (name.endsWith('=') && accessors.includes(name.slice(0, -1))) Reflect.set(object, name.slice(0, -1), values[0])
  return undefined
}
