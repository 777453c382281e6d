import { getSelectionState, setSelectionState } from '../../../../word/blocks/container-states'
import type { SelectionState } from '../../../../word/text/block-element'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { CShapeGroup } from '../../objects/shape/shape-group'
import type { GraphicObjectsController } from '../controller'
import { clearSelection, selectDrawing, selectMember } from './selection'
import { textOf } from '../text/text-target'

interface SelectedDrawing {
  readonly drawing: GraphicObjectBase
  readonly page: number
}

/** Selection on one level: text of a drawing, parts of a chart, or drawings. */
interface LevelEntry {
  readonly text?: SelectedDrawing & { readonly state: SelectionState | undefined }
  readonly chart?: SelectedDrawing & { readonly state: unknown }
  readonly drawings?: readonly SelectedDrawing[]
}

/** Stored selection, used by the undo history and by commands that wait for a lock. */
export interface SelectionEntry extends LevelEntry {
  readonly group?: { readonly drawing: CShapeGroup; readonly page: number; readonly inside: LevelEntry }
  readonly wrapPolygon?: SelectedDrawing
  readonly geometry?: SelectedDrawing
}

const noted = (drawing: GraphicObjectBase): SelectedDrawing => ({ drawing, page: drawing.selectionPage })

function levelSnapshot({
  activeText,
  activeChart,
  selectedDrawings,
}: Pick<GraphicObjectsController, 'activeText' | 'activeChart' | 'selectedDrawings'>): LevelEntry {
  if (activeText) {
    const text = textOf(activeText)
    return { text: { ...noted(activeText), state: text && getSelectionState(text) } }
  }
  if (activeChart) return { chart: { ...noted(activeChart), state: activeChart.innerSelection?.getState() } }
  return { drawings: selectedDrawings.map(noted) }
}

/** Returns the current selection. It is a list, because texts put their own selection states in front of this entry. */
export function takeSelectionSnapshot(controller: GraphicObjectsController): readonly SelectionEntry[] {
  const { activeGroup, activeWrapPolygon, activeGeometry } = controller
  if (activeGroup) {
    return [
      {
        group: { drawing: activeGroup, page: activeGroup.selectionPage, inside: levelSnapshot(activeGroup.selection) },
      },
    ]
  }
  if (activeWrapPolygon) return [{ wrapPolygon: noted(activeWrapPolygon) }]
  if (activeGeometry) return [{ geometry: noted(activeGeometry) }]
  return [levelSnapshot(controller)]
}

/**
 * Restores a selection as far as its objects still exist, and ends all gestures. Drawing tools stay in use, because
 * they don't depend on the selection, and after undoing a pen stroke the user wants to draw the next one.
 */
export function restoreSelectionSnapshot(
  controller: GraphicObjectsController,
  entries: readonly SelectionEntry[],
  index = entries.length - 1,
): void {
  if (!controller.pointerState.restState) {
    controller.endGesture()
  }
  clearSelection(controller)
  const entry = entries[index]
  if (!entry) return
  const { group, wrapPolygon, geometry } = entry
  const select = ({ drawing, page }: SelectedDrawing): boolean => {
    if (drawing.deleted || drawing.group) return false
    selectDrawing(controller, drawing, page)
    return true
  }
  if (group) {
    if (!select(group)) return
    const { drawing: outer, inside } = group
    controller.activeGroup = outer
    restoreLevel(outer.selection, inside, ({ drawing, page }) => {
      if (drawing.deleted || !outer.allDrawings.includes(drawing)) return false
      selectMember(controller, outer, drawing, page)
      return true
    })
  } else if (wrapPolygon) {
    if (select(wrapPolygon)) controller.activeWrapPolygon = wrapPolygon.drawing
  } else if (geometry) {
    if (select(geometry)) controller.activeGeometry = geometry.drawing
  } else restoreLevel(controller, entry, select)
}

function restoreLevel(
  level: Pick<GraphicObjectsController, 'activeText' | 'activeChart'>,
  { text, chart, drawings = [] }: LevelEntry,
  select: (selected: SelectedDrawing) => boolean,
): void {
  if (text && select(text)) {
    const content = textOf(text.drawing)
    // If the text was removed by undo, only its shape is selected.
    if (!content) return
    level.activeText = text.drawing
    if (text.state) setSelectionState(content, text.state)
  } else if (chart && select(chart)) {
    level.activeChart = chart.drawing
    chart.drawing.innerSelection?.setState(chart.state)
  } else for (const selected of drawings) select(selected)
}
