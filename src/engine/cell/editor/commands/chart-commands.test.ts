/*
 * The tests insert charts into small sheets as the gallery does and change them through the
 * settings that the editor hands out. They read the result back as series texts, marks on the
 * cells, or the bytes of the chart. Comparing bytes before a change and after its undo shows that
 * nothing was left behind. The inserted chart is selected afterwards, and the calls that follow
 * rely on that.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { GridlinesChoice, LabelPosition, LegendChoice, TitleChoice } from '../../../common/charts/model/chart-codes'
import type { LiveChartSettings } from '../../../common/charts/data/live-settings'
import { CChartDrawing } from '../../../common/charts/model/chart-drawing'
import { axisTitlesOf } from '../../../common/charts/model/chart-walks'
import { CChartSettings } from '../../../common/charts/model/chart-settings'
import { ChartType } from '../../../common/charts/model/types/chart-type'
import { bytesOfChart, describeData } from '../../../common/charts/model/charts.test-model'
import { labelOfPoint } from '../../../common/charts/model/labels/label-text'
import { CDataLabels, CDataLabelsProps } from '../../../common/charts/model/parts/data-labels'
import { plotFields } from '../../../common/charts/model/parts/plots'
import { getCategoryText } from '../../../common/charts/model/labels/point-texts'
import { seriesDataOf } from '../../../common/charts/model/data/series-data'
import '../../../common/charts/painters/all-painters'
import { zyl_CImgProperty } from '../../../common/drawing/control/commands/interface-records'
import { designsOf } from '../../../common/charts/styles/style-presets'
import { getChartMarks } from '../../view/drawings/chart-marks'
import './chart-commands'
import { TestScreens } from '../spreadsheet.test-model'

/**
 * The last row adds up the others, to 4 and 6. It is there to show whether a chart takes totals
 * for data.
 */
const sales = { Sheet1: ['Month|Sales|Costs', 'Jan|1|2', 'Feb|3|4', 'Sum|=SUM(B2:B3)|=SUM(C2:C3)'] }

/** Inserts a chart in the same way as the gallery. Returns undefined if the selected cells can't be shown in it. */
function insert({ editor, sheet }: TestScreens, type: ChartType): CChartDrawing | undefined {
  // The settings are for a new chart here, hence `true`; the tests call this without an argument
  // to get those of the selected chart. The type has to be set before the check, which judges the
  // range for that type.
  const settings = editor.zyl_getChartSettings!(true)!
  settings.putType(type)
  // The check wants to know whether the series are in rows, the opposite of what the settings
  // tell.
  const error = editor.zyl_checkDataRange!(1, settings.getRange()!, true, !settings.getInColumns(), type)
  if (error !== c_oZylError.ID.No) return undefined
  editor.zyl_addChartDrawingObject!(settings)
  // A new drawing is added at the end of the list, so the last one is the chart just inserted.
  const chart = sheet.drawings.list.at(-1)
  return chart instanceof CChartDrawing ? chart : undefined
}

test('the list around the active cell becomes a chart that shows its changes', async () => {
  const screens = await TestScreens.open(sales)
  screens.select('B2')
  const chart = insert(screens, ChartType.columnClustered)!
  // Just B2 is selected, so the range has to be found. It ends at row 3: the values are 1 and 3,
  // and the sum of 4 in row 4 is left out.
  expect(describeData(chart)).toEqual(['Sales: 1 3', 'Costs: 2 4'])
  screens.editor.workbook.history.runAction(0, () => void screens.sheet.getRangeByAddress('B3')!.setValueText('9'))
  expect(describeData(chart)).toEqual(['Sales: 1 9', 'Costs: 2 4'])
  const settings = screens.editor.zyl_getChartSettings!()!
  expect([settings.getRange(), settings.getInColumns()]).toEqual(['Sheet1!$A$1:$C$3', true])
  // The two steps are the insertion and the change of B3.
  expect(screens.undoAll()).toBe(2)
})

