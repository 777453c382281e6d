import { insertItems, partRun } from '../containers/item-rows'
import type { ParagraphContainer } from '../item-contract'
import type { Bounds } from '../layout/layout-records'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { findItem } from '../cursor/content-pos'
import { ReviewType } from '../props/review-info'
import { removeText } from '../revisions/run-revisions'
import type { TextPlace } from '../cursor/text-walk'
import { addItem, removeItems } from '../run/run-content'
import { reviewInfoOfNewText } from '../run/run-review'
import type { CTextRun } from '../run/text-run'
import {
  CDrawingPositionCalc,
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
  type AnchorLayout,
} from './drawing-position'
import { anchorFields, type CParagraphDrawing } from './paragraph-drawing'

/**
 * Moves an anchored drawing to a point on a page, in mm. Its position is still measured from the same reference, such
 * as the column.
 */
export function moveToPoint(
  drawing: CParagraphDrawing,
  x: number,
  y: number,
  anchor: AnchorLayout,
  page: Bounds,
  { horizontally = true, vertically = true } = {},
): void {
  const { graphic, placement, isWrapped } = drawing
  const { Left = 0, Top = 0, Right = 0, Bottom = 0 } = placement.EffectExtent ?? {}
  const calc = new CDrawingPositionCalc()
  const object = {
    width: graphic?.extX ?? drawing.width,
    height: graphic?.extY ?? drawing.height,
    rotation: graphic?.rot ?? 0,
    effectExtent: { left: Left, top: Top, right: Right, bottom: Bottom },
    isInCell: placement.LayoutInCell !== false,
  }
  drawing.page = anchor.page
  calc.Set(object, anchor, page)
  const box = object.isInCell && anchor.cell ? anchor.cell : page
  calc.calculateX(new CDrawingPositionH({ RelativeFrom: DrawingRelationH.page, Value: x - box.left }))
  calc.calculateY(new CDrawingPositionV({ RelativeFrom: DrawingRelationV.page, Value: y - box.top }))
  calc.clampPosition(page, { allowsOverlap: placement.AllowOverlap !== false, isWrapped })
  if (horizontally) {
    const { RelativeFrom = DrawingRelationH.column } = placement.PositionH ?? {}
    const Value = calc.getHorizontalOffset(RelativeFrom)
    anchorFields.PositionH.set(drawing, new CDrawingPositionH({ RelativeFrom, Value }))
    drawing.x = calc.x
  }
  if (vertically) {
    const { RelativeFrom = DrawingRelationV.paragraph } = placement.PositionV ?? {}
    const Value = calc.getVerticalOffset(RelativeFrom)
    anchorFields.PositionV.set(drawing, new CDrawingPositionV({ RelativeFrom, Value }))
    drawing.y = calc.y
  }
}

/**
 * Inserts the drawing into a text. Tracked changes of the text around it don't apply to the drawing. `from` is the run
 * that contained it before. A drawing without `from` is new, and its insertion is tracked if changes are.
 */
export function putAtPlace(drawing: CParagraphDrawing, place: TextPlace, from?: CTextRun): void {
  const { run, position } = place
  const { parent, reviewInfo } = run
  const review = from ? from.reviewInfo : reviewInfoOfNewText(run.paragraph)
  const isAlike = reviewInfo && review ? reviewInfo.isEqual(review) : reviewInfo === review
  // A tracked change of the paragraph's mark doesn't apply to the drawing.
  if ((isAlike && !run.holdsEndMark()) || !parent) {
    addItem(run, position, drawing)
    return
  }
  const drawingRun = run.createAlike()
  drawingRun.reviewInfo = review
  insertItems(parent, partRun(place), [drawingRun])
  addItem(drawingRun, 0, drawing)
}

/** Moves the drawing in its text, before the element that is at the place now. */
export function moveToPlace(drawing: CParagraphDrawing, { run, position }: TextPlace): void {
  const { run: from, paragraph } = drawing
  if (!from || !paragraph) return
  const index = from.elements.indexOf(drawing)
  const isBehind = from === run && index < position
  if (from === run && (index === position || index + 1 === position)) return
  removeItems(from, index, 1)
  putAtPlace(drawing, { run, position: isBehind ? position - 1 : position }, from)
  if (from !== run && from.elements.length === 0) correctContent(paragraph)
}

/**
 * Removes the drawing from its text. While changes are tracked, it stays and is marked as removed, unless its insertion
 * was tracked too.
 */
export function removeFromParagraph(drawing: CParagraphDrawing): void {
  const { run, paragraph } = drawing
  if (!run || !paragraph) return
  const position = run.elements.indexOf(drawing)
  if (run.reviewType === ReviewType.Added) removeItems(run, position, 1)
  else removeText(run, position, 1)
  correctContent(paragraph)
}

/**
 * Replaces a drawing by the equation that it shows. With `selects`, the cursor moves to the place after the equation.
 */
export function convertToEquation(drawing: CParagraphDrawing, { selects = false } = {}): void {
  const { run, paragraph, equation } = drawing
  if (!run?.parent || !paragraph || !equation) return
  const position = run.elements.indexOf(drawing)
  removeItems(run, position, 1)
  insertItems(run.parent, partRun({ run, position }), [equation])
  correctContent(paragraph)
  const behind = findItem(equation)
  behind?.update(behind.get(behind.depth) + 1, behind.depth)
  if (selects && behind) setContentPos(paragraph, behind, { isExact: true })
}

/** Returns the text that a drawing belongs to, outside all shapes that contain it. */
export function getAnchorContent(drawing: CParagraphDrawing | ParagraphContainer): ParagraphContainer | undefined {
  let content = 'placement' in drawing ? drawing.paragraph?.parent : drawing
  while (content?.holder?.paragraph?.parent) content = content.holder.paragraph.parent
  return content
}

/** Notice that another user is editing the text with a drawing. */
interface LockedObjectNotice {
  /** Horizontal position on the page, in mm. */
  readonly x: number
  /** Vertical position on the page, in mm. */
  readonly y: number
  readonly page: number
  readonly userId: string
}

/** Returns which other user has locked the paragraph with the drawing, or undefined if nobody has. */
export function findLockOwner({ paragraph }: CParagraphDrawing, page: number): LockedObjectNotice | undefined {
  const { lock, parts = [] } = paragraph ?? {}
  if (!lock?.isHeldByOther()) return undefined
  const index = Math.max(0, Math.min(page - (parts[0]?.page ?? 0), parts.length - 1))
  const { x = 0, y = 0 } = parts[index] ?? {}
  return { x, y, page, userId: lock.getUserId() }
}
