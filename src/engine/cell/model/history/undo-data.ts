/**
 * Data of recorded workbook changes, used for undo and sent to other users. They are immutable. An operation that needs
 * other data registers its own class for them.
 */
import { bool, int32, Kind, list, nested, record, string } from '../../../common/base/records/records'
import type { ReferenceMove } from '../../formula/changes/reference-shift'
import { CellAlignment } from '../../format/cell-alignment'
import { CellBorder } from '../../format/cell-border'
import { CellFill } from '../../format/cell-fill'
import { CellFont } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import { rectangle, rectangles } from '../rectangle-kinds'
import type { CellBlock } from '../structure/cell-block'
import type { LinkedBook } from '../book/workbook-links'
import type { Worksheet } from '../worksheet'
import { KeptHere, registerDataClass, registerDataRecords } from './data-classes'
import { moveBound, moveButtonId, moveRange } from './data-transforms'
import { anything } from './typed-values'

/** Kind of property with whole numbers in a range. The check is necessary because other users could send any number. */
class LimitedNumber extends Kind<number> {
  readonly write = int32.write
  readonly read = int32.read
  private readonly least: number
  private readonly most: number

  constructor(least: number, most: number) {
    super()
    this.least = least
    this.most = most
  }

  override fromPlain(plain: unknown): number | undefined {
    const value = int32.fromPlain(plain)
    return value !== undefined && value >= this.least && value <= this.most ? value : undefined
  }
}

const rowIndex = new LimitedNumber(0, lastSheetRow)
const columnIndex = new LimitedNumber(0, lastSheetColumn)
/** Index of a row or column, or -1 for all of them. */
const lineIndex = new LimitedNumber(-1, lastSheetRow)

/** Data that contain positions of rows or columns. */
export interface MovingData {
  /** Returns the data with the new positions from `places`, or the same object if nothing moves. */
  transform(sheetId: string, places: PlaceMap): MovingData
}

/** Data of a change that can be reversed by a change of the same kind. */
export interface ReversibleData {
  /** Returns the data of the reverse change. */
  reverse(): ReversibleData
}

/** Value before and after a change. Either can be undefined. */
export class UndoDataFromTo<Value = unknown> extends record({
  from: anything,
  to: anything,
  /** Id of the changed object, if there are several. */
  id: string,
}) {
  declare from: Value | undefined
  declare to: Value | undefined

  reverse(): UndoDataFromTo<Value> {
    return fromTo(this.to, this.from, this.id)
  }
}

/** Creates the data of a change from one value to another. `id` identifies the changed object if there are several. */
export function fromTo<Value>(from: Value | undefined, to: Value | undefined, id?: string): UndoDataFromTo<Value> {
  return new UndoDataFromTo<Value>({ from, to, id })
}

// Workbook

export class SheetAddedData extends record({
  position: int32,
  name: string,
  sheetId: string,
  /** Id of the sheet that was copied. */
  sourceId: string,
  /** Names of the tables in a copied sheet, in the order of the original tables. */
  tableNames: list(string),
  /** Clipboard text of a sheet that was copied from another workbook. */
  clipboardText: string,
  /** Whether an existing sheet was moved. */
  isMoved: bool,
  sheet: new KeptHere<Worksheet>(),
}) {}

export class SheetRemovedData extends record({
  position: int32,
  sheetId: string,
  isMoved: bool,
  sheet: new KeptHere<Worksheet>(),
}) {}

/** Change of the list of links to other workbooks: a link was added, removed or replaced. */
export class LinkChangedData extends record({ position: int32, from: anything, to: anything }) {
  declare from: LinkedBook | undefined
  declare to: LinkedBook | undefined
}

// Rows, columns and blocks of cells

/**
 * Cells that a change has deleted, overwritten or moved off the sheet. Undo restores them. Every redo stores them
 * again, because the cells have new formula objects by then.
 */
export class LostCells {
  block: CellBlock | undefined

  constructor(block: CellBlock | undefined) {
    this.block = block
  }
}

/** Position of inserted or deleted cells. */
export class BoundsData extends record({
  r1: rowIndex,
  r2: rowIndex,
  c1: columnIndex,
  c2: columnIndex,
  lost: new KeptHere<LostCells>(),
}) {
  static of({ r1, r2, c1, c2 }: CellRectangle, lost?: LostCells): BoundsData {
    return new BoundsData({ r1, r2, c1, c2, lost })
  }

  get range(): CellRectangle {
    const { r1 = 0, r2 = 0, c1 = 0, c2 = 0 } = this
    return new CellRectangle(c1, r1, c2, r2)
  }

  transform(sheetId: string, places: PlaceMap): BoundsData {
    const { r1, r2, c1, c2 } = this.range
    const row = (bound: number): number => moveBound(bound, index => places.row(sheetId, index))
    const column = (bound: number): number => moveBound(bound, index => places.column(sheetId, index))
    const moved = new BoundsData({ r1: row(r1), r2: row(r2), c1: column(c1), c2: column(c2), lost: this.lost })
    return moved.isEqual(this) ? this : moved
  }
}

