import {
  buildGroup,
  getGroupableDrawings,
  getSelectedGroups,
  takeApart,
} from '../../common/drawing/control/commands/grouping'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { removeFromParagraph } from '../text/floating/drawing-moves'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../text/floating/drawing-position'
import {
  drawingGraphic,
  WrapKind,
  type CDrawingPlacement,
  type CParagraphDrawing,
} from '../text/floating/paragraph-drawing'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { anchorPlaceAt, anchorPlaceIn } from './anchors'
import { holderOf } from './drawing-holders'
import { floatingOrder, freshRelativeHeight, stackAt } from './drawing-order'
import { enterDrawings, selectOnly } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { anchorAtPoint, floatingPlacement, holderFor } from './insert-drawing'
import { removeDrawings } from './remove-drawings'

/**
 * Groups the selected drawings into one that floats in front of the text, without a tracked change. Returns undefined
 * if fewer than two of them can be grouped, or if they are on different pages. Part of the caller's undo step.
 */
export function groupSelected(manager: WordDrawingsManager): CParagraphDrawing | undefined {
  const { document } = manager
  const members = getGroupableDrawings(manager)
  const [first] = members
  const holders = members.flatMap(member => holderOf(member) ?? [])
  const home = holders[0]?.paragraph
  if (!first || members.length < 2 || !home) return undefined
  if (members.some(member => member.page !== first.page)) return undefined
  // All pages show the drawings of a header. The group stays selected on the page where they were selected.
  const page = home.parent?.getHeaderFooterKind() ? first.selectionPage : first.page
  return runWithoutTrackedRevisions(() => {
    // Members of a group need coordinates that start at the upper left corner of the page.
    for (const member of members) {
      transformFields.offX.set(member, member.x + member.posX)
      transformFields.offY.set(member, member.y + member.posY)
      member.posX = member.posY = 0
      member.recalculate()
    }
    // The group must be built while the drawings are still in the text, because they need its theme colours.
    const group = buildGroup(members)
    if (!group) return undefined
    for (const holder of holders) {
      drawingGraphic.set(holder, undefined)
      removeFromParagraph(holder)
    }
    group.recalculate()
    const { x, y } = group
    transformFields.offX.set(group, 0)
    transformFields.offY.set(group, 0)
    const drawing = holderFor(group, onPage(floatingPlacement(WrapKind.None)))
    drawing.relativeHeight = freshRelativeHeight(document)
    const place = anchorPlaceAt(document, { x, y, page }) ?? anchorPlaceIn(home, { x, y, page })
    if (!place) return undefined
    anchorAtPoint(manager, drawing, place, { x, y, page })
    selectOnly(manager, group, page)
    return drawing
  })
}

/**
 * Returns the placement for a floating drawing that replaces an existing one. It keeps the wrapping but not the size,
 * and its position is measured from the page.
 */
export function placementBeside(holder: CParagraphDrawing): CDrawingPlacement {
  const placement = holder.isInline ? floatingPlacement(WrapKind.None) : holder.placement.copy()
  Object.assign(placement, { SizeRelH: undefined, SizeRelV: undefined, EffectExtent: undefined, Locked: undefined })
  return onPage(placement)
}

/** Measures the position from the upper left corner of the page. */
function onPage(placement: CDrawingPlacement): CDrawingPlacement {
  placement.PositionH = new CDrawingPositionH({ RelativeFrom: DrawingRelationH.page, Value: 0 })
  placement.PositionV = new CDrawingPositionV({ RelativeFrom: DrawingRelationV.page, Value: 0 })
  return placement
}

/**
 * Ungroups the selected groups and selects their members, without a tracked change. The members float where they were,
 * with the wrapping and stacking of their group. Part of the caller's undo step.
 */
export function ungroupSelected(manager: WordDrawingsManager): void {
  const groups = getSelectedGroups(manager)
  if (groups.length === 0) return
  const members = runWithoutTrackedRevisions(() => groups.map(group => replaceByMembers(manager, group)))
  clearSelection(manager)
  for (const { drawings, page } of members) for (const drawing of drawings) selectDrawing(manager, drawing, page)
  enterDrawings(manager)
}

function replaceByMembers(
  manager: WordDrawingsManager,
  group: CShapeGroup,
): { readonly drawings: readonly GraphicObjectBase[]; readonly page: number } {
  const { document } = manager
  const { selectionPage: page } = group
  const holder = holderOf(group)
  const run = holder?.run
  if (!holder || !run) return { drawings: [], page }
  const drawings = takeApart(group)
  const position = holder.isInline ? undefined : floatingOrder(document).indexOf(holder)
  const holders = drawings.map(member => {
    const { offX: x = 0, offY: y = 0 } = member.getFrame()
    transformFields.offX.set(member, 0)
    transformFields.offY.set(member, 0)
    const drawing = holderFor(member, placementBeside(holder))
    // The member is assigned with a recorded change, so that undo detaches it again.
    drawing.graphic = undefined
    drawingGraphic.set(drawing, member)
    const place = anchorPlaceAt(document, { x, y, page }) ?? { run, position: run.elements.indexOf(holder) }
    anchorAtPoint(manager, drawing, place, { x, y, page })
    return drawing
  })
  removeDrawings(manager, [group])
  stackAt(document, holders, position)
  return { drawings, page }
}
