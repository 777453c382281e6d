/** Changes the formats of all cells in a range at once. The history has a single change for any number of cells. */
import { bool, list, record } from '../../../common/base/records/records'
import { countScriptStep } from '../../../common/base/script-limits'
import { CellFormat } from '../../format/cell-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { type FormatHolder, type FormatProperty, StyleManager } from '../../format/style-manager'
import { CellRectangle } from '../cell-rectangle'
import { formatIdAt, hasContentAt, putFormatId } from '../cells/cell'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import { ZylCH } from '../history/change-kinds'
import { KeptHere, registerDataClass, registerDataRecords } from '../history/data-classes'
import { moveRangeOf } from '../history/data-transforms'
import { InstanceOf } from '../history/typed-values'
import { rectangle } from '../rectangle-kinds'
import type { Worksheet } from '../worksheet'

/** Replacement of one format by another. Undefined means that cells have no format of their own. */
class FormatPair {
  readonly from: CellFormat | undefined
  readonly to: CellFormat | undefined

  constructor(from: CellFormat | undefined, to: CellFormat | undefined) {
    this.from = from
    this.to = to
  }
}

export class FormatsChangeData extends record({
  range: rectangle,
  pairs: list(new InstanceOf(FormatPair)),
  /** Whether missing cells are created if their new format differs from that of their row or column. */
  creates: bool.default(false),
  before: new KeptHere<KeptFormats>(),
}) {
  transform(sheetId: string, places: PlaceMap): FormatsChangeData {
    return moveRangeOf(this, sheetId, places)
  }
}

registerDataClass(73, FormatPair, {}, { from: new InstanceOf(CellFormat), to: new InstanceOf(CellFormat) })
registerDataRecords(74, FormatsChangeData)

/** Returns the format with a changed property, or the same format if the change makes no difference. */
export function formatWith<Value>(
  format: CellFormat | undefined,
  property: FormatProperty<Value>,
  value: Value,
): CellFormat | undefined {
  const holder: FormatHolder = { format }
  StyleManager.setFormatProperty(holder, property, value)
  return holder.format === (format ?? DefaultStyles.format) ? format : holder.format
}

/**
 * Changes the formats of cells. `formatFor` returns the new format and is only called once for each different format in
 * the range.
 */
export function changeCellFormats(
  sheet: Worksheet,
  range: CellRectangle,
  formatFor: (before: CellFormat | undefined) => CellFormat | undefined,
  { creates = false } = {},
): void {
  const before = new KeptFormats(sheet, range)
  const pairs: FormatPair[] = []
  let hasChanged: boolean
  try {
    hasChanged = replaceFormats(sheet, range, creates, from => {
      const to = formatFor(from)
      if (to !== from) pairs.push(new FormatPair(from, to))
      return to
    })
  } catch (cause) {
    // The formats that have already changed aren't recorded yet, so undo couldn't restore them.
    before.putBack(sheet)
    throw cause
  }
  if (!hasChanged) return
  const data = new FormatsChangeData({ range, pairs, creates, before })
  sheet.workbook.history.addChange(ZylCH.Cell.FormatsChanged, sheet.id, range, data)
}

/** Repeats a recorded change of formats, for redo and for changes of other users. */
export function changeFormatsAgain(sheet: Worksheet, { range, pairs = [], creates = false }: FormatsChangeData): void {
  const known = new Map(pairs.map(({ from, to }) => [from && styleCache.internFormat(from), to]))
  if (range) replaceFormats(sheet, range, creates, from => (known.has(from) ? known.get(from) : from))
}

/** Replaces the formats of cells. Returns false if no format has changed. */
function replaceFormats(
  sheet: Worksheet,
  { c1, r1, c2, r2 }: CellRectangle,
  creates: boolean,
  formatFor: (before: CellFormat | undefined) => CellFormat | undefined,
): boolean {
  const idOf = (format: CellFormat | undefined): number => (format ? styleCache.internFormat(format).id : 0)
  const next: number[] = []
  const nextOf = (id: number): number => (next[id] ??= idOf(formatFor(styleCache.getFormat(id))))
  let hasChanged = false
  for (let column = c1; column <= (creates ? c2 : Math.min(c2, sheet.cellColumns.length - 1)); column++) {
    const store = sheet.cellColumns[column]
    if (!store && !creates) continue
    const columnId = idOf(sheet.getColumnFormat(column))
    const blankIdAt = (row: number): number => idOf(sheet.getRowFormat(row)) || columnId
    const lastRow = store && !creates ? Math.min(r2, store.lastRow) : r2
    for (let row = store && !creates ? Math.max(r1, store.firstRow) : r1; row <= lastRow; row++) {
      countScriptStep()
      const exists = store?.hasRecord(row) === true
      if (!exists && !creates) continue
      const id = exists ? formatIdAt(store, row) : blankIdAt(row)
      const to = nextOf(id)
      if (to === id) continue
      hasChanged = true
      // The record is deleted if it contains no more information.
      if (exists && to === 0 && !hasContentAt(store, row) && blankIdAt(row) === 0) store.clearRows(row, row + 1)
      else putFormatId(sheet.getCellColumn(column), row, to)
    }
  }
  if (hasChanged) sheet.workbook.dependencyGraph.markFormatsDirty(sheet.id, new CellRectangle(c1, r1, c2, r2))
  return hasChanged
}

const noCell = -1

/** Formats of the cells in a range, which can be restored. */
class KeptFormats {
  private readonly range: CellRectangle
  /**
   * Format ids by column and row, counted from the first cell of the range. Missing cells have `noCell`, and missing
   * columns or rows at the end are left out.
   */
  private readonly columns: readonly Int32Array[]

  constructor(sheet: Worksheet, range: CellRectangle) {
    const { c1, r1, c2, r2 } = range
    this.range = range
    this.columns = sheet.cellColumns.slice(c1, c2 + 1).map(store => {
      const ids = new Int32Array(store ? Math.max(0, Math.min(r2, store.lastRow) - r1 + 1) : 0)
      for (let i = 0; i < ids.length; i++) ids[i] = store?.hasRecord(r1 + i) ? formatIdAt(store, r1 + i) : noCell
      return ids
    })
  }

  putBack(sheet: Worksheet): void {
    const { c1, r1, c2, r2 } = this.range
    for (let column = c1; column <= c2; column++) {
      const ids = this.columns[column - c1]
      sheet.cellColumns[column]?.clearRows(r1 + (ids?.length ?? 0), r2 + 1)
      if (!ids || ids.length === 0) continue
      const store = sheet.getCellColumn(column)
      ids.forEach((id, i) => {
        const row = r1 + i
        if (id !== noCell) putFormatId(store, row, id)
        else if (store.hasRecord(row)) store.clearRows(row, row + 1)
      })
    }
    sheet.workbook.dependencyGraph.markFormatsDirty(sheet.id, this.range)
  }
}
