/*
 * Saves workbooks with pivot tables, opens them again and compares either the bytes of whole files
 * or the tables, caches and cells that were read. Each test builds its own workbook, so the tests
 * share no state that changes. `reopen` makes the trip through a file, `XlsyFileWriter` gives the
 * bytes, and the undo history leads back to states that were saved earlier. A comparison of bytes
 * also covers parts of the workbook that a test doesn't name. The imports without names are there
 * for what the modules do when they are loaded, such as registering kinds of records.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellFont } from '../../../cell/format/cell-font'
import { CellFormat, CellNumberFormat } from '../../../cell/format/cell-format'
import { readItem, SheetChangeItem, writeItem } from '../../../cell/model/history/change-item'
import { ZylCH } from '../../../cell/model/history/change-kinds'
import { rulesOf } from '../../../cell/model/history/undo-handlers'
import { copyWorksheet, removeWorksheet } from '../../../cell/model/book/workbook-sheets'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { Range } from '../../../cell/model/range/range'
import { clearContents } from '../../../cell/model/range/cell-removal'
import { clearRange } from '../../../cell/model/range/range-clear'
import { renameWorksheet } from '../../../cell/model/sheet-settings'
import {
  deleteCells,
  insertCells,
  insertColumns,
  insertRows,
  removeRows,
} from '../../../cell/model/structure/insert-delete'
import { moveBlock } from '../../../cell/model/structure/move-block'
import { TimelineCache, TimelinePivotTable } from '../../../cell/model/timelines'
import { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { groupSelectedItems } from '../../../cell/pivot/edits/field-grouping'
import { applyFieldSort } from '../../../cell/pivot/edits/field-sort'
import { type PivotEdit, runPivotChange } from '../../../cell/pivot/edits/pivot-change'
import { refreshCache } from '../../../cell/pivot/edits/source-change'
import { PivotSheet } from '../../../cell/pivot/layout/pivot-sheets.test-model'
import { PivotDraft } from '../../../cell/pivot/pivot-draft'
import { findPivotCache, findPivotTable, movedTo, replacePivotCache } from '../../../cell/pivot/pivot-store'
import { toggleItem } from '../../../cell/pivot/sheet/collapse-buttons'
import { addRowField } from '../../../cell/pivot/table/axis-fields'
import { addDataField, applyDataFieldSettings } from '../../../cell/pivot/table/data-fields'
import { withDefaults } from '../../../cell/pivot/table/own-kinds'
import { PivotArea, PivotAreaReference } from '../../../cell/pivot/table/pivot-area'
import { PivotSortType, ShowDataAs } from '../../../cell/pivot/table/pivot-codes'
import { PivotConditionalFormat, PivotFormat } from '../../../cell/pivot/table/pivot-table'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { cacheXml, openCache, pivotWorkbook, placesOf, sourceOf, tableXml } from '../../../cell/pivot/pivot.test-model'
import './pivot-records'
import './registrations'
import { XlsyFileWriter } from './xlsy-file-writer'
import { reopen } from './reopened-workbook.test-model'

/** Index of "East" among the regions in the source of `PivotSheet`. It is the last one. */
const east = 2

test('a workbook with pivot tables is saved unchanged, also after changes around the tables are undone', () => {
  // The workbook goes through a file once before the bytes are taken, so both sides of the
  // comparison come from opened workbooks.
  const opened = reopen(pivotWorkbook())
  const { history, sheets } = opened
  const before = new XlsyFileWriter(opened).write()
  expect(new XlsyFileWriter(reopen(opened)).write()).toEqual(before)
  expect(placesOf(opened)).toEqual([[], ['One A3:B6', 'Two E3:F6']])

  // The apostrophe and the space make this a name that needs quoting in formulas, which is a
  // harder case for the reference to the source.
  renameWorksheet(sheets[0]!, "Ann's data")
  insertRows(sheets[0]!, 0, 1)
  // One row above the tables moves A3:B6 to A4:B7, while the source on the other sheet is moved by
  // the insertion before.
  insertRows(sheets[1]!, 0)
  expect([sourceOf(opened), placesOf(opened)[1]]).toEqual(["Ann's data!A3:D7", ['One A4:B7', 'Two E4:F7']])
  const moved = reopen(opened)
  expect([sourceOf(moved), placesOf(moved)[1]]).toEqual(["Ann's data!A3:D7", ['One A4:B7', 'Two E4:F7']])
  // The loop has no body: it undoes steps until `undo` reports that none is left. The bytes must
  // then be those from before the edits, so nothing of the edits may remain in the tables or their
  // cache.
  while (history.undo());
  expect(new XlsyFileWriter(opened).write()).toEqual(before)
  while (history.redo());
  expect([sourceOf(opened), placesOf(opened)]).toEqual([sourceOf(moved), placesOf(moved)])
})

