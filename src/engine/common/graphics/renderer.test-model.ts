import type { RendererBase } from './renderer-base'

/**
 * Creates a renderer that draws nothing and only has the behaviour of `members`. Properties that are set can be read.
 */
export function silentRenderer(members: Readonly<Record<string, unknown>>): RendererBase {
  const known: Record<string, unknown> = {
    visibleArea: undefined,
    objectDrawer: undefined,
    skipsText: false,
    purpose: {},
    ...members,
  }
  const get = (_: object, name: string) => (name in known ? known[name] : () => {})
  const set = (_: object, name: string, value: unknown): boolean => {
    known[name] = value
    return true
  }
  return new Proxy({}, { get, set }) as RendererBase
}

export interface Drawn {
  /** Names of all calls and changed properties, with the texts that were passed. */
  readonly steps: readonly string[]
  /** All numbers that were passed. */
  readonly numbers: readonly number[]
}

/** Records everything that is drawn, so that two drawings can be compared. */
export function recordDrawing(draw: (renderer: RendererBase) => void): Drawn {
  const steps: string[] = []
  const numbers: number[] = []
  const note = (value: unknown): void => {
    if (typeof value === 'number') numbers.push(value)
    else if (Array.isArray(value)) value.forEach(note)
    else if (typeof value === 'string' || typeof value === 'boolean') steps.push(String(value))
  }
  const known: Record<string, unknown> = {
    visibleArea: undefined,
    objectDrawer: undefined,
    skipsText: false,
    purpose: {},
  }
  const call =
    (name: string) =>
    (...values: readonly unknown[]): void => {
      steps.push(name)
      note(values)
    }
  const get = (_: object, name: string) => (name in known ? known[name] : call(name))
  const set = (_: object, name: string, value: unknown): boolean => {
    known[name] = value
    call(name)(value)
    return true
  }
  draw(new Proxy({}, { get, set }) as RendererBase)
  return { steps, numbers }
}
