import { translate } from '../../common/base/translate'
import type { CellColor } from '../format/cell-colors'
import { CellRectangle, columnName } from './cell-rectangle'
import { displayedText } from './cells/displayed-text'
import type { CellPosition } from './sheet-selection'
import type { Worksheet } from './worksheet'

const maximumCaptions = 500

/** Names of columns and rows as the screen shows them. Implemented by the view. */
interface LineNames {
  columnName(column: number): string
  rowName(row: number): string
}

const ordinaryNames: LineNames = { columnName, rowName: row => String(row + 1) }

export interface SortDialogLevel {
  /** Position in the range of the column or row to sort by. */
  readonly key: number
  readonly isDescending?: boolean
  /** Colour by which cells are sorted instead of by value. `value` is undefined for cells without a colour. */
  readonly color?: { readonly ofText: boolean; readonly value: Readonly<CellColor> | undefined }
}

/** Range to sort, with the columns or rows that the sort dialog offers as sort keys. */
export class SortDialogSettings {
  readonly sheet: Worksheet
  readonly range: CellRectangle
  /** Whether rows are sorted by the values in columns. Otherwise columns are sorted by the values in rows. */
  readonly areKeysColumns: boolean
  /** Whether the row above the range (or the column in front of it, if rows are the sort keys) contains headers. */
  readonly hasHeaders: boolean
  /**
   * Captions of the sort keys, by their positions in the range. In a large range only the first 500 keys and those used
   * by a level have one.
   */
  captions: string[] = []
  levels: SortDialogLevel[] = []
  isCaseSensitive = false
  /** Cells that were selected before `range` was selected. */
  selection: CellRectangle | undefined
  activeCell: CellPosition | undefined
  private readonly names: LineNames

  constructor(
    sheet: Worksheet,
    range: CellRectangle,
    { areKeysColumns = true, hasHeaders = false, names = ordinaryNames } = {},
  ) {
    this.sheet = sheet
    this.range = range
    this.areKeysColumns = areKeysColumns
    this.hasHeaders = hasHeaders
    this.names = names
  }

  /** Fills `captions`. With `keepsPositions`, only the existing captions are updated. */
  buildCaptions({ keepsPositions = false } = {}): void {
    const { range, areKeysColumns, captions } = this
    if (keepsPositions && captions.length > 0) {
      for (const position of captions.keys()) if (position in captions) captions[position] = this.captionOf(position)
    } else {
      const count = areKeysColumns ? range.width : range.height
      this.captions = Array.from({ length: Math.min(count, maximumCaptions) }, (_, i) => this.captionOf(i))
    }
    for (const { key } of this.levels) this.captions[key] ??= this.captionOf(key)
  }

  /** Returns the text of the header cell or, if there is none, the name of the column or row. */
  captionOf(position: number): string {
    const { sheet, range, areKeysColumns, hasHeaders, names } = this
    const column = range.c1 + (areKeysColumns ? position : 0)
    const row = range.r1 + (areKeysColumns ? 0 : position)
    const header = hasHeaders
      ? sheet.visitCell(row - Number(areKeysColumns), column - Number(!areKeysColumns), cell =>
          cell ? displayedText(cell) : '',
        )
      : ''
    if (header !== '') return header
    const name = areKeysColumns
      ? `${translate('Column')} ${names.columnName(column)}`
      : `${translate('Row')} ${names.rowName(row)}`
    return hasHeaders ? `(${name})` : name
  }
}