test('pivot tables that cannot be read stay in the file, and their cells are ordinary cells', () => {
  const workbook = pivotWorkbook()
  const sheet = workbook.sheets[1]!
  const [one, two] = sheet.pivotTables
  // Only the last 40 characters are missing, so the name and the range near the start are still
  // there.
  const damaged = tableXml('Three', 'A20:B23').slice(0, -40)
  const strange = tableXml('Four', 'nowhere')
  // Setting `late` makes a copied table write the given text as its definition, which is how
  // broken definitions get into the file.
  const write = (text: string) => ({ whole: undefined, write: () => new TextEncoder().encode(text) })
  // Each added table is a different case: a definition that is cut off, a range that is no
  // address, a range that shares B4:B6 with table One, and a cache that doesn't exist. The
  // original table Two is left out of the list, so it can't appear in the result.
  sheet.pivotTables = [
    one!,
    ...[damaged, strange, tableXml('Five', 'B4:C9')].map(text =>
      Object.assign(two!.copy(), { late: write(text) }).share(),
    ),
    Object.assign(two!.copy(), { cache: 'missing' }).share(),
  ]
  const opened = reopen(workbook)
  // A definition that is cut off near its end can still be read.
  expect(placesOf(opened)[1]).toEqual(['One A3:B6', 'Three A20:B23'])
  // Saving must also be stable for the tables that weren't read. If their definitions were lost or
  // changed on the second trip, the bytes would differ.
  expect(new XlsyFileWriter(reopen(opened)).write()).toEqual(new XlsyFileWriter(opened).write())
})

test('a pivot table beside the filters of another one is kept after saving and opening', () => {
  const workbook = pivotWorkbook()
  const [, sheet] = workbook.sheets
  // Two ends in row 9, right above columns D and E of One, which starts in row 10. The ranges
  // touch but share no cell, so neither table may be dropped as overlapping.
  const ranges = ['A10:F12', 'D8:E9'].map(address => CellRectangle.fromA1(address)!)
  sheet!.pivotTables = sheet!.pivotTables.map((table, i) => movedTo(table, ranges[i]!))
  expect(placesOf(reopen(workbook))[1]).toEqual(['One A10:F12', 'Two D8:E9'])
})

test('a pivot table without cells is filled when it is opened if its file asks for a refresh', () => {
  const workbook = pivotWorkbook()
  const [, report] = workbook.sheets
  // Reads A3:A6, the first column of table One.
  const firstColumn = ({ sheets }: Workbook) =>
    [2, 3, 4, 5].map(row => sheets[1]!.visitCell(row, 0, cell => cell?.text))
  // Must be taken before `filledAfter` runs, because that clears these cells in the same workbook.
  const before = firstColumn(workbook)
  const filledAfter = (xml: string): Workbook => {
    workbook.history.withoutRecording(() => {
      replacePivotCache(workbook, findPivotCache(workbook, 'cache'), openCache(workbook, xml))
      // The rectangle is given as first column, first row, last column and last row, so this is
      // A1:F10, which covers both tables. Their definitions stay, and only the contents of the
      // cells go.
      clearContents(report!, new CellRectangle(0, 0, 5, 9))
    })
    return reopen(workbook)
  }
  // The counterexample: without the request in the cache definition, opening leaves the cells
  // empty.
  expect(firstColumn(filledAfter(cacheXml))).toEqual([undefined, undefined, undefined, undefined])
  const opened = filledAfter(cacheXml.replace(' refreshedBy', ' refreshOnLoad="1" refreshedBy'))
  // The texts must equal those from before the clearing. Filling the cells is part of opening, so
  // it must not leave a step that the user could undo.
  expect([firstColumn(opened), opened.history.canUndo()]).toEqual([before, false])
})

