import { isTextRun } from '../../text/cursor/content-pos'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { addText } from '../../text/run/run-content'
import type { CMathSlot } from '../slot/math-slot'
import { readAs } from './equation-conversions'
import { MathInputFormat } from './math-input-format'
import { replaceRange } from './slot-ranges'
import { createSlotOf } from './syntax-to-objects'

/** Text that can be inserted into an equation, with its format. */
export interface EquationInput {
  /** Format of the text. Undefined for the format of the previous input. */
  readonly type?: 'UnicodeEquation' | 'LaTeXEquation'
  readonly body: string | readonly (string | readonly string[])[]
}

let lastFormat: MathInputFormat = MathInputFormat.Unicode

/** Inserts an input at the cursor of a slot, and moves the cursor after it. A string is inserted as plain text. */
export function insertEquationInput(input: EquationInput | string, slot: CMathSlot): void {
  const run = slot.content[slot.cursor.index]
  if (!run || !isTextRun(run)) return
  const { paragraph } = slot
  if (typeof input === 'string') {
    const end = addText(run, input, run.cursor)
    if (paragraph) moveCursorTo(paragraph, { run, position: end })
    return
  }
  if (input.type) lastFormat = input.type === 'LaTeXEquation' ? MathInputFormat.LaTeX : MathInputFormat.Unicode
  const row = [input.body].flat(2).flatMap(text => readAs(lastFormat, [{ text }]))
  const start = { run, position: run.cursor }
  const next = replaceRange(slot, { start, end: start }, createSlotOf(row, run))
  if (paragraph) moveCursorTo(paragraph, next)
  slot.correctContent()
}
