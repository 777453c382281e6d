import { removeSelection, selectAll as selectAllText } from '../../../word/blocks/container-selection'
import { isHidden } from '../objects/drawing-hit-tests'
import { getLock } from '../objects/drawing-locks'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { CShapeGroup } from '../objects/shape-group'
import type { GraphicObjectsController } from './controller'
import { getEditedText, syncTextCursor, textOf } from './text-target'

/** The drawing joins what is selected. Those in a group are selected with `selectMember`. */
export function selectDrawing(controller: GraphicObjectsController, drawing: GraphicObjectBase, page: number): void {
  drawing.select(page)
  if (!controller.selectedDrawings.includes(drawing)) controller.selectedDrawings.push(drawing)
}

/** The drawing joins what is selected in its group, which is entered. */
export function selectMember(
  controller: GraphicObjectsController,
  group: CShapeGroup,
  member: GraphicObjectBase,
  page: number,
): void {
  if (controller.activeGroup !== group) {
    clearSelection(controller)
    selectDrawing(controller, group, page)
    controller.activeGroup = group
  }
  const { selectedDrawings } = group.selection
  member.select(page)
  if (!selectedDrawings.includes(member)) selectedDrawings.push(member)
}

/** Answers whether the drawing was selected. */
export function deselectDrawing(controller: GraphicObjectsController, drawing: GraphicObjectBase): boolean {
  for (const list of [controller.selectedDrawings, controller.activeGroup?.selection.selectedDrawings ?? []]) {
    const index = list.indexOf(drawing)
    if (index < 0) continue
    list.splice(index, 1)
    drawing.selected = false
    return true
  }
  return false
}

export function clearSelection(controller: GraphicObjectsController): void {
  clearInnerSelection(controller)
  for (const drawing of controller.selectedDrawings) drawing.selected = false
  controller.selectedDrawings = []
}

/** As with a press beside all drawings, or on one that is used and not selected. */
export function leaveDrawings(controller: GraphicObjectsController): void {
  if (controller.selectedDrawings.length === 0) return
  clearSelection(controller)
  syncTextCursor(controller)
  controller.redrawOverlay()
  controller.owner.selectionChanged()
}

/** Ends what is selected inside of drawings; they stay selected. `keepsText`: what is selected in a text stays there. */
export function clearInnerSelection(controller: GraphicObjectsController, { keepsText = false } = {}): void {
  const { activeGroup, activeText, activeChart } = controller
  if (activeGroup) clearGroupSelection(activeGroup)
  controller.activeGroup = undefined
  if (activeText && !keepsText) removeTextSelection(activeText)
  controller.activeText = undefined
  activeChart?.innerSelection?.clear(keepsText)
  controller.activeChart = undefined
  controller.activeWrapPolygon = undefined
  controller.activeGeometry = undefined
  controller.activePoint = undefined
}

export function clearGroupSelection(group: CShapeGroup): void {
  const { selection } = group
  clearInnerGroupSelection(group)
  for (const member of selection.selectedDrawings) member.selected = false
  selection.clear()
}

/** Ends what is selected inside of members; they stay selected. */
export function clearInnerGroupSelection({ selection }: CShapeGroup): void {
  const { activeText, activeChart } = selection
  if (activeText) removeTextSelection(activeText)
  activeChart?.innerSelection?.clear(false)
  selection.activeText = undefined
  selection.activeChart = undefined
}

function removeTextSelection(drawing: GraphicObjectBase): void {
  const text = textOf(drawing)
  if (text) removeSelection(text)
}

/** What commands are about: members of the group that was entered, or else drawings of the page. */
export function getSelectedDrawings({
  activeGroup,
  selectedDrawings,
}: GraphicObjectsController): readonly GraphicObjectBase[] {
  return activeGroup?.selection.selectedDrawings ?? selectedDrawings
}

export function getOwnerDrawings({ owner }: GraphicObjectsController): readonly GraphicObjectBase[] {
  return owner.getDrawings()
}

/** All that lines can tie to the selected drawings. */
export function getNearDrawings({ owner, selectedDrawings }: GraphicObjectsController): readonly GraphicObjectBase[] {
  if (owner.drawingsLeavePages !== false) return owner.getDrawings()
  const pages = new Set(selectedDrawings.map(({ selectionPage }) => selectionPage))
  return [...pages].flatMap(page => owner.getDrawings(page))
}

export function maySelect(drawing: GraphicObjectBase): boolean {
  return !drawing.deleted && !isHidden(drawing) && getLock(drawing, 'noSelect') !== true
}

/** All of the text that is edited, or else all drawings on the same level. */
export function selectAll(controller: GraphicObjectsController): void {
  const { owner, activeGroup } = controller
  const text = getEditedText(controller)
  if (text) selectAllText(text)
  else if (owner.selectDocument) {
    clearSelection(controller)
    owner.selectDocument()
  } else if (activeGroup) {
    if (!activeGroup.selection.activeChart) {
      clearGroupSelection(activeGroup)
      for (const member of activeGroup.allDrawings.toReversed())
        if (maySelect(member)) selectMember(controller, activeGroup, member, 0)
    }
  } else if (!controller.activeChart) {
    clearSelection(controller)
    const { shownPage } = owner
    for (const drawing of owner.getDrawings(shownPage).toReversed())
      if (maySelect(drawing)) selectDrawing(controller, drawing, shownPage ?? 0)
  }
  syncTextCursor(controller)
}

/** What is selected holds text that may not be changed. */
export function isTextProtected(controller: GraphicObjectsController): boolean {
  const { canEdit, protectsText } = controller.owner
  return !canEdit || protectsText?.call(controller.owner, getSelectedDrawings(controller)) === true
}

/** The drawings may not be changed; without any, none may come. */
export function isObjectProtected(
  { owner, selectedDrawings }: GraphicObjectsController,
  drawings: readonly GraphicObjectBase[] = selectedDrawings,
): boolean {
  return !owner.canEdit || owner.protectsObjects?.(drawings) === true
}