test('a new chart replaces the content of the selected one, which keeps its place and name', async () => {
  const screens = await TestScreens.open(sales)
  const { editor, sheet } = screens
  screens.select('A1:C3')
  const chart = insert(screens, ChartType.columnClustered)!
  // Gives the chart a size that no default would produce by chance, so that it can be recognized
  // after the replacement.
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 70, Height: 40 }))
  const before = bytesOfChart(chart)
  // Taken before the replacement, to be compared with what the chart has afterwards.
  const { nonVisual, spPr } = chart.props
  const newSettings = { type: ChartType.pie, range: 'Sheet1!$A$1:$B$3', inColumns: true, legendPos: LegendChoice.left }
  editor.zyl_addChartDrawingObject!(new CChartSettings(newSettings))
  // The list still holds the same object and no second chart, while its data has shrunk from two
  // series to the one of column B.
  expect([sheet.drawings.list, describeData(chart)]).toEqual([[chart], ['Sales: 1 3']])
  expect([chart.extX, chart.props.spPr.xfrm, chart.props.nonVisual]).toEqual([70, spPr.xfrm, nonVisual])
  expect(editor.zyl_getChartSettings!()).toMatchObject(newSettings)
  editor.zyl_undo()
  expect(bytesOfChart(chart)).toBe(before)
  editor.zyl_redo()
  expect(describeData(chart)).toEqual(['Sales: 1 3'])
  // Inserting, resizing and replacing are a step each.
  expect(screens.undoAll()).toBe(3)
})

test('a scatter chart of dates and numbers has one series, and knows its range', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Date|Sales', '1/1/2026|1', '1/2/2026|2', '1/3/2026|4'] })
  screens.select('A1:B4')
  const chart = insert(screens, ChartType.scatter)!
  // The dates serve as the x values of the points. If they were taken for numbers to show, there
  // would be a second series.
  expect(describeData(chart)).toEqual(['Sales: 1 2 4'])
  expect(screens.editor.zyl_getChartSettings!()!.getRange()).toBe('Sheet1!$A$1:$B$4')
})

test('a stock chart of three days takes its series from the four columns', async () => {
  // Each row is a day and each column a series. "Open" therefore collects the first number of each
  // row: 3, 4 and 5.
  const days = ['1/5/2026|3|6|1|4', '1/6/2026|4|7|2|5', '1/7/2026|5|8|3|6']
  const screens = await TestScreens.open({ Sheet1: ['Day|Open|High|Low|Close', ...days] })
  screens.select('A1:E4')
  expect(describeData(insert(screens, ChartType.stock)!)).toEqual([
    'Open: 3 4 5',
    'High: 6 7 8',
    'Low: 1 2 3',
    'Close: 4 5 6',
  ])
})

test('each setting of a selected chart is a step of its own, and undo restores the chart exactly', async () => {
  const screens = await TestScreens.open(sales)
  screens.select('A1:C3')
  const chart = insert(screens, ChartType.columnClustered)!
  const before = bytesOfChart(chart)
  const settings = screens.editor.zyl_getChartSettings!()!
  // From here to the gridlines there are six changes, each recorded by itself. The loop below
  // counts on exactly that number.
  settings.changeType(ChartType.line)
  settings.putTitle(TitleChoice.overlay)
  settings.putLegendPos(LegendChoice.leftOverlay)
  // Giving the labels a position also switches the values on, which is why `showVal` is expected
  // below though nothing sets it.
  settings.putDataLabelsPos(LabelPosition.r)
  settings.putVertAxisLabel(1)
  settings.putHorGridLines(GridlinesChoice.both)
  expect(settings).toMatchObject({
    type: ChartType.line,
    title: TitleChoice.overlay,
    legendPos: LegendChoice.leftOverlay,
    showVal: true,
    dataLabelsPos: LabelPosition.r,
  })
  expect(settings.getAxis('vertical')).toMatchObject({ title: 1, gridlines: GridlinesChoice.both })
  // If this setting is missing in a file, titles cover the plot in other programs.
  expect(axisTitlesOf(chart.plotArea).map(({ props }) => props.overlay)).toEqual([false])
  // Two series can't make a stock chart. The change is refused with an error and adds no step, so
  // it doesn't count for the undo loop.
  settings.changeType(ChartType.stock)
  expect(screens.errors).toEqual(['StockChartError'])
  for (let step = 0; step < 6; step++) screens.editor.workbook.history.undo()
  expect(bytesOfChart(chart)).toBe(before)
  // After the six undos the insertion is the one step that remains.
  expect(screens.undoAll()).toBe(1)
})

