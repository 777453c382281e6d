import type { TextPlace } from '../text/cursor/text-walk'
import type { EquationTools } from './equation-tools'
import type { CMathObject } from './objects/math-object'
import type { CMathSlot } from './slot/math-slot'

// What equations ask of the modules that write them as text, and read them from text.

type MathTextWriter<Item> = (item: Item, isLaTeX: boolean) => string

const objectWriters = new Map<number, MathTextWriter<CMathObject>>()
let slotWriter: MathTextWriter<CMathSlot> | undefined

/** How objects of a `MathKind` are written in one line: in the linear format, or in LaTeX. */
export function registerMathText(kind: number, write: MathTextWriter<CMathObject>): void {
  objectWriters.set(kind, write)
}

/** The same for slots. */
export function registerSlotText(write: MathTextWriter<CMathSlot>): void {
  slotWriter = write
}

/** Undefined for a kind that nobody has registered. */
export function writeObjectText(object: CMathObject, isLaTeX: boolean): string | undefined {
  return objectWriters.get(object.kind)?.(object, isLaTeX)
}

export function writeSlotText(slot: CMathSlot, isLaTeX: boolean): string | undefined {
  return slotWriter?.(slot, isLaTeX)
}

/**
 * Builds up what was typed into a slot, such as a fraction from "a/b ". `place` is that of the last character; `run` makes an
 * undo step of its own for what is changed.
 */
type TypedMathStep = (slot: CMathSlot, place: TextPlace, run: (step: () => void) => void) => void

let typedMathStep: TypedMathStep | undefined

/** Answers the one before. */
export function registerTypedMath(step: TypedMathStep | undefined): TypedMathStep | undefined {
  const before = typedMathStep
  typedMathStep = step
  return before
}

export function correctTypedMath(slot: CMathSlot, place: TextPlace, run: (step: () => void) => void): void {
  typedMathStep?.(slot, place, run)
}

let tools: EquationTools | undefined

/** What commands do with equations; it comes with the code of equations. */
export function registerEquationTools(given: EquationTools): void {
  tools = given
}

/** Undefined as long as no document with equations was opened, and `loadEquations` was not called: there are none then. */
export function equationTools(): EquationTools | undefined {
  return tools
}
