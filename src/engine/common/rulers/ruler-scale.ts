import { platform } from '../base/platform'
import { editorSkin } from '../graphics/editor-skin'
import { rulerMarks, type RulerUnit } from './ruler-marks'

/** Band of the ruler that shows the page, measured across the ruler in mm. */
interface RulerBand {
  readonly from: number
  readonly to: number
}

/** Canvas on which a ruler is drawn. The page begins at `start` device pixels. */
export interface RulerPaper {
  readonly context: CanvasRenderingContext2D
  readonly isVertical: boolean
  readonly start: number
  /** Device pixels per mm of the page, along the ruler. */
  readonly along: number
  /** Device pixels per mm of the screen, across the ruler. */
  readonly across: number
  readonly band: RulerBand
}

/** Size of the numbers, in layout pixels. */
const fontSize = 9
/** Length of a short mark on each side of the middle, as a fraction of half the band. */
const shortMark = 0.2
/** Length of a long mark on each side of the middle, as a fraction of half the band. */
const longMark = 0.4

export function fillAlong(paper: RulerPaper, from: number, to: number, fill: string | CanvasPattern): void {
  const { context, band } = paper
  context.fillStyle = fill
  const [x, y, width, height] = boxOf(paper, from, to, band)
  context.fillRect(x, y, width, height)
}

export function outlineAlong(paper: RulerPaper, from: number, to: number, color: string): void {
  const { context, band } = paper
  const line = Math.max(Math.round(platform.screen.pixelRatio), 1)
  const [x, y, width, height] = boxOf(paper, from, to, band)
  context.strokeStyle = color
  context.lineWidth = line
  context.strokeRect(x + line / 2, y + line / 2, width - line, height - line)
}

/** Draws the page, and on it the part that contains text. */
export function drawPaper(paper: RulerPaper, length: number, text: readonly [from: number, to: number]): void {
  const { colors } = editorSkin
  fillAlong(paper, 0, length, colors['canvas-ruler-margins-background'])
  fillAlong(paper, text[0], text[1], colors['canvas-ruler-background'])
  outlineAlong(paper, 0, length, colors['canvas-ruler-border'])
}

/** Draws the numbers and lines, which count in both directions from the edge of the text. */
export function drawMarks(paper: RulerPaper, length: number, origin: number, unit: RulerUnit): void {
  const { context, isVertical, start, along, across, band } = paper
  const { pixelRatio } = platform.screen
  const color = editorSkin.colors['canvas-ruler-mark']
  const middle = ((band.from + band.to) / 2) * across
  const half = ((band.to - band.from) / 2) * across
  context.strokeStyle = context.fillStyle = color
  context.lineWidth = Math.max(Math.round(pixelRatio), 1)
  context.font = `${fontSize * pixelRatio}px sans-serif`
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  context.beginPath()
  for (const { position, text, isLong } of rulerMarks(unit, { start: 0, end: length, origin }, along / pixelRatio)) {
    const markPosition = Math.round(start + position * along) + 0.5
    if (text === undefined) {
      const reach = half * (isLong ? longMark : shortMark)
      if (isVertical) {
        context.moveTo(middle - reach, markPosition)
        context.lineTo(middle + reach, markPosition)
      } else {
        context.moveTo(markPosition, middle - reach)
        context.lineTo(markPosition, middle + reach)
      }
    } else if (isVertical) {
      context.save()
      context.translate(middle, markPosition)
      context.rotate(-Math.PI / 2)
      context.fillText(text, 0, 0)
      context.restore()
    } else context.fillText(text, markPosition, middle)
  }
  context.stroke()
}

function boxOf(
  { isVertical, start, along, across }: RulerPaper,
  from: number,
  to: number,
  band: RulerBand,
): readonly [x: number, y: number, width: number, height: number] {
  const [first, last] = [Math.round(start + from * along), Math.round(start + to * along)]
  const [near, far] = [Math.round(band.from * across), Math.round(band.to * across)]
  return isVertical ? [near, first, far - near, last - first] : [first, near, last - first, far - near]
}
