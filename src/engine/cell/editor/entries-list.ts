/**
 * What the active cell offers to choose from: the list of its rule or the functions of a totals row, at a button beside it, or the texts
 * of its column.
 */
import { translate } from '../../common/base/translate'
import { CellRectangle } from '../model/cell-rectangle'
import { CellValueType } from '../model/cells/cell-access'
import { textOfRuns } from '../model/cells/cell-value'
import type { CellPosition } from '../model/sheet-selection'
import { TotalsRowFunction } from '../model/tables/table-part'
import { totalsFormula } from '../model/tables/table-totals'
import { findList } from '../model/validation/list-entries'
import type { Worksheet } from '../model/worksheet'
import { editedCellOf } from '../view/book/edited-cell'
import { registerSheetLayer, SheetLayerLevel, type SheetPane } from '../view/sheet-drawing/sheet-layer'
import { rangeArea } from '../view/sheet/cell-geometry'
import type { SheetGridView } from '../view/sheet/sheet-grid-view'
import { viewSettings } from '../view/sheet/view-settings'
import type { PixelArea } from '../view/text/drawing-context'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * The entries that the active cell can take, and what they stand for when that is something else. `isAtEnd`: they are those of
     * the button at the end of the cell.
     */
    zyl_onEntriesListMenu: [isAtEnd: boolean, captions: readonly string[], values?: readonly string[]]
  }
}

/** So far above and below the cell texts are looked for. */
const mostRows = 5000

/** The texts that the cell's column holds, each once, in the order of the alphabet. */
export function columnTexts(sheet: Worksheet, { row, column }: CellPosition): readonly string[] {
  const texts = new Set<string>()
  const rows = new CellRectangle(column, Math.max(0, row - mostRows), column, row + mostRows)
  sheet.visitExistingByColumn(rows, ({ valueType, text, runs, formula }) => {
    if (valueType === CellValueType.String && !formula) texts.add(text ?? textOfRuns(runs ?? []))
  })
  return [...texts].sort((one, other) => one.localeCompare(other))
}

/** What a cell can be filled with; undefined for most cells. */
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

/** The functions for a cell in the totals row of a table. */
function totalsOffer({ tables }: Worksheet, { row, column }: CellPosition): (() => CellOffer) | undefined {
  const table = tables.find(({ ref, hasTotalsRow }) => hasTotalsRow && ref?.r2 === row && ref.containsCell(row, column))
  const own = table?.columns?.[column - (table.ref?.c1 ?? 0)]
  if (!table || !own) return undefined
  const formulaOf = (totalsRowFunction: TotalsRowFunction): string =>
    `=${totalsFormula(table, Object.assign(own.copy(), { totalsRowFunction }), 'screen') ?? ''}`
  return () => ({
    captions: [translate('None'), ...totalsNames.map(([, name]) => translate(name))],
    values: ['', ...totalsNames.map(([totalsRowFunction]) => formulaOf(totalsRowFunction))],
  })
}

// The button

/** In layout pixels. */
const buttonSize = 28
/** What a finger hits is larger, and reaches further to the cell, upwards and downwards. */
const touchedSize = 44
const touchedMargin = 8

/** Behind the cell or, where there is no room, at its end. */
function buttonArea(view: SheetGridView, cells: CellRectangle, pane: SheetPane): PixelArea {
  const { right, bottom, top } = rangeArea(view, cells, pane)
  const size = Math.round(buttonSize * view.pixelRatio)
  const left = right + size <= pane.clip.right ? right : right - size
  const middle = (top + bottom) / 2
  return { left, top: middle - size / 2, right: left + size, bottom: middle + size / 2 }
}

/** Undefined while the active cell has no button in this pane. */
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
    const place = view.toCanvasX(x)
    const reach = ((touchedSize - buttonSize) / 2) * view.pixelRatio
    const farReach = reach + touchedMargin * view.pixelRatio
    const isHit = place >= left - farReach && place < right + reach && y >= top - farReach && y < bottom + farReach
    return isHit ? { cursor: 'pointer', target: undefined } : undefined
  },

  press({ model, bookView }) {
    const entries = offerOf(model, editedCellOf(model))?.()
    if (entries) bookView.bus.trigger('zyl_onEntriesListMenu', true, entries.captions, entries.values)
  },
})
