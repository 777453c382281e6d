import type { CellFormat } from '../../format/cell-format'
import { styleCache } from '../../format/style-cache'
import { CellColumnStore, RecordPart } from '../cells/cell-column-store'
import { HiddenLineList } from './hidden-line-list'
import { SheetRow } from './rows-columns'

/** The head of a record: the number of the row's format, and above it these flags. */
const formatMask = 0xffffff
const Flag = {
  Present: 1 << 24,
  HasHeight: 1 << 25,
  CustomHeight: 1 << 26,
  Hidden: 1 << 27,
  Collapsed: 1 << 28,
} as const

/** The second number of a record: the outline level, and above it the height that came with the file, in twips. */
const levelBits = 8
const levelMask = (1 << levelBits) - 1
const twipsPerPoint = 20

/** The rows of a sheet that have a height, a format or marks of their own, packed like cells. */
export class RowStore {
  /** Whole blocks of rows are copied, inserted and removed here. */
  readonly records = new CellColumnStore(() => {
    this.hidden = undefined
  })
  private hidden: HiddenLineList | undefined

  /** -1 when no row has a record. */
  get lastRow(): number {
    return this.records.lastRow
  }

  /** Undefined for a row without a record. `row` is filled and answered; without it a new one is. */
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

  /** Undefined for a row without a record: it is hidden when the sheet's rows are by default. */
  isHidden(index: number): boolean | undefined {
    const head = this.records.getInt(index, RecordPart.Head)
    return head === 0 ? undefined : (head & Flag.Hidden) !== 0
  }

  /** Undefined for a row without a record. */
  getOutlineLevel(index: number): number | undefined {
    const { records } = this
    if (records.getInt(index, RecordPart.Head) === 0) return undefined
    return records.getInt(index, RecordPart.Formula) & levelMask
  }

  /** In points; see `SheetRow.fileHeight`. */
  getFileHeight(index: number): number | undefined {
    const twips = this.records.getInt(index, RecordPart.Formula) >>> levelBits
    return twips > 0 ? twips / twipsPerPoint : undefined
  }

  /** False for a row without a record, which gets none. */
  setHidden(index: number, isHidden: boolean): boolean {
    const { records } = this
    const head = records.getInt(index, RecordPart.Head)
    if (head === 0) return false
    const next = isHidden ? head | Flag.Hidden : head & ~Flag.Hidden
    records.setHead(index, next, records.getInt(index, RecordPart.Formula))
    this.hidden = undefined
    return true
  }

  /** In points, 0 for a hidden row; undefined without a height of its own. The quick way for whoever lays out very many rows. */
  getShownHeight(index: number, areOthersHidden: boolean): number | undefined {
    const head = this.records.getInt(index, RecordPart.Head)
    if (head === 0 ? areOthersHidden : head & Flag.Hidden) return 0
    const height = head & Flag.HasHeight ? this.records.getDouble(index) : 0
    return height > 0 ? height : undefined
  }

  /** How many rows are hidden from `first` up to, and without, `end`. `areOthersHidden`: those without a record are. */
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
