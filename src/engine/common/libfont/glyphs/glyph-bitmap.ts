import { onResetEngine } from '../../base/reset-engine'
import type { PaintContext } from '../../graphics/paint-context'
import { MaxRasterSide, type GlyphRaster } from '../font-engine/glyph-raster'
import { glyphHeap, MaxSharedSide, type GlyphPlace, type PictureOwner } from './glyph-heap'

/** Rectangle in pixels. The pixels at `right` and `bottom` are outside. */
export interface PixelRect {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Target on which pictures of glyphs are drawn. */
type PictureTarget = Pick<PaintContext, 'drawImage'>

/**
 * Picture of one glyph at one size, which can be drawn in any colour. Set the colour of all glyphs of a text before the
 * first of them is drawn: a new picture makes the next drawing from its page slow.
 */
export class GlyphBitmap implements PictureOwner {
  readonly width: number
  readonly height: number
  /** Distance from the pen to the left edge, in pixels to the right. */
  readonly left: number
  /** Distance from the pen to the top edge, in pixels upwards. */
  readonly top: number
  /** Image that is drawn once instead of the glyph, and then removed. */
  pendingImage: CanvasImageSource | undefined
  private readonly rasterize: () => GlyphRaster | undefined
  /**
   * Covered part of each pixel. Removed together with the last picture, so that the memory limit for pictures also
   * applies here.
   */
  private coverage: Uint8Array | undefined
  private readonly pictures = new Map<number, GlyphPlace>()
  private color = 0

  /** `rasterize` creates the same raster again, after its memory was released. */
  constructor(raster: GlyphRaster, rasterize: () => GlyphRaster | undefined) {
    this.width = raster.width
    this.height = raster.height
    this.left = raster.left
    this.top = raster.top
    this.coverage = raster.coverage
    this.rasterize = rasterize
  }

  /** Sets the colour of the next drawings. White becomes slightly darker, as it has always been for text on screens. */
  setColor(red: number, green: number, blue: number): void {
    const isWhite = red === 255 && green === 255 && blue === 255
    this.setColorExact(red, green, isWhite ? 254 : blue)
  }

  /** Sets the colour of the next drawings without changing white. */
  setColorExact(red: number, green: number, blue: number): void {
    this.color = (red << 16) | (green << 8) | blue
    if (!this.pictures.has(this.color)) this.paint()
  }

  /** Draws the glyph with its top left corner at (x, y), in pixels of the context. */
  draw(context: PictureTarget, x: number, y: number): void {
    this.drawPart(context, 0, 0, this.width, this.height, x, y, this.width, this.height)
  }

  /** Draws the part of the glyph that is inside `clip`. */
  drawClipped(context: PictureTarget, x: number, y: number, clip: PixelRect): void {
    const left = Math.max(x, clip.left)
    const top = Math.max(y, clip.top)
    const width = Math.min(x + this.width, clip.right) - left
    const height = Math.min(y + this.height, clip.bottom) - top
    if (width > 0 && height > 0) this.drawPart(context, left - x, top - y, width, height, left, top, width, height)
  }

  /** Draws the glyph stretched to a size in pixels. */
  drawSized(context: PictureTarget, x: number, y: number, width: number, height: number): void {
    this.drawPart(context, 0, 0, this.width, this.height, x, y, width, height)
  }

  dropPicture(color: number): void {
    this.pictures.delete(color)
    if (this.pictures.size === 0) this.coverage = undefined
  }

  private drawPart(
    context: PictureTarget,
    sourceX: number,
    sourceY: number,
    sourceWidth: number,
    sourceHeight: number,
    x: number,
    y: number,
    width: number,
    height: number,
  ): void {
    if (this.width === 0 || this.height === 0) return
    if (this.pendingImage) {
      context.drawImage(this.pendingImage, sourceX, sourceY, sourceWidth, sourceHeight, x, y, width, height)
      this.pendingImage = undefined
      return
    }
    const place = this.pictures.get(this.color) ?? this.paint()
    if (!place) return
    glyphHeap.touch(place.page)
    const pageX = place.x + sourceX
    const pageY = place.y + sourceY
    context.drawImage(place.page.canvas, pageX, pageY, sourceWidth, sourceHeight, x, y, width, height)
  }

  private paint(): GlyphPlace | undefined {
    const { width, height, color } = this
    if (width === 0 || height === 0) return undefined
    const coverage = (this.coverage ??= this.rasterize()?.coverage)
    if (!coverage) return undefined
    const place = glyphHeap.allocate(this, color, width, height)
    const { context } = place.page
    const side = Math.max(width, height) > MaxSharedSide ? MaxRasterSide : MaxSharedSide
    const buffer = (paintBuffers[side] ??= context.createImageData(side, side))
    // Writes whole pixels, with alpha in the highest byte and red in the lowest. This matters for the first glyphs of a
    // page, because the code is still slow then.
    const pixels = new Uint32Array(buffer.data.buffer)
    const blueGreenRed = ((color & 0xff) << 16) | (color & 0xff00) | (color >> 16)
    for (let y = 0, from = 0; y < height; y++) {
      for (let to = y * side, end = to + width; to < end; to++) pixels[to] = (coverage[from++]! << 24) | blueGreenRed
    }
    context.putImageData(buffer, place.x, place.y, 0, 0, width, height)
    this.pictures.set(color, place)
    return place
  }
}

/**
 * Buffers for small and for large glyphs, by side length. Every glyph is coloured in the top left corner of a buffer
 * before it is copied to its page.
 */
let paintBuffers: Record<number, ImageData> = {}

onResetEngine(() => {
  paintBuffers = {}
})
