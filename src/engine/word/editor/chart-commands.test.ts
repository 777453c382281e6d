/*
 * Checks how the editor's chart commands change a chart, its embedded workbook and its undo
 * history. Each test inserts a chart with insertChart, and most then edit it through the settings
 * object. Results are read back from the settings, from the chart model, or from workbook cells
 * that cellsIn turns into short texts. putWorkbook embeds a workbook where a test needs one, with
 * formulas or names if required. Several tests undo exactly as many steps as there were successful
 * edits, so a command that records too many steps makes them fail.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { displayedText } from '../../cell/model/cells/displayed-text'
import { Workbook } from '../../cell/model/workbook'
import { readCountedBase64 } from '../../common/base/counted-base64'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { resetEngine } from '../../common/base/reset-engine'
import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { storedTheme } from '../../common/binary/drawing/theme-records'
import { XlsyFileReader } from '../../common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../common/binary/xlsy/xlsy-file-writer'
import { buildTemporaryWorkbook } from '../../common/charts/data/data-workbook'
import { chartFields, CChartDrawing } from '../../common/charts/model/chart-drawing'
import { ChartType } from '../../common/charts/model/types/chart-type'
import { seriesInOrder } from '../../common/charts/model/chart-walks'
import { typedNumbers } from '../../common/charts/model/charts.test-model'
import { CDataSource } from '../../common/charts/model/parts/records'
import { seriesFields } from '../../common/charts/model/parts/series'
import { referencesOf } from '../../common/charts/model/data/chart-references'
import { getPointLabel } from '../../common/charts/model/labels/label-operations'
import { labelOfPoint, linkedTextOf } from '../../common/charts/model/labels/label-text'
import { dataLabelFields } from '../../common/charts/model/parts/data-labels'
import { CLabelText } from '../../common/charts/model/parts/text-part'
import { getCategoryText } from '../../common/charts/model/labels/point-texts'
import { NumberCache, TextCache } from '../../common/charts/model/data/value-cache'
import '../../common/charts/painters/all-painters'
import { getSelectedDrawings } from '../../common/drawing/control/selection/selection'
import { CColorMapping } from '../../common/drawing/format/color-mapping'
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import { drawingsOf } from '../drawings/drawings-manager'
import './chart-commands'
import './selection-format'
import './text-commands'
import { WordEditor } from './word-editor'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Relies on a new chart being selected once it is inserted, because the chart is taken from the
 * selection. The error stops a test early if something else is selected.
 */
function insertChart(type: ChartType): { editor: WordEditor; chart: CChartDrawing } {
  const editor = new WordEditor()
  const settings = editor.zyl_getChartSettings!()!
  settings.putType(type)
  editor.zyl_addChartDrawingObject!(settings)
  const controller = drawingsOf(editor.document)!
  const [chart] = getSelectedDrawings(controller)
  if (!(chart instanceof CChartDrawing)) throw new Error('There is no chart')
  return { editor, chart }
}

/**
 * Lists the existing cells in A1:F9 of the first sheet as texts such as "B2=4.3", or
 * "F1=SUM(B2:B5):20.3" with the formula before its result. Cells that don't exist are left out, so
 * a test can see that one is gone. The range ends at F because there are letters for six columns.
 */
function cellsIn(bytes: Uint8Array): readonly string[] {
  const workbook = new Workbook()
  new XlsyFileReader().read(bytes, workbook)
  const texts: string[] = []
  const [sheet] = workbook.sheets
  sheet!.visitExistingCells(sheet!.getRangeByAddress('A1:F9')!.rectangle, (cell, row, column) => {
    texts.push(`${'ABCDEF'[column]}${row + 1}=${cell.formula ? `${cell.formula.text}:` : ''}${displayedText(cell)}`)
  })
  return texts
}

/** Gives the chart a workbook with its data, these other cells, and defined names. */
function putWorkbook(
  chart: CChartDrawing,
  cells: Readonly<Record<string, string>>,
  names: Readonly<Record<string, string>> = {},
): void {
  const workbook = new Workbook()
  // Starts from a workbook built from the chart's own data, so that the given cells are added to
  // it or replace some of it.
  new XlsyFileReader().read(buildTemporaryWorkbook(chart)!, workbook)
  workbook.history.runAction(0, () => {
    for (const [address, text] of Object.entries(cells)) {
      workbook.sheets[0]!.getRangeByAddress(address)!.setValueText(text)
    }
    for (const [name, reference] of Object.entries(names)) {
      workbook.dependencyGraph.names.edit(undefined, { name, reference, sheetId: undefined, isTable: false })
    }
  })
  chartFields.workbookData.put(chart, new XlsyFileWriter(workbook).write({ form: 'raw' }))
}

