/** For developers: charts of a sheet, with buttons for what the app has no screen for. They are for the selected chart. */
import '../../engine/cell/editor/chart-commands'
import { drawingsOf } from '../../engine/cell/editor/drawing-commands'
import { showAxes, showAxisTitles, showTrendlines } from '../../engine/common/charts/data/chart-operations'
import { TrendlineType } from '../../engine/common/charts/model/chart-codes'
import type { CChartDrawing } from '../../engine/common/charts/model/chart-drawing'
import { seriesInOrder } from '../../engine/common/charts/model/chart-walks'
import { ChartType } from '../../engine/common/charts/model/chart-type'
import { addErrorBars } from '../../engine/common/charts/model/series-operations'
import '../../engine/common/charts/painters/all-painters'
import { runSelectionCommand } from '../../engine/common/drawing/control/command-protocol'
import { findSelectedChart } from '../../engine/common/editor/chart-commands'
import { harvestRows } from './sample-charts'
import { openSheetPage, pageButton } from './sheet-page'
import { element } from './page-element'

const editor = openSheetPage((_, sheet) => {
  sheet.name = 'Harvest'
  harvestRows.forEach((row, r) => row.forEach((text, c) => void sheet.getRangeByIndexes(r, c).setValueText(text)))
})

const ask = (question: string, proposal = ''): string => prompt(question, proposal) ?? ''

function change(step: (chart: CChartDrawing) => void): void {
  const controller = drawingsOf(editor)?.controller
  const chart = findSelectedChart(controller)
  if (controller && chart) runSelectionCommand(controller, () => step(chart))
}

function addChart(): void {
  const settings = editor.zyl_getChartSettings?.()
  const name = ask(`One of ${Object.keys(ChartType).join(', ')}`, 'columnClustered3D')
  const type = Object.entries(ChartType).find(([key]) => key === name)?.[1]
  if (!settings || type === undefined) return
  settings.putType(type)
  // With a chart selected, it has another type now.
  if (!settings.drawing) editor.zyl_addChartDrawingObject?.(settings)
}

function putReference(role: 'name' | 'categories' | 'values', proposal: string): void {
  const series = Number(ask('Which series?', '1')) - 1
  editor.zyl_getChartSettings?.()?.putSeriesReference(series, role, ask('Cells', proposal))
}

const axisFlags = (isOn: boolean) => ({
  ...{ primaryHorizontal: isOn, secondaryHorizontal: isOn, depth: isOn },
  ...{ primaryVertical: isOn, secondaryVertical: isOn },
})

let edited: ReturnType<NonNullable<typeof editor.zyl_getChartEditorData>>

const commands: Readonly<Record<string, () => void>> = {
  'New chart or type': addChart,
  'Data range'() {
    const settings = editor.zyl_getChartSettings?.()
    settings?.putRange(ask('Cells', settings.getRange()))
  },
  'Rows or columns'() {
    const settings = editor.zyl_getChartSettings?.()
    settings?.putInColumns(!settings.getInColumns())
  },
  'Name of series': () => putReference('name', '=Harvest!$A$2'),
  Categories: () => putReference('categories', '=Harvest!$B$1:$E$1'),
  Values: () => putReference('values', '=Harvest!$B$2:$E$2'),
  ...Object.fromEntries(
    Object.entries(TrendlineType).map(([name, type]) => [
      `Trend: ${name}`,
      () => change(chart => showTrendlines(chart, true, { type })),
    ]),
  ),
  'No trend': () => change(chart => showTrendlines(chart, false)),
  'Error bars': () => change(({ plotArea }) => seriesInOrder(plotArea).forEach(series => addErrorBars(series))),
  'Axes on': () => change(chart => showAxes(chart, axisFlags(true))),
  'Axes off': () => change(chart => showAxes(chart, axisFlags(false))),
  'Axis titles on': () => change(chart => showAxisTitles(chart, axisFlags(true))),
  'Axis titles off': () => change(chart => showAxisTitles(chart, axisFlags(false))),
  'Take for another editor': () => (edited = editor.zyl_getChartEditorData?.()),
  'Bring back from there': () => edited && editor.replaceChart?.(edited),
}

element('commands').append(...Object.entries(commands).map(([name, command]) => pageButton(name, command)))
