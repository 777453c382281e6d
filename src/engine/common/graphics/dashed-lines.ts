import { platform } from '../base/platform'

type PathContext = Pick<CanvasRenderingContext2D, 'moveTo' | 'lineTo'>

/** Shortest dash or gap that is drawn. Shorter ones would give countless dashes that nobody can see. */
const shortestStep = 0.01

/** Adds the dashes of a line to the current path, which the caller strokes. */
export function drawDashedLine(
  context: PathContext,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  dash: number,
  gap: number,
): void {
  const length = Math.hypot(x2 - x1, y2 - y1)
  if (dash < shortestStep || gap < shortestStep) return
  for (let from = 0; from < length; from += dash + gap) {
    const to = Math.min(from + dash, length)
    context.moveTo(x1 + ((x2 - x1) * from) / length, y1 + ((y2 - y1) * from) / length)
    context.lineTo(x1 + ((x2 - x1) * to) / length, y1 + ((y2 - y1) * to) / length)
  }
}

/**
 * Strokes a dashed rectangle whose corners are the pixels at (x1, y1) and (x2, y2). `dash` and `gap` are in layout
 * pixels.
 */
export function drawDashedRect(
  context: CanvasRenderingContext2D,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  dash: number,
  gap: number,
): void {
  const ratio = Math.round(platform.screen.pixelRatio)
  const half = ratio / 2
  context.beginPath()
  context.setLineDash([dash * ratio, gap * ratio])
  context.moveTo(x1, y1 + half)
  context.lineTo(x2 - 1, y1 + half)
  context.moveTo(x2 + half, y1)
  context.lineTo(x2 + half, y2 - 1)
  context.moveTo(x2 + 1, y2 + half)
  context.lineTo(x1 + 2, y2 + half)
  context.moveTo(x1 + half, y2 + 1)
  context.lineTo(x1 + half, y1 + 2)
  context.stroke()
  context.setLineDash([])
}
