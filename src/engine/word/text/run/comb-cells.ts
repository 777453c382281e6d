import { isCombiningMark } from '../../../common/libfont/unicode/general-category'
import { compiledRunProps } from '../paragraph/compiled-props'
import { measureShownText, textStyleOf } from '../layout/text-measuring'
import { Jc } from '../props/paragraph-props'
import { RunElementKind } from '../item-contract'
import { CTextChar } from './text-char'
import type { CTextRun } from './text-run'

/** How the characters of a form field are placed in a comb, each in its own cell. Lengths are in mm. */
export interface CombForm {
  readonly borderWidth: number
  readonly cellWidth: number
  readonly maxCharacters: number
  /** Character that is shown in empty cells. */
  readonly placeholder?: string
  readonly alwaysCentred?: boolean
  /** Alignment of a field in a PDF file. Determines how many empty cells follow the text. */
  readonly pdfAlignment?: Jc
}

/**
 * Gives each character of the run its own cell. Accents share the cell of their letter. Empty cells follow the run with
 * `isLast`, the last one of the form. `before` is the number of characters in the runs before it. Returns their number
 * including this run.
 */
export function layoutCombCells(run: CTextRun, form: CombForm, { before = 0, isLast: isLastRun = true } = {}): number {
  const { elements } = run
  const style = textStyleOf(compiledRunProps(run))
  const { borderWidth, cellWidth: leastWidth } = form
  let count = before
  for (let start = 0; start < elements.length;) {
    const element = elements[start]!
    let end = start + 1
    if (element instanceof CTextChar) while (isMark(elements[end])) end++
    if (element instanceof CTextChar || element.kind === RunElementKind.Space) count++
    const isLast = isLastRun && (end >= elements.length || elements[end]?.kind === RunElementKind.ParagraphEnd)
    if (element.kind === RunElementKind.Space) {
      const cellWidth = Math.max(style.spaceWidth + borderWidth, leastWidth)
      const empty = isLast ? emptyCells(form, count, cellWidth) : noCells
      run.putLaidOut(start, element.withWidth(cellWidth + empty.count * empty.width))
    }
    if (element instanceof CTextChar) {
      const glyphWidth = measureShownText(style, String.fromCodePoint(element.codePoint))
      const free = leastWidth - glyphWidth - borderWidth
      const gap = borderWidth / 2 + (form.alwaysCentred || free > 0 ? free / 2 : 0)
      const cellWidth = Math.max(glyphWidth + 2 * gap, leastWidth)
      const empty = isLast ? emptyCells(form, count, cellWidth) : noCells
      for (let i = start; i < end; i++) {
        const character = elements[i]
        if (!(character instanceof CTextChar)) continue
        const offset = i === start ? gap : 0
        const gapAfter = i === end - 1 ? gap + empty.count * empty.width : 0
        const cells = [empty.count, empty.width, form.placeholder?.codePointAt(0) ?? 0, 0, 0, 0] as const
        const emptyBehind = i === end - 1 ? cells : noEmptyCells
        const width = offset + (i === start ? glyphWidth : 0) + gapAfter
        run.putLaidOut(i, character.withCombCell({ offset, gapAfter, cellWidth, emptyCells: emptyBehind }, width))
      }
    }
    start = end
  }
  return count
}

function isMark(element: unknown): boolean {
  return element instanceof CTextChar && isCombiningMark(element.codePoint)
}

const noCells = { count: 0, width: 0 }
const noEmptyCells = [0, 0, 0, 0, 0, 0] as const

/** Returns the number of empty cells after the last character, and the width of each in mm. */
function emptyCells(
  { maxCharacters, placeholder, pdfAlignment, cellWidth, borderWidth }: CombForm,
  filled: number,
  lastWidth: number,
): { readonly count: number; readonly width: number } {
  const rest = Math.max(maxCharacters - filled, 0)
  if (placeholder) return { count: rest, width: lastWidth }
  const width = Math.max(cellWidth, borderWidth)
  if (pdfAlignment === Jc.Center) return { count: rest % 2, width }
  return { count: pdfAlignment === Jc.Right ? 0 : rest, width }
}
