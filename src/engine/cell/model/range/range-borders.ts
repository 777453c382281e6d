/** Lines around cells. A line between two cells of a range is stored with both, so either alone shows it. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { type BorderSide, CellBorder } from '../../format/cell-border'
import { areCellColorsEqual } from '../../format/cell-colors'
import { formatProperties } from '../../format/style-manager'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../cell-rectangle'
import type { CellPosition } from '../sheet-selection'
import { changeCellFormats, formatWith } from './cell-formats'
import { getLineFormat, setLineFormatPart } from './line-formats'
import type { Range } from './range'
import { changeFormats } from './range-format'
import { cellParts, visitLines } from './range-traversal'

type Border = Readonly<CellBorder> | undefined
type Side = Readonly<BorderSide> | undefined
type OuterSide = 'start' | 'top' | 'end' | 'bottom'

const noBorder: Readonly<CellBorder> = new CellBorder().share()

/** Every cell gets this very border, whatever it had; without one it has no lines. */
export function setSameBorder(range: Range, border: Border = noBorder): void {
  changeFormats(range, formatProperties.border, () => border)
}

/**
 * The outer sides go around the range, `vertical` and `horizontal` between its cells. Sides without a style leave what is there.
 * Without a border all lines go. Neighbours give up their own line where another one has come.
 */
export function setBorder(range: Range, border?: Border): void {
  const { sheet, rectangle } = range
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeFormats(
      range,
      formatProperties.border,
      (place, format) => (border ? borderAt(border, rectangle, place, format?.border) : noBorder),
      border && edgesAndInside(rectangle),
    )
    for (const { side, cells, facing } of neighboursOf(rectangle)) {
      clearFacing(range, cells, facing, border && [border[side]])
    }
  })
}

/** The sides that the border names, all without a line, go from the range and from the neighbours too. */
export function removeSides(range: Range, border: Readonly<CellBorder>): void {
  range.sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    setBorder(range, border)
    for (const { side, cells, facing } of neighboursOf(range.rectangle)) {
      if (border[side]) clearFacing(range, cells, facing, undefined)
    }
  })
}

/** All cells of an area have the same sides on the edges of the rectangle. */
export function edgesAndInside({ r1, c1, r2, c2 }: CellRectangle): readonly CellRectangle[] {
  const parts = (first: number, last: number): readonly (readonly [number, number])[] => {
    const inside = last - first > 1 ? [[first + 1, last - 1] as const] : []
    return first === last ? [[first, last]] : [[first, first], ...inside, [last, last]]
  }
  const columns = parts(c1, c2)
  return parts(r1, r2).flatMap(([top, bottom]) => {
    return columns.map(([left, right]) => new CellRectangle(left, top, right, bottom))
  })
}

interface Neighbours {
  /** Of the range. */
  readonly side: OuterSide
  readonly cells: CellRectangle
  /** Their side towards the range. */
  readonly facing: OuterSide
}

/** The cells on the other side of each border; at the edges of the sheet there are none. */
export function neighboursOf({ r1, c1, r2, c2 }: CellRectangle): readonly Neighbours[] {
  const neighbours: readonly Neighbours[] = [
    { side: 'start', cells: new CellRectangle(c1 - 1, r1, c1 - 1, r2), facing: 'end' },
    { side: 'top', cells: new CellRectangle(c1, r1 - 1, c2, r1 - 1), facing: 'bottom' },
    { side: 'end', cells: new CellRectangle(c2 + 1, r1, c2 + 1, r2), facing: 'start' },
    { side: 'bottom', cells: new CellRectangle(c1, r2 + 1, c2, r2 + 1), facing: 'top' },
  ]
  return neighbours.filter(({ cells }) => wholeSheet.contains(cells))
}

/** The lines of one cell. A row has no place among the columns: it shows what lies between these, and a column likewise. */
function borderAt(
  border: Readonly<CellBorder>,
  { r1, c1, r2, c2 }: CellRectangle,
  { row, column }: Partial<CellPosition>,
  before: Border = noBorder,
): CellBorder {
  const changed = before.copy()
  const sides: readonly (readonly [OuterSide, Side])[] = [
    ['start', column === c1 ? border.start : border.vertical],
    ['end', column === c2 ? border.end : border.vertical],
    ['top', row === r1 ? border.top : border.horizontal],
    ['bottom', row === r2 ? border.bottom : border.horizontal],
  ]
  for (const [name, side] of sides) if (side?.style !== undefined) changed[name] = side.hasLine() ? side : undefined
  const { diagonal, diagonalDown, diagonalUp } = border
  if (diagonal?.style !== undefined) Object.assign(changed, { diagonal, diagonalDown, diagonalUp })
  return changed
}

/** Takes away the line that cells beside the range have towards it. `given`: the new line there; undefined when all lines go. */
function clearFacing(
  { sheet }: Range,
  cells: CellRectangle,
  name: OuterSide,
  given: readonly [Side] | undefined,
): void {
  if (given && !given[0]?.hasLine()) return
  const cleared = (border: Border): CellBorder | undefined => {
    const side = border?.[name]
    if (!border || !side?.hasLine() || (given && areLinesEqual(side, given[0]))) return undefined
    const changed = border.copy()
    changed[name] = undefined
    return changed
  }
  const neighbours = sheet.getRangeByIndexes(cells.r1, cells.c1, cells.r2, cells.c2)
  for (const part of cellParts(neighbours)) {
    changeCellFormats(sheet, part.cells, before => {
      const border = cleared(before?.border)
      return border ? formatWith(before, formatProperties.border, border) : before
    })
  }
  visitLines(neighbours, line => {
    const border = cleared(getLineFormat(sheet, line)?.border)
    if (border) setLineFormatPart(sheet, line, formatProperties.border, border)
  })
}

function areLinesEqual(one: Readonly<BorderSide>, other: Side): boolean {
  return one.style === other?.style && areCellColorsEqual(one.color, other?.color)
}

/** The lines that the range's first cell shows: where it has none of its own, that of the neighbour. */
export function getFirstCellBorder({ sheet, rectangle: { r1, c1 } }: Range): CellBorder {
  const borderOf = (row: number, column: number): Border => {
    const format = sheet.visitCell(row, column, cell => (cell ? { own: cell.format } : undefined))
    return (format ? format.own : (sheet.getRowFormat(row) ?? sheet.getColumnFormat(column)))?.border
  }
  const border = (borderOf(r1, c1) ?? noBorder).copy()
  const complete = (name: OuterSide, facing: Side): void => {
    if (!border[name]?.hasLine() && facing?.hasLine()) border[name] = facing
  }
  if (c1 > 0) complete('start', borderOf(r1, c1 - 1)?.end)
  if (r1 > 0) complete('top', borderOf(r1 - 1, c1)?.bottom)
  if (c1 < lastSheetColumn) complete('end', borderOf(r1, c1 + 1)?.start)
  if (r1 < lastSheetRow) complete('bottom', borderOf(r1 + 1, c1)?.top)
  return border
}
