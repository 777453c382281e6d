/**
 * Changes of fonts and named styles, for whole cells and for parts of their texts. Every change is recorded for undo.
 */
import type { CellFont } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { formatProperties, StyleManager } from '../../format/style-manager'
import { ZylCH } from '../history/change-kinds'
import { CellChangeData, CellFormatData } from '../history/undo-data'
import type { Cell } from './cell'
import { CellValueType, TextRun } from './cell-access'
import { changeFormat, markCellDirty, recordCellChange, recordValueChange, setFormatPart } from './cell-changes'
import { isPlainIn } from './cell-text-runs'
import { areRunsEqual, CellValue, textOfRuns } from './cell-value'

const xfIdIndex = CellFormat.fields.findIndex(({ name }) => name === 'xfId')

/**
 * Sets the font of the cell. A text in several fonts becomes plain text, unless `keepsRuns` is set or changes are
 * replayed.
 */
export function setCellFont(cell: Cell, font: Readonly<CellFont>, { keepsRuns = false } = {}): void {
  const { runs } = cell
  if (runs && !keepsRuns && !cell.sheet.workbook.isReplaying) {
    recordValueChange(cell, () => {
      cell.value = CellValue.text(textOfRuns(runs))
    })
  }
  setFormatPart(cell, formatProperties.font, font, ZylCH.Cell.FontChanged)
}

/**
 * Applies a named style to the cell, with all formats that the style includes. Does nothing if there is no style of
 * this name.
 */
export function setStyleName(cell: Cell, name: string): void {
  const { cellStyles, history } = cell.sheet.workbook
  const style = cellStyles.find(name)
  const change = style && changeFormat(cell, holder => StyleManager.setNamedStyle(holder, style))
  if (!change || !history.canAdd()) return
  const { before, after, whole } = change
  const names = [cellStyles.getStyleName(before), cellStyles.getStyleName(after)] as const
  recordCellChange(
    cell,
    ZylCH.Cell.StyleNameChanged,
    new CellFormatData(cell.row, cell.column, xfIdIndex, ...names, whole),
  )
  const { font, fill, border, num } = style.getParts()
  if (font) setCellFont(cell, font)
  if (fill) setFormatPart(cell, formatProperties.fill, fill)
  if (border) setFormatPart(cell, formatProperties.border, border)
  if (num) setFormatPart(cell, formatProperties.num, num)
}

/** Changes the fonts of all runs if `isWanted` accepts at least one of them. */
export function changeRunFonts(
  cell: Cell,
  isWanted: (font: Readonly<CellFont>) => boolean,
  change: (font: CellFont) => void,
): void {
  if (!cell.runs?.some(({ font }) => font && isWanted(font))) return
  const runs = cell.runs.map(({ text, font }) => {
    const changed = font?.copy()
    if (changed) change(changed)
    return new TextRun(text, changed?.share())
  })
  replaceRuns(cell, cell.runs, runs)
}

/**
 * Replaces the text of the cell by the result of `change`, unless it is undefined. A plain text is passed as one run
 * and stays plain. Numbers and formulas are not changed.
 */
export function transformRuns(cell: Cell, change: (runs: readonly TextRun[]) => readonly TextRun[] | undefined): void {
  const { runs, text, formula, valueType } = cell
  if (formula || valueType !== CellValueType.String) return
  const changed = change(runs ?? [new TextRun(text ?? '')])
  if (!changed) return
  if (runs) {
    replaceRuns(cell, runs, changed)
  } else {
    recordValueChange(cell, () => {
      cell.value = CellValue.text(textOfRuns(changed))
    })
  }
}

/** Replaces the runs of the cell. If all of them have the cell's font, they become plain text. */
function replaceRuns(cell: Cell, before: readonly TextRun[], after: readonly TextRun[]): void {
  if (isPlainIn(cell.format?.font ?? DefaultStyles.font, after)) {
    recordValueChange(cell, () => {
      cell.value = CellValue.text(textOfRuns(after))
    })
    return
  }
  if (areRunsEqual(before, after)) return
  cell.value = CellValue.runs(after)
  recordCellChange(cell, ZylCH.Cell.RunsChanged, new CellChangeData(cell.row, cell.column, before, after))
  markCellDirty(cell)
}
