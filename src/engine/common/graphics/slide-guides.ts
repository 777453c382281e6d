/**
 * Guide lines across the whole view while something is positioned on a slide. Positions are in layout pixels of the
 * view.
 */
import { platform } from '../base/platform'
import { addRoundedRect } from '../base/rounded-rect'
import { editorSkin } from './editor-skin'
import type { OverlayCanvas } from './overlay-canvas'

interface GuideOptions {
  /** Whether the content of the overlay is kept, for example to draw two guides. */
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

/**
 * Begins a path that is a rectangle with round corners, or a plain rectangle if there is no room for them. Lengths are
 * in device pixels.
 */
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
  context.save()
  overlay.resetTransform()
  context.beginPath()
  if (width < 2 * radius || height < 2 * radius) context.rect(x, y, width, height)
  else addRoundedRect(context, x, y, width, height, radius)
  context.restore()
}

function clearForGuide(overlay: OverlayCanvas): void {
  overlay.clearOverlay()
  overlay.redrawSelection?.()
}

/**
 * Draws a line with a longer gap after every three dots. White dots fill the gaps between the dots, so that the line is
 * visible on any background.
 */
function drawTwoColored(overlay: OverlayCanvas, position: number, isVertical: boolean): void {
  const dots = [1, 1, 1, 1, 1, 6]
  strokeGuide(overlay, position, isVertical, { dashes: dots, start: 0, color: editorSkin.colors.guide })
  strokeGuide(overlay, position, isVertical, { dashes: dots, start: 1, color: '#fff' })
}

function drawDotted(overlay: OverlayCanvas, position: number, isVertical: boolean): void {
  strokeGuide(overlay, position, isVertical, { dashes: [1, 1], start: 0, color: editorSkin.colors.guide, alpha: 1 })
}

/** Style of a guide. Dashes, gaps and start are in line widths. */
interface GuideStroke {
  readonly dashes: readonly number[]
  readonly start: number
  readonly color: string
  /** Opacity from 0 to 1. If it is missing, that of the context is used. */
  readonly alpha?: number
}

function strokeGuide(overlay: OverlayCanvas, position: number, isVertical: boolean, stroke: GuideStroke): void {
  const { canvas } = overlay
  const { pixelRatio } = platform.screen
  const width = Math.max(1, Math.round(pixelRatio))
  const start = Math.trunc(position * pixelRatio + width / 2)
  const middle = start + width / 2
  if (isVertical) overlay.checkRect(start, 0, width, canvas.height)
  else overlay.checkRect(0, start, canvas.width, width)
  overlay.paint(context => {
    context.globalAlpha = stroke.alpha ?? context.globalAlpha
    context.strokeStyle = stroke.color
    context.setLineDash(stroke.dashes.map(length => length * width))
    context.beginPath()
    if (isVertical) {
      context.moveTo(middle, stroke.start * width)
      context.lineTo(middle, canvas.height)
    } else {
      context.moveTo(stroke.start * width, middle)
      context.lineTo(canvas.width, middle)
    }
    context.stroke()
  })
}
