/** Draws the borders of cells. Two adjacent cells share one line, which is the heavier one. */
import { BorderStyle } from '../../format/cell-border'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { boxOf } from './cell-backgrounds'
import type { ShownCell } from './cell-layout-cache'
import { CellMark, type GridArea } from './grid-area'
import { type BorderLine, heavierLine } from './shown-format'

/** Part of a line between cells, along one or more columns or rows. */
interface LinePiece {
  line: BorderLine
  isVertical: boolean
  /** Index, in the area's rows, of the first cell after the line. */
  row: number
  /** Index, in the area's columns, of the first cell after the line. */
  column: number
  position: number
  start: number
  end: number
}

/** Pieces of lines in the current frame. The objects are reused in the next one. */
const pieces: LinePiece[] = []
let pieceCount = 0

export function drawBorders(area: GridArea): void {
  pieceCount = 0
  collectPieces(area, false)
  collectPieces(area, true)
  const drawn = pieces.slice(0, pieceCount)
  // Heavier lines are drawn last, so that they cover lighter ones where they cross.
  drawn.sort((one, other) => one.line.weight - other.line.weight)
  for (const piece of drawn) drawPiece(area, piece)
  drawDiagonals(area)
}

/**
 * Collects the lines in one direction. Equal lines of adjacent cells become one piece, but double lines end at each
 * crossing because they are joined there.
 */
function collectPieces(area: GridArea, isVertical: boolean): void {
  const { columns, rows, xs, ys } = area
  const [borders, cells] = isVertical ? [columns.length, rows.length] : [rows.length, columns.length]
  const [positions, cellEdges] = isVertical ? [xs, ys] : [ys, xs]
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
        Object.assign(piece, { position: positions[border], start: cellEdges[start], end: cellEdges[cell] })
      }
      line = next
      start = cell
    }
  }
}

/** Returns the visible line between a cell and the one above it. `row` and `column` are indexes in the area. */
function lineAbove(area: GridArea, row: number, column: number): BorderLine | undefined {
  const { columns, marks } = area
  const isInMerge = row > 0 && (marks[(row - 1) * columns.length + column]! & CellMark.OpenBottom) !== 0
  return isInMerge ? undefined : heavierLine(cellAt(area, row - 1, column)?.bottom, cellAt(area, row, column)?.top)
}

/** Returns the visible line between a cell and the one in front of it. An overflowing text doesn't hide the line. */
function lineBefore(area: GridArea, row: number, column: number): BorderLine | undefined {
  const { columns, marks } = area
  const inner = CellMark.Covered | CellMark.OpenEnd
  const isInMerge = column > 0 && (marks[row * columns.length + column - 1]! & inner) === inner
  return isInMerge ? undefined : heavierLine(cellAt(area, row, column - 1)?.end, cellAt(area, row, column)?.start)
}

/**
 * Returns a cell inside the area or directly beside it, because the lines of these neighbours are on the area's edge.
 */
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

/** Draws a piece of a line. It extends over the corners by half of its width, so that corners are closed. */
function drawPiece(area: GridArea, piece: LinePiece): void {
  const { line, isVertical, start, end } = piece
  const { context, clip } = area
  const thickness = context.hasWholePixels ? context.lineWidth(line.width) : line.width
  const before = Math.ceil(thickness / 2)
  // At the edge of the area the whole line is inside, because headers or frozen cells are beside it.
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
        // The lower half of a slanted dash begins and ends slightly before the upper one.
        fill(0, half, partFrom + half, partTo)
        fill(half, thickness - half, partFrom, Math.max(partFrom, partTo - half))
      } else {
        fill(0, thickness, partFrom, partTo)
      }
    }
  }
}

/**
 * Whether other double lines meet the first or second of the two parallel lines that form a double line, at the start
 * and at the end of the piece. If so, the lines are joined there, and the space between them stays open.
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
