/**
 * Offers entries to choose from for the active cell. These are the list of its validation rule or the functions of a
 * totals row, for which there is a button beside the cell, or else the texts of its column.
 */
import { translate } from '../../common/base/translate'
import { CellRectangle } from '../model/cell-rectangle'
import { CellValueType } from '../model/cells/cell-access'
import { textOfRuns } from '../model/cells/cell-value'
import type { CellPosition } from '../model/sheet-selection'
import { TotalsRowFunction } from '../model/tables/table-part'
import { totalsFormula } from '../model/tables/table-totals'
import { findList, typedFormOfText } from '../model/validation/list-entries'
import type { Worksheet } from '../model/worksheet'
import { editedCellOf } from '../view/book/edited-cell'
import { registerSheetLayer, SheetLayerLevel, type SheetPane } from '../view/sheet-painting/sheet-layer'
import { rangeArea } from '../view/sheet/cell-geometry'
import type { SheetGridView } from '../view/sheet/sheet-grid-view'
import { viewSettings } from '../view/sheet/view-settings'
import type { PixelArea } from '../view/text/drawing-context'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the user wants to choose an entry for the active cell. `values` contains the text that each entry
     * types into the cell, if this is not its caption. `isAtEnd` is true if the button at the end of the cell was
     * pressed.
     */
    zyl_onEntriesListMenu: [isAtEnd: boolean, captions: readonly string[], values?: readonly string[]]
  }
}

/** Number of rows above and below the cell in which texts are searched for. */
const mostRows = 5000

/**
 * Returns the different texts in the cell's column, in alphabetical order. Headers of tables and filters, and rows that
 * are far from the cell, are ignored.
 */
function columnTexts(sheet: Worksheet, { row, column }: CellPosition): readonly string[] {
  const texts = new Set<string>()
  const rows = new CellRectangle(column, Math.max(0, row - mostRows), column, row + mostRows)
  const { owners } = sheet.autoFilters
  const isHeader = (at: number): boolean =>
    owners.some(({ ref, table }) => ref.r1 === at && ref.containsCell(at, column) && table?.hasHeaderRow !== false)
  sheet.visitExistingByColumn(rows, ({ row: at, valueType, text, runs, formula }) => {
    if (valueType === CellValueType.String && !formula && !isHeader(at)) texts.add(text ?? textOfRuns(runs ?? []))
  })
  return [...texts].sort((one, other) => one.localeCompare(other))
}

/** Returns the entries of the cell's list or totals row, or the texts of its column if it has neither. */
export function entriesToChoose(sheet: Worksheet, cell: CellPosition): CellOffer {
  const offer = offerOf(sheet, cell)
  if (offer) return offer()
  const texts = columnTexts(sheet, cell)
  return { captions: texts, values: texts.map(typedFormOfText) }
}

/**
 * Returns a function that creates the entries for a cell that has a list or is in a totals row. Returns undefined for
 * other cells.
 */
function offerOf(sheet: Worksheet, cell: CellPosition): (() => CellOffer) | undefined {
  return findList(sheet, cell) ?? totalsOffer(sheet, cell)
}

interface CellOffer {
  readonly captions: readonly string[]
  readonly values?: readonly string[] | undefined
}

const { average, count, max, min, stdDev, sum, var: variance } = TotalsRowFunction

const totalsNames: readonly (readonly [TotalsRowFunction, string])[] = [
  [sum, 'Sum'],
  [average, 'Average'],
  [count, 'Count'],
  [max, 'Max'],
  [min, 'Min'],
  [stdDev, 'Standard deviation'],
  [variance, 'Variance'],
]

/**
 * Returns a function that creates the entries for a cell in the totals row of a table. Returns undefined for other
 * cells.
 */
