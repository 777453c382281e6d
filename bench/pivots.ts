/** Measures pivot tables with much data, and what they cost when a workbook is only opened. */
import '../src/engine/cell/model/registrations'
import '../src/engine/common/binary/xlsy/registrations'
import '../src/engine/common/binary/xlsy/pivot-records'
import { XlsyFileReader } from '../src/engine/common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../src/engine/common/binary/xlsy/xlsy-file-writer'
import { createWorkbook } from '../src/engine/cell/model/book/workbook-opening'
import { createWorksheet } from '../src/engine/cell/model/book/workbook-sheets'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { Cell } from '../src/engine/cell/model/cells/cell'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { Workbook } from '../src/engine/cell/model/workbook'
import { filledCache } from '../src/engine/cell/pivot/cache/fill-cache'
import { PivotCacheDefinition } from '../src/engine/cell/pivot/cache/pivot-cache'
import { sourceOfText } from '../src/engine/cell/pivot/cache/source'
import { applyFieldFilter, getFieldFilterSettings } from '../src/engine/cell/pivot/edits/field-filters'
import { commitPivotDrafts, runPivotChange } from '../src/engine/cell/pivot/edits/pivot-change'
import { PivotDraft } from '../src/engine/cell/pivot/pivot-draft'
import { toggleItem } from '../src/engine/cell/pivot/sheet/collapse-buttons'
import { addColumnField, addRowField } from '../src/engine/cell/pivot/table/axis-fields'
import { addDataField } from '../src/engine/cell/pivot/table/data-fields'
import { newPivotTable } from '../src/engine/cell/pivot/table/new-table'
import { withDefaults } from '../src/engine/cell/pivot/table/own-kinds'
import { measure } from './support/measure'

/**
 * The range A:J in the function that fills a cache covers exactly these ten columns, so the two
 * must change together.
 */
const columns = 10

/** Creates a workbook with ten columns. Half of them contain texts, a few hundred different ones. */
function workbookWith(rows: number): Workbook {
  const workbook = createWorkbook()
  const sheet = workbook.sheets[0]!
  const cell = new Cell(sheet)
  workbook.history.withoutRecording(() => {
    // Row 0 holds the field names, so the loop runs to rows inclusive and writes one row more than
    // there are records.
    for (let row = 0; row <= rows; row++) {
      for (let column = 0; column < columns; column++) {
        // The divisor grows with the column, from 100 different numbers in the first to at most
        // 1,000 in the last. In row 1, column 2 gives 217,377 % 300 = 177 and thus "Item 177",
        // while column 1 gives 112,648 % 200 = 48 and thus the number 6.
        const number = (row * 7919 + column * 104_729) % (100 * (column + 1))
        const text = row === 0 ? `Field ${column}` : `Item ${number}`
        cell.makeNew(row, column, 0).value =
          row === 0 || column % 2 === 0 ? CellValue.text(text) : CellValue.number(number / 8)
        // One cell object serves all positions, so its value must be stored before the next
        // makeNew points it elsewhere.
        cell.store()
      }
    }
  })
  return workbook
}

function read(bytes: Uint8Array): Workbook {
  const workbook = new Workbook()
  new XlsyFileReader().read(bytes, workbook)
  return workbook
}

/**
 * Builds a cache definition with the id "cache" and fills it from the first sheet. The loop over
 * the pivot counts looks for a cache under this same id.
 */
function filled(workbook: Workbook): Readonly<PivotCacheDefinition> {
  const cacheSource = sourceOfText('A:J', workbook.sheets[0]!)
  return filledCache(workbook, withDefaults(PivotCacheDefinition, { id: 'cache', cacheSource }))!
}

const rows = 100_000
const workbook = workbookWith(rows)
measure(`fill a cache with ${rows} rows of ${columns} columns`, () => void filled(workbook), 7)

const sheet = workbook.sheets[0]!
const cache = filled(workbook)
/**
 * The cache goes both into the table and into the draft. The fields are added to the draft first,
 * and the commit then brings the finished table into the workbook, which must happen before the
 * workbook is written.
 */
