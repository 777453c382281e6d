/** Records of a sheet's own settings, its views, and the links, watches and sparklines on its cells. */
import { storedColor } from '../../../cell/format/format-records'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { rectangle, rectangleText, rectangleTexts } from '../../../cell/model/rectangle-kinds'
import { SheetRow } from '../../../cell/model/lines/rows-columns'
import { deepestOutlineLevel } from '../../../cell/model/lines/sheet-outline'
import { SheetHyperlink } from '../../../cell/model/sheet-hyperlink'
import { OutlineProperties, PageSetUpProperties, SheetProperties } from '../../../cell/model/sheet-properties'
import { makeUniqueSheetName } from '../../../cell/model/sheet-names'
import type { SheetSelection } from '../../../cell/model/sheet-selection'
import { FrozenPane, SheetViewRecord } from '../../../cell/model/sheet-view-record'
import { Sparkline, SparklineGroup } from '../../../cell/model/sparklines/sparkline-group'
import { withRowsMoved } from '../../../cell/model/sparklines/sparkline-ranges'
import { insertSheet } from '../../../cell/model/book/workbook-sheets'
import { Worksheet } from '../../../cell/model/worksheet'
import { maxHyperlinkLength } from '../../base/links'
import { objectRegistry } from '../../base/object-registry'
import { propertyList, recordList, recordsOf } from '../../base/records/forms'
import { bool, double, enumeration, int32, nested, record, string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { hasDefaultColumn } from './column-runs'
import type { XlsyOpenContext } from './open-context'
import { storedField, sheetRecords } from './record-kinds'
import {
  cellWatchesNumbers,
  hyperlinkNumbers,
  listEntry,
  outlinePrNumbers,
  pageSetUpPrNumbers,
  paneNumbers,
  selectionNumbers,
  sheetFormatNumbers,
  sheetPrNumbers,
  SheetRecord,
  sheetViewNumbers,
  sparklineGroupNumbers,
  sparklineNumbers,
  worksheetPropNumbers,
  WorksheetsRecord,
} from './record-numbers'
import type { XlsySaveContext } from './save-context'
import { readSheetData } from './sheet-data'
import { allIn, numbered, copyFields } from '../stored-fields'

/** Reads the sheets without their rows and cells, which are read once all sheets exist. */
export function readSheets(context: XlsyOpenContext): void {
  const { reader, stream, workbook } = context
  // The records are read up to the end of the stream's remaining bytes. A record of another type
  // is reported as unknown, and the loop goes on with the next one.
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type !== WorksheetsRecord.Worksheet) return ReadResult.ReadUnknown
    // Skips a number of ids that depends on the sheet's length, so that objects in different versions of a document get
    // different ids.
    if (objectRegistry.isLoading) for (let count = length % 100; count > 0; count--) objectRegistry.newId()
    // The sheet is built for the position after the last one, but joins the workbook only at
    // `insertSheet`. Its records are therefore read while the workbook holds just the earlier
    // sheets, and the name check below can't find the sheet itself.
    const sheet = new Worksheet(workbook, workbook.sheets.length)
    sheetRecords.read(sheet, context)
    // Names have to be unique and not empty. If two records are both called "Data", the first
    // keeps the name and the second gets a new one based on "Sheet".
    if (sheet.name === '' || workbook.getWorksheetByName(sheet.name))
      sheet.name = makeUniqueSheetName(workbook, 'Sheet')
    insertSheet(workbook, sheet)
    return ReadResult.ReadOk
  })
}

// Settings of the sheet

const SheetState = { hidden: 0, veryHidden: 1, visible: 2 } as const

/**
 * Name, id and visibility of a sheet. `ref` is only filled when a selection is copied, and tells
 * the paste which range the payload covers.
 */
class StoredSheetInfo extends record({
  name: string,
  sheetId: int32,
  state: enumeration(SheetState),
  ref: rectangle,
}) {}
const sheetInfo = propertyList(StoredSheetInfo, numbered(worksheetPropNumbers, { ref: rectangleText }))

