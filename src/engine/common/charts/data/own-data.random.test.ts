/*
 * Applies random edits to a chart with a workbook inside it and checks after each one that chart,
 * workbook and a plain model of the data agree. Every edit is made twice, once through the
 * functions under test and once on the model, which is then compared with what the chart reports.
 * The workbook is read back from its bytes, so that references, cells and totals are tested as
 * they would be saved. Undo and redo are checked along the way, and at the end everything is
 * undone to get back the first bytes.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { Workbook } from '../../../cell/model/workbook'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { resetEngine } from '../../base/reset-engine'
import { XlsyFileReader } from '../../binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../binary/xlsy/xlsy-file-writer'
import { buildChartFromSeries } from '../model/build-chart'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { CChartSettings } from '../model/chart-settings'
import { bytesOfChart } from '../model/charts.test-model'
import { referencesOf } from '../model/data/chart-references'
import { ChartType } from '../model/types/chart-type'
import { readReference, skipsHidden } from './cell-references'
import './cell-source'
import {
  addSeries,
  putCategory,
  putNumber,
  putSeriesName,
  readOwnData,
  removeOwnSeries,
  setCategoryCount,
} from './own-data'
import { toGrid } from './range-grid'
import { guessLayout, seriesFromGrid } from './series-from-range'

beforeEach(resetEngine)

interface Layout {
  readonly rows: readonly string[]
  /** Cells that the chart shows. */
  readonly range: string
  /** Place of two sums, each of which must read all numbers before it. */
  readonly totals?: 'below' | 'right'
  /**
   * Row of the sheet to hide. It lies inside the chart's range, so reading the cells has to treat
   * it as the chart does.
   */
  readonly hiddenRow?: number
}

/**
 * The cells around the range are obstacles: totals have to grow with the data, and notes stand
 * where new series or categories might go. In the layout with totals below, the third series has
 * no total, so both layouts with totals have exactly two.
 */
const layouts: Readonly<Record<string, Layout>> = {
  'nothing else': { rows: ['|a|b|c', 'x|1|2|3', 'y|4|5|6', 'z|7|8|9'], range: 'A1:D4' },
  'totals below': {
    rows: ['|a|b|c', 'x|1|2|3', 'y|4|5|6', 'z|7|8|9', 'Total|=SUM(B2:B4)|=SUM(C2:C4)||note'],
    range: 'A1:D4',
    totals: 'below',
  },
  'totals on the right': {
    rows: ['|x|y|z|w|Total', 'a|1|2|3|4|=SUM(B2:E2)', 'b|4|5|6|7|=SUM(B3:E3)', '', 'note'],
    range: 'A1:E3',
    totals: 'right',
  },
  'a hidden row': { rows: ['|a|b', 'x|1|2', 'y|3|4', 'z|5|6', 'w|7|8'], range: 'A1:C5', hiddenRow: 2 },
}

function openChart({ rows, range, hiddenRow }: Layout): { chart: CChartDrawing; history: Workbook['history'] } {
  const workbook = testWorkbook({ Data: rows })
  const [sheet] = workbook.sheets
  // Hidden before the grid is read and the workbook is written, so that the chart and the stored
  // bytes both know of it.
  if (hiddenRow !== undefined) setRowsHidden(sheet!, true, hiddenRow)
  const grid = toGrid([sheet!.getRangeByAddress(range)!])!
  const series = seriesFromGrid(grid, guessLayout(grid), ChartType.line)
  const chart = buildChartFromSeries(series, new CChartSettings({ type: ChartType.line }))!
  chartFields.workbookData.put(chart, new XlsyFileWriter(workbook).write({ form: 'raw' }))
  // The chart is on no sheet, but its edits run as actions of this history, which is what makes
  // them undoable.
  return { chart, history: workbook.history }
}

interface Expected {
  categories: string[]
  series: { name: string; numbers: string[] }[]
}

/**
 * Copies the lists, because the edits change them in place, and leaves out the flags that say what
 * can be changed.
 */
const copyOf = ({ categories, series }: NonNullable<ReturnType<typeof readOwnData>>): Expected => ({
  categories: [...categories],
  series: series.map(({ name, numbers }) => ({ name, numbers: [...numbers] })),
})

