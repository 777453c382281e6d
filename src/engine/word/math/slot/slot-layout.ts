import { isTextRun } from '../../text/cursor/content-pos'
import type { ParagraphItem } from '../../text/item-contract'
import { measureMathRun } from '../../text/run/math-run'
import type { CTextRun } from '../../text/run/text-run'
import { combinedArgumentSize, type MathLayout, type MathPoint } from '../math-layout'
import type { CMathObject } from '../objects/math-object'
import { alignmentOffset, type AlignmentColumn, type AlignmentPoint } from '../text/alignment-offset'
import { MathGapState } from '../text/element-gaps'
import type { MathDrawState } from '../text/math-drawing'
import { CMathAlignmentMark, CMathElement } from '../text/math-elements'
import { mathTextStyle, placeholderSign } from '../text/math-metrics'
import type { MathPiece } from '../text/math-piece'
import { mathPartOf, mathPropsOf } from '../text/math-run-props'
import type { CMathSlot } from './math-slot'

/** Alignment points of one row of an equation array. */
export interface SlotAlignment {
  readonly points: readonly AlignmentPoint[]
  /** Sizes over all rows of the array. The array sets them after measuring its rows and before placing them. */
  columns: readonly AlignmentColumn[]
}

export const noAlignment: SlotAlignment = { points: [], columns: [] }

/** Prepares the objects in a slot, measures its characters, and sets the gaps between all of them. */
export function prepareSlot(slot: CMathSlot, outerSize: number, layout: MathLayout): void {
  const argumentSize = combinedArgumentSize(slot.argumentSize, outerSize)
  slot.compiledArgumentSize = argumentSize
  const gaps = new MathGapState(argumentSize)
  const alignsRows = slot.holder?.alignsRows === true
  for (const item of slot.content) {
    if (isObject(item)) {
      item.prepareLayout(slot, argumentSize, layout)
      gaps.enterObject(item, item.glyphFont.size)
      continue
    }
    if (!isTextRun(item)) continue
    const style = mathTextStyle(item, argumentSize)
    const isText = mathPropsOf(item).nor === true
    for (const element of item.elements) {
      if (!(element instanceof CMathElement)) continue
      const isPoint = element instanceof CMathAlignmentMark && alignsRows
      if (element instanceof CMathAlignmentMark) element.isAlignmentPoint = isPoint
      element.measure(isPoint ? undefined : style)
      element.leftGap = element.rightGap = 0
      if (!isPoint) element.canStartLine = gaps.enter(element, style.fontSize) && !isText
    }
  }
  gaps.end()
}

/** Sets the size of a slot from that of its content. An empty slot is as large as its placeholder. */
export function measureSlot(slot: CMathSlot): void {
  slot.width = slot.ascent = slot.height = 0
  let descent = 0
  const alignment = slot.holder?.alignsRows ? new AlignmentWidths() : undefined
  for (const item of slot.content) {
    if (alignment?.isOpen && isAlignedAt(item)) alignment.addPoint()
    if (isObject(item)) item.measure()
    const size = isObject(item) ? item : isTextRun(item) ? measureMathRun(item, alignment) : undefined
    if (!size) continue
    if (isObject(item)) alignment?.addWidth(size.width)
    slot.width += size.width
    slot.ascent = Math.max(slot.ascent, size.ascent)
    descent = Math.max(descent, size.height - size.ascent)
  }
  slot.height = slot.ascent + descent
  const placeholder = placeholderOf(slot)
  if (placeholder) {
    slot.width = placeholder.advance
    slot.ascent = placeholder.ascent
    slot.height = placeholder.height
    alignment?.addWidth(placeholder.advance)
  }
  slot.alignment = alignment ? { points: alignment.points, columns: [] } : noAlignment
}

/** Whether the rows of an equation array are aligned at the item, as at an alignment mark. */
function isAlignedAt(item: ParagraphItem): boolean {
  if (isTextRun(item)) return mathPropsOf(item).aln === true && item.elements.length > 0
  return isObject(item) && item.isAlignmentPoint
}

/** Collects the widths before and after the alignment points of a row. */
class AlignmentWidths {
  /** Begins with a point that has the text before the first mark on its left. */
  readonly points: AlignmentPoint[] = [{ before: 0, behind: undefined }]
  isOpen = true

  /** Widths that are added after this call are after the last point. */
  addPoint(): void {
    const last = this.points.at(-1)
    if (last) last.behind = 0
    this.isOpen = false
  }

  addWidth(width: number): void {
    const last = this.points.at(-1)
    if (!last) return
    if (this.isOpen) last.before += width
    else last.behind = (last.behind ?? 0) + width
  }
}

/** Returns the placeholder of an empty slot, or undefined if the slot has content. */
export function placeholderOf(slot: CMathSlot) {
  const run = slot.isEmpty() ? firstRunOf(slot) : undefined
  return run && mathTextStyle(run, slot.compiledArgumentSize).glyphOf(placeholderSign)
}

/** Places a slot and its content in one piece. */
export function placeSlot(slot: CMathSlot, point: Readonly<MathPoint>, piece: MathPiece): void {
  const { points, columns } = slot.alignment
  const next = { ...point }
  next.x += alignmentOffset(points, columns, 0)
  slot.x = next.x
  slot.y = next.y
  slot.piece = piece
  let marks = 0
  for (const item of slot.content) {
    if (marks % 2 === 0 && slot.holder?.alignsRows && isAlignedAt(item)) marks++
    if (isObject(item)) {
      item.setPosition(next, piece)
      continue
    }
    if (!isTextRun(item)) continue
    placeRunStart(item, next, piece)
    for (const element of item.elements) {
      if (!(element instanceof CMathElement)) continue
      // The text after an alignment point ends at the second mark, where the next part of the row begins.
      const isNextPoint = element instanceof CMathAlignmentMark && element.isAlignmentPoint && ++marks % 2 === 0
      if (isNextPoint) next.x += alignmentOffset(points, columns, marks / 2)
      placeElement(element, next, piece)
    }
  }
}

export function placeRunStart(run: CTextRun, { x }: Readonly<MathPoint>, piece: MathPiece): void {
  const part = mathPartOf(run)
  if (!part) return
  part.x = x
  part.piece = piece
}

/** Places an element at a point, and moves the point to its right end. */
export function placeElement(element: CMathElement, point: MathPoint, piece: MathPiece): void {
  element.x = point.x
  element.piece = piece
  point.x += element.width
}

/** Draws a slot that lies in one piece. Its placeholder has the current brush colour. */
export function drawSlot(slot: CMathSlot, state: MathDrawState): void {
  const placeholder = placeholderOf(slot)
  if (placeholder) state.drawGlyph(placeholder, slot.x, slot.y)
  for (const item of slot.content) {
    if (isObject(item)) state.drawObject(item)
    else if (isTextRun(item)) state.drawRun(item, slot)
  }
}

export function isObject(item: { readonly itemKind?: string }): item is CMathObject {
  return item.itemKind === 'mathObject'
}

export function isSlot(item: object): item is CMathSlot {
  return 'itemKind' in item && item.itemKind === 'mathSlot'
}

/** Returns the first run of a slot. Every slot has one. */
export function firstRunOf({ content }: CMathSlot): CTextRun | undefined {
  return content.find(isTextRun)
}