sheetRecords.register(SheetRecord.WorksheetProp, {
  isCopied: true,
  write(sheet, context) {
    const { stream, sheetIds, selection } = context
    // `isKeptOffMenus` matters only for hidden sheets: a visible sheet is stored as visible
    // whatever this flag says.
    const hiddenState = sheet.isKeptOffMenus ? SheetState.veryHidden : SheetState.hidden
    const info = new StoredSheetInfo({
      name: sheet.name,
      sheetId: sheetIds.get(sheet) ?? 1,
      state: sheet.isHidden ? hiddenState : SheetState.visible,
      ref: selection && context.rangeInPayload(selection.range),
    })
    sheetInfo.write(stream, info)
  },
  read(sheet, context) {
    // A missing state counts as visible, and a missing name leaves the one the sheet already has.
    const { name, sheetId, state = SheetState.visible, ref } = sheetInfo.read(context.stream)
    sheet.name = name ?? sheet.name
    sheet.isHidden = state !== SheetState.visible
    sheet.isKeptOffMenus = state === SheetState.veryHidden
    // Other records refer to sheets by the id in the file, so the id is remembered here. A sheet
    // without one can't be found this way.
    if (sheetId !== undefined) context.sheetsByFileId.set(sheetId, sheet)
    if (context.purpose === 'paste') context.pastedRange = ref?.toA1() ?? context.pastedRange
  },
})

/**
 * Gathers in one record what the sheet keeps in three places: its format, the defaults of all rows
 * and the defaults of all columns.
 */
class StoredSheetFormat extends record({
  baseColWidth: int32,
  defaultColWidth: double,
  outlineLevelCol: int32,
  defaultRowHeight: double,
  customHeight: bool,
  zeroHeight: bool,
  outlineLevelRow: int32,
  /** Outline level of rows without a record. Other programs can't group these rows. */
  outlineLevelOfOtherRows: int32,
}) {}
const sheetFormat = propertyList(StoredSheetFormat, sheetFormatNumbers)

sheetRecords.register(SheetRecord.SheetFormatPr, {
  isCopied: true,
  write(sheet, { stream }) {
    const { format, allRows, allColumns, columns } = sheet
    // Flags that are false and levels of 0 become undefined, so they are left out of the record.
    // `read` treats a missing field as the same default.
    const stored = new StoredSheetFormat({
      baseColWidth: format.baseColumnWidth,
      // If the columns share other settings too, the width is stored with those.
      defaultColWidth: hasDefaultColumn(sheet) ? undefined : allColumns.width,
      outlineLevelCol: highestLevel(columns),
      defaultRowHeight: allRows.height,
      customHeight: allRows.customHeight || undefined,
      zeroHeight: allRows.hidden || undefined,
      outlineLevelRow: highestLevel(rowsOf(sheet)),
      outlineLevelOfOtherRows: allRows.outlineLevel || undefined,
    })
    sheetFormat.write(stream, stored)
  },
  read(sheet, { stream }) {
    const { format, allRows, allColumns } = sheet
    const stored = sheetFormat.read(stream)
    const { baseColWidth = 0, defaultColWidth: width, defaultRowHeight: height } = stored
    if (baseColWidth > 0) format.baseColumnWidth = baseColWidth
    // A size of 0 also hides rows and columns. They get the usual size when they are shown.
    allColumns.width = width || undefined
    // Tests the stored value and not `allColumns.width`, where 0 has already become undefined. A
    // width of 0 gives an undefined width and hidden columns; a missing width gives an undefined
    // width and visible ones.
    allColumns.hidden = width === 0
    allRows.height = height || undefined
    // A height of 0 only says that the rows are hidden, so it never counts as a custom height.
    // With a height of 0 and `customHeight` set, the rows end up hidden, without a height and not
    // custom.
    allRows.customHeight = height !== 0 && (stored.customHeight ?? false)
    allRows.hidden = height === 0 || (stored.zeroHeight ?? false)
    // Limits the level to the range from 0 to `deepestOutlineLevel`, since a payload may hold any
    // integer here.
    allRows.outlineLevel = Math.max(0, Math.min(stored.outlineLevelOfOtherRows ?? 0, deepestOutlineLevel))
  },
})

/**
 * Returns the highest outline level of the rows or columns, or undefined if there are no groups. Other programs use it
 * to make room for the outline buttons.
 */
function highestLevel(lines: Iterable<{ readonly outlineLevel: number } | undefined>): number | undefined {
  // Entries that are undefined count as level 0. Levels 0, 2 and 1 give 2; if all are 0, the
  // result is undefined and the field is not stored.
  let highest = 0
  for (const line of lines) highest = Math.max(highest, line?.outlineLevel ?? 0)
  return highest || undefined
}

/**
 * Yields the settings of the rows without a record, and then each row that has a record. All of the latter are read
 * into the same object, so each one has to be used before the next.
 */
