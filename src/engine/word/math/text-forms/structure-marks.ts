import { isTextRun } from '../../text/cursor/content-pos'
import type { CTextRun } from '../../text/run/text-run'
import { isSameChange } from '../math-revisions'
import type { CMathObject } from '../objects/math-object'
import type { CMathSlot } from '../slot/math-slot'
import { isObject } from '../slot/slot-layout'
import { createMathRun, isLiteralRun, withFontOfEquations } from '../text/math-run-props'
import type { CLinearTextPiece } from './linear-text'

// Formatting of characters that only show the structure of a written formula, such as brackets.

/** Written text: a string with the formatting of the object, or pieces with their own formatting. */
export type WrittenPart = string | readonly CLinearTextPiece[]

/**
 * Returns the parts of a written object as pieces. Its brackets and signs are tracked only together with the object:
 * without them, text that remains after a review would be another formula.
 */
export function piecesOfParts(object: CMathObject, parts: readonly WrittenPart[]): readonly CLinearTextPiece[] {
  const style = markRun(object)
  return parts.flatMap(part => {
    if (typeof part === 'string') return [{ text: part, style }]
    return part.map(piece => (piece.style || piece.object ? piece : { ...piece, style }))
  })
}

/** Whether a review could remove some of the text. */
export function isTracked(parts: readonly WrittenPart[]): boolean {
  return parts.some(part => typeof part !== 'string' && part.some(({ style, object }) => (style ?? object)?.reviewInfo))
}

type SlotItem = CMathSlot['content'][number]

/** Returns the formatting of a blank between two items, of which the first ends with `piece`. */
export function styleOfBlank(
  item: SlotItem,
  next: SlotItem,
  piece: CLinearTextPiece | undefined,
): CTextRun | undefined {
  const style = piece?.style
  if (!style) return undefined
  const reviewInfo = haveSameChange(item, next) ? changeOf(item) : undefined
  return !isLiteralRun(style) && isSameChange(style.reviewInfo, reviewInfo)
    ? style
    : markRun({ pr: style.pr, reviewInfo })
}

/** Whether a review always treats two items in the same way. */
export const haveSameChange = (item: SlotItem, next: SlotItem): boolean => isSameChange(changeOf(item), changeOf(next))

const changeOf = (item: SlotItem): CTextRun['reviewInfo'] =>
  isTextRun(item) || isObject(item) ? item.reviewInfo : undefined

function markRun({ pr, reviewInfo }: Pick<CTextRun, 'pr' | 'reviewInfo'>): CTextRun {
  const run = createMathRun()
  run.pr = withFontOfEquations(pr)
  run.reviewInfo = reviewInfo
  return run
}
