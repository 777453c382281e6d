import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { BoundsCollector } from './bounds-collector'
import { CanvasGraphics } from './canvas-graphics'
import type { PixelBounds, RendererBase } from './renderer-base'

/** A drawing as a picture, for the clipboard, previews and other programs. */
interface DrawingPicture {
  readonly canvas: HTMLCanvasElement
  /** Which part of the page the picture shows, in pixels of the screen. */
  readonly bounds: PixelBounds
}

/** Larger pictures are scaled down; some web views have no larger canvases. */
export const MaxPictureSide = 4096

/** In millimetres: what the screen's resolution is taken for, and as far as drawings may use fixed sizes of a page. */
const page = { width: 210, height: 297 } as const

let isExporting = false

/** While a drawing becomes a picture, drawings leave out their lock marks and all that only helps editing. */
export function isExportingPicture(): boolean {
  return isExporting
}

onResetEngine(() => (isExporting = false))

/** Runs a step in which drawings become pictures. */
export function whileExportingPicture<Result>(step: () => Result): Result {
  const before = isExporting
  isExporting = true
  try {
    return step()
  } finally {
    isExporting = before
  }
}

/** Undefined when nothing of the drawing is visible. */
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
