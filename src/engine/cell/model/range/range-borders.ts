/**
 * Borders of cells. A border between two cells of a range is stored in both, so each cell can be drawn without the
 * other.
 */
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

/** Replaces the border of every cell with the given one. Without `border` all lines are removed. */
export function setSameBorder(range: Range, border: Border = noBorder): void {
  changeFormats(range, formatProperties.border, () => border)
}

/**
 * Sets the outer sides around the range, and `vertical` and `horizontal` between its cells. Sides whose style is
 * undefined are left unchanged. Without `border` all lines are removed. Neighbouring cells lose their own line where
 * the range has got a different one.
 */
export function setBorder(range: Range, border?: Border): void {
  const { sheet, rectangle } = range
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeFormats(
      range,
      formatProperties.border,
      (position, format) => (border ? borderAt(border, rectangle, position, format?.border) : noBorder),
      border && edgesAndInside(rectangle),
    )
    for (const { side, cells, facing } of neighboursOf(rectangle)) {
      clearFacing(range, cells, facing, border && [border[side]])
    }
  })
}

/**
 * Removes lines from the range and the same lines from the neighbouring cells. `border` has a side with the style
 * `none` for each line to remove.
 */
export function removeSides(range: Range, border: Readonly<CellBorder>): void {
  range.sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    setBorder(range, border)
    for (const { side, cells, facing } of neighboursOf(range.rectangle)) {
      if (border[side]) clearFacing(range, cells, facing, undefined)
    }
  })
}

/** Splits the rectangle into its corners, edges and interior, so that all cells of a part lie on the same edges. */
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

/** Cells next to a range on one of its sides. */
interface Neighbours {
  /** Side of the range on which the cells lie. */
  readonly side: OuterSide
  readonly cells: CellRectangle
  /** Side of the cells that faces the range. */
  readonly facing: OuterSide
}

/** Returns the cells next to the range on each side. At an edge of the sheet, there are none. */
export function neighboursOf({ r1, c1, r2, c2 }: CellRectangle): readonly Neighbours[] {
  const neighbours: readonly Neighbours[] = [
    { side: 'start', cells: new CellRectangle(c1 - 1, r1, c1 - 1, r2), facing: 'end' },
    { side: 'top', cells: new CellRectangle(c1, r1 - 1, c2, r1 - 1), facing: 'bottom' },
    { side: 'end', cells: new CellRectangle(c2 + 1, r1, c2 + 1, r2), facing: 'start' },
    { side: 'bottom', cells: new CellRectangle(c1, r2 + 1, c2, r2 + 1), facing: 'top' },
  ]
  return neighbours.filter(({ cells }) => wholeSheet.contains(cells))
}

/**
 * Returns the new border of a cell, or of a whole row or column. A row has no `column`, so its left and right sides get
 * the `vertical` line, and a column correspondingly gets the `horizontal` one.
 */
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
  changeDiagonals(changed, border)
  return changed
}

/**
 * Draws or removes the diagonals for which `newBorder` has a flag. The other diagonal stays, but gets the same line
 * style.
 */
function changeDiagonals(border: CellBorder, newBorder: Readonly<CellBorder>): void {
  const { diagonal } = newBorder
  if (diagonal?.style === undefined) return
  for (const flag of ['diagonalDown', 'diagonalUp'] as const) {
    if (newBorder[flag] !== undefined) border[flag] = (newBorder[flag] && diagonal.hasLine()) || undefined
  }
  if (diagonal.hasLine()) border.diagonal = diagonal
  else if (!border.diagonalDown && !border.diagonalUp) border.diagonal = undefined
}

/**
 * Removes the lines that cells beside the range have on the side facing it. If `newLine` is defined, only lines that
 * differ from the new line in it are removed, and none if it has no line.
 */
function clearFacing(
  { sheet }: Range,
  cells: CellRectangle,
  name: OuterSide,
  newLine: readonly [Side] | undefined,
): void {
  if (newLine && !newLine[0]?.hasLine()) return
  const cleared = (border: Border): CellBorder | undefined => {
    const side = border?.[name]
    if (!border || !side?.hasLine() || (newLine && areLinesEqual(side, newLine[0]))) return undefined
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

/**
 * Returns the border that the first cell of the range shows. A side without a line of its own shows the line of the
 * neighbouring cell.
 */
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
