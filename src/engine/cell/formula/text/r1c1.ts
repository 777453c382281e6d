/**
 * Reads and writes references in R1C1 style: "R1C1" is a fixed cell, and "R[-1]C" is relative to the formula's cell.
 */
import { AbsoluteEdge, CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'

const index = String.raw`(\d{1,7}|\[[+-]?\d{1,7}\])?`
const cornerPattern = new RegExp(`(?:(R)${index})?(?:(C)${index})?`, 'iy')

/** A corner of a reference. `column` is undefined for a whole row, and `row` is undefined for a whole column. */
interface Corner {
  readonly row: Line | undefined
  readonly column: Line | undefined
}

interface Line {
  readonly index: number
  readonly isFixed: boolean
}

/** Returns the longest reference that begins at `start`, and its end. */
export function scanR1C1(text: string, start: number, base: CellRectangle): [CellRectangle, number] | undefined {
  const first = readCorner(text, start, base)
  if (!first) return undefined
  const [from, middle] = first
  const second = text[middle] === ':' ? readCorner(text, middle + 1, base) : undefined
  const isArea = second && !second[0].row === !from.row && !second[0].column === !from.column
  const [to, end] = isArea ? second : first
  const range = rangeOfCorners(from, to)
  return range && [range, end]
}

function readCorner(text: string, start: number, { r1, c1 }: CellRectangle): [Corner, number] | undefined {
  cornerPattern.lastIndex = start
  const [all, hasRow, row, hasColumn, column] = cornerPattern.exec(text) ?? []
  if (!all) return undefined
  const corner = {
    row: hasRow ? readLine(row, r1, lastSheetRow) : undefined,
    column: hasColumn ? readLine(column, c1, lastSheetColumn) : undefined,
  }
  return [corner, start + all.length]
}

/** Reads a row or column. A relative one beyond the edge of the sheet continues at the opposite edge. */
function readLine(text: string | undefined, base: number, last: number): Line {
  if (text === undefined) return { index: base, isFixed: false }
  if (!text.startsWith('[')) return { index: Number(text) - 1, isFixed: true }
  const count = last + 1
  return { index: (((base + Number(text.slice(1, -1))) % count) + count) % count, isFixed: false }
}

function rangeOfCorners(from: Corner, to: Corner): CellRectangle | undefined {
  const { C1, R1, C2, R2 } = AbsoluteEdge
  const r1 = from.row?.index ?? 0
  const r2 = to.row?.index ?? lastSheetRow
  const c1 = from.column?.index ?? 0
  const c2 = to.column?.index ?? lastSheetColumn
  if (Math.min(r1, r2, c1, c2) < 0 || Math.max(r1, r2) > lastSheetRow || Math.max(c1, c2) > lastSheetColumn) {
    return undefined
  }
  const absolute =
    (from.column?.isFixed ? C1 : 0) +
    (from.row?.isFixed ? R1 : 0) +
    (to.column?.isFixed ? C2 : 0) +
    (to.row?.isFixed ? R2 : 0)
  return new CellRectangle(c1, r1, c2, r2, absolute).normalise()
}

export function toR1C1({ c1, r1, c2, r2, absolute }: CellRectangle, base: CellRectangle): string {
  const { C1, R1, C2, R2 } = AbsoluteEdge
  const isWholeRows = c1 === 0 && c2 === lastSheetColumn
  const isWholeColumns = r1 === 0 && r2 === lastSheetRow && !isWholeRows
  const corner = (row: number, column: number, rowFlag: number, columnFlag: number) =>
    (isWholeColumns ? '' : `R${lineText(row, base.r1, (absolute & rowFlag) !== 0)}`) +
    (isWholeRows ? '' : `C${lineText(column, base.c1, (absolute & columnFlag) !== 0)}`)
  const first = corner(r1, c1, R1, C1)
  const last = corner(r2, c2, R2, C2)
  return first === last ? first : `${first}:${last}`
}

function lineText(line: number, base: number, isFixed: boolean): string {
  if (isFixed) return String(line + 1)
  return line === base ? '' : `[${line - base}]`
}
