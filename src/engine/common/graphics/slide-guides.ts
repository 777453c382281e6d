/** Lines across the whole view while something is placed on a slide. Positions are in layout pixels of the view. */
import { platform } from '../base/platform'
import { addRoundedRect } from '../base/rounded-rect'
import { editorSkin } from './editor-skin'
import type { OverlayCanvas } from './overlay-canvas'

interface GuideOptions {
  /** What the overlay shows stays, as when two guides are drawn. */
  readonly keepsOverlay: boolean
}

export function drawVerticalGuide(overlay: OverlayCanvas, x: number, { keepsOverlay }: GuideOptions): void {
  if (!keepsOverlay) clearForGuide(overlay)
  drawTwoColored(overlay, x, true)
}

export function drawHorizontalGuide(overlay: OverlayCanvas, y: number, { keepsOverlay }: GuideOptions): void {
  if (!keepsOverlay) clearForGuide(overlay)
  drawTwoColored(overlay, y, false)
}

export function drawVerticalGuideDotted(overlay: OverlayCanvas, x: number): void {
  drawDotted(overlay, x, true)
}

export function drawHorizontalGuideDotted(overlay: OverlayCanvas, y: number): void {
  drawDotted(overlay, y, false)
}

/** A rectangle with round corners as the current path; plain when there is no room for them. In device pixels. */
export function roundedRectPath(
  overlay: OverlayCanvas,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
): void {
  const { context } = overlay
  overlay.checkRect(x, y, width, height)
  context.beginPath()
  if (width < 2 * radius || height < 2 * radius) return context.rect(x, y, width, height)
  addRoundedRect(context, x, y, width, height, radius)
}

function clearForGuide(overlay: OverlayCanvas): void {
  overlay.clearOverlay()
  overlay.redrawSelection?.()
}

/** Three dots and a longer gap; white dots fill the gaps between them, so that the line shows on any ground. */
function drawTwoColored(overlay: OverlayCanvas, position: number, isVertical: boolean): void {
  const dots = [1, 1, 1, 1, 1, 6]
  strokeGuide(overlay, position, isVertical, { dashes: dots, start: 0, color: editorSkin.colors.guide })
  strokeGuide(overlay, position, isVertical, { dashes: dots, start: 1, color: '#fff' })
}

function drawDotted(overlay: OverlayCanvas, position: number, isVertical: boolean): void {
  const { context } = overlay
  const alpha = context.globalAlpha
  context.globalAlpha = 1
  strokeGuide(overlay, position, isVertical, { dashes: [1, 1], start: 0, color: editorSkin.colors.guide })
  context.globalAlpha = alpha
}

/** Dashes, gaps and start in widths of the line. */
interface GuideStroke {
  readonly dashes: readonly number[]
  readonly start: number
  readonly color: string
}

function strokeGuide(overlay: OverlayCanvas, position: number, isVertical: boolean, stroke: GuideStroke): void {
  const { context, canvas } = overlay
  const { pixelRatio } = platform.screen
  const width = Math.max(1, Math.round(pixelRatio))
  const place = Math.trunc(position * pixelRatio + width / 2)
  const middle = place + width / 2
  context.strokeStyle = stroke.color
  context.lineWidth = width
  context.setLineDash(stroke.dashes.map(length => length * width))
  context.beginPath()
  if (isVertical) {
    overlay.checkRect(place, 0, width, canvas.height)
    context.moveTo(middle, stroke.start * width)
    context.lineTo(middle, canvas.height)
  } else {
    overlay.checkRect(0, place, canvas.width, width)
    context.moveTo(stroke.start * width, middle)
    context.lineTo(canvas.width, middle)
  }
  context.stroke()
  context.beginPath()
  context.setLineDash([])
}
