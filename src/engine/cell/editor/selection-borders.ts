/** Finds out which borders the selected cells have, for the screen on which the user changes them. */
import type { BorderSide, CellBorder } from '../format/cell-border'
import { CellRectangle, wholeSheet } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import type { BorderLine } from './commands/format-commands'
import { formatsOfCells } from './selection-format'

type Side = Readonly<BorderSide> | undefined

/**
 * Styles that the selected cells have for each kind of line. Undefined means that some cells don't have this line.
 * Kinds of lines that the cells can't have are missing.
 */
export type DrawnBorders = ReadonlyMap<BorderLine, readonly Side[]>

/** Returns the borders of the active range. Other selected ranges are ignored. */
export function drawnBorders(sheet: Worksheet): DrawnBorders {
  const { activeRange: cells } = sheet.selection
  const sidesOf = (range: CellRectangle, read: (border: Readonly<CellBorder>) => Side): readonly Side[] => {
    if (!wholeSheet.contains(range)) return []
    return Array.from(formatsOfCells(sheet, [range]), ({ border }) => {
      const side = border && read(border)
      return side?.hasLine() ? side : undefined
    })
  }
  const drawn = new Map<BorderLine, readonly Side[]>()
  const isOneCell = sheet.getMergedArea(cells.r1, cells.c1)?.isEqual(cells) === true
  for (const [line, inFront, behind] of dividedCells(cells)) {
    const isInside = line === 'vertical' || line === 'horizontal'
    if (isInside && (isOneCell || inFront.width < 1 || inFront.height < 1)) continue
    const isVertical = inFront.r1 === behind.r1
    // The line between two cells can belong to either of them.
    const sides = [
      sidesOf(inFront, ({ end, bottom }) => (isVertical ? end : bottom)),
      sidesOf(behind, ({ start, top }) => (isVertical ? start : top)),
    ]
    const complete = sides.find(each => each.length > 0 && each.every(side => side))
    drawn.set(line, complete ?? sides.flat())
  }
  for (const line of ['diagonalDown', 'diagonalUp'] as const) {
    const diagonals = sidesOf(cells, border => (border[line] ? border.diagonal : undefined))
    drawn.set(line, diagonals)
  }
  return drawn
}

type DividedCells = readonly [line: BorderLine, inFront: CellRectangle, behind: CellRectangle]

/**
 * Returns the cells before and after each kind of line. For outer lines, these can be outside the sheet. For inner
 * lines, they are empty if there is only one row or column.
 */
function dividedCells({ c1, r1, c2, r2 }: CellRectangle): readonly DividedCells[] {
  const columns = (first: number, last: number): CellRectangle => new CellRectangle(first, r1, last, r2)
  const rows = (first: number, last: number): CellRectangle => new CellRectangle(c1, first, c2, last)
  return [
    ['start', columns(c1 - 1, c1 - 1), columns(c1, c1)],
    ['vertical', columns(c1, c2 - 1), columns(c1 + 1, c2)],
    ['end', columns(c2, c2), columns(c2 + 1, c2 + 1)],
    ['top', rows(r1 - 1, r1 - 1), rows(r1, r1)],
    ['horizontal', rows(r1, r2 - 1), rows(r1 + 1, r2)],
    ['bottom', rows(r2, r2), rows(r2 + 1, r2 + 1)],
  ]
}
