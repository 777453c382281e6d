import { describeSelection, type DescribedDrawings } from '../../common/drawing/control/commands/describe-selection'
import type { zyl_CImgProperty } from '../../common/drawing/control/commands/interface-records'
import { getSelectedDrawings } from '../../common/drawing/control/selection/selection'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { layOutToPage } from '../layout/layout-slices'
import { moveToPoint } from '../text/floating/drawing-moves'
import { CDrawingPositionV, DrawingRelationV } from '../text/floating/drawing-position'
import {
  anchorFields,
  drawingRelativeHeight,
  DrawingType,
  WrapKind,
  type CParagraphDrawing,
} from '../text/floating/paragraph-drawing'
import { anchorLayoutAt, type PagePlace } from './anchors'
import { unmoved } from './drag-in-text'
import { holderOf } from './drawing-holders'
import { freshRelativeHeight } from './drawing-order'
import type { WordDrawingsManager } from './drawings-manager'
import { floatingPlacement } from './insert-drawing'

/**
 * Applies the placement settings of `props` to drawings: inline or floating, wrapping, position and distances. Part of
 * the caller's undo step.
 */
export function applyTextPlacement(
  manager: WordDrawingsManager,
  drawings: readonly GraphicObjectBase[],
  props: zyl_CImgProperty,
): void {
  const { WrapKind: wrap, Distances, PositionH, PositionV, BehindText, AllowOverlap, MoveWithText, IsInline } = props
  const floats = IsInline === false || wrap !== undefined || BehindText !== undefined
  const places = new Map<CParagraphDrawing, PagePlace>()
  for (const graphic of drawings) {
    const drawing = graphic.group ? undefined : holderOf(graphic)
    if (drawing && canFloat(drawing)) places.set(drawing, { x: drawing.x, y: drawing.y, page: drawing.page })
  }
  for (const drawing of places.keys()) {
    if (IsInline === true && !drawing.isInline) anchorFields.DrawingType.set(drawing, DrawingType.Inline)
    if (IsInline !== true && drawing.isInline && floats) float(manager, drawing)
    if (wrap !== undefined && wrap !== drawing.placement.WrapKind) anchorFields.WrapKind.set(drawing, wrap)
    if (BehindText !== undefined) anchorFields.BehindDoc.set(drawing, BehindText)
    if (AllowOverlap !== undefined) anchorFields.AllowOverlap.set(drawing, AllowOverlap)
  }
  // The layout after a change also moves the other drawings, so they are put back only now.
  if (floats) for (const [drawing, place] of places) if (!drawing.isInline) keepPlace(manager, drawing, place)
  for (const drawing of places.keys()) {
    if (PositionH) anchorFields.PositionH.set(drawing, PositionH)
    if (PositionV) anchorFields.PositionV.set(drawing, PositionV)
    if (MoveWithText !== undefined) setMovesWithText(manager, drawing, MoveWithText)
    const { left, top, right, bottom } = Distances ?? {}
    if (left !== undefined) anchorFields.DistL.set(drawing, left)
    if (top !== undefined) anchorFields.DistT.set(drawing, top)
    if (right !== undefined) anchorFields.DistR.set(drawing, right)
    if (bottom !== undefined) anchorFields.DistB.set(drawing, bottom)
  }
}

/** Whether a drawing may float. Inline drawings in notes and in the text of shapes must stay inline. */
function canFloat({ isInline, outerContainer: text }: CParagraphDrawing): boolean {
  return !isInline || !(text?.isInNote() || text?.isInShape())
}

