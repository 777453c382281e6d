import { millimetresPerInch } from '../../../common/base/constants/units'
import type { PresetPattern } from '../../../common/base/constants/drawing-codes'
import { CanvasGraphics } from '../../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { FontRecord } from '../../../common/libfont/font-types'
import { ContextUnit, DrawingContext, type HatchColors, layoutResolution } from '../text/drawing-context'

/** Number of context pixels in a millimetre. A context pixel is 1/96 inch before the scale of the page is applied. */
export const pixelsPerMillimetre = layoutResolution / millimetresPerInch

const black = 0
const white = 0xffffff

/**
 * Drawing context for printed pages. The grid draws as on paper with 96 pixels per inch at zoom 1, so that a page is
 * the same at every zoom and on every screen. The renderer, which can be a canvas or something else, gets everything in
 * the scale of the page.
 */
export class PageContext extends DrawingContext {
  /** Whether everything is drawn in black. */
  isBlackAndWhite = false
  /** Whether white areas are left out, which can't be seen on paper. */
  skipsWhite = false
  private scale = 1
  /** Canvas pixels in each pixel of the context. Infinite if the renderer isn't a canvas. */
  private dotsPerPixel = Infinity

  constructor(font: Readonly<FontRecord>) {
    super({ units: ContextUnit.Pixels, font })
  }

  /**
   * Starts a page. The paper size is in millimetres. `dotsPerMillimetre` is the resolution of a canvas. Without it,
   * there is no smallest line width.
   */
  setPaper(
    renderer: RendererBase,
    { width, height }: { readonly width: number; readonly height: number },
    scale: number,
    dotsPerMillimetre = Infinity,
  ): void {
    this.scale = scale
    this.dotsPerPixel = (dotsPerMillimetre * scale) / pixelsPerMillimetre
    const pixels = pixelsPerMillimetre / scale
    this.setRenderer(renderer, width * pixels, height * pixels)
    this.resetTransform()
  }

  /** False, because lines and texts on paper can be between two dots. */
  override get hasWholePixels(): boolean {
    return false
  }

  override setFillColor(rgb: number, alpha?: number): void {
    super.setFillColor(this.isBlackAndWhite ? black : rgb, alpha)
  }

  override fillRect(x: number, y: number, width: number, height: number): void {
    if (this.skipsWhite && this.fillColor === white) return
    // Even the thinnest line is as wide as a dot, so that it is visible.
    const least = 1 / this.dotsPerPixel
    if (width > 0 && height > 0) super.fillRect(x, y, Math.max(width, least), Math.max(height, least))
  }

  override fillHatch(
    pattern: PresetPattern,
    { foreground, background }: HatchColors,
    x: number,
    y: number,
    width: number,
    height: number,
  ): void {
    const { renderer, millimetresPerPixelX: unit } = this
    if (!renderer) return
    const box = { x: x * unit, y: y * unit, width: width * unit, height: height * unit }
    const colorOf = (rgb: number) => ({ red: rgb >> 16, green: (rgb >> 8) & 0xff, blue: rgb & 0xff, alpha: 255 })
    renderer.rect(box.x, box.y, box.width, box.height)
    renderer.fillPattern({ pattern, foreground: colorOf(foreground), background: colorOf(background), box })
    renderer.endPath()
  }

  /** Draws the picture with the given id, or nothing if it hasn't been loaded yet. */
  drawPicture(image: string, x: number, y: number, width: number, height: number): void {
    const unit = this.millimetresPerPixelX
    this.renderer?.drawImage(image, x * unit, y * unit, width * unit, height * unit)
  }

  /** Sets the transform of what is drawn on the page. The scale of the page is applied in addition. */
  override setTransform({ a, b, c, d, e, f }: Readonly<Matrix2D>): void {
    const { scale, renderer, millimetresPerPixelX: unit } = this
    renderer?.transform(a * scale, b * scale, c * scale, d * scale, e * unit * scale, f * unit * scale)
  }

  override resetTransform(): void {
    const { scale, renderer } = this
    renderer?.transform(scale, 0, 0, scale, 0, 0)
  }

  override matrixFrom(x: number, y: number): Matrix2D {
    return super.matrixFrom(x, y).scale(this.scale, this.scale)
  }

  /** Clips text to a rectangle. A canvas does this per glyph, which costs far less than a clip for each cell. */
  override beginTextClip(left: number, top: number, right: number, bottom: number): void {
    const { renderer, dotsPerPixel: dots } = this
    if (renderer instanceof CanvasGraphics && Number.isFinite(dots)) {
      const [x, y] = [Math.round(left * dots), Math.round(top * dots)]
      renderer.glyphClip = { left: x, top: y, right: Math.round(right * dots), bottom: Math.round(bottom * dots) }
    } else {
      this.clip(left, top, right - left, bottom - top)
    }
  }

  override endTextClip(): void {
    const { renderer } = this
    if (renderer instanceof CanvasGraphics && renderer.glyphClip) renderer.glyphClip = undefined
    else this.restore()
  }
}