function totalsOffer({ tables }: Worksheet, { row, column }: CellPosition): (() => CellOffer) | undefined {
  const table = tables.find(({ ref, hasTotalsRow }) => hasTotalsRow && ref?.r2 === row && ref.containsCell(row, column))
  const tableColumn = table?.columns?.[column - (table.ref?.c1 ?? 0)]
  if (!table || !tableColumn) return undefined
  const formulaOf = (totalsRowFunction: TotalsRowFunction): string =>
    `=${totalsFormula(table, Object.assign(tableColumn.copy(), { totalsRowFunction }), 'screen') ?? ''}`
  return () => ({
    captions: [translate('None'), ...totalsNames.map(([, name]) => translate(name))],
    values: ['', ...totalsNames.map(([totalsRowFunction]) => formulaOf(totalsRowFunction))],
  })
}

// The button

/** Width and height of the button, in layout pixels. */
const buttonSize = 28
/** Width and height of the area that reacts to a touch, in layout pixels. */
const touchedSize = 44
/** Additional size of the touched area towards the cell, upwards and downwards, in layout pixels. */
const touchedMargin = 8

/**
 * Returns the area of the button after the cells. If there is no space, the button is inside the cells at their end.
 */
function buttonArea(view: SheetGridView, cells: CellRectangle, pane: SheetPane): PixelArea {
  const { right, bottom, top } = rangeArea(view, cells, pane)
  const size = Math.round(buttonSize * view.pixelRatio)
  const left = right + size <= pane.clip.right ? right : right - size
  const middle = (top + bottom) / 2
  return { left, top: middle - size / 2, right: left + size, bottom: middle + size / 2 }
}

/** Returns the area of the active cell's button in a pane, or undefined if there is no button. */
function buttonIn(view: SheetGridView, pane: SheetPane): PixelArea | undefined {
  const { model, bookView } = view
  const cell = editedCellOf(model)
  if (!pane.range.containsCell(cell.row, cell.column) || bookView.bus.trigger('canEdit') === false) return undefined
  if (!offerOf(model, cell)) return undefined
  if (model.isRowHidden(cell.row) || model.isColumnHidden(cell.column)) return undefined
  const cells = model.getMergedArea(cell.row, cell.column) ?? new CellRectangle(cell.column, cell.row)
  return buttonArea(view, cells, pane)
}

registerSheetLayer({
  level: SheetLayerLevel.Marks,

  drawOverlay(view, pane, overlay) {
    const area = buttonIn(view, pane)
    if (!area) return
    const { left, top, right, bottom } = area
    const [width, height] = [right - left, bottom - top]
    const x = view.toCanvasX(left, width)
    const { headers, buttonMarkColor } = viewSettings()
    overlay.setFillColor(headers[0].background)
    overlay.fillRect(x, top, width, height)
    overlay.setFillColor(buttonMarkColor)
    const [middle, centre, arm] = [x + width / 2, top + height / 2, width / 5]
    overlay.fillPolygon([
      { x: middle - arm, y: centre - arm / 2 },
      { x: middle + arm, y: centre - arm / 2 },
      { x: middle, y: centre + arm / 2 },
    ])
  },

  hitTest(view, pane, x, y) {
    const area = buttonIn(view, pane)
    if (!area) return undefined
    const { left, top, right, bottom } = area
    const canvasX = view.toCanvasX(x)
    const reach = ((touchedSize - buttonSize) / 2) * view.pixelRatio
    const farReach = reach + touchedMargin * view.pixelRatio
    const isHit = canvasX >= left - farReach && canvasX < right + reach && y >= top - farReach && y < bottom + farReach
    const isBeside = canvasX < left || canvasX >= right || y < top || y >= bottom
    return isHit ? { cursor: 'pointer', target: undefined, isBeside } : undefined
  },

  press({ model, bookView }) {
    const entries = offerOf(model, editedCellOf(model))?.()
    if (entries) bookView.bus.trigger('zyl_onEntriesListMenu', true, entries.captions, entries.values)
  },
})