/** Makes an inline drawing float at its current position, with text flowing around it. */
function float(manager: WordDrawingsManager, drawing: CParagraphDrawing): void {
  const { x, y, page, paragraph } = drawing
  const { PositionH, PositionV, DistL, DistR } = floatingPlacement(WrapKind.Square)
  anchorFields.DrawingType.set(drawing, DrawingType.Anchor)
  anchorFields.DistL.set(drawing, DistL)
  anchorFields.DistR.set(drawing, DistR)
  anchorFields.PositionH.set(drawing, PositionH)
  anchorFields.PositionV.set(drawing, PositionV)
  anchorFields.WrapKind.set(drawing, WrapKind.Square)
  drawingRelativeHeight.set(drawing, freshRelativeHeight(manager.document))
  // A rotated cell is only measured during layout, after which `keepPlace` moves the drawing back.
  if (!paragraph || drawing.drawingTransform) return
  const box = manager.layout.pageBoxOf(page)
  moveToPoint(drawing, x, y, anchorLayoutAt(paragraph, { x, y, page }, box), box.page)
}

/**
 * Keeps a floating drawing at its place, although its anchor can be in another column once text flows around it in
 * another way. If the anchor is now on another page, the drawing is shown there as a whole.
 */
function keepPlace({ document, layout }: WordDrawingsManager, drawing: CParagraphDrawing, before: PagePlace): void {
  // Text that starts to flow around the drawing can push its anchor to the next page.
  layOutToPage(document, before.page + 1)
  const { x, y, page, height } = drawing
  const { page: paper, text } = layout.pageBoxOf(page)
  const wholeOnPage = (top: number): number => Math.max(0, Math.min(top, paper.bottom - height))
  // The layout shows drawings with text around them as a whole, without changing their settings.
  const top = drawing.isWrapped ? wholeOnPage(before.y) : before.y
  // On another page, a drawing that was above its anchor doesn't cover the header.
  const newTop = wholeOnPage(Math.max(y, Math.min(before.y, text.top)))
  const place = page === before.page ? { x: before.x, y: top } : { x, y: newTop }
  // An alignment remains, unless the drawing would move in its direction.
  const horizontally = Math.abs(place.x - x) > unmoved
  const vertically = Math.abs(place.y - y) > unmoved
  if (horizontally || vertically) layout.moveTo(drawing, place, { horizontally, vertically })
}

/** Measures the vertical position of a drawing from its paragraph or from the page, without moving the drawing. */
function setMovesWithText({ layout }: WordDrawingsManager, drawing: CParagraphDrawing, isOn: boolean): void {
  const RelativeFrom = isOn ? DrawingRelationV.paragraph : DrawingRelationV.page
  const isMeasured = layout.getAnchorLayout(drawing) !== undefined
  if (drawing.isInline || !isMeasured || drawing.placement.PositionV?.RelativeFrom === RelativeFrom) return
  const { x, y } = drawing
  anchorFields.PositionV.set(drawing, new CDrawingPositionV({ RelativeFrom, Value: 0 }))
  layout.moveTo(drawing, { x, y }, { horizontally: false })
}

/**
 * Returns the common properties of the selected drawings and the text placement of the first one. Undefined if none is
 * selected.
 */
export function describeSelectedDrawings(manager: WordDrawingsManager): DescribedDrawings | undefined {
  const described = describeSelection(manager)
  const [graphic] = getSelectedDrawings(manager)
  const holder = holderOf(graphic)
  if (described && holder && !graphic?.group) Object.assign(described.value, describeTextPlacement(holder))
  return described
}

/** Returns the text placement of a drawing for the settings screens. */
function describeTextPlacement(drawing: CParagraphDrawing): Partial<zyl_CImgProperty> {
  const { placement, isInline } = drawing
  const { DistL = 0, DistT = 0, DistR = 0, DistB = 0, PositionH, PositionV, BehindDoc = false } = placement
  return {
    IsInline: isInline,
    CanFloat: canFloat(drawing),
    WrapKind: isInline ? undefined : (placement.WrapKind ?? WrapKind.None),
    Distances: { left: DistL, top: DistT, right: DistR, bottom: DistB },
    PositionH,
    PositionV,
    BehindText: BehindDoc,
    AllowOverlap: placement.AllowOverlap !== false,
    MoveWithText: isInline || (PositionV?.RelativeFrom ?? DrawingRelationV.paragraph) !== DrawingRelationV.page,
  }
}
