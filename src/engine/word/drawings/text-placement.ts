import { describeSelection, type DescribedDrawings } from '../../common/drawing/control/describe-selection'
import type { zyl_CImgProperty } from '../../common/drawing/control/interface-records'
import { getSelectedDrawings } from '../../common/drawing/control/selection'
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
import { anchorLayoutAt } from './anchors'
import { holderOf } from './drawing-holders'
import { freshRelativeHeight } from './drawing-order'
import type { WordDrawingsManager } from './drawings-manager'
import { floatingPlacement } from './insert-drawing'

/** How drawings stand in their text, as a record of the screens sets it. Part of a step. */
export function applyTextPlacement(
  manager: WordDrawingsManager,
  drawings: readonly GraphicObjectBase[],
  wanted: zyl_CImgProperty,
): void {
  const { WrapKind: wrap, Distances, PositionH, PositionV, BehindText, AllowOverlap, MoveWithText, IsInline } = wanted
  for (const graphic of drawings) {
    const drawing = graphic.group ? undefined : holderOf(graphic)
    if (!drawing || !canFloat(drawing)) continue
    if (IsInline === true && !drawing.isInline) anchorFields.DrawingType.set(drawing, DrawingType.Inline)
    const floats = IsInline === false || wrap !== undefined || BehindText !== undefined
    if (IsInline !== true && drawing.isInline && floats) float(manager, drawing)
    if (wrap !== undefined && wrap !== drawing.placement.WrapKind) anchorFields.WrapKind.set(drawing, wrap)
    if (BehindText !== undefined) anchorFields.BehindDoc.set(drawing, BehindText)
    if (AllowOverlap !== undefined) anchorFields.AllowOverlap.set(drawing, AllowOverlap)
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

/** In notes and in the text of shapes, the user can put drawings only into the line. */
function canFloat({ isInline, outerContainer: text }: CParagraphDrawing): boolean {
  return !isInline || !(text?.isInNote() || text?.isInShape())
}

/** A drawing out of the line stays where it stands, and text flows around it. */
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
  const { layout } = manager
  if (drawing.drawingTransform) {
    // A turned cell is measured when it is laid out.
    layOutToPage(manager.document, page)
    layout.moveTo(drawing, { x, y }, {})
  } else if (paragraph) {
    const box = layout.pageBoxOf(page)
    moveToPoint(drawing, x, y, anchorLayoutAt(paragraph, page, box), box.page)
  }
}

/** It keeps its place on the page now, or else its distance to its paragraph. */
function setMovesWithText({ layout }: WordDrawingsManager, drawing: CParagraphDrawing, isOn: boolean): void {
  const RelativeFrom = isOn ? DrawingRelationV.paragraph : DrawingRelationV.page
  const isMeasured = layout.getAnchorLayout(drawing) !== undefined
  if (drawing.isInline || !isMeasured || drawing.placement.PositionV?.RelativeFrom === RelativeFrom) return
  const { x, y } = drawing
  anchorFields.PositionV.set(drawing, new CDrawingPositionV({ RelativeFrom, Value: 0 }))
  layout.moveTo(drawing, { x, y }, { horizontally: false })
}

/** What the selected drawings have in common, with how the first of them stands in its text. Undefined while none is selected. */
export function describeSelectedDrawings(manager: WordDrawingsManager): DescribedDrawings | undefined {
  const described = describeSelection(manager)
  const [graphic] = getSelectedDrawings(manager)
  const holder = holderOf(graphic)
  if (described && holder && !graphic?.group) Object.assign(described.value, describeTextPlacement(holder))
  return described
}

/** How a drawing stands in its text, for the screens. */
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