test('the data of a deleted pivot table is not saved, and comes back with undo', () => {
  const opened = reopen(pivotWorkbook())
  // Counts the caches after a trip through a file, because the test is about what gets saved, not
  // about what the open workbook still holds.
  const cachesInFile = (): number => reopen(opened).pivotCaches.size
  const [one, two] = ['A1:B6', 'E1:F6'].map(address => opened.sheets[1]!.getRangeByAddress(address)!)
  clearRange(one!, 'all')
  // Both tables use the same cache. It has to stay in the file while Two still needs it, and goes
  // only with the last table.
  expect(cachesInFile()).toBe(1)
  clearRange(two!, 'all')
  expect(cachesInFile()).toBe(0)
  opened.history.undo()
  expect(cachesInFile()).toBe(1)
})

test('a saved pivot table refers to its formats in the new file, whether it was edited or not', () => {
  const workbook = pivotWorkbook()
  const sheet = workbook.sheets[1]!
  const bold = new CellFormat({ font: new CellFont({ bold: true }), num: new CellNumberFormat({ code: '0.0 "km"' }) })
  const draft = PivotDraft.open(sheet, 'One')!
  draft.table.formats = [withDefaults(PivotFormat, { dxf: bold })]
  draft.table.dataFields = draft.table.dataFields!.map(field => Object.assign(field.copy(), { numFmt: '0.000' }))
  draft.commit()
  // The first trip saves a table that was just edited, the second one a table that was only read.
  // The format must be found in the lists of the new file in both cases.
  const opened = reopen(reopen(workbook))
  const [one, two] = opened.sheets[1]!.pivotTables
  // The table is looked up by the id that it has in the opened workbook, not by the id One that
  // was used before saving.
  const table = findPivotTable(opened.sheets[1]!, one?.id)!
  expect([table.formats?.[0]?.dxf?.isEqual(bold), table.dataFields?.[0]?.numFmt]).toEqual([true, '0.000'])
  // Two was never edited, so its number format shows whether an untouched definition still points
  // to the right entry.
  expect(findPivotTable(opened.sheets[1]!, two?.id)?.dataFields?.[0]?.numFmt).toBe('#,##0.00')
  const cache = findPivotCache(opened, two?.cache)!
  expect([cache.extension?.pivotCacheId, cache.records?.columns?.[3]?.get(2).val]).toEqual([7, 30])
})

test('a reopened pivot table compares and formats the same items as before', () => {
  const pivot = new PivotSheet({ rows: [0] }, undefined, draft => {
    const { table } = draft
    // Formats and comparisons refer to an item by its position in the field's list, while `x` is
    // the index of the value in the cache. East has index 2 there, but may be at another position
    // in this list.
    const baseItem = table.pivotFields![0]!.items!.findIndex(({ x }) => x === east)
    const references = [withDefaults(PivotAreaReference, { field: 0, x: [baseItem] })]
    const pivotArea = withDefaults(PivotArea, { references })
    table.formats = [
      withDefaults(PivotFormat, { dxf: new CellFormat({ font: new CellFont({ bold: true }) }), pivotArea }),
    ]
    table.conditionalFormats = [withDefaults(PivotConditionalFormat, { priority: 1, pivotAreas: [pivotArea] })]
    applyDataFieldSettings(draft, 0, { showDataAs: ShowDataAs.difference, baseField: 0, baseItem })
  })
  // Sorting comes after the references were made, so positions that were right before may now
  // belong to other items.
  pivot.change(draft => applyFieldSort(draft, 0, PivotSortType.descending))
  const [, sheet] = reopen(pivot.workbook).sheets
  const { formats, conditionalFormats, dataFields, pivotFields } = findPivotTable(sheet!, sheet!.pivotTables[0]!.id)!
  const areas = [formats![0]!.pivotArea, conditionalFormats![0]!.pivotAreas![0]]
  const itemIndexes = [...areas.map(area => area!.references![0]!.x![0]!), dataFields![0]!.baseItem!]
  // Each position is followed back to its value instead of being compared with `baseItem`, since
  // the position may change as long as it still means East.
  expect(itemIndexes.map(itemIndex => pivotFields![0]!.items![itemIndex]!.x)).toEqual([east, east, east])
})

