import { editorSkin } from '../graphics/editor-skin'
import { columnBorder } from '../page/table-border-drag'
import { boxTop, placeInText, startOfLines, upperHalf } from './horizontal-drags'
import { RULER_OBJECT_TYPE_COLUMNS, RULER_OBJECT_TYPE_TABLE } from './ruler-kinds'
import type { RulerUnit } from './ruler-marks'
import { drawMarks, drawPaper, fillAlong, outlineAlong, type RulerPaper } from './ruler-scale'
import { RulerTabKind, type RulerState } from './ruler-target'

/** Width of the marks for indents, in mm of the screen. */
const markWidth = 2.4
/** Lower edge of the marks for indents, in mm of the screen. */
const bottom = 6.8
/** Width of the marks for table borders, in mm of the page. */
const borderWidth = 1.6

export function drawHorizontalRuler(
  paper: RulerPaper,
  state: RulerState,
  unit: RulerUnit,
  hatch: CanvasImageSource | undefined,
): void {
  const { context: shown, width, edges, text } = state
  const pattern = hatch && paper.context.createPattern(hatch, 'repeat')
  const { colors } = editorSkin
  drawPaper(paper, width, [edges.left, edges.right])
  if (shown.kind === RULER_OBJECT_TYPE_COLUMNS) {
    const { columns } = shown.columns
    columns.slice(1).forEach(({ left }, i) => {
      fillAlong(paper, columns[i]!.right, left, colors['canvas-ruler-margins-background'])
    })
  }
  drawMarks(paper, width, startOfLines(text), unit)
  if (shown.kind === RULER_OBJECT_TYPE_TABLE) {
    for (let i = 0; i <= shown.table.columns.length; i++) {
      const border = columnBorder(shown.table, i)
      fillAlong(paper, border - borderWidth / 2, border + borderWidth / 2, pattern ?? colors['canvas-ruler-background'])
      outlineAlong(paper, border - borderWidth / 2, border + borderWidth / 2, colors['canvas-ruler-handle-border'])
    }
  }
  for (const { kind, position } of state.tabs) {
    drawTab(paper, kind, placeInText(text, position), text.isRightToLeft)
  }
  drawIndents(paper, state)
}

/**
 * Draws the marks for the indents. The first-line indent is at the top and the others are at the bottom. Below the
 * indent where lines begin is a box that also moves the first line.
 */
function drawIndents(paper: RulerPaper, { indents, text }: RulerState): void {
  if (!indents) return
  const half = markWidth / 2
  const left = placeInText(text, indents.left)
  const middle = (upperHalf + boxTop) / 2
  drawShape(paper, placeInText(text, indents.left + indents.firstLine), [
    [-half, 0.3],
    [half, 0.3],
    [half, 1.5],
    [0, 2.7],
    [-half, 1.5],
  ])
  for (const position of [left, placeInText(text, text.right - text.left - indents.right)]) {
    drawShape(paper, position, [
      [-half, boxTop],
      [-half, middle],
      [0, upperHalf],
      [half, middle],
      [half, boxTop],
    ])
  }
  drawShape(paper, left, [
    [-half, boxTop],
    [half, boxTop],
    [half, bottom],
    [-half, bottom],
  ])
}

/** Draws a polygon at a position on the page. `points` are relative to it, in mm of the screen. */
function drawShape(
  { context, start, along, across }: RulerPaper,
  position: number,
  points: readonly (readonly [number, number])[],
): void {
  const { colors } = editorSkin
  context.beginPath()
  for (const [x, y] of points) context.lineTo(start + position * along + x * across, y * across)
  context.closePath()
  context.fillStyle = colors['canvas-ruler-background']
  context.strokeStyle = colors['canvas-ruler-handle-border']
  context.fill()
  context.stroke()
}

/**
 * Draws the mark of a tab at a position on the page. Its foot shows where the text is, and decimal tabs have a point.
 */
export function drawTab(paper: RulerPaper, kind: RulerTabKind, position: number, isRightToLeft = false): void {
  const { context, start, along, across } = paper
  const x = start + position * along
  const [top, foot, half] = [3.8 * across, 5.4 * across, 1.1 * across]
  context.strokeStyle = context.fillStyle = editorSkin.colors['canvas-high-contrast']
  context.lineWidth = 0.45 * across
  context.beginPath()
  context.moveTo(x, top)
  context.lineTo(x, foot)
  const [withoutLeft, withoutRight] = isRightToLeft
    ? [RulerTabKind.Right, RulerTabKind.Left]
    : [RulerTabKind.Left, RulerTabKind.Right]
  context.moveTo(kind === withoutLeft ? x : x - half, foot)
  context.lineTo(kind === withoutRight ? x : x + half, foot)
  context.stroke()
  if (kind === RulerTabKind.Decimal) context.fillRect(x + 0.5 * across, top, 0.5 * across, 0.5 * across)
}