test('edits numbers and names of a chart in separate undo steps and updates its embedded workbook', () => {
  const { editor, chart } = insertChart(ChartType.pie)
  putWorkbook(chart, { F1: '=SUM(B2:B5)' })
  const { workbookData } = chart.chartSpace
  const settings = editor.zyl_getChartSettings!()!
  expect(settings.getOwnData()).toMatchObject({
    categories: ['Category 1', 'Category 2', 'Category 3', 'Category 4'],
    series: [{ name: 'Series 1', numbers: ['4.3', '2.5', '3.5', '4.5'] }],
  })
  const errors: unknown[] = []
  editor.zyl_registerCallback('zyl_onError', id => errors.push(id))
  settings.putNumber(0, 1, '12.5')
  // With false as the last argument, a text that isn't a number is turned down without an error.
  // Without that argument such a text reports one. Both leave the number at 3.5.
  settings.putNumber(0, 2, 'a lo', false)
  expect(errors).toEqual([])
  settings.putNumber(0, 2, 'a lot')
  expect(errors).toEqual([c_oZylError.ID.InvalidNumberError])
  settings.putNumber(0, 3, '')
  settings.putSeriesName(0, 'Sales')
  settings.putCategory(0, 'North')
  expect(settings.getOwnData()).toMatchObject({
    categories: ['North', 'Category 2', 'Category 3', 'Category 4'],
    series: [{ name: 'Sales', numbers: ['4.3', '12.5', '3.5', ''] }],
  })
  const cells = cellsIn(chart.chartSpace.workbookData!)
  // The formula is calculated again in the embedded workbook: 4.3 + 12.5 + 3.5 = 20.3, as B5 is
  // empty.
  expect(cells).toEqual(expect.arrayContaining(['A2=North', 'B1=Sales', 'B2=4.3', 'B3=12.5', 'F1=SUM(B2:B5):20.3']))
  expect(cells.join()).not.toContain(',B5=')
  // The cell is empty now, but formulas read it.
  settings.putNumber(0, 3, '1')
  expect(cellsIn(chart.chartSpace.workbookData!)).toEqual(expect.arrayContaining(['B5=1', 'F1=SUM(B2:B5):21.3']))
  // Five edits changed the chart: 12.5, the empty number, Sales, North and 1. The refused texts
  // must not add steps, or five undos wouldn't lead back to the start.
  for (let step = 0; step < 5; step++) editor.zyl_undo()
  expect(chart.chartSpace.workbookData).toEqual(workbookData)
  expect(settings.getOwnData()?.series[0]?.numbers).toEqual(['4.3', '2.5', '3.5', '4.5'])
})

test('a chart shows the results of formulas in its workbook, and keeps the formulas', () => {
  const { editor, chart } = insertChart(ChartType.pie)
  const [series] = seriesInOrder(chart.plotArea)
  // Links the label of the first point to B2, the cell of the first number, so the label must
  // follow when that number is edited.
  const strRef = new CDataSource({ f: 'Sheet1!$B$2', cache: TextCache.of('4.3') })
  dataLabelFields.tx.set(getPointLabel(series!, 0), new CLabelText({ strRef }))
  // Category A5 depends on number B5, which depends on B2 and B3. One typed number therefore has
  // to reach another number, a category and the label.
  putWorkbook(chart, { A5: '="Sum "&B5', B5: '=B2+B3' }, { Towns: 'Sheet1!$A$2:$A$5' })
  const categories = referencesOf(chart).find(({ role }) => role === 'categories')
  // The categories now refer to a name instead of a range, so an edit has to resolve Towns to find
  // cell A2.
  categories!.setText('Towns')
  const settings = editor.zyl_getChartSettings!()!
  const shown = () => {
    const { categories, series: all } = settings.getOwnData()!
    return [...categories, ...all[0]!.numbers, linkedTextOf(labelOfPoint(series!, 0)?.ownLabel)].join()
  }
  const before = shown()
  settings.putNumber(0, 0, '1')
  // B5 becomes 1 + 2.5 = 3.5 and A5 becomes Sum 3.5. The last value is the label linked to B2.
  expect(shown()).toBe('Category 1,Category 2,Category 3,Sum 3.5,1,2.5,3.5,3.5,1')
  settings.putCategory(0, 'North')
  settings.putNumber(0, 1, '2')
  expect(shown()).toBe('North,Category 2,Category 3,Sum 3,1,2,3.5,3,1')
  expect(cellsIn(chart.chartSpace.workbookData!)).toEqual(
    expect.arrayContaining(['A2=North', 'A5="Sum "&B5:Sum 3', 'B2=1', 'B5=B2+B3:3']),
  )
  for (let step = 0; step < 3; step++) editor.zyl_undo()
  expect(shown()).toBe(before)
})

