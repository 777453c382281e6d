/*
 * Checks that slicers, their caches and their panels keep working together after saving, opening,
 * copying and deleting. Most tests start from `slicedSheet`, which connects a pivot table, a
 * slicer and a panel, and then send the workbook through the writer and reader. The connections
 * are tested by use: a selection is applied to a cache, and the panel or the connected tables must
 * follow. The caches of cubes are built by hand from records instead.
 */
import { beforeEach, expect, test } from 'vitest'
import { copyWorksheet, moveWorksheet } from '../../../cell/model/book/workbook-sheets'
import { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { clearRange } from '../../../cell/model/range/range-clear'
import { removeRows } from '../../../cell/model/structure/insert-delete'
import { PivotSheet } from '../../../cell/pivot/layout/pivot-sheets.test-model'
import { pivotWorkbook } from '../../../cell/pivot/pivot.test-model'
import { pivotFieldSource } from '../../../cell/pivot/slicer/pivot-slicers'
import { connectedTables, pivotItemValues } from '../../../cell/pivot/slicer/sliced-field'
import { addSlicer, addSlicerCache, replaceSlicer } from '../../../cell/pivot/slicer/slicer-changes'
import { olapRecords, SlicerCacheInfo, SlicerInfo } from '../../../cell/pivot/slicer/slicer-records'
import { applySelection } from '../../../cell/pivot/slicer/slicer-selection'
import { SlicerShape } from '../../../cell/pivot/slicer/slicer-shape'
import { insertDrawingIntoSheet } from '../../../cell/model/drawings/sheet-drawings'
import { drawingFields, transformFields } from '../../drawing/objects/drawing-props'
import { readCopiedSheet, sheetPayload } from '../../clipboard/sheet-payload'
import { resetEngine } from '../../base/reset-engine'
import './pivot-records'
import './registrations'
import './slicer-forms'
import { XlsyFileWriter } from './xlsy-file-writer'
import { reopen } from './reopened-workbook.test-model'

beforeEach(resetEngine)

/** Returns a pivot table with a slicer and the slicer's panel, which can be on the sheet with the source. */
function slicedSheet({ isOnSource = false } = {}): PivotSheet {
  // The pivot table brings two sheets: first the source data, then the report.
  const pivot = new PivotSheet({ rows: [0] })
  const sheet = isOnSource ? pivot.data : pivot.sheet
  const { name } = addSlicer(sheet, pivotFieldSource(pivot.sheet, { row: 2, column: 0 }, 'Region')!)
  const panel = new SlicerShape()
  // The panel finds its slicer by this name alone, so it must be the name that `addSlicer`
  // returned.
  drawingFields.slicerName.set(panel, name)
  transformFields.extX.set(panel, 40)
  transformFields.extY.set(panel, 40)
  insertDrawingIntoSheet(sheet, panel)
  return pivot
}

test('slicers stay connected to their pivot tables when sheets move before and after saving', () => {
  const { workbook } = slicedSheet()
  // The report moves in front of its source before saving and back behind it after opening.
  // References that followed the position of a sheet would then lead to the source.
  moveWorksheet(workbook, 1, 0)
  const opened = reopen(workbook)
  moveWorksheet(opened, 0, 1)
  const again = reopen(opened)
  const [cache] = again.slicerCaches
  expect(connectedTables(again, cache!).map(({ sheet }) => sheet.name)).toEqual(['Report'])
  const values = pivotItemValues(again, cache!)!
  expect(values.map(({ text }) => text)).toEqual(['East', 'North', 'South'])
  // Only North stays visible, which filters the table through the cache of the twice reopened
  // workbook.
  applySelection(
    again,
    cache!,
    values.map(value => ({ ...value, visible: value.text === 'North' })),
  )
  // After the second move the report is again the sheet with index 1.
  const panel = again.sheets[1]!.drawings.list[0]
  expect(panel instanceof SlicerShape && panel.shown?.isFiltered).toBe(true)
})

test('slicers of a copied sheet filter the pivot tables of the copy', () => {
  const { workbook, sheet } = slicedSheet()
  copyWorksheet(workbook, sheet)
  // The copy comes after the source and the report, so its index is 2. Its slicer has a cache of
  // its own, the second one in the workbook.
  const copy = workbook.sheets[2]!
  const [, cache] = workbook.slicerCaches
  expect(connectedTables(workbook, cache!).map(table => table.sheet)).toEqual([copy])
  const values = pivotItemValues(workbook, cache!)!
  const result = applySelection(
    workbook,
    cache!,
    values.map(value => ({ ...value, visible: value.text === 'East' })),
  )
  expect(result).toEqual({})
  // Lists the texts of the visible buttons of the first panel. A sheet without a slicer panel
  // gives an empty list.
  const shownIn = ({ drawings }: Worksheet): string[] => {
    const [panel] = drawings.list
    const shown = panel instanceof SlicerShape ? panel.shown?.values : undefined
    return shown?.flatMap(({ text, visible }) => (visible ? text : [])) ?? []
  }
  // Selecting East through the cache of the copy leaves all three buttons of the original visible.
  expect([shownIn(sheet), shownIn(copy)]).toEqual([['East', 'North', 'South'], ['East']])
})

test('a slicer whose pivot tables were deleted keeps its buttons, but cannot be used', () => {
  // Slicer and panel are on the sheet with the source, because the rows of the report are removed
  // below and would take them along.
  const { workbook, sheet } = slicedSheet({ isOnSource: true })
  // Sums up the cache and panel in three values: the number of pivot tables the cache refers to,
  // the texts of the buttons, and whether the panel is disabled.
  const describe = ({ slicerCaches, sheets }: Workbook) => {
    const panel = sheets[0]!.drawings.list[0]
    const { values = [], isDisabled } = (panel instanceof SlicerShape && panel.shown) || {}
    return [slicerCaches[0]?.pivotTables?.length, values.map(({ text }) => text).join(), isDisabled]
  }
  expect(describe(workbook)).toEqual([1, 'East,North,South', false])
  removeRows(sheet, 0, 9)
  // In memory the cache still refers to the deleted table, which lets undo bring the connection
  // back.
  expect(describe(workbook)).toEqual([1, 'East,North,South', true])
  // The reference to the deleted table is dropped on saving. As none is left, the list is missing
  // after opening rather than empty.
  expect(describe(reopen(workbook))).toEqual([undefined, 'East,North,South', true])
  workbook.history.undo()
  // The undo runs in the original workbook, which the save in between must not have changed.
  expect(describe(reopen(workbook))).toEqual([1, 'East,North,South', false])
})

test('slicer caches of OLAP cubes are saved unchanged, and a slicer keeps the name of a missing cache', () => {
  const { workbook, sheet } = slicedSheet()
  const { OlapData, OlapItem, OlapLevel, OlapRange, OlapSelection, OlapSelections } = olapRecords
  const items = [new OlapItem({ n: '[2024]', c: '2024', nd: true, parents: ['[All]', '[Years]'] })]
  const ranges = [new OlapRange({ startItem: 0, items })]
  // The id is larger than 2,147,483,647, the highest signed number of 32 bits, so it only survives
  // if it is stored without a sign.
  const olap = new OlapData({
    pivotCacheId: 4_000_000_000,
    levels: [new OlapLevel({ uniqueName: '[Year]', sourceCaption: 'Year', count: 1, sortOrder: 1, ranges })],
    selections: new OlapSelections({ count: 1, selections: [new OlapSelection({ n: '[2024]', parents: ['[All]'] })] }),
  })
  const cube = new SlicerCacheInfo({ name: 'Slicer_Year', sourceName: 'Year', olap, hideList: ['(All)'] }).share()
  addSlicerCache(workbook, cube)
  replaceSlicer(sheet, undefined, new SlicerInfo({ name: 'Year', cache: 'Slicer_Year', level: 1 }))
  // No cache has this name. The slicer must still be saved with it, in contrast to one whose cache
  // is lost.
  replaceSlicer(sheet, undefined, new SlicerInfo({ name: 'Lost', cache: 'Slicer_Lost' }))
  const opened = reopen(workbook)
  expect(opened.slicerCaches.find(({ name }) => name === 'Slicer_Year')?.isEqual(cube)).toBe(true)
  expect(opened.sheets[1]!.slicers.map(({ name, cache }) => [name, cache])).toEqual([
    ['Region', 'Slicer_Region'],
    ['Year', 'Slicer_Year'],
    ['Lost', 'Slicer_Lost'],
  ])
  // A second round of saving and opening must not change the bytes.
  expect(new XlsyFileWriter(reopen(opened)).write()).toEqual(new XlsyFileWriter(opened).write())
})

test('the pivot cache of an OLAP cube is saved as long as a slicer uses it', () => {
  const workbook = reopen(pivotWorkbook())
  const sheet = workbook.sheets[1]!
  const olap = new olapRecords.OlapData({ pivotCacheId: 7 })
  addSlicerCache(workbook, new SlicerCacheInfo({ name: 'Slicer_Year', olap }).share())
  replaceSlicer(sheet, undefined, new SlicerInfo({ name: 'Year', cache: 'Slicer_Year' }))
  // Clearing the range deletes the pivot table. The check below expects no table on the sheet, but
  // still one pivot cache in the saved file.
  clearRange(sheet.getRangeByAddress('A1:F6')!, 'all')
  expect([sheet.pivotTables.length, reopen(workbook).pivotCaches.size]).toEqual([0, 1])
})

test('copying a slicer panel also copies its slicer and cache, but no other slicers', () => {
  const { workbook, sheet } = slicedSheet()
  // This second slicer has no panel, so it must be missing from the copy.
  addSlicer(sheet, pivotFieldSource(sheet, { row: 2, column: 0 }, 'Product')!)
  const [panel] = sheet.drawings.list
  panel!.select(0)
  // No cell ranges are given, so the selected panel alone decides what is copied.
  const copied = readCopiedSheet(sheetPayload(sheet, []))!
  expect(copied.slicers.map(each => each.isEqual(sheet.slicers[0]!))).toEqual([true])
  expect(copied.workbook.slicerCaches.map(each => each.isEqual(workbook.slicerCaches[0]!))).toEqual([true])
})

test('of two slicers with the same name, the second one and its panel get a new name', () => {
  const { workbook, sheet } = slicedSheet()
  const panel = new SlicerShape()
  drawingFields.slicerName.set(panel, 'Region')
  insertDrawingIntoSheet(sheet, panel)
  // The same slicer is listed twice to create the clash of names, and the change is kept out of
  // the history.
  workbook.history.withoutRecording(() => (sheet.slicers = [sheet.slicers[0]!, sheet.slicers[0]!]))
  const [, report] = reopen(workbook).sheets
  expect(report!.slicers.map(({ name }) => name)).toEqual(['Region', 'Region 1'])
  // The panels are matched with the slicers by their order: the first keeps Region and the second
  // follows the slicer that became Region 1.
  expect(report!.drawings.list.map(({ props }) => props.slicerName)).toEqual(['Region', 'Region 1'])
})
