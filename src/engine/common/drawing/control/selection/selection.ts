import { removeSelection, selectAll as selectAllText } from '../../../../word/blocks/container-selection'
import { isHidden } from '../../objects/drawing-hit-tests'
import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { CShapeGroup } from '../../objects/shape/shape-group'
import type { GraphicObjectsController } from '../controller'
import { getEditedText, syncTextCursor, textOf } from '../text/text-target'

/** Adds a drawing to the selection. For members of a group, use selectMember(). */
export function selectDrawing(controller: GraphicObjectsController, drawing: GraphicObjectBase, page: number): void {
  drawing.select(page)
  if (!controller.selectedDrawings.includes(drawing)) controller.selectedDrawings.push(drawing)
}

/** Enters a group and adds one of its members to the selection there. */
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

/** Removes a drawing from the selection. Returns whether it was selected. */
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

/** Clears the selection and updates the view, for example after a press beside all drawings. */
export function leaveDrawings(controller: GraphicObjectsController): void {
  if (controller.selectedDrawings.length === 0) return
  clearSelection(controller)
  syncTextCursor(controller)
  controller.redrawOverlay()
  controller.owner.selectionChanged()
}

/**
 * Clears selections inside drawings, which stay selected themselves. With `keepsText`, texts keep their own selections.
 */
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

/** Clears selections inside the members of a group, which stay selected themselves. */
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

/**
 * Returns the drawings that commands apply to: the selected members of the entered group, or otherwise the selected
 * drawings of the page.
 */
export function getSelectedDrawings({
  activeGroup,
  selectedDrawings,
}: GraphicObjectsController): readonly GraphicObjectBase[] {
  return activeGroup?.selection.selectedDrawings ?? selectedDrawings
}

/**
 * Returns these drawings in the order in which they cover each other, from back to front. Copies are created in this
 * order, because the drawings may have been selected in any other one.
 */
export function fromBackToFront(
  { activeGroup, owner }: GraphicObjectsController,
  drawings: readonly GraphicObjectBase[],
): readonly GraphicObjectBase[] {
  if (drawings.length < 2) return drawings
  const levels = new Map((activeGroup?.allDrawings ?? owner.getDrawings()).map((drawing, level) => [drawing, level]))
  return drawings.toSorted((a, b) => (levels.get(a) ?? 0) - (levels.get(b) ?? 0))
}

/**
 * Returns the same as getSelectedDrawings(), but if members of a group are selected that is only removed, copied and
 * reordered as a whole, returns this group.
 */
export function getSelectedUnits(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  const { activeGroup, owner } = controller
  return activeGroup && owner.isUnit?.(activeGroup) ? [activeGroup] : getSelectedDrawings(controller)
}

export function getOwnerDrawings({ owner }: GraphicObjectsController): readonly GraphicObjectBase[] {
  return owner.getDrawings()
}

/** Returns all drawings that can be connected to the selected ones. */
export function getNearDrawings({ owner, selectedDrawings }: GraphicObjectsController): readonly GraphicObjectBase[] {
  if (owner.drawingsLeavePages !== false) return owner.getDrawings()
  const pages = new Set(selectedDrawings.map(({ selectionPage }) => selectionPage))
  return [...pages].flatMap(page => owner.getDrawings(page))
}

export function maySelect(drawing: GraphicObjectBase): boolean {
  return !drawing.deleted && !isHidden(drawing) && getLock(drawing, 'noSelect') !== true
}

/**
 * Selects the whole text that is edited. If there is none, leaves the selection to `selectDocument` of the owner, or
 * without that function selects all drawings on the same level.
 */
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

/** Whether the text of the selected drawings is protected. */
export function isTextProtected(controller: GraphicObjectsController): boolean {
  const { canEdit, protectsText } = controller.owner
  return !canEdit || protectsText?.call(controller.owner, getSelectedDrawings(controller)) === true
}

/** Whether the given drawings are protected. For an empty list, whether no drawings can be added. */
export function isObjectProtected(
  { owner, selectedDrawings }: GraphicObjectsController,
  drawings: readonly GraphicObjectBase[] = selectedDrawings,
): boolean {
  return !owner.canEdit || owner.protectsObjects?.(drawings) === true
}