test.each(Object.entries(typedNumbers))(
  'numbers typed into chart data are read according to the language "%s"',
  (language, expected) => {
    const { editor } = insertChart(ChartType.columnClustered)
    const settings = editor.zyl_getChartSettings!()!
    editor.zyl_setLocale(language)
    const shown = Object.keys(expected).map(text => {
      // Starts each case from 7, so that a refused text would leave 7 and not the result of the
      // case before it.
      settings.putNumber(0, 0, '7')
      settings.putNumber(0, 0, text)
      return settings.getOwnData()?.series[0]?.numbers[0]
    })
    expect(shown).toEqual(Object.values(expected))
  },
)

test.each([
  { name: 'texts', texts: ['North', 'South', 'East', 'West'], expected: ['1', '0.5', '3', '4'] },
  { name: 'numbers as texts', texts: ['2', '4', '6', '8.5'], expected: ['2', '0.5', '6', '8.5'] },
  { name: 'no categories', texts: undefined, expected: ['1', '0.5', '3', '4'] },
])('a chart of points that was a line chart with $name gets its own x values', ({ texts, expected }) => {
  const { editor, chart } = insertChart(ChartType.line)
  const settings = editor.zyl_getChartSettings!()!
  for (const series of seriesInOrder(chart.plotArea)) {
    const f = series.categories?.f
    // Without texts this removes the categories. Otherwise the reference stays and the cached
    // texts are replaced.
    seriesFields.cat.set(series, texts && new CDataSource({ f, cache: TextCache.of(...texts) }))
  }
  putWorkbook(chart, {})
  settings.putType(ChartType.scatter)
  const errors = vi.fn<() => void>()
  editor.zyl_registerCallback('zyl_onError', errors)
  const before = settings.getOwnData()?.categories
  // X values must be numbers, so "half" is refused with one error. Names that aren't numbers
  // become positions: North to West give 1 to 4, and the second is then replaced by 0.5. Texts
  // that are numbers, such as 8.5, keep their value.
  settings.putCategory(1, 'half')
  expect([settings.getOwnData()?.categories, errors.mock.calls.length]).toEqual([before, 1])
  settings.putCategory(1, '0.5')
  expect(settings.getOwnData()?.categories).toEqual(expected)
  // The edit has to reach the x values of all three series, not just those of the first.
  const across = seriesInOrder(chart.plotArea).map(({ categories }) => [...(categories?.numbers?.values ?? [])])
  expect(across).toEqual(Array(3).fill(expected.map(Number)))
  editor.zyl_undo()
  expect(settings.getOwnData()?.categories).toEqual(before)
})

test('reads typed dates as dates only if the other values or names are dates', () => {
  const { editor, chart } = insertChart(ChartType.columnClustered)
  const settings = editor.zyl_getChartSettings!()!
  const [first] = seriesInOrder(chart.plotArea)
  // The format code marks these serial numbers as dates. 46023 is 1 January 2026, and the fraction
  // 0.75 is 18:00. A typed 24 December 2025 is eight days earlier, so it is stored as 46015.
  const cache = NumberCache.of([46023, 46024.75], { formatCode: 'd mmm' })
  seriesFields.val.set(first!, new CDataSource({ cache }))
  expect(settings.getOwnData()?.series[0]?.numbers.slice(0, 2)).toEqual(['1/1/2026', '1/2/2026 18:00:00'])
  settings.putNumber(0, 0, '12/24/2025')
  expect(first!.values?.numbers?.at(0)).toBe(46015)
  chartFields.date1904.set(chart, true)
  settings.putNumber(0, 0, '1/2/1904')
  // In the 1904 date system day 0 is 1 January 1904, so 2 January is stored as 1.
  expect(first!.values?.numbers?.at(0)).toBe(1)
  // Years are numbers, not dates.
  seriesFields.cat.set(first!, new CDataSource({ cache: NumberCache.of([2021, 2022]) }))
  settings.putCategory(0, '2023')
  settings.putCategory(1, '1/2')
  expect(settings.getOwnData()?.categories.slice(0, 2)).toEqual(['2023', '1/2'])
})

