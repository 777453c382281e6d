import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { BoundsCollector } from './bounds-collector'
import { CanvasGraphics } from './canvas-graphics'
import type { PixelBounds, RendererBase } from './renderer-base'

/** Drawing as a picture, for the clipboard, previews and other programs. */
interface DrawingPicture {
  readonly canvas: HTMLCanvasElement
  /** Part of the page that the picture shows, in device pixels at zoom 1. */
  readonly bounds: PixelBounds
}

/**
 * Largest width and height of a picture, in pixels. Larger drawings are scaled down, because some web views have no
 * larger canvases.
 */
export const MaxPictureSide = 4096

/** Page size that is assumed while drawings become pictures, in mm. Drawings can extend beyond it. */
const page = { width: 210, height: 297 } as const

let isExporting = false

/** Whether a drawing is being turned into a picture. Drawings then leave out lock marks and other editing aids. */
export function isExportingPicture(): boolean {
  return isExporting
}

onResetEngine(() => (isExporting = false))

/** Runs a step during which `isExportingPicture` returns true. */
export function whileExportingPicture<Result>(step: () => Result): Result {
  const before = isExporting
  isExporting = true
  try {
    return step()
  } finally {
    isExporting = before
  }
}

/**
 * Renders a drawing to a picture. Returns undefined if nothing of it is visible, or if the web view provides no canvas
 * to paint on.
 */
export function renderDrawingToPicture(draw: (renderer: RendererBase) => void): DrawingPicture | undefined {
  return whileExportingPicture(() => {
    const pixelsPerMm = platform.screen.pixelRatio / millimetresPerPixel
    const collector = new BoundsCollector(pageSize(pixelsPerMm))
    draw(collector)
    const { bounds } = collector
    if (!bounds) return undefined
    const width = bounds.r - bounds.x
    const height = bounds.b - bounds.y
    const scale = Math.min(1, MaxPictureSide / Math.max(width, height))
    const canvas = platform.createCanvas(Math.ceil(width * scale), Math.ceil(height * scale))
    const context = canvas.getContext('2d')
    if (!context) return undefined
    const graphics = new CanvasGraphics(context, pageSize(pixelsPerMm * scale))
    graphics.setOrigin(-bounds.x * scale, -bounds.y * scale)
    draw(graphics)
    return { canvas, bounds }
  })
}

function pageSize(pixelsPerMm: number) {
  const { width: widthMm, height: heightMm } = page
  return { width: widthMm * pixelsPerMm, height: heightMm * pixelsPerMm, widthMm, heightMm }
}