const draft = new PivotDraft(sheet, newPivotTable(sheet, 'Table', cache, new CellRectangle(12, 2, 14, 20)), cache)
addRowField(draft, 0)
addDataField(draft, 1)
workbook.history.withoutRecording(() => draft.commit())
measure('write the workbook with its records', () => void new XlsyFileWriter(workbook).write({ form: 'raw' }), 3)
const saved = new XlsyFileWriter(workbook).write({ form: 'raw' })
const plain = new XlsyFileWriter(workbookWith(rows)).write({ form: 'raw' })
measure(
  'write the workbook without the pivot table',
  () => void new XlsyFileWriter(workbookWith(rows)).write({ form: 'raw' }),
  3,
)
// Opens the file and then uses the columns of its first cache's records. The next measurement
// reads the same bytes and stops there, so the difference between the two is what using the
// records costs.
measure(
  'read the records of the pivot table from XML',
  () => [...read(saved).pivotCaches.values()][0]!.records!.columns,
  3,
)
measure('open the workbook without using its records', () => void read(saved), 3)
measure('open the workbook without a pivot table', () => void read(plain), 3)

for (const count of [0, 50]) {
  const book = workbookWith(2000)
  const [first] = book.sheets
  book.history.withoutRecording(() => {
    for (let i = 0; i < count; i++) {
      // Takes the cache that the workbook already has under this id, and fills a new one only if
      // there is none. Each table is committed within the loop, before the next round looks for
      // the cache.
      const shared = book.pivotCaches.get('cache') ?? filled(book)
      // Shifts each table by 30, so that the given areas run from 0 to 20, 30 to 50 and so on
      // without touching. The other direction stays at 12 to 14, beyond the ten columns of data.
      const area = new CellRectangle(12, 30 * i, 14, 30 * i + 20)
      const newPivot = new PivotDraft(first!, newPivotTable(first!, `Table ${i}`, shared, area), shared)
      addRowField(newPivot, 0)
      addDataField(newPivot, 1)
      newPivot.commit()
    }
  })
  const bytes = new XlsyFileWriter(book).write({ form: 'raw' })
  measure(`open a sheet with ${count} pivot tables`, () => void read(bytes), 15)
}

// Changes of a large table with 5,000 lines from three row fields, and with two column fields
const large = createWorkbook()
const [source] = large.sheets
/**
 * Numbers of different items in the five fields. The three row fields give 10 * 20 * 25 = 5,000
 * lines, and the two column fields give 3 * 4 = 12 columns. These are 60,000 combinations, so the
 * 100,000 rows contain each at least once.
 */
const counts = [10, 20, 25, 3, 4]
const target = createWorksheet(large, 1, 'Table')
large.history.withoutRecording(() => {
  const cell = new Cell(source!)
  for (let row = 0; row <= rows; row++) {
    for (let column = 0; column <= counts.length; column++) {
      // Treats the row number like a number whose digits have a different base in each column, so
      // that all combinations occur. Row 12,345 has item 5 in column 0, 1,234 % 20 = 14 in column
      // 1, 61 % 25 = 11 in column 2, and then 2 and 0. The column after the last count has no base
      // and holds the numbers to sum up.
      const item =
        Math.floor(row / counts.slice(0, column).reduce((all, count) => all * count, 1)) % (counts[column] ?? 1)
      const value = row === 0 ? `Field ${column}` : column < counts.length ? `Item ${item}` : (row * 7919) % 1000
      cell.makeNew(row, column, 0).value = typeof value === 'string' ? CellValue.text(value) : CellValue.number(value)
      cell.store()
    }
  }
  const empty = withDefaults(PivotCacheDefinition, { id: 'large', cacheSource: sourceOfText('A:F', source!) })
  const records = filledCache(large, empty)!
  const newPivot = new PivotDraft(target, newPivotTable(target, 'Large', records, new CellRectangle(0, 0)), records)
  // The changes measured below find the table by this id.
  newPivot.table.id = 'large'
  for (const field of [0, 1, 2]) addRowField(newPivot, field)
  for (const field of [3, 4]) addColumnField(newPivot, field)
  addDataField(newPivot, 5)
  commitPivotDrafts([newPivot])
})
let turn = 0
measure(
  'filter a table with 5000 lines, and write it',
  () =>
    runPivotChange(target, 'large', draft => {
      const options = getFieldFilterSettings(draft, 3, new CellRectangle(0, 0))!
      turn++
      // Hides one of the three items of field 3, a different one in each turn: index 1, then 2,
      // then 0. Each run therefore really changes the filter. Repeating the same choice could
      // leave nothing to do.
      const values = options.values.map((value, index) => ({ ...value, visible: index !== turn % 3 }))
      applyFieldFilter(draft, 3, { ...options, values, filter: undefined })
    }),
  7,
)
// Works on the table as the filter runs left it. The runs toggle the same item, so each starts
// from the state that the previous one produced.
measure('collapse an item of this table', () => runPivotChange(target, 'large', draft => toggleItem(draft, 1, 7)), 7)
