import { ScriptObject } from '../../common/scripting/script-object'

/** A thin handle of an object of the model. It owns nothing, and can outlive its object. */
export abstract class ApiObject<Element extends object = object> extends ScriptObject {
  readonly element: Element
  /** Written out, since the build shortens the names of classes. */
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

/** `wrap` makes handles of the objects that a class is for; who comes later is asked first. Files that hold each other's objects meet here. */
export function registerApiClass(wrap: Wrap): void {
  wraps.unshift(wrap)
}

/** Null for what scripts have no class for. */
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

// What scripts give can be anything

export function textOr(value: unknown, otherwise: string): string {
  return typeof value === 'string' ? value : otherwise
}

/** A text with more than white space. */
export function filledTextOr(value: unknown, otherwise: string): string {
  return typeof value === 'string' && value.trim() !== '' ? value : otherwise
}

/** Undefined for what is no finite number. */
export function numberOf(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined
}

export function positiveOr(value: unknown, otherwise: number): number {
  const number = numberOf(value) ?? 0
  return number > 0 ? number : otherwise
}

/** The place in a list that scripts count from 0; at the end without one. */
export function placeOr(value: unknown, length: number): number {
  return Math.max(0, Math.min(Math.trunc(numberOf(value) ?? length), length))
}

/** Red, green and blue from 0 to 255; undefined when one is missing or negative. */
export function colorPartsOf(...values: readonly unknown[]): readonly [number, number, number] | undefined {
  const [red, green, blue] = values.map(value => Math.min(Math.round(numberOf(value) ?? -1), 255))
  if (red === undefined || green === undefined || blue === undefined || Math.min(red, green, blue) < 0) return undefined
  return [red, green, blue]
}

/** A value of a table by its name, which can be any text. */
export function choiceOf<Value>(choices: Readonly<Record<string, Value>>, name: unknown): Value | undefined {
  return typeof name === 'string' && Object.hasOwn(choices, name) ? choices[name] : undefined
}
