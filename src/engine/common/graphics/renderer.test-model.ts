import { Matrix2D } from './matrix-2d'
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

interface DrawnLetter {
  readonly letter: string
  /** Clockwise rotation in whole degrees. */
  readonly angle: number
  /** Distance of its origin from the top of the page, in whole mm. */
  readonly top: number
}

/** Returns the letters of a text that `draw` draws, which can be rotated as a whole or one by one. */
export function recordLetters(draw: (renderer: RendererBase) => void): readonly DrawnLetter[] {
  const letters: DrawnLetter[] = []
  let matrix = new Matrix2D()
  const renderer = silentRenderer({
    transform: (...numbers: number[]) => (matrix = new Matrix2D(...numbers)),
    setTransformMatrix: (changed: Matrix2D) => (matrix = changed.copy()),
    restoreState: () => (matrix = new Matrix2D()),
    fillGlyph(_glyph: number, x: number, y: number, codePoints: readonly number[]) {
      const angle = Math.round((Math.atan2(matrix.b, matrix.a) * 180) / Math.PI)
      letters.push({ letter: String.fromCodePoint(...codePoints), angle, top: Math.round(matrix.mapY(x, y)) })
    },
  })
  draw(renderer)
  return letters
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