test("adds and removes series and categories, unless the workbook is in another program's format", () => {
  const { editor, chart } = insertChart(ChartType.columnClustered)
  const settings = editor.zyl_getChartSettings!()!
  const describe = () => settings.getOwnData()!.series.map(({ name, numbers }) => `${name}: ${numbers.join(' ')}`)
  const before = describe()
  settings.putCategoryCount(5)
  settings.putNumber(0, 4, '9')
  settings.addSeries()
  settings.removeSeries(1)
  expect(settings.getOwnData()?.categories.at(-1)).toBe('Category 5')
  // A new series copies the numbers of the last one, here 2 2 3 5 from Series 3. The trailing
  // space comes from the fifth category, which has no number in these series.
  expect(describe()).toEqual(['Series 1: 4.3 2.5 3.5 4.5 9', 'Series 3: 2 2 3 5 ', 'Series 4: 2 2 3 5 '])
  // The workbook keeps no gap where Series 2 was: Series 4 is now the third series, so it goes to
  // column D.
  expect(cellsIn(buildTemporaryWorkbook(chart)!)).toEqual(
    expect.arrayContaining(['B1=Series 1', 'D1=Series 4', 'A6=Category 5', 'B6=9', 'D5=5']),
  )
  // The name "Series 4" is in use.
  settings.removeSeries(0)
  settings.addSeries()
  expect(settings.getOwnData()?.series.map(({ name }) => name)).toEqual(['Series 3', 'Series 4', 'Series 5'])
  settings.putCategoryCount(1)
  expect(describe()[0]).toBe('Series 3: 2')
  // Seven calls changed the chart, one step each: two category counts, one number, two added and
  // two removed series.
  for (let step = 0; step < 7; step++) editor.zyl_undo()
  expect(describe()).toEqual(before)
  chartFields.workbookData.put(chart, Uint8Array.of(0x50, 0x4b, 3, 4, 0))
  expect(settings.getOwnData()).toMatchObject({ canChangeCategories: false, canChangeSeries: false })
})

test('the numbers of a new series are not overwritten by those that were in its cells', () => {
  const { editor, chart } = insertChart(ChartType.scatter)
  const settings = editor.zyl_getChartSettings!()!
  // Later series move up to index 1 after each removal. Missing data counts as no series and ends
  // the loop.
  while ((settings.getOwnData()?.series.length ?? 0) > 1) settings.removeSeries(1)
  const [series] = seriesInOrder(chart.plotArea)
  // The bubble sizes refer to column C, where the values of the second series also go. In a
  // workbook built from the chart, the typed 5 must win in C2, while the chart itself keeps the
  // size 70.
  const sizes = new CDataSource({ f: 'Sheet1!$C$2:$C$4', cache: NumberCache.of([70, 80, 90]) })
  seriesFields.bubbleSize.set(series!, sizes)
  settings.addSeries()
  settings.putNumber(1, 0, '5')
  expect(cellsIn(buildTemporaryWorkbook(chart)!)).toContain('C2=5')
  expect(series!.props.bubbleSize?.numbers?.at(0)).toBe(70)
})

test('the four series of a stock chart are fixed', () => {
  const { editor } = insertChart(ChartType.stock)
  const data = editor.zyl_getChartSettings!()!.getOwnData()
  expect(data).toMatchObject({ canChangeCategories: true, canChangeSeries: false })
})

test('keeps category names with two levels when one is renamed, and when categories or series are added', () => {
  const { editor, chart } = insertChart(ChartType.columnClustered)
  // The first cache is the inner level with a name for each category, and the second is the outer
  // level. Group is stored at index 0 alone but applies to the categories after it too, even to
  // the one added later.
  const cache = [TextCache.of('x', 'y', 'z'), TextCache.from([{ index: 0, value: 'Group' }], { count: 3 })]
  for (const series of seriesInOrder(chart.plotArea)) {
    seriesFields.cat.set(series, new CDataSource({ cache }))
    seriesFields.val.set(series, new CDataSource({ cache: NumberCache.of([1, 2, 3]) }))
  }
  const settings = editor.zyl_getChartSettings!()!
  settings.putCategory(0, 'w')
  settings.putCategoryCount(4)
  settings.addSeries()
  expect(settings.getOwnData()?.categories).toEqual(['w', 'y', 'z', 'Category 4'])
  const { categories } = seriesInOrder(chart.plotArea).at(-1)!
  expect([0, 1, 2, 3].map(index => getCategoryText(categories, index))).toEqual([
    'Group w',
    'Group y',
    'Group z',
    'Group Category 4',
  ])
  // Two levels take columns A and B, so the series start at C and Series 4 is in F. F4 holds its
  // third number, 3, copied from the series before it.
  expect(cellsIn(buildTemporaryWorkbook(chart)!)).toEqual(
    expect.arrayContaining(['A2=Group', 'B2=w', 'B5=Category 4', 'C1=Series 1', 'F1=Series 4', 'F4=3']),
  )
  settings.putCategoryCount(1)
  // The four series names in C1 to F1 come first in the list, so the slice starts with row 2.
  expect(cellsIn(buildTemporaryWorkbook(chart)!).slice(4, 7)).toEqual(['A2=Group', 'B2=w', 'C2=1'])
})

