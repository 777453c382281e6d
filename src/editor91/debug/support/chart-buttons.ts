/** Developer tool with buttons for chart commands that have no screen in the app. They work in every editor. */
import { showAxes, showAxisTitles, showTrendlines } from '../../../engine/common/charts/data/chart-operations'
import { TrendlineType } from '../../../engine/common/charts/model/chart-codes'
import type { CChartDrawing } from '../../../engine/common/charts/model/chart-drawing'
import { seriesInOrder } from '../../../engine/common/charts/model/chart-walks'
import { ChartType } from '../../../engine/common/charts/model/types/chart-type'
import { addErrorBars } from '../../../engine/common/charts/model/data/series-operations'
import '../../../engine/common/charts/painters/all-painters'
import { runSelectionCommand } from '../../../engine/common/drawing/control/commands/command-protocol'
import type { GraphicObjectsController } from '../../../engine/common/drawing/control/controller'
import { type ChartCommands, findSelectedChart } from '../../../engine/common/editor/chart-commands'
import { pageButton } from './page-element'

/**
 * A cancelled prompt gives an empty string, so callers can't tell it from an empty answer.
 */
export const ask = (question: string, proposal = ''): string => prompt(question, proposal) ?? ''

/**
 * All five axes get the same flag, so one press switches them together.
 */
const axisFlags = (isOn: boolean) => ({
  primaryHorizontal: isOn,
  secondaryHorizontal: isOn,
  depth: isOn,
  primaryVertical: isOn,
  secondaryVertical: isOn,
})

/** Runs `step` as one undoable command if exactly one chart is selected. */
export function changeChart(
  controller: GraphicObjectsController | undefined,
  step: (chart: CChartDrawing) => void,
): void {
  // Without a controller or a selected chart, nothing runs and no undo step is made.
  const chart = findSelectedChart(controller)
  if (controller && chart) runSelectionCommand(controller, () => step(chart))
}

/** @param findController returns the controller of the visible drawings */
export function chartButtons(
  editor: Partial<ChartCommands>,
  findController: () => GraphicObjectsController | undefined,
): readonly HTMLButtonElement[] {
  // This is shared by the last two commands below. It is kept after use, so the same data can be
  // brought back several times.
  let edited: ReturnType<ChartCommands['zyl_getChartEditorData']>

  function addChart(): void {
    const settings = editor.zyl_getChartSettings?.()
    const name = ask(`One of ${Object.keys(ChartType).join(', ')}`, 'columnClustered3D')
    // The search compares own keys exactly, so an unknown name, a different case or a cancelled
    // prompt gives undefined. The function then ends before it changes anything.
    const type = Object.entries(ChartType).find(([key]) => key === name)?.[1]
    // The comparison with undefined, instead of a test for a falsy value, also lets a type with
    // the code 0 through.
    if (!settings || type === undefined) return
    settings.putType(type)
    // If a chart was selected, its type has been changed instead.
    if (!settings.drawing) editor.zyl_addChartDrawingObject?.(settings)
  }

  // The controller is looked up at the press and not when the buttons are made, so a command works
  // on the chart that is selected at that time.
  const change = (step: (chart: CChartDrawing) => void) => () => changeChart(findController(), step)

  // The keys are the captions, and their order is the order of the buttons. Each entry of
  // TrendlineType gets a button of its own. Commands that an editor lacks are called with "?." and
  // do nothing there.
  const commands: Readonly<Record<string, () => void>> = {
    'New chart or type': addChart,
    ...Object.fromEntries(
      Object.entries(TrendlineType).map(([name, type]) => [
        `Trend: ${name}`,
        change(chart => showTrendlines(chart, true, { type })),
      ]),
    ),
    'No trend': change(chart => showTrendlines(chart, false)),
    'Error bars': change(({ plotArea }) => seriesInOrder(plotArea).forEach(series => addErrorBars(series))),
    'Axes on': change(chart => showAxes(chart, axisFlags(true))),
    'Axes off': change(chart => showAxes(chart, axisFlags(false))),
    'Axis titles on': change(chart => showAxisTitles(chart, axisFlags(true))),
    'Axis titles off': change(chart => showAxisTitles(chart, axisFlags(false))),
    'Take for another editor': () => (edited = editor.zyl_getChartEditorData?.()),
    'Bring back from there': () => edited && editor.replaceChart?.(edited),
  }
  return Object.entries(commands).map(([name, command]) => pageButton(name, command))
}
