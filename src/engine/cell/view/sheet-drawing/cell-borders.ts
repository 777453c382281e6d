/** Borders of cells. Two neighbours have one line between them: the heavier one. */
import { BorderStyle } from '../../format/cell-border'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { boxOf } from './cell-backgrounds'
import type { ShownCell } from './cell-layout-cache'
import { CellMark, type GridArea } from './grid-area'
import { type BorderLine, heavierLine } from './shown-format'

/** A piece of a line on a border of the grid, from the beginning of a column or row to the end of the same or a later one. */
interface LinePiece {
  line: BorderLine
  isVertical: boolean
  /** The places of the first cell behind the border in the lists of the area. */
  row: number
  column: number
  position: number
  start: number
  end: number
}

/** Kept for the next frame. */
const pieces: LinePiece[] = []
let pieceCount = 0

export function drawBorders(area: GridArea): void {
  pieceCount = 0
  collectPieces(area, false)
  collectPieces(area, true)
  const drawn = pieces.slice(0, pieceCount)
  // Heavier lines lie over lighter ones where they cross.
  drawn.sort((one, other) => one.line.weight - other.line.weight)
  for (const piece of drawn) drawPiece(area, piece)
  drawDiagonals(area)
}

/** Equal lines of neighbours are one piece. Those of double lines are joined at each crossing. */
function collectPieces(area: GridArea, isVertical: boolean): void {
  const { columns, rows, xs, ys } = area
  const [borders, cells] = isVertical ? [columns.length, rows.length] : [rows.length, columns.length]
  const [positions, places] = isVertical ? [xs, ys] : [ys, xs]
  for (let border = 0; border <= borders; border++) {
    let start = 0
    let line: BorderLine | undefined
    for (let cell = 0; cell <= cells; cell++) {
      const [row, column] = isVertical ? [cell, border] : [border, cell]
      const next =
        cell === cells ? undefined : isVertical ? lineBefore(area, row, column) : lineAbove(area, row, column)
      if (isSameLine(line, next) && next?.style !== BorderStyle.double) continue
      if (line) {
        const piece = (pieces[pieceCount++] ??= { line, isVertical, row, column, position: 0, start: 0, end: 0 })
        Object.assign(piece, { line, isVertical, row: isVertical ? start : row, column: isVertical ? column : start })
        Object.assign(piece, { position: positions[border], start: places[start], end: places[cell] })
      }
      line = next
      start = cell
    }
  }
}

/** The line that shows between the cell and the one above it; places count in the lists of the area. */
function lineAbove(area: GridArea, row: number, column: number): BorderLine | undefined {
  const { columns, marks } = area
  const isInMerge = row > 0 && (marks[(row - 1) * columns.length + column]! & CellMark.OpenBottom) !== 0
  return isInMerge ? undefined : heavierLine(cellAt(area, row - 1, column)?.bottom, cellAt(area, row, column)?.top)
}

/** The same for the cell in front of it. A text that runs over there takes no border away. */
function lineBefore(area: GridArea, row: number, column: number): BorderLine | undefined {
  const { columns, marks } = area
  const inner = CellMark.Covered | CellMark.OpenEnd
  const isInMerge = column > 0 && (marks[row * columns.length + column - 1]! & inner) === inner
  return isInMerge ? undefined : heavierLine(cellAt(area, row, column - 1)?.end, cellAt(area, row, column)?.start)
}

/** Cells just outside of the area count too: their lines lie on its edge. */
function cellAt({ view, columns, rows, cells }: GridArea, row: number, column: number): ShownCell | undefined {
  if (row >= 0 && row < rows.length && column >= 0 && column < columns.length)
    return cells[row * columns.length + column]
  const sheetRow = row < 0 ? (rows[0] ?? 0) - 1 : (rows[row] ?? (rows.at(-1) ?? 0) + 1)
  const sheetColumn = column < 0 ? (columns[0] ?? 0) - 1 : (columns[column] ?? (columns.at(-1) ?? 0) + 1)
  const isOnSheet = sheetRow >= 0 && sheetColumn >= 0 && sheetRow <= lastSheetRow && sheetColumn <= lastSheetColumn
  return isOnSheet ? view.cellCache.get(sheetRow, sheetColumn) : undefined
}

function isSameLine(one: BorderLine | undefined, other: BorderLine | undefined): boolean {
  return one === other || (one !== undefined && one.style === other?.style && one.color === other.color)
}