/** Change of the order of rows or columns in a range. The row or column `from[i]` moves to `to[i]`. */
export class ReorderData extends record({
  range: rectangle,
  from: list(rowIndex),
  to: list(rowIndex),
  byColumns: bool.default(false),
  /** Former cells. Undefined if reversing the order is sufficient for undo. */
  lost: new KeptHere<LostCells>(),
}) {
  reverse(): ReorderData {
    const { range, from, to, byColumns } = this
    return new ReorderData({ range, from: to, to: from, byColumns })
  }

  transform(sheetId: string, places: PlaceMap): ReorderData {
    const { range, from, to, byColumns, lost } = this
    const line = (index: number): number => (byColumns ? places.column(sheetId, index) : places.row(sheetId, index))
    const moved = new ReorderData({
      range: range && moveRange(range, sheetId, places),
      from: from?.map(line),
      to: to?.map(line),
      byColumns,
      lost,
    })
    return moved.isEqual(this) ? this : moved
  }
}

export class RangeMovedData extends record({
  from: rectangle,
  to: rectangle,
  /** Id of the sheet to which the cells were moved, or undefined if it is the same sheet. */
  targetSheetId: string,
  /** Whether the cells were copied, so that the source has kept them. */
  isCopy: bool.default(false),
  lost: new KeptHere<LostCells>(),
}) {
  reverse(): RangeMovedData {
    const { from, to, targetSheetId, isCopy } = this
    return new RangeMovedData({ from: to, to: from, targetSheetId, isCopy })
  }

  transform(sheetId: string, places: PlaceMap): RangeMovedData {
    const { from, to, targetSheetId = sheetId, isCopy, lost } = this
    const moved = new RangeMovedData({
      from: from && moveRange(from, sheetId, places),
      to: to && moveRange(to, targetSheetId, places),
      targetSheetId: this.targetSheetId,
      isCopy,
      lost,
    })
    return moved.isEqual(this) ? this : moved
  }
}

/** References that were moved from the ranges `from` to the ranges `to`, in the same order and of the same size. */
export class ReferencesMovedData extends record({ from: rectangles, to: rectangles }) {
  get moves(): readonly ReferenceMove[] {
    const { from = [], to = [] } = this
    return from.flatMap((range, i) => (to[i] ? { from: range.normalise(), to: to[i].normalise() } : []))
  }

  reverse(): ReferencesMovedData {
    return new ReferencesMovedData({ from: this.to, to: this.from })
  }

  transform(sheetId: string, places: PlaceMap): ReferencesMovedData {
    const follow = (range: CellRectangle): CellRectangle => moveRange(range, sheetId, places)
    const moved = new ReferencesMovedData({ from: this.from?.map(follow), to: this.to?.map(follow) })
    return moved.isEqual(this) ? this : moved
  }
}

/**
 * Old and new properties of one or more consecutive rows or columns. All of them had the same old properties and have
 * the same new ones. The index -1 represents all rows or columns.
 */
export class LineChangeData<Value = unknown> {
  readonly index: number
  readonly isRow: boolean
  readonly last: number
  readonly from: Value | undefined
  readonly to: Value | undefined

  constructor(index: number, isRow: boolean, from: Value | undefined, to: Value | undefined, last = index) {
    this.index = index
    this.isRow = isRow
    this.last = last
    this.from = from
    this.to = to
  }

  reverse(): LineChangeData<Value> {
    return new LineChangeData(this.index, this.isRow, this.to, this.from, this.last)
  }

  transform(sheetId: string, places: PlaceMap): LineChangeData<Value> {
    const { isRow, from, to } = this
    const index = moveLine(this, sheetId, places)
    const last = moveLine({ index: this.last, isRow }, sheetId, places)
    return index === this.index && last === this.last ? this : new LineChangeData(index, isRow, from, to, last)
  }
}

/** Value of `property` if the whole format has changed. */
export const wholeFormat = -1

/**
 * Old and new value of one part of the format of a row or column. `property` is the index of this part in `CellFormat`.
 */
export class LineFormatData<Value = unknown> {
  readonly index: number
  readonly isRow: boolean
  readonly property: number
  readonly from: Value | undefined
  readonly to: Value | undefined
  /**
   * Whole format before the change, for undo. Null if the row or column had no format, and undefined if it had no
   * record.
   */
  readonly before: CellFormat | null | undefined

