import type { TextPlace } from '../text/cursor/text-walk'
import type { EquationTools } from './equation-tools'
import type { CMathObject } from './objects/math-object'
import type { CMathSlot } from './slot/math-slot'

// Functions that equations need from the modules that write them as text and parse them from text. Those modules
// register them here.

type MathTextWriter<Item> = (item: Item, isLaTeX: boolean) => string

const objectWriters = new Map<number, MathTextWriter<CMathObject>>()
let slotWriter: MathTextWriter<CMathSlot> | undefined

/** Registers how objects of a `MathKind` are written on one line, in the linear format or in LaTeX. */
export function registerMathText(kind: number, write: MathTextWriter<CMathObject>): void {
  objectWriters.set(kind, write)
}

/** Registers how slots are written on one line. */
export function registerSlotText(write: MathTextWriter<CMathSlot>): void {
  slotWriter = write
}

/** Returns the text of an object, or undefined if nothing is registered for its kind. */
export function writeObjectText(object: CMathObject, isLaTeX: boolean): string | undefined {
  return objectWriters.get(object.kind)?.(object, isLaTeX)
}

export function writeSlotText(slot: CMathSlot, isLaTeX: boolean): string | undefined {
  return slotWriter?.(slot, isLaTeX)
}

/**
 * Converts text that was typed into a slot to objects, such as "a/b " to a fraction. `place` is that of the last
 * character, or the end of the slot if Enter was pressed there. Changes are made with `run`, which can give them their
 * own undo step.
 */
type TypedMathStep = (slot: CMathSlot, place: TextPlace, run: (step: () => void) => void) => void

let typedMathStep: TypedMathStep | undefined

/** Sets the conversion of typed text, and returns the previous one. */
export function registerTypedMath(step: TypedMathStep | undefined): TypedMathStep | undefined {
  const before = typedMathStep
  typedMathStep = step
  return before
}

export function correctTypedMath(slot: CMathSlot, place: TextPlace, run: (step: () => void) => void): void {
  typedMathStep?.(slot, place, run)
}

let tools: EquationTools | undefined

/** Sets the functions that commands use for equations. Called when the code for equations is loaded. */
export function registerEquationTools(equationTools: EquationTools): void {
  tools = equationTools
}

/**
 * Returns the functions that commands use for equations. Undefined until a document with equations is opened or
 * `loadEquations` is called. Until then, there are no equations.
 */
export function equationTools(): EquationTools | undefined {
  return tools
}
