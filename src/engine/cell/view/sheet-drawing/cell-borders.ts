/** Borders of cells. Two neighbours have one line between them: the heavier one. */
import { BorderStyle } from '../../format/cell-border'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { boxOf } from './cell-backgrounds'
import type { ShownCell } from './cell-layout-cache'
import { CellMark, type GridArea } from './grid-area'
import { type BorderLine, heavierLine } from './shown-format'

/** A piece of a line between two places of the grid; `position` is the border on which it lies. */
interface LinePiece {
  line: BorderLine
  isVertical: boolean
  position: number
  start: number
  end: number
}

/** Kept for the next frame. */
const pieces: LinePiece[] = []
let pieceCount = 0

export function drawBorders(area: GridArea): void {
  pieceCount = 0
  collectHorizontal(area)
  collectVertical(area)
  const drawn = pieces.slice(0, pieceCount)
  // Heavier lines lie over lighter ones where they cross.
  drawn.sort((one, other) => one.line.weight - other.line.weight)
  for (const piece of drawn) drawPiece(area, piece)
  drawDiagonals(area)
}

function collectHorizontal(area: GridArea): void {
  const { columns, rows, xs, ys, marks } = area
  const width = columns.length
  for (let row = 0; row <= rows.length; row++) {
    let start = 0
    let line: BorderLine | undefined
    for (let column = 0; column <= width; column++) {
      const above = (row - 1) * width + column
      const isInMerge = row > 0 && column < width && (marks[above]! & CellMark.OpenBottom) !== 0
      const next =
        column === width || isInMerge
          ? undefined
          : heavierLine(cellAt(area, row - 1, column)?.bottom, cellAt(area, row, column)?.top)
      if (isSameLine(line, next)) continue
      if (line) addPiece(line, false, ys[row]!, xs[start]!, xs[column]!)
      line = next
      start = column
    }
  }
}

function collectVertical(area: GridArea): void {
  const { columns, rows, xs, ys, marks } = area
  const width = columns.length
  for (let column = 0; column <= width; column++) {
    let start = 0
    let line: BorderLine | undefined
    for (let row = 0; row <= rows.length; row++) {
      const before = row * width + column - 1
      const isInMerge =
        column > 0 &&
        row < rows.length &&
        (marks[before]! & CellMark.Covered) !== 0 &&
        (marks[before]! & CellMark.OpenEnd) !== 0
      const next =
        row === rows.length || isInMerge
          ? undefined
          : heavierLine(cellAt(area, row, column - 1)?.end, cellAt(area, row, column)?.start)
      if (isSameLine(line, next)) continue
      if (line) addPiece(line, true, xs[column]!, ys[start]!, ys[row]!)
      line = next
      start = row
    }
  }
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

function addPiece(line: BorderLine, isVertical: boolean, position: number, start: number, end: number): void {
  const piece = (pieces[pieceCount] ??= { line, isVertical, position, start, end })
  pieceCount++
  Object.assign(piece, { line, isVertical, position, start, end })
}

/** Lines reach over the corners by as much as lines of their own width do, so that these are closed. */
function drawPiece(area: GridArea, { line, isVertical, position, start, end }: LinePiece): void {
  const { context } = area
  const thickness = context.hasWholePixels ? context.lineWidth(line.width) : line.width
  const before = Math.ceil(thickness / 2)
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
    fill(0, third)
    fill(thickness - third, third)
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