test('a chart with one series has no legend until it gets more series or becomes a pie chart', async () => {
  const screens = await TestScreens.open(sales)
  // Makes a new chart from A1:B3 each time, which has the one series "Sales", and applies the
  // change to it. The result tells whether a legend object exists, not where it stands.
  const hasLegend = (type: ChartType, change?: (settings: LiveChartSettings) => void): boolean => {
    screens.select('A1:B3')
    const chart = insert(screens, type)!
    change?.(screens.editor.zyl_getChartSettings!()!)
    return chart.chart!.props.legend !== undefined
  }
  const { columnClustered, line, pie } = ChartType
  // A pie chart gets its legend despite the single series.
  expect([columnClustered, line, pie].map(type => hasLegend(type))).toEqual([false, false, true])
  // Choosing a design must not bring in a legend that the chart didn't have.
  expect(hasLegend(line, settings => settings.putStyle(designsOf(line)[2]!))).toBe(false)
  expect(hasLegend(line, settings => settings.changeType(pie))).toBe(true)
  // Column C adds the series "Costs", and with the second series the legend appears.
  expect(hasLegend(line, settings => settings.putRange('Sheet1!$A$1:$C$3'))).toBe(true)
  expect(
    hasLegend(line, settings => {
      settings.putRange('Sheet1!$A$1:$C$3')
      // The legend that came with the second series is removed on purpose. Changing the type
      // afterwards must respect this, although the chart still has two series.
      settings.putLegendPos(LegendChoice.none)
      settings.changeType(columnClustered)
    }),
  ).toBe(false)
})

test('all texts of a selected chart can be made larger, and its title stays the largest', async () => {
  const screens = await TestScreens.open(sales)
  screens.select('A1:C3')
  // The two parts are held here and their sizes read anew on each call, so the test also needs the
  // changes to keep these objects in place.
  const { title, legend } = insert(screens, ChartType.line)!.chart!.props
  const sizes = () => [title, legend].map(part => part?.props.txPr?.ParaPr?.DefaultRunPr?.FontSize)
  expect([screens.editor.zyl_getSelectionFormat()?.fontSize, sizes()]).toEqual([10, [14, 9]])
  // The chart counts as size 10, so setting 12 adds 2 to every text: the title goes from 14 to 16
  // and the legend from 9 to 11.
  screens.editor.zyl_setCellProperty('fontSize', 12)
  expect(sizes()).toEqual([16, 11])
  // This moves each text to its own next size, not by a common amount: 16 becomes 18, but 11
  // becomes 12.
  screens.editor.zyl_changeFontSize(true)
  expect(sizes()).toEqual([18, 12])
})

test('no labels are left when they are switched off, whatever they have shown', async () => {
  const screens = await TestScreens.open(sales)
  screens.select('A1:B3')
  const chart = insert(screens, ChartType.pie)!
  const [plot] = chart.plotArea!.plots
  // Puts labels on the plot directly, with percentages and names but no values. Settings that
  // looked for values alone would miss them.
  plotFields.dLbls.put(plot!, new CDataLabels(new CDataLabelsProps({ showPercent: true, showCatName: true })))
  const settings = screens.editor.zyl_getChartSettings!()!
  expect([settings.hasLabels, settings.dataLabelsPos]).toEqual([true, LabelPosition.bestFit])
  // Undefined as the position takes away the labels with everything they show, so that no text is
  // left for the first point.
  settings.putDataLabelsPos(undefined)
  expect([settings.hasLabels, labelOfPoint(plot!.series[0]!, 0)]).toEqual([false, undefined])
})

test('the cells of a chart can be changed and are marked, and its rows and columns can be swapped', async () => {
  const screens = await TestScreens.open(sales)
  screens.select('A1:C3')
  const chart = insert(screens, ChartType.columnClustered)!
  const marks = () => getChartMarks(chart).map(({ range, colorIndex }) => `${colorIndex}: ${range.toA1()}`)
  // The number before each range is its color index: 1 for the names of the series, 2 for the
  // categories, 0 for the values.
  expect(marks()).toEqual(['1: B1:C1', '2: A2:A3', '0: B2:C3'])
  const settings = screens.editor.zyl_getChartSettings!()!
  const before = bytesOfChart(chart)
  // With the series in rows, "Jan" and "Feb" become names, so A2:A3 and B1:C1 trade their colors.
  // The values keep theirs.
  settings.putInColumns(false)
  expect(describeData(chart)).toEqual(['Jan: 1 2', 'Feb: 3 4'])
  expect(marks()).toEqual(['1: A2:A3', '2: B1:C1', '0: B2:C3'])
  settings.putInColumns(true)
  expect(bytesOfChart(chart)).toBe(before)
  settings.putRange('Sheet1!$B$2:$B$3')
  // A bare column of numbers has neither a name nor categories. The series is called "undefined"
  // in the description, and a single mark remains.
  expect([describeData(chart), marks()]).toEqual([['undefined: 1 3'], ['0: B2:B3']])
  settings.putRange('nothing')
  expect(screens.errors).toEqual(['ChartReferenceError'])
})

