import { translate } from '../../common/base/translate'
import type { CellColor } from '../format/cell-colors'
import { CellRectangle, columnName } from './cell-rectangle'
import { displayedText } from './cells/displayed-text'
import type { CellPosition } from './sheet-selection'
import type { Worksheet } from './worksheet'

const maximumCaptions = 500

/** How columns and rows are called on the screen: the view knows. */
interface LineNames {
  columnName(column: number): string
  rowName(row: number): string
}

const ordinaryNames: LineNames = { columnName, rowName: row => String(row + 1) }

export interface SortDialogLevel {
  /** The position of the column, or the row, in the range. */
  readonly key: number
  readonly isDescending?: boolean
  /** Cells with this colour, in place of the order of values: undefined stands for none. */
  readonly color?: { readonly ofText: boolean; readonly value: Readonly<CellColor> | undefined }
}

/** What is sorted, and by what: the columns, or the rows, that the sort dialog offers. */
export class SortDialogSettings {
  readonly sheet: Worksheet
  readonly range: CellRectangle
  /** Rows are sorted, by the values of columns; otherwise the other way round. */
  readonly areKeysColumns: boolean
  /** In the row above the range, or in the column in front of it. */
  readonly hasHeaders: boolean
  /** By the positions of the keys in the range; the last ones of a large range have none unless a level sorts by them. */
  captions: string[] = []
  levels: SortDialogLevel[] = []
  isCaseSensitive = false
  /** What was selected before the range was. */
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

  /** With `keepsPositions` only captions that are there already are made anew. */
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

  /** What the header cell says, or else the name of the column or row. */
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
