import { addToContent, removeFromContent } from '../text/containers/container-items'
import { runAtCursor } from '../text/containers/container-selection'
import type { ParagraphItem } from '../text/item-contract'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { reviewInfoOfNewText } from '../text/run/run-review'
import { splitRun } from '../text/run/run-split'
import type { CEquation } from './equation'
import { MathKind } from './math-kinds'
import { changeAround } from './math-revisions'
import { correctTypedMath } from './math-seams'
import { buildMathObject, createArgument, hasMathKind } from './objects/math-object'
import { createMathSlot } from './slot/math-slot'
import { objectAround, slotEdge, slotOf } from './slot/slot-cursor'
import { insertSlotItems } from './slot/slot-editing'

/**
 * Handles Enter in an equation. It ends the expression that was typed before it, as a blank does. In an argument, it
 * also adds a row, but in a matrix it does nothing. Returns false at the top level of the equation, where Enter splits
 * the paragraph.
 */
export function insertEquationArrayRow(equation: CEquation): boolean {
  const typed = runAtCursor(equation)
  const slot = typed && slotOf(typed)
  if (!slot) return false
  const owner = objectAround(slot)
  // Rows of a matrix are added by its own commands.
  if (owner?.kind === MathKind.Matrix) return true
  const { paragraph } = equation
  const isAtEnd = slot.isCursorAtEnd()
  if (isAtEnd) correctTypedMath(slot, { run: typed, position: typed.elements.length }, step => step())
  if (!owner) {
    // The paragraph ends here even if an argument is still empty.
    const end = slotEdge(slot, 'end')
    if (isAtEnd && paragraph && end) moveCursorTo(paragraph, end)
    return false
  }
  const run = runAtCursor(equation) ?? typed
  if (owner.kind === MathKind.EquationArray && isAtEnd) {
    const row = createArgument(owner)
    addToContent(owner, owner.content.indexOf(slot) + 1, [row])
    const start = slotEdge(row, 'start')
    if (paragraph && start) moveCursorTo(paragraph, start)
    return true
  }
  if (!hasMathKind(MathKind.EquationArray)) return true
  const rows = [createMathSlot(), createMathSlot()] as const
  const right = splitRun(run, run.cursor)
  const behind = removeFromContent(slot, slot.content.indexOf(run) + 1)
  const before = removeFromContent(slot, 0)
  const fill = (row: (typeof rows)[number], items: readonly ParagraphItem[]): void => {
    removeFromContent(row, 0)
    addToContent(row, 0, items)
  }
  fill(rows[0], before)
  fill(rows[1], [right, ...behind])
  const array = buildMathObject(MathKind.EquationArray, { runProps: owner.pr, slots: rows })
  array.reviewInfo = changeAround(array, reviewInfoOfNewText(paragraph))
  addToContent(slot, 0, [slot.createRun(), array, slot.createRun()])
  const start = slotEdge(rows[1], 'start')
  if (paragraph && start) moveCursorTo(paragraph, start)
  return true
}

/** Inserts the contents of another equation at the cursor. */
export function insertEquationInto(equation: CEquation, added: CEquation): void {
  const run = runAtCursor(equation)
  const slot = run && slotOf(run)
  if (!run || !slot) return
  const index = slot.content.indexOf(run) + 1
  addToContent(slot, index, [splitRun(run, run.cursor)])
  insertSlotItems(slot, added.root, index)
}