// Each row gives the role, the typed text, the series afterwards and the error. A refused text
// leaves "Sales: 1 3" as it was. B2 and C3 together give 1 and 4, while the block B2:C3 is refused
// for not being a single line. An empty text is an error for values but fine for categories, and a
// name without an equals sign is taken literally.
test.each([
  ['values', '=Sheet1!$B$2:$B$3', 'Sales: 1 3', ''],
  ['values', '(Sheet1!$B$2,Sheet1!$C$3)', 'Sales: 1 4', ''],
  ['values', '={7,8,9}', 'Sales: 7 8 9', ''],
  ['values', 'Sheet1!$B$2:$C$3', 'Sales: 1 3', 'ChartLineError'],
  ['values', 'Sheet1!$A$2:$A$3', 'Sales: 1 3', 'ChartReferenceError'],
  ['values', "'Other, sheet'!$B$2", 'Sales: 1 3', 'ChartSheetError'],
  ['values', '', 'Sales: 1 3', 'DataRangeError'],
  ['categories', '', 'Sales: 1 3', ''],
  ['name', '=Sheet1!$C$1', 'Costs: 1 3', ''],
  ['name', '="Sum"', 'Sum: 1 3', ''],
  ['name', 'Some text', 'Some text: 1 3', ''],
] as const)('setting the %s of a series to "%s" results in "%s"', async (role, text, expected, error) => {
  const screens = await TestScreens.open(sales)
  screens.select('A1:B3')
  const chart = insert(screens, ChartType.columnClustered)!
  screens.editor.zyl_getChartSettings!()!.putSeriesReference(0, role, text)
  expect([describeData(chart), screens.errors]).toEqual([[expected], error ? [error] : []])
})

test('typed categories can be texts', async () => {
  const screens = await TestScreens.open(sales)
  screens.select('A1:B3')
  const chart = insert(screens, ChartType.columnClustered)!
  const settings = screens.editor.zyl_getChartSettings!()!
  const categories = () => [0, 1].map(index => getCategoryText(seriesDataOf(chart)[0]?.categories, index, chart))
  // One list can mix texts and numbers; the 5 comes back as the text "5".
  settings.putSeriesReference(0, 'categories', '={"North",5}')
  expect(categories()).toEqual(['North', '5'])
  settings.putSeriesReference(0, 'categories', '={2025,2026}')
  expect(categories()).toEqual(['2025', '2026'])
  expect(screens.errors).toEqual([])
})

test('a chart from an external editor shows the current content of its cells', async () => {
  const screens = await TestScreens.open(sales)
  screens.select('A1:B3')
  const chart = insert(screens, ChartType.columnClustered)!
  const { editor, sheet } = screens
  // Fetched before the cell changes, so the data in it is out of date when it is handed back
  // below.
  const edited = editor.zyl_getChartEditorData!()!
  editor.workbook.history.runAction(0, () => void sheet.getRangeByAddress('B2')!.setValueText('99'))
  const before = bytesOfChart(chart)
  editor.replaceChart!({ ...edited, workbookBinary: 'AAAA' })
  // The cells win over the returned data: B2 shows 99. The workbook that came along isn't kept in
  // the chart either, as its data is in the sheet.
  expect([describeData(chart), chart.chartSpace.workbookData]).toEqual([['Sales: 99 3'], undefined])
  editor.zyl_undo()
  expect(bytesOfChart(chart)).toBe(before)
  editor.zyl_redo()
  expect(describeData(chart)).toEqual(['Sales: 99 3'])
})

test('every design of a chart has a different picture', async () => {
  const screens = await TestScreens.open(sales)
  insert(screens, ChartType.pie)
  const designs = await screens.editor.zyl_getChartDesigns!()!
  expect(new Set(designs.map(({ picture }) => picture)).size).toBe(designs.length)
  // Without this, an empty list would pass the comparison above, since 0 pictures equal 0 designs.
  expect(designs.length).toBeGreaterThan(3)
})
