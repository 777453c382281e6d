import { fontsVersion } from '../../../common/libfont/fonts-version'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { type CellRectangle, packCell, unpackCell } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { resolveCellFormat } from '../../model/formatting-layers/layers'
import type { Worksheet } from '../../model/worksheet'
import type { TextOverflow } from '../sheet/text-overflow'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { layOutCellText, type ShownText } from './cell-text'
import { type ConditionMarks, findConditionMarks } from './format-marks'
import { showFormat, type ShownFormat } from './shown-format'

/** The appearance of one cell. */
export interface ShownCell extends ShownFormat {
  /** Whether the cell has a value. Overflowing texts of neighbours end in front of such a cell. */
  readonly hasValue: boolean
  readonly text: ShownText | undefined
  /** Data bar and icon that show how large the number is, if the cell has any. */
  readonly conditionMarks: ConditionMarks | undefined
}

/** Smallest number of cells in a full cache, enough for several screens of a phone. */
const fewestCells = 4096
/** Number of screens whose cells are kept if many cells are visible at once, as at a small zoom. */
const keptScreens = 3

/** Cache of the formats and laid-out texts of the cells that were drawn last. */
export class CellLayoutCache {
  private readonly view: SheetGridView
  private readonly cells = new Map<number, ShownCell>()
  private readonly formats = new Map<Readonly<CellFormat>, ShownCell>()
  /** Overflow of the texts that are too wide for their cells. */
  private readonly overflows = new Map<ShownText, TextOverflow>()
  /** Results of `nearestValue`, by the cell and direction of the search. */
  private readonly nearestValues = new Map<number, number | undefined>()
  private zoom = 0
  private fonts = -1
  private mostCells = fewestCells

  constructor(view: SheetGridView) {
    this.view = view
  }

  /** Removes everything, after a change that can affect all cells, such as another locale or zoom. */
  clear(): void {
    this.cells.clear()
    this.overflows.clear()
    this.nearestValues.clear()
    this.formats.clear()
  }

  /** Removes cells whose contents or formats have changed. */
  drop(ranges: readonly CellRectangle[]): void {
    const { cells } = this
    this.overflows.clear()
    this.nearestValues.clear()
    for (const { r1, c1, r2, c2 } of ranges) {
      if ((r2 - r1 + 1) * (c2 - c1 + 1) > cells.size) {
        for (const key of cells.keys()) {
          const { row, column } = unpackCell(key)
          if (r1 <= row && row <= r2 && c1 <= column && column <= c2) cells.delete(key)
        }
      } else {
        for (let row = r1; row <= r2; row++)
          for (let column = c1; column <= c2; column++) cells.delete(packCell(row, column))
      }
    }
  }

  /** Prepares the cache for drawing a number of cells. Layouts for another zoom or other fonts are removed. */
  prepare(count: number): void {
    this.mostCells = Math.max(fewestCells, keptScreens * count)
    const { columnZoom } = this.view
    const fonts = fontsVersion()
    if (columnZoom === this.zoom && fonts === this.fonts) return
    this.zoom = columnZoom
    this.fonts = fonts
    this.cells.clear()
    this.overflows.clear()
  }

  get(row: number, column: number): ShownCell {
    const key = packCell(row, column)
    const known = this.cells.get(key)
    if (known) return known
    if (this.cells.size >= this.mostCells) this.forgetOldest()
    const cell = this.read(row, column)
    this.cells.set(key, cell)
    return cell
  }

  overflowOf(text: ShownText, measure: () => TextOverflow): TextOverflow {
    let overflow = this.overflows.get(text)
    if (!overflow) this.overflows.set(text, (overflow = measure()))
    return overflow
  }

  /** Returns the first column from `from` on, forwards or backwards, whose cell in the row has a value. */
  nearestValue(row: number, from: number, step: 1 | -1): number | undefined {
    const { nearestValues } = this
    const { model } = this.view
    const last = model.cellColumnCount - 1
    let column = step === 1 ? from : Math.min(from, last)
    if (column < 0 || column > last) return undefined
    const key = 2 * packCell(row, column) + (step === 1 ? 1 : 0)
    if (nearestValues.has(key)) return nearestValues.get(key)
    if (nearestValues.size >= this.mostCells) nearestValues.clear()
    while (column >= 0 && column <= last && !hasValue(model, row, column)) column += step
    const found = column >= 0 && column <= last ? column : undefined
    nearestValues.set(key, found)
    return found
  }

  private read(row: number, column: number): ShownCell {
    const { view } = this
    const { model } = view
    return model.visitCell(row, column, cell => {
      const format = resolveCellFormat(model.formattingLayers, model, row, column, { cell }) ?? DefaultStyles.format
      const shown = this.describe(format)
      if (!cell || cell.valueType === CellValueType.Empty) return shown
      const text = layOutCellText(view, cell, format)
      return { ...shown, hasValue: true, text, conditionMarks: text && findConditionMarks(model, cell, text) }
    })
  }

  /** Returns the appearance of an empty cell with a format. All empty cells of the same format share it. */
  private describe(format: Readonly<CellFormat>): ShownCell {
    let shown = this.formats.get(format)
    if (!shown) {
      if (this.formats.size >= this.mostCells) this.formats.clear()
      shown = {
        ...showFormat(format, this.view.model.workbook.theme),
        hasValue: false,
        text: undefined,
        conditionMarks: undefined,
      }
      this.formats.set(format, shown)
    }
    return shown
  }

  private forgetOldest(): void {
    let count = this.mostCells / 4
    for (const key of this.cells.keys()) {
      if (count-- === 0) return
      this.cells.delete(key)
    }
  }
}

function hasValue(model: Worksheet, row: number, column: number): boolean {
  if (!model.cellColumns[column]?.hasRecord(row)) return false
  return model.visitCell(row, column, cell => cell !== undefined && cell.valueType !== CellValueType.Empty)
}