function change(chart: CChartDrawing, random: Random, data: Expected): string {
  const { categories, series } = data
  const [index, point] = [random.below(series.length), random.below(categories.length)]
  const text = String(random.below(90))
  // Steps named twice are picked more often. Changing the count matters most for the cells, as it
  // can move totals and notes.
  const step = random.pick('add', 'remove', 'count', 'count', 'number', 'number', 'name', 'category')
  if (step === 'add') {
    addSeries(chart)
    // The name is taken from the chart because it depends on the names in use: with b, c and
    // "Series 4", the next number would be 4, but that is taken, so the series becomes "Series 5".
    series.push({ name: readOwnData(chart)!.series.at(-1)!.name, numbers: [...series.at(-1)!.numbers] })
  } else if (step === 'remove') {
    removeOwnSeries(chart, index)
    // The last remaining series can't be removed, so the model keeps it too.
    if (series.length > 1) series.splice(index, 1)
  } else if (step === 'count') {
    const count = 1 + random.below(7)
    setCategoryCount(chart, count)
    // Growing from 3 to 5 adds "Category 4" and "Category 5" with empty numbers. When the count
    // shrinks, only the cut below has an effect.
    while (categories.length < count) categories.push(`Category ${categories.length + 1}`)
    for (const { numbers } of series) while (numbers.length < count) numbers.push('')
    for (const list of [categories, ...series.map(({ numbers }) => numbers)]) list.splice(count)
    return `${step} ${count}`
  } else if (step === 'number') {
    putNumber(chart, index, point, text)
    series[index]!.numbers[point] = text
  } else if (step === 'name') {
    putSeriesName(chart, index, `S${text}`)
    series[index]!.name = `S${text}`
  } else {
    putCategory(chart, point, `C${text}`)
    categories[point] = `C${text}`
  }
  return `${step} ${index} ${point} ${text}`
}

/** Checks that the workbook has the same data as the chart, and that its totals are complete. */
function expectSameCells(chart: CChartDrawing, { totals }: Layout, steps: string): void {
  const workbook = new Workbook()
  new XlsyFileReader().read(chart.chartSpace.workbookData!, workbook)
  const [sheet] = workbook.sheets
  for (const { text, role, cache } of referencesOf(chart)) {
    // The steps are part of both sides so that a failure shows which edits led to it.
    expect([steps, text, readReference(sheet!, text, role, skipsHidden(chart))]).toEqual([steps, text, cache])
  }
  let count = 0
  sheet!.visitExistingCells(sheet!.getRangeByAddress('A1:Z50')!.rectangle, ({ formula }, row, column) => {
    if (!formula) return
    // Rows and columns count from 0 here. A total in row 4 must read rows 1 to 3, for example
    // B2:B4, and after one more category it is in row 5 and must read B2:B5.
    const numbers =
      totals === 'below' ? new CellRectangle(column, 1, column, row - 1) : new CellRectangle(1, row, column - 1, row)
    const text = sheet!.getRangeByIndexes(row, column).getCellFormulaInfo().formula
    expect([steps, text]).toEqual([steps, `=SUM(${numbers.toA1()})`])
    count++
  })
  // Ensures that no total was lost or duplicated, which the checks inside the loop can't notice.
  expect(count).toBe(totals ? 2 : 0)
}

test.each(Object.keys(layouts).flatMap(name => Array.from({ length: 4 }, (_, seed) => [name, seed] as const)))(
  'a chart and its workbook with %s have the same data after random edits, seed %i',
  (name, seed) => {
    const random = new Random(seed)
    const layout = layouts[name]!
    const { chart, history } = openChart(layout)
    const before = bytesOfChart(chart)
    const data = copyOf(readOwnData(chart)!)
    const steps: string[] = []
    for (let count = 0; count < 12; count++) {
      history.runAction(0, () => void steps.push(change(chart, random, data)))
      const told = steps.join(', ')
      expect([told, copyOf(readOwnData(chart)!)]).toEqual([told, data])
      expectSameCells(chart, layout, told)
      if (random.below(4) === 0) {
        const after = bytesOfChart(chart)
        history.undo()
        history.redo()
        expect(bytesOfChart(chart)).toEqual(after)
      }
    }
    // The loop has no body: it undoes step after step until nothing is left to undo.
    while (history.undo());
    expect(bytesOfChart(chart)).toEqual(before)
  },
)