test('another user receives a changed pivot table and reads the cache records from the same source', () => {
  const [here, there] = [pivotWorkbook(), pivotWorkbook()]
  // The two workbooks were built separately. Registering the receiver's sheets under the sender's
  // ids lets the ids in the changes find them.
  there.sheets.forEach((sheet, i) => there.sheetsById.set(here.sheets[i]!.id, sheet))
  const draft = PivotDraft.open(here.sheets[1]!, 'One')!
  addRowField(draft, 3)
  draft.commit()
  there.isApplyingCoEditChanges = true
  for (const item of here.history.points.at(-1)!.items) {
    const stream = new MemoryStream()
    // Other items of the step are skipped, so the receiver has only the new table and its own
    // workbook to work from.
    if (!(item instanceof SheetChangeItem) || item.kind.handler !== ZylCH.Pivot.TableReplaced.handler) continue
    // Writing and reading the item puts it through its binary form, so data that isn't written
    // can't reach the other user through a shared object.
    writeItem(stream, item)
    const read = readItem(new BinaryStreamReader(stream.getData()))
    if (!(read instanceof SheetChangeItem)) throw new Error('The change cannot be read')
    const sheet = there.sheetsById.get(read.sheetId ?? '')
    rulesOf(read.kind).apply({ workbook: there, sheet, isUndo: false }, read.data)
  }
  // Both sides are reduced to plain values that can be compared: row fields, number of items in
  // each field, values in the cache and the indexes of record column 3. Fields without stored
  // items give an empty list.
  const [mine, theirs] = [here, there].map(workbook => {
    const { rowFields, pivotFields } = findPivotTable(workbook.sheets[1]!, 'One')!
    const { records, cacheFields } = findPivotCache(workbook, 'cache')!
    const items = cacheFields!.map(({ items: store }) =>
      Array.from({ length: store?.size ?? 0 }, (_, index) => store!.get(index).val),
    )
    return [rowFields, pivotFields?.map(({ items: listed }) => listed?.length), items, records?.columns?.[3]?.indexes]
  })
  expect(theirs).toEqual(mine)
})

test('edits of a pivot table are saved, and each undo step restores the bytes of the previous file', () => {
  const workbook = reopen(new PivotSheet({ rows: [0, 1], columns: [2] }).workbook)
  const { history } = workbook
  const [data, report] = workbook.sheets
  workbook.activeSheetIndex = 1
  const { id = '' } = report!.pivotTables[0]!
  const change = (edit: PivotEdit): unknown => runPivotChange(report!, id, edit)
  // The order matters. Column B is inserted into the source and gets its header in B1 before the
  // cache is refreshed, and the last edits work on the refreshed fields.
  const steps: readonly (() => unknown)[] = [
    () => change(draft => toggleItem(draft, 0, 1)),
    () => insertRows(report!, 0, 1),
    () => renameWorksheet(data!, "Ann's data"),
    () => insertColumns(data!, 1, 1),
    () => data!.getRangeByAddress('B1')!.setValueText('New'),
    () => change(refreshCache),
    () => change(draft => groupSelectedItems(draft, { field: 0, items: new Set([0, 1]) })),
    () => change(draft => void addDataField(draft, 4)),
  ]
  const save = (): Uint8Array => new XlsyFileWriter(workbook).write()
  // Holds the file before the first step and after each of the eight steps, so nine files in all.
  const states = [save()]
  for (const step of steps) {
    step()
    states.push(save())
    expect(new XlsyFileWriter(reopen(workbook)).write()).toEqual(states.at(-1))
  }
  // The last state is left out because the workbook is already in it. The first undo must give the
  // file after seven steps, and the eighth the file from the start.
  for (const state of states.slice(0, -1).toReversed()) {
    history.undo()
    // Whole files are compared, so the same sheet must be active as when the state was saved, even
    // if undoing has switched sheets.
    workbook.activeSheetIndex = 1
    expect(save()).toEqual(state)
  }
  // Eight undos have used up the history, so each edit was recorded as exactly one step, however
  // much it changed.
  expect(history.canUndo()).toBe(false)
})

