/**
 * Developer page with charts on a sheet. Its buttons change the selected chart in ways that have no screen in the app.
 */
import '../../engine/cell/editor/commands/chart-commands'
import { drawingsOf } from '../../engine/cell/editor/commands/drawing-commands'
import { ask, chartButtons } from './support/chart-buttons'
import { element, pageButton } from './support/page-element'
import { harvestRows } from './sample-files/charts'
import { openSheetPage } from './support/sheet-page'

const editor = openSheetPage((_, sheet) => {
  // The references proposed below name this sheet, as in `=Harvest!$A$2`, so both have to change
  // together.
  sheet.name = 'Harvest'
  harvestRows.forEach((row, r) => row.forEach((text, c) => void sheet.getRangeByIndexes(r, c).setValueText(text)))
})

function putReference(role: 'name' | 'categories' | 'values', proposal: string): void {
  // The user counts series from 1 and the settings from 0, so the answer 1 becomes 0.
  const series = Number(ask('Which series?', '1')) - 1
  editor.zyl_getChartSettings?.()?.putSeriesReference(series, role, ask('Cells', proposal))
}

const commands: Readonly<Record<string, () => void>> = {
  'Data range'() {
    const settings = editor.zyl_getChartSettings?.()
    // Without settings, the optional call skips its arguments too, so the question for the cells
    // does not appear.
    settings?.putRange(ask('Cells', settings.getRange()))
  },
  'Rows or columns'() {
    const settings = editor.zyl_getChartSettings?.()
    settings?.putInColumns(!settings.getInColumns())
  },
  'Name of series': () => putReference('name', '=Harvest!$A$2'),
  // Row 1 holds the categories from column B on. Each row below is a series with its name in
  // column A, so the proposals for name and values both point to row 2, the first series.
  Categories: () => putReference('categories', '=Harvest!$B$1:$E$1'),
  Values: () => putReference('values', '=Harvest!$B$2:$E$2'),
}

element('commands').append(
  ...chartButtons(editor, () => drawingsOf(editor)?.controller),
  ...Object.entries(commands).map(([name, command]) => pageButton(name, command)),
)
