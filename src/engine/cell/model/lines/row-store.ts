import type { CellFormat } from '../../format/cell-format'
import { styleCache } from '../../format/style-cache'
import { CellColumnStore, RecordPart } from '../cells/cell-column-store'
import { HiddenLineList } from './hidden-line-list'
import { SheetRow } from './rows-columns'

/** Bits of the first number of a record that contain the id of the row's format. The higher bits are flags. */
const formatMask = 0xffffff
const Flag = {
  Present: 1 << 24,
  HasHeight: 1 << 25,
  CustomHeight: 1 << 26,
  Hidden: 1 << 27,
  Collapsed: 1 << 28,
} as const

/**
 * Number of low bits in the second number of a record that contain the outline level. The higher bits are the row
 * height from the file, in twips.
 */
const levelBits = 8
const levelMask = (1 << levelBits) - 1
const twipsPerPoint = 20

/**
 * Rows of a sheet that have their own height, format or other properties. They are stored in the same compact form as
 * cells.
 */
export class RowStore {
  /** Packed records. Used directly to copy, insert and remove whole blocks of rows. */
  readonly records = new CellColumnStore(() => {
    this.hidden = undefined
  })
  private hidden: HiddenLineList | undefined

  /** Index of the last row with a record, or -1 if there is none. */
  get lastRow(): number {
    return this.records.lastRow
  }

  /**
   * Returns the properties of a row, or undefined if it has no record. If `row` is given, it is filled and returned
   * instead of a new object.
   */
  load(index: number, row = new SheetRow(index)): SheetRow | undefined {
    const { records } = this
    const head = records.getInt(index, RecordPart.Head)
    if (head === 0) return undefined
    row.index = index
    row.format = styleCache.getFormat(head & formatMask)
    row.height = head & Flag.HasHeight ? records.getDouble(index) : undefined
    row.customHeight = (head & Flag.CustomHeight) !== 0
    row.hidden = (head & Flag.Hidden) !== 0
    row.collapsed = (head & Flag.Collapsed) !== 0
    row.outlineLevel = records.getInt(index, RecordPart.Formula) & levelMask
    row.fileHeight = this.getFileHeight(index)
    return row
  }

  store(row: SheetRow): void {
    const head =
      (row.format ? styleCache.internFormat(row.format).id : 0) |
      Flag.Present |
      (row.height === undefined ? 0 : Flag.HasHeight) |
      (row.customHeight ? Flag.CustomHeight : 0) |
      (row.hidden ? Flag.Hidden : 0) |
      (row.collapsed ? Flag.Collapsed : 0)
    if (row.hidden !== (this.isHidden(row.index) ?? this.hidden?.areOthersHidden)) this.hidden = undefined
    const fileTwips = Math.round((row.fileHeight ?? 0) * twipsPerPoint)
    this.records.setHead(row.index, head, row.outlineLevel | (fileTwips << levelBits))
    this.records.setDouble(row.index, row.height ?? 0)
  }

  /**
   * Whether the row is hidden. Undefined for a row without a record, which is hidden if the sheet hides rows by
   * default.
   */
  isHidden(index: number): boolean | undefined {
    const head = this.records.getInt(index, RecordPart.Head)
    return head === 0 ? undefined : (head & Flag.Hidden) !== 0
  }

  /** Returns the outline level of a row, or undefined if it has no record. */
  getOutlineLevel(index: number): number | undefined {
    const { records } = this
    if (records.getInt(index, RecordPart.Head) === 0) return undefined
    return records.getInt(index, RecordPart.Formula) & levelMask
  }

  /** Returns the row height from the file in points. See `SheetRow.fileHeight`. */
  getFileHeight(index: number): number | undefined {
    const twips = this.records.getInt(index, RecordPart.Formula) >>> levelBits
    return twips > 0 ? twips / twipsPerPoint : undefined
  }

  /** Hides or shows a row. Returns false if it has no record. None is created. */
  setHidden(index: number, isHidden: boolean): boolean {
    const { records } = this
    const head = records.getInt(index, RecordPart.Head)
    if (head === 0) return false
    const next = isHidden ? head | Flag.Hidden : head & ~Flag.Hidden
    records.setHead(index, next, records.getInt(index, RecordPart.Formula))
    this.hidden = undefined
    return true
  }

  /**
   * Returns the height of a row in points, 0 if it is hidden, or undefined if it has no height of its own. This is a
   * fast method for layouts with very many rows.
   */
  getShownHeight(index: number, areOthersHidden: boolean): number | undefined {
    const head = this.records.getInt(index, RecordPart.Head)
    if (head === 0 ? areOthersHidden : head & Flag.Hidden) return 0
    return this.heightOf(index, head)
  }

  /** Returns the height in points that a row has when it isn't hidden, or undefined if it has no height of its own. */
  getFullHeight(index: number): number | undefined {
    return this.heightOf(index, this.records.getInt(index, RecordPart.Head))
  }

  private heightOf(index: number, head: number): number | undefined {
    const height = head & Flag.HasHeight ? this.records.getDouble(index) : 0
    return height > 0 ? height : undefined
  }

  /**
   * Returns the number of hidden rows from `first` up to but not including `end`. `areOthersHidden` is true if rows
   * without a record are hidden.
   */
  countHidden(first: number, end: number, areOthersHidden: boolean): number {
    if (this.hidden?.areOthersHidden !== areOthersHidden) {
      const others: number[] = []
      for (let row = this.records.firstRow; row <= this.lastRow; row++) {
        if ((this.isHidden(row) ?? areOthersHidden) !== areOthersHidden) others.push(row)
      }
      this.hidden = new HiddenLineList(others, areOthersHidden)
    }
    return this.hidden.count(first, end)
  }

  getFormat(index: number): CellFormat | undefined {
    return styleCache.getFormat(this.records.getInt(index, RecordPart.Head) & formatMask)
  }
}
