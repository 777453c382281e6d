import { ScriptObject } from '../../common/scripting/script-object'

/**
 * Object by which scripts access an element of the document. It owns nothing, and can exist longer than the element.
 */
export abstract class ApiObject<Element extends object = object> extends ScriptObject {
  readonly element: Element
  /** Name of the kind that scripts see. It is written out because the build shortens class names. */
  protected abstract readonly kindName: string

  constructor(element: Element) {
    super()
    this.element = element
  }

  GetObjectKind(): string {
    return this.kindName
  }
}

type Wrap = (element: object) => ApiObject | undefined

const wraps: Wrap[] = []

/**
 * Registers a function that wraps the elements of a class for scripts. Functions that are registered later are tried
 * first. This way, files can return each other's objects without importing each other.
 */
export function registerApiClass(wrap: Wrap): void {
  wraps.unshift(wrap)
}

/** Returns the script object for an element, or null if there is no class for it. */
export function wrapObject(element: object | undefined): ApiObject | null {
  if (!element) return null
  for (const wrap of wraps) {
    const handle = wrap(element)
    if (handle) return handle
  }
  return null
}

export function wrapAll(elements: readonly object[]): readonly ApiObject[] {
  return elements.flatMap(element => wrapObject(element) ?? [])
}

// Arguments from scripts, which can have any type

export function textOr(value: unknown, otherwise: string): string {
  return typeof value === 'string' ? value : otherwise
}

/** Returns the value if it is a text with more than white space, or else `otherwise`. */
export function filledTextOr(value: unknown, otherwise: string): string {
  return typeof value === 'string' && value.trim() !== '' ? value : otherwise
}

/** Returns the value if it is a finite number, or else undefined. */
export function asNumber(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined
}

export function positiveOr(value: unknown, otherwise: number): number {
  const number = asNumber(value) ?? 0
  return number > 0 ? number : otherwise
}

/** Returns the index in a list of this length to which a script refers. Without a number, it is the end of the list. */
export function indexIn(value: unknown, length: number): number {
  return Math.max(0, Math.min(Math.trunc(asNumber(value) ?? length), length))
}

/** Returns red, green and blue from 0 to 255, or undefined if one is missing or negative. */
export function colorPartsOf(...values: readonly unknown[]): readonly [number, number, number] | undefined {
  const [red, green, blue] = values.map(value => Math.min(Math.round(asNumber(value) ?? -1), 255))
  if (red === undefined || green === undefined || blue === undefined || Math.min(red, green, blue) < 0) return undefined
  return [red, green, blue]
}

/** Returns the choice with this name, or undefined if there is none. `name` can be any value from a script. */
export function choiceOf<Value>(choices: Readonly<Record<string, Value>>, name: unknown): Value | undefined {
  return typeof name === 'string' && Object.hasOwn(choices, name) ? choices[name] : undefined
}
