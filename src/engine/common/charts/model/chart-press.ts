import { PointerSelection } from '../../../word/blocks/pointer-selection'
import type { GraphicObjectsController } from '../../drawing/control/controller'
import { EventMode, type PointerAnswer, type PressPlace } from '../../drawing/control/gestures/pointer-state'
import { CPreMoveState } from '../../drawing/control/states/pre-move'
import { CTextSelectState } from '../../drawing/control/states/text-select'
import { startTextEditOfSelection } from '../../drawing/control/text/text-editing'
import { selectionLevel, syncTextCursor } from '../../drawing/control/text/text-target'
import type { CChartDrawing } from './chart-drawing'
import { findPartAt } from './chart-selection'
import type { PaintedPart } from './chart-renderer'

/**
 * Handles a press on a selected chart. The first press on a title, a label or the legend selects this part, and the
 * second press on a title or label edits its text. The first press on a series selects all of it, the second one a
 * point. Returns undefined if the press belongs to the whole chart.
 */
export function pressChart(
  controller: GraphicObjectsController,
  chart: CChartDrawing,
  place: PressPlace,
): PointerAnswer | undefined {
  const { pointer, x, y, page } = place
  const level = selectionLevel(controller)
  const [selected, ...others] = level.selectedDrawings
  const isPlain = pointer.button === 'left' && !pointer.ctrl && !pointer.shift && !pointer.isResting
  const { invertTransform, innerSelection } = chart
  const isQuestion = controller.eventMode === EventMode.Cursor
  const clear = (): void => {
    innerSelection.clear(false)
    setActiveChart(controller, undefined)
  }
  // After a long press, a menu offers to copy or remove the chart, but not a series or an axis.
  if (selected === chart && pointer.isResting && !isQuestion && innerSelection.isFixed) clear()
  if (selected !== chart || others.length > 0 || !isPlain || !invertTransform) return undefined
  const [ownX, ownY] = [invertTransform.mapX(x, y), invertTransform.mapY(x, y)]
  const part = findPartAt(chart, ownX, ownY)
  // The cursor is the same over all painted parts, so they are only looked up for a press.
  const painted = part ? { part } : isQuestion ? undefined : chart.renderer.findPainted?.(ownX, ownY)
  if (!painted) {
    if (!innerSelection.part) return undefined
    if (isQuestion) return { objectId: chart.id, cursor: 'move' }
    clear()
    return undefined
  }

  const text = part === innerSelection.part ? innerSelection.getText() : undefined
  // A selected part without a text cursor can be dragged, which moves the chart.
  if (isQuestion) return text ? { objectId: chart.id, cursor: 'text' } : undefined
  if (text) {
    const selection = new PointerSelection(text)
    selection.press(x, y, 0, { presses: pointer.clickCount, extend: pointer.shift })
    controller.setPointerState(new CTextSelectState(controller, { drawing: chart, selection, x, y, button: 'left' }))
    syncTextCursor(controller)
    controller.owner.selectionChanged()
    return true
  }
  const release = (): void => selectPart(controller, chart, painted, pointer.clickCount > 1)
  controller.setPointerState(new CPreMoveState(controller, { drawing: chart, wasSelected: true, x, y, page, release }))
  return true
}

/** Sets the chart whose parts are selected, on the page or in the entered group. */
function setActiveChart(controller: GraphicObjectsController, chart: CChartDrawing | undefined): void {
  const { activeGroup } = controller
  if (activeGroup) activeGroup.selection.activeChart = chart
  else controller.activeChart = chart
}

function selectPart(
  controller: GraphicObjectsController,
  chart: CChartDrawing,
  { part, index }: PaintedPart,
  isDouble: boolean,
): void {
  const { innerSelection } = chart
  const isSecond = innerSelection.part === part || isDouble
  if (innerSelection.part !== part) innerSelection.clear(false)
  innerSelection.part = part
  innerSelection.pointIndex = isSecond ? index : undefined
  setActiveChart(controller, chart)
  if (isSecond) startTextEditOfSelection(controller)
}
