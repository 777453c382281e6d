import { getSelectionState, setSelectionState } from '../../../word/blocks/container-states'
import type { SelectionState } from '../../../word/text/block-element'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { CShapeGroup } from '../objects/shape-group'
import type { GraphicObjectsController } from './controller'
import { clearSelection, selectDrawing, selectMember } from './selection'
import { textOf } from './text-target'

interface SelectedDrawing {
  readonly drawing: GraphicObjectBase
  readonly page: number
}

/** What is selected on one level: the text of a drawing, parts of a chart, or drawings. */
interface LevelEntry {
  readonly text?: SelectedDrawing & { readonly state: SelectionState | undefined }
  readonly chart?: SelectedDrawing & { readonly state: unknown }
  readonly drawings?: readonly SelectedDrawing[]
}

/** What was selected, as the history and waiting commands keep it. */
export interface SelectionEntry extends LevelEntry {
  readonly group?: { readonly drawing: CShapeGroup; readonly page: number; readonly inside: LevelEntry }
  readonly wrapPolygon?: SelectedDrawing
  readonly geometry?: SelectedDrawing
}

const noted = (drawing: GraphicObjectBase): SelectedDrawing => ({ drawing, page: drawing.selectionPage })

function takeLevel({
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

/** A list, since texts put what they hold in front of it. */
export function takeSelectionSnapshot(controller: GraphicObjectsController): readonly SelectionEntry[] {
  const { activeGroup, activeWrapPolygon, activeGeometry } = controller
  if (activeGroup) {
    return [
      { group: { drawing: activeGroup, page: activeGroup.selectionPage, inside: takeLevel(activeGroup.selection) } },
    ]
  }
  if (activeWrapPolygon) return [{ wrapPolygon: noted(activeWrapPolygon) }]
  if (activeGeometry) return [{ geometry: noted(activeGeometry) }]
  return [takeLevel(controller)]
}

/**
 * Selects again what is still there, and ends every gesture. Only drawing tools go on: what they draw is about no drawing that is
 * selected, and whoever takes back a stroke of the pen wants to draw the next one.
 */
export function restoreSelectionSnapshot(
  controller: GraphicObjectsController,
  entries: readonly SelectionEntry[],
  index = entries.length - 1,
): void {
  if (!controller.pointerState.restState) {
    controller.clearPendingTracks()
    controller.clearActiveTracks()
    controller.setPointerState()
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
    // A text that was taken back leaves its shape selected.
    if (!content) return
    level.activeText = text.drawing
    if (text.state) setSelectionState(content, text.state)
  } else if (chart && select(chart)) {
    level.activeChart = chart.drawing
    chart.drawing.innerSelection?.setState(chart.state)
  } else for (const selected of drawings) select(selected)
}