  constructor(
    index: number,
    isRow: boolean,
    property: number,
    from: Value | undefined,
    to: Value | undefined,
    before: CellFormat | null | undefined,
  ) {
    this.index = index
    this.isRow = isRow
    this.property = property
    this.from = from
    this.to = to
    this.before = before
  }

  transform(sheetId: string, places: PlaceMap): LineFormatData<Value> {
    const { isRow, property, from, to, before } = this
    const index = moveLine(this, sheetId, places)
    return index === this.index ? this : new LineFormatData(index, isRow, property, from, to, before)
  }
}

function moveLine(
  { index, isRow }: Pick<LineChangeData, 'index' | 'isRow'>,
  sheetId: string,
  places: PlaceMap,
): number {
  if (index < 0) return index
  return isRow ? places.row(sheetId, index) : places.column(sheetId, index)
}

// Cells

/** Old and new contents of a cell, such as its value or its formatted text. */
export class CellChangeData<Value = unknown> {
  readonly row: number
  readonly column: number
  readonly from: Value | undefined
  readonly to: Value | undefined

  constructor(row: number, column: number, from: Value | undefined, to: Value | undefined) {
    this.row = row
    this.column = column
    this.from = from
    this.to = to
  }

  reverse(): CellChangeData<Value> {
    return new CellChangeData(this.row, this.column, this.to, this.from)
  }

  transform(sheetId: string, places: PlaceMap): CellChangeData<Value> {
    const row = places.row(sheetId, this.row)
    const column = places.column(sheetId, this.column)
    if (row === this.row && column === this.column) return this
    return new CellChangeData(row, column, this.from, this.to)
  }
}

/** Old and new value of one part of a cell's format. `property` is the index of this part in `CellFormat`. */
export class CellFormatData<Value = unknown> {
  readonly row: number
  readonly column: number
  readonly property: number
  readonly from: Value | undefined
  readonly to: Value | undefined
  /** Whole format before the change, for undo. Null if the cell had no format, and undefined if there was no cell. */
  readonly before: CellFormat | null | undefined

  constructor(
    row: number,
    column: number,
    property: number,
    from: Value | undefined,
    to: Value | undefined,
    before: CellFormat | null | undefined,
  ) {
    this.row = row
    this.column = column
    this.property = property
    this.from = from
    this.to = to
    this.before = before
  }

  transform(sheetId: string, places: PlaceMap): CellFormatData<Value> {
    const row = places.row(sheetId, this.row)
    const column = places.column(sheetId, this.column)
    if (row === this.row && column === this.column) return this
    return new CellFormatData(row, column, this.property, this.from, this.to, this.before)
  }
}

export class ArrayFormulaData extends record({ range: rectangle, text: string }) {}

// Filters

export class FilterButtonData extends record({ cellId: string, tableName: string }) {}

export class AutoFilterChangeData extends record({ range: rectangle, button: nested(FilterButtonData) }) {
  transform(sheetId: string, places: PlaceMap): AutoFilterChangeData {
    const { range, button } = this
    const moved = this.copy()
    if (range) moved.range = moveRange(range, sheetId, places)
    if (button?.cellId) {
      const { cellId, tableName } = button
      moved.button = new FilterButtonData({ cellId: moveButtonId(cellId, sheetId, places), tableName })
    }
    return moved.isEqual(this) ? this : moved
  }
}

registerDataClass(1, CellRectangle, {
  c1: columnIndex,
  r1: rowIndex,
  c2: columnIndex,
  r2: rowIndex,
  absolute: int32,
})
registerDataClass(
  2,
  LineChangeData,
  { index: lineIndex, isRow: bool, last: lineIndex },
  { from: anything, to: anything },
)
registerDataClass(
  3,
  LineFormatData,
  { index: lineIndex, isRow: bool, property: int32 },
  { from: anything, to: anything, before: new KeptHere<CellFormat>() },
)
registerDataClass(4, CellChangeData, { row: rowIndex, column: columnIndex }, { from: anything, to: anything })
registerDataClass(
  5,
  CellFormatData,
  { row: rowIndex, column: columnIndex, property: int32 },
  { from: anything, to: anything, before: new KeptHere<CellFormat>() },
)
registerDataRecords(6, UndoDataFromTo, SheetAddedData, SheetRemovedData, BoundsData, ReorderData, RangeMovedData)
registerDataRecords(12, ArrayFormulaData, FilterButtonData, AutoFilterChangeData, LinkChangedData)
registerDataRecords(16, ReferencesMovedData)
registerDataRecords(20, CellFormat, CellFont, CellFill, CellBorder, CellAlignment, CellNumberFormat)