function* rowsOf({ allRows, rows }: Worksheet): Iterable<Readonly<Pick<SheetRow, 'outlineLevel'>>> {
  yield allRows
  const row = new SheetRow(0)
  // `load` fills `row` and tells whether the index has a record, so gaps between records are
  // passed over without a yield.
  for (let index = rows.records.firstRow; index <= rows.lastRow; index++) if (rows.load(index, row)) yield row
}

const sheetPr = recordList(
  SheetProperties,
  numbered(sheetPrNumbers, {
    tabColor: storedColor,
    pageSetUpPr: recordList(PageSetUpProperties, pageSetUpPrNumbers),
    outlinePr: recordList(OutlineProperties, outlinePrNumbers),
  }),
)

sheetRecords.register(SheetRecord.SheetPr, storedField('properties', sheetPr))

// Views and selection

class StoredSelection extends record({ ranges: rectangleTexts, activeIndex: int32, activeCell: rectangleText }) {}

const storedSelection = recordList(StoredSelection, selectionNumbers)

/** A view of the sheet. The selection belongs to the sheet, but is stored with its first view. */
class StoredView extends record({ ...SheetViewRecord.rows, selection: nested(StoredSelection) }) {}
const views = recordsOf(
  listEntry,
  recordList(
    StoredView,
    numbered(sheetViewNumbers, {
      pane: recordList(FrozenPane, numbered(paneNumbers, { topLeftCell: rectangleText })),
      selection: storedSelection,
      topLeftCell: rectangleText,
    }),
  ),
)

sheetRecords.register(SheetRecord.SheetViews, {
  isCopied: true,
  write(sheet, context) {
    // A selection in the context means that cells are being copied. One empty view is then stored,
    // only to carry the selection. Otherwise each view is copied into its stored form.
    const { stream, selection: copied } = context
    const selection = describeSelection(sheet.selection, context)
    // Copied cells don't include the settings of the view.
    const stored = copied ? [new StoredView()] : sheet.views.map(view => copyFields(StoredView, view))
    // Only the view at index 0 receives the selection, which is where `read` looks for it. A sheet
    // without views stores no selection.
    views.write(
      stream,
      stored.map((view, i) => (i === 0 ? Object.assign(view, { selection }) : view)),
    )
  },
  read(sheet, { stream }) {
    const stored = views.read(stream) ?? []
    // The views are rebuilt as plain `SheetViewRecord` objects, so the selection that came with
    // the first one doesn't stay in the sheet's views.
    sheet.views = stored.map(view => copyFields(SheetViewRecord, view).share())
    const selection = stored[0]?.selection
    if (selection) select(sheet.selection, selection)
  },
})

/**
 * Translates the ranges to their places in the payload and drops those that have none. The index
 * and the active cell are passed on unchanged, which is why `select` checks both against the
 * ranges it gets.
 */
function describeSelection(
  { ranges, activeIndex, activeCell }: SheetSelection,
  context: XlsySaveContext,
): StoredSelection {
  return new StoredSelection({
    ranges: ranges.flatMap(range => context.rangeInPayload(range) ?? []),
    activeIndex,
    activeCell: new CellRectangle(activeCell.column, activeCell.row),
  })
}

/**
 * Applies a stored selection as far as it makes sense. An index outside the list falls back to the
 * first range, and without ranges the sheet keeps the selection it has.
 */
function select(selection: SheetSelection, stored: Readonly<StoredSelection>): void {
  const { ranges = [], activeIndex = 0, activeCell } = stored
  const active = ranges[activeIndex] ?? ranges[0]
  if (!active) return
  selection.ranges = ranges
  // `indexOf` gives the index that is really in use after the fallback. With one range and a
  // stored index of 3, range 0 is activated.
  selection.activateRange(ranges.indexOf(active))
  const { r1: row, c1: column } = activeCell ?? active
  // The stored cell is used only if it lies in the active range. For the range A1:B2, a stored B2
  // is taken, while D4 is ignored and the cell stays as `activateRange` left it.
  if (active.containsCell(row, column)) selection.activeCell = { row, column }
}

// Links, watches and sparklines

class StoredHyperlink extends record({ ref: rectangle, address: string, location: string, tooltip: string }) {}
const hyperlinks = recordsOf(listEntry, recordList(StoredHyperlink, numbered(hyperlinkNumbers, { ref: rectangleText })))