test('replaces a chart in place with the version from an external editor', () => {
  const { editor, chart } = insertChart(ChartType.pie)
  const settings = editor.zyl_getChartSettings!()!
  chart.recalculate()
  const size = [chart.extX, chart.extY]
  // Keeps the size comparison below from passing with sizes that were never calculated.
  expect(size.every(length => length > 50)).toBe(true)
  // Taken before the edits, so it holds the pie with the name Series 1.
  const data = editor.zyl_getChartEditorData!()!
  expect([/^\d+;/.test(data.binary), data.IsChartEx]).toEqual([true, false])
  settings.putSeriesName(0, 'Later')
  settings.changeType(ChartType.line)
  // Content that can't be read must leave the chart alone: after the second replacement is undone,
  // the name is still Later.
  editor.replaceChart!({ ...data, binary: 'nothing' })
  editor.replaceChart!(data)
  expect(settings.getOwnData()?.series[0]?.name).toBe('Series 1')
  expect([chart.deleted, chart.extX, chart.extY]).toEqual([false, ...size])
  editor.zyl_undo()
  expect(settings.getOwnData()?.series[0]?.name).toBe('Later')
})

test('native hosts also receive the theme, the pictures as text and the title of a chart', () => {
  const { editor, chart } = insertChart(ChartType.pie)
  nonVisualFields.cNvPr.set(chart, new CNvCommonProps({ title: 'Sales', descr: 'They rise' }))
  chartFields.clrMapOvr.set(chart, new CColorMapping({ bg1: ThemeColorSlot.dk1 }))
  expect(editor.zyl_getChartEditorData!()).not.toHaveProperty('urls')
  vi.stubGlobal('IS_NATIVE_EDITOR', true)
  const data = editor.zyl_getChartEditorData!()!
  // Restored before the checks, so that a failing one can't leave the global set for later tests.
  vi.unstubAllGlobals()
  expect(data).toMatchObject({ urls: '{}', cTitle: 'Sales', cDescription: 'They rise' })
  const theme = storedTheme.read(readCountedBase64([data.themeBinary!])!)
  expect(theme?.clrScheme).toEqual(editor.document.theme.props.clrScheme)
  expect(readCountedBase64([data.colorMapBinary!])?.readByte()).toBe(1)
})

test('changes the font size of a selected chart as one undo step', () => {
  const { editor, chart } = insertChart(ChartType.columnClustered)
  const size = () => chart.chart?.props.legend?.props.txPr?.ParaPr?.DefaultRunPr?.FontSize
  const { isOfChart, text } = editor.zyl_getSelectionFormat()
  // The legend has its own size of 9, while the selection reports 10. The command moves the legend
  // one step up from its own size, to 10.
  expect([size(), isOfChart, text.FontSize]).toEqual([9, true, 10])
  editor.zyl_changeFontSize(true)
  editor.zyl_setTextProperty('bold', true)
  expect([size(), chart.chartSpace.txPr?.ParaPr?.DefaultRunPr?.Bold]).toEqual([10, true])
  editor.zyl_setTextProperty('color', [255, 0, 0])
  const { Color, Unifill } = chart.chartSpace.txPr?.ParaPr?.DefaultRunPr ?? {}
  // The colour is stored as a fill and Color stays undefined. The selection format turns the fill
  // back into three numbers.
  expect([Color, Unifill?.isEqual(solidFillFromRgb(255, 0, 0)), editor.zyl_getSelectionFormat().color]).toEqual([
    undefined,
    true,
    [255, 0, 0],
  ])
  // One undo for each command: colour, bold and font size. The legend is back at 9 after the last.
  editor.zyl_undo()
  editor.zyl_undo()
  editor.zyl_undo()
  expect(size()).toBe(9)
})
