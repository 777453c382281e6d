import { buildGroup, getGroupableDrawings } from '../../common/drawing/control/grouping'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { putAtPlace, removeFromParagraph } from '../text/floating/drawing-moves'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../text/floating/drawing-position'
import { drawingGraphic, WrapKind, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { anchorPlaceAt, anchorPlaceIn } from './anchors'
import { holderOf } from './drawing-holders'
import { freshRelativeHeight } from './drawing-order'
import { selectOnly } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { floatingPlacement, holderFor } from './insert-drawing'

/**
 * The selected drawings become one that floats in front of the text. No revision tells of it. Undefined for less than two that can
 * be grouped. Part of a step.
 */
export function groupSelected(manager: WordDrawingsManager): CParagraphDrawing | undefined {
  const { document } = manager
  const members = getGroupableDrawings(manager)
  const [first] = members
  const holders = members.flatMap(member => holderOf(member) ?? [])
  const page = first?.selectionPage ?? 0
  const home = holders[0]?.paragraph
  if (!first || members.length < 2 || !home) return undefined
  return runWithoutTrackedRevisions(() => {
    // The members' own coordinates begin where they stand on the page.
    for (const member of members) {
      transformFields.offX.set(member, member.x + member.posX)
      transformFields.offY.set(member, member.y + member.posY)
      member.posX = member.posY = 0
      member.recalculate()
    }
    for (const holder of holders) {
      drawingGraphic.set(holder, undefined)
      removeFromParagraph(holder)
    }
    const group = buildGroup(members)
    if (!group) return undefined
    group.recalculate()
    const { x, y } = group
    transformFields.offX.set(group, 0)
    transformFields.offY.set(group, 0)
    const placement = floatingPlacement(WrapKind.None)
    placement.PositionH = new CDrawingPositionH({ RelativeFrom: DrawingRelationH.page, Value: x })
    placement.PositionV = new CDrawingPositionV({ RelativeFrom: DrawingRelationV.page, Value: y })
    const drawing = holderFor(group, placement)
    drawing.relativeHeight = freshRelativeHeight(document)
    const place = anchorPlaceAt(document, { x, y, page }) ?? anchorPlaceIn(home, page)
    if (!place) return undefined
    putAtPlace(drawing, place)
    selectOnly(manager, group, page)
    return drawing
  })
}