sheetRecords.register(SheetRecord.Hyperlinks, {
  isCopied: true,
  write(sheet, context) {
    // Links whose range has no place in the payload are dropped. Longer addresses are cut to
    // `maxHyperlinkLength` characters, and a link with only a location keeps an undefined address.
    const stored = sheet.hyperlinks.all().flatMap(({ range, data: { hyperlink, location, tooltip } }) => {
      const ref = context.rangeInPayload(range)
      const address = hyperlink?.slice(0, maxHyperlinkLength)
      return ref ? new StoredHyperlink({ ref, address, location, tooltip }) : []
    })
    hyperlinks.write(context.stream, stored)
  },
  read(sheet, { stream }) {
    for (const { ref, address, location, tooltip } of hyperlinks.read(stream) ?? []) {
      // An empty address is turned into undefined, so that it counts as no address. An entry
      // without a range, or one that is not valid after its location is resolved, is skipped
      // without stopping the others.
      const link = new SheetHyperlink({ hyperlink: address || undefined, location, tooltip }).resolveLocation()
      if (ref && link.isValid()) sheet.hyperlinks.add(ref, link.share())
    }
  },
})

class StoredWatches extends record({ cells: rectangleTexts }) {}
const watches = recordList(StoredWatches, cellWatchesNumbers)

sheetRecords.register(SheetRecord.CellWatches, {
  write({ watchedCells }, { stream }) {
    // Without watched cells nothing is written into the record, and `read` turns the missing list
    // into an empty one.
    if (watchedCells.length > 0) watches.write(stream, new StoredWatches({ cells: [...watchedCells] }))
  },
  read(sheet, { stream }) {
    // A watch belongs to a single cell, so larger ranges in the payload are ignored.
    sheet.watchedCells = (watches.read(stream).cells ?? []).filter(cell => cell.isOneCell())
  },
})

/**
 * Separates the eight colors from the other fields, because all of them are stored with
 * `storedColor`. A color added to the numbers has to be listed here and in the group's kind below.
 */
const {
  colorSeries,
  colorNegative,
  colorAxis,
  colorMarkers,
  colorFirst,
  colorLast,
  colorHigh,
  colorLow,
  ...otherSparklineFields
} = sparklineGroupNumbers
const sparkline = recordList(Sparkline, numbered(sparklineNumbers, { location: rectangleText }))
const sparklineGroups = recordsOf(
  listEntry,
  recordList(SparklineGroup, {
    ...numbered(otherSparklineFields, { sparklines: recordsOf(listEntry, sparkline) }),
    ...allIn(
      { colorSeries, colorNegative, colorAxis, colorMarkers, colorFirst, colorLast, colorHigh, colorLow },
      storedColor,
    ),
  }),
)

sheetRecords.register(SheetRecord.SparklineGroups, {
  isCopied: true,
  write(sheet, context) {
    // Moves a sparkline to its place in the payload. One without a location, or whose location
    // isn't copied, becomes an empty list, which `flatMap` removes. If hidden rows above it are
    // left out and it moves from row 10 to row 7, its formula is moved by -3 rows.
    const storedSparkline = (each: Readonly<Sparkline>): Sparkline | [] => {
      const location = each.location && context.rangeInPayload(each.location)
      if (!location) return []
      // Copies without hidden rows close up, and so do the numbers in the same rows.
      const formula = withRowsMoved(each.formula, location.r1 - each.location.r1)
      return Object.assign(each.copy(), { location, formula })
    }
    // Works on copies, so that saving or copying leaves the sheet's own groups and sparklines
    // unchanged.
    const stored = sheet.sparklineGroups.map(group =>
      Object.assign(group.copy(), { sparklines: group.sparklines?.flatMap(storedSparkline) }),
    )
    sparklineGroups.write(context.stream, stored)
  },
  read(sheet, { stream }) {
    // Each group gets a new id from the registry on opening, so ids stay unique even if the same
    // payload is read twice.
    sheet.sparklineGroups = (sparklineGroups.read(stream) ?? []).map(group =>
      Object.assign(group.copy(), { id: objectRegistry.newId() }).share(),
    )
  },
})

// Cells

sheetRecords.register(SheetRecord.SheetData, {
  isCopied: true,
  write(sheet, { stream, sheetDataPositions }) {
    // Stores only where the sheet's cells are, not the cells themselves. A sheet without a known
    // position gets 0.
    stream.writeInt32(sheetDataPositions.get(sheet) ?? 0)
  },
  read(sheet, context) {
    // The position has to be read now, while the stream stands at this record. The cells follow
    // once the sheets are read, when formulas can refer to any of them.
    const position = context.stream.readUInt32()
    context.whenSheetsAreRead(() => readSheetData(sheet, context, position))
  },
})
