/*
 * Converts equations between built-up objects and text in one line, for a whole equation or for
 * the selected part of one slot. In both directions the old content first becomes a row of text
 * pieces or syntax nodes, which `createSlotOf` turns into a new slot and `replaceRange` puts in
 * place of the old range. Building up works from the inside out, so the arguments of objects are
 * read before the text around them. The format only decides which parser or writer is used.
 */
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { isTextRun } from '../../text/cursor/content-pos'
import { setSelectionContentPos } from '../../text/cursor/paragraph-selection'
import { contentPosOf, cursorPlace } from '../../text/cursor/text-walk'
import type { ItemParent, ParagraphItem } from '../../text/item-contract'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import type { CRunProps } from '../../text/props/run-props'
import { changedRunProps } from '../../text/run/run-formatting'
import { type CEquation, createEquation } from '../equation'
import type { CMathObject } from '../objects/math-object'
import { CMathSlot } from '../slot/math-slot'
import { slotEdge } from '../slot/slot-cursor'
import { isObject } from '../slot/slot-layout'
import { selectedSlot } from '../slot/slot-selection'
import { createMathRun } from '../text/math-run-props'
import { parseLatexMath } from './latex-parser'
import { writeLatex } from './latex-writer'
import { textOfPieces, type CLinearTextPiece } from './linear-text'
import { mathInput, MathInputFormat } from './math-input-format'
import { piecesIn, replaceRange, type SlotRange } from './slot-ranges'
import { writeLinearText } from './slot-text'
import { isKept, isText, type MathRow } from './syntax-nodes'
import { createSlotOf } from './syntax-to-objects'
import { parseUnicodeMath } from './unicode-parser'

/**
 * Converts the objects of an equation to text in one line, or such text to objects. `format` is by default the one that
 * the user has chosen. Each character keeps its formatting.
 */
export function convertEquation(equation: CEquation, toLinear: boolean, format = mathInput.format): void {
  const { root, paragraph } = equation
  const [start, end] = [slotEdge(root, 'start'), slotEdge(root, 'end')]
  if (!start || !end || root.isEmpty()) return
  // Read before the replacement, while the run with the cursor still has its chain of parents up
  // to the equation.
  const cursor = paragraph && cursorPlace(paragraph)
  const holdsCursor = cursor !== undefined && isIn(cursor.run, equation)
  const converted = toLinear ? writeAs(format, root) : buildUp(format, root, { start, end })
  replaceRange(root, { start, end }, createSlotOf(converted, start.run))
  root.correctContent()
  // Looked up again, because `end` was determined before the content was replaced and corrected.
  const behind = slotEdge(root, 'end')
  // The text that contained the cursor has been replaced.
  if (paragraph && behind && holdsCursor) moveCursorTo(paragraph, behind)
}

/** Converts the selected part of one slot like `convertEquation`, and selects the result. */
export function convertEquationSelection(equation: CEquation, toLinear: boolean, format = mathInput.format): void {
  const slot = selectedSlot(equation.root)
  const range = selectedRange(slot)
  const { paragraph } = equation
  if (!range || !paragraph) return
  // The copy is only tested and written as text. The replacement itself works on `slot`.
  const selected = runWithoutHistory(() => slot.copy({ isSelectedOnly: true, withReviewInfo: true }))
  if (!(selected instanceof CMathSlot) || selected.isEmpty()) return
  // A selection without objects is already text in one line.
  if (toLinear && !selected.content.some(isObject)) return
  // Writing needs just the selected part, so it reads the copy. Building up needs the slot itself,
  // because it changes nested objects in place and `range` refers to runs of that slot.
  const converted = toLinear ? writeAs(format, selected) : buildUp(format, slot, range)
  const end = replaceRange(slot, range, createSlotOf(converted, range.start.run))
  const [from, to] = [contentPosOf(range.start), contentPosOf(end)]
  if (from && to) setSelectionContentPos(paragraph, from, to)
}

/**
 * Climbs from the item through its parents, until it meets this very equation or the chain ends.
 */
function isIn(item: ParagraphItem, equation: CEquation): boolean {
  let next: ParagraphItem | ItemParent | undefined = item
  while (next && next !== equation) next = 'parent' in next ? next.parent : undefined
  return next !== undefined
}

/**
 * A selection can run backwards: with start 3 and end 1, `first` is item 1 and `last` is item 3.
 * Both ends must be text runs, otherwise there is no range and the caller changes nothing.
 */
function selectedRange({ content, selection }: CMathSlot): SlotRange | undefined {
  const { isUsed, start, end } = selection
  const [first, last] = [content[Math.min(start, end)], content[Math.max(start, end)]]
  if (!isUsed || !first || !last || !isTextRun(first) || !isTextRun(last)) return undefined
  return {
    start: { run: first, position: first.getSelectedRange()[0] },
    end: { run: last, position: last.getSelectedRange()[1] },
  }
}

/** Reads a range of a slot, after building up the text in the objects that it already contains. */
function buildUp(format: MathInputFormat, slot: CMathSlot, range: SlotRange): MathRow {
  const pieces = piecesIn(slot, range)
  // The pieces stay usable after this step, because an object keeps its identity while the content
  // of its arguments is replaced.
  for (const { object } of pieces) if (object && isObject(object)) buildUpArguments(format, object)
  return readAs(format, pieces)
}

function buildUpArguments(format: MathInputFormat, object: CMathObject): void {
  for (const slot of object.arguments) {
    const [start, end] = [slotEdge(slot, 'start'), slotEdge(slot, 'end')]
    if (!start || !end || slot.isEmpty()) continue
    const range = { start, end }
    // A command can result in mere text, as "\alpha" does, so the nodes of the row alone don't
    // show that something was converted.
    const hasCommand = textOfPieces(piecesIn(slot, range)).includes('\\')
    const row = buildUp(format, slot, range)
    // Ordinary words are kept, because reading them again would remove their spaces.
    if (!hasCommand && row.every(node => isText(node) || isKept(node))) continue
    replaceRange(slot, range, createSlotOf(row, start.run))
    slot.correctContent()
  }
}

function writeAs(format: MathInputFormat, slot: CMathSlot): readonly CLinearTextPiece[] {
  return format === MathInputFormat.LaTeX ? writeLatex(slot) : writeLinearText(slot)
}

export function readAs(format: MathInputFormat, pieces: readonly CLinearTextPiece[]): MathRow {
  return format === MathInputFormat.LaTeX ? parseLatexMath(pieces) : parseUnicodeMath(pieces)
}

/** Returns the equation that `text` describes. It looks like `look`, but in the font of equations. */
export function equationFrom(text: string, format: MathInputFormat, look?: Readonly<CRunProps>): CEquation {
  // This run only provides the formatting for the new slot. With `look`, its properties are taken
  // over except for `RFonts`, which stays that of a math run.
  const style = createMathRun()
  if (look) style.pr = changedRunProps(look, { RFonts: style.pr.RFonts }).share()
  return createEquation(createSlotOf(readAs(format, [{ text }]), style))
}