/** Lines reach over the corners by as much as lines of their own width do, so that these are closed. */
function drawPiece(area: GridArea, piece: LinePiece): void {
  const { line, isVertical, start, end } = piece
  const { context, clip } = area
  const thickness = context.hasWholePixels ? context.lineWidth(line.width) : line.width
  const before = Math.ceil(thickness / 2)
  // Where the cells begin, all of the line stands inside: beside it are headers or frozen cells.
  const isFirst = piece.position === (isVertical ? clip.left : clip.top)
  const position = isFirst ? piece.position + before : piece.position
  const from = start - before
  const to = end + thickness - before
  context.setFillColor(line.color)
  const fill = (offset: number, part: number, partFrom = from, partTo = to): void => {
    const side = position - before + offset
    if (isVertical) area.fillRect(side, partFrom, side + part, partTo)
    else area.fillRect(partFrom, side, partTo, side + part)
  }
  if (line.style === BorderStyle.double) {
    const third = context.hasWholePixels ? Math.max(1, Math.round(thickness / 3)) : thickness / 3
    for (const isSecond of [false, true]) {
      const [meetsStart, meetsEnd] = crossings(area, piece, isSecond)
      const inner = thickness - third
      fill(isSecond ? inner : 0, third, meetsStart ? from + inner : from, meetsEnd ? to - inner : to)
    }
  } else if (line.dashes.length === 0) {
    fill(0, thickness)
  } else {
    const scale = context.resolutionX / 96
    const isSlanted = line.style === BorderStyle.slantDashDot
    const half = Math.ceil(thickness / 2)
    let dashEnd = from
    for (let index = 0; dashEnd < to; index++) {
      const dashStart = dashEnd
      dashEnd += Math.max(1, line.dashes[index % line.dashes.length]! * scale)
      if (index % 2 === 1) continue
      const [partFrom, partTo] = [Math.round(dashStart), Math.min(Math.round(dashEnd), to)]
      if (isSlanted) {
        // The lower half stands a little behind the upper one.
        fill(0, half, partFrom + half, partTo)
        fill(half, thickness - half, partFrom, Math.max(partFrom, partTo - half))
      } else {
        fill(0, thickness, partFrom, partTo)
      }
    }
  }
}

/**
 * Whether other double lines come from the side of one of the two lines, at the start and at the end of the piece. Then this line
 * goes on in theirs, and the space between them stays open.
 */
function crossings(
  area: GridArea,
  { isVertical, row, column }: LinePiece,
  isSecond: boolean,
): [meetsStart: boolean, meetsEnd: boolean] {
  const isDouble = (other: BorderLine | undefined) => other?.style === BorderStyle.double
  if (isVertical) {
    const beside = isSecond ? column : column - 1
    return [isDouble(lineAbove(area, row, beside)), isDouble(lineAbove(area, row + 1, beside))]
  }
  const beside = isSecond ? row : row - 1
  return [isDouble(lineBefore(area, beside, column)), isDouble(lineBefore(area, beside, column + 1))]
}

function drawDiagonals(area: GridArea): void {
  const { columns, xs, ys, cells, marks, merges } = area
  cells.forEach((cell, index) => {
    if (!(cell.diagonalDown ?? cell.diagonalUp) || marks[index]! & CellMark.Covered) return
    const row = Math.floor(index / columns.length)
    const column = index % columns.length
    drawDiagonal(area, cell, xs[column]!, ys[row]!, xs[column + 1]!, ys[row + 1]!)
  })
  for (const { cell, range } of merges) {
    if (cell.diagonalDown ?? cell.diagonalUp) drawDiagonal(area, cell, ...boxOf(area, range))
  }
}

function drawDiagonal(area: GridArea, cell: ShownCell, left: number, top: number, right: number, bottom: number): void {
  const { context } = area
  const x = area.canvasX(left, right)
  const end = x + right - left
  const { isRightToLeft } = area.view
  context.clip(x, top, right - left, bottom - top)
  for (const [line, isDown] of [
    [cell.diagonalDown, true],
    [cell.diagonalUp, false],
  ] as const) {
    if (!line) continue
    const scale = context.resolutionX / 96
    const width = line.style === BorderStyle.double ? 1 : line.width
    const isFalling = isDown !== isRightToLeft
    const points = [
      { x, y: isFalling ? top : bottom },
      { x: end, y: isFalling ? bottom : top },
    ]
    context.setFillColor(line.color)
    const dashes = line.dashes.map(dash => dash * scale)
    if (line.style === BorderStyle.double) {
      for (const shift of [-1.2 * scale, 1.2 * scale]) {
        context.strokeLine(
          points.map(point => ({ x: point.x, y: point.y + shift })),
          width * scale,
        )
      }
    } else {
      context.strokeLine(points, width * scale, dashes)
    }
  }
  context.restore()
}