test('timelines follow a renamed pivot table and drop a deleted one', () => {
  const workbook = pivotWorkbook()
  const pivotTables = ['One', 'Two'].map(name => new TimelinePivotTable({ name, tabId: 2 }))
  workbook.timelineCaches = [new TimelineCache({ pivotTables }).share()]
  const opened = reopen(workbook)
  const [, sheet] = opened.sheets
  const draft = PivotDraft.open(sheet!, sheet!.pivotTables[0]!.id)!
  draft.table.name = 'Mine'
  draft.commit()
  // Columns 4 to 5 and rows 0 to 9 are E1:F10, which contains all of table Two and nothing of One.
  clearRange(new Range(sheet!, new CellRectangle(4, 0, 5, 9)), 'all')
  expect(reopen(opened).timelineCaches[0]?.pivotTables?.map(({ name }) => name)).toEqual(['Mine'])
})

test.each([1, 2, 3, 4, 5, 6])('seed %d: undoing random edits around pivot tables restores the original file', seed => {
  // The seed fixes the whole sequence of edits, so a failing case can be repeated by its number.
  const random = new Random(seed)
  const workbook = reopen(pivotWorkbook())
  const { history } = workbook
  const before = new XlsyFileWriter(workbook).write()
  const area = (): CellRectangle => {
    // The first cell is in columns 0 to 7 and rows 0 to 11. The area is 1 to 6 columns wide and 1
    // to 8 rows high, so it can hit a table wholly, partly or not at all.
    const [column, row] = [random.below(8), random.below(12)]
    return new CellRectangle(column, row, column + random.below(6), row + random.below(8))
  }
  // The first row is below 12 and the last at least 12 when inserting, and below 8 and at least 8
  // when removing, so the two are never in the wrong order. A sheet is removed only while there
  // are more than two. Otherwise that step does nothing.
  const steps: ((sheet: Worksheet) => unknown)[] = [
    sheet => insertRows(sheet, random.below(12), random.below(3) + 12),
    sheet => removeRows(sheet, random.below(8), random.below(8) + 8),
    sheet => insertCells(sheet, area(), random.pick('right', 'down')),
    sheet => deleteCells(sheet, area(), random.pick('left', 'up')),
    sheet =>
      moveBlock(sheet, area(), { row: random.below(20), column: random.below(10) }, { isCopy: random.below(3) === 0 }),
    sheet => clearRange(new Range(sheet, area()), random.pick('contents', 'all')),
    sheet => renameWorksheet(sheet, `Sheet ${random.below(99)}`),
    sheet => workbook.sheets.length > 2 && removeWorksheet(workbook, sheet.index),
    sheet => copyWorksheet(workbook, sheet),
  ]
  // The sheet is picked from the list as it is at that moment, so copied sheets are edited too and
  // removed ones are not.
  for (let step = 0; step < 25; step++) steps[random.below(steps.length)]!(random.pick(...workbook.sheets))
  const after = placesOf(workbook)
  // The second round shows that redoing leaves a history that can be undone completely again.
  for (let round = 0; round < 2; round++) {
    while (history.undo());
    workbook.activeSheetIndex = 0
    expect(new XlsyFileWriter(workbook).write()).toEqual(before)
    while (history.redo());
    expect(placesOf(workbook)).toEqual(after)
  }
})
