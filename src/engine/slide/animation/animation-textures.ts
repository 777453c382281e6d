import { BoundsCollector } from '../../common/graphics/bounds-collector'
import type { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { whileExportingPicture } from '../../common/graphics/drawing-picture'
import { imageLoader } from '../../common/images/image-loader'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import {
  renderToTexture,
  type Paint,
  type TexturedDrawing,
} from '../../common/drawing/objects/picture/render-to-texture'
import { EffectMaskRenderer } from './masks/effect-masks'

/** Something with a texture of its own: a drawing or a part of its text. */
export interface NamedDrawing extends TexturedDrawing {
  readonly id: string
}

export interface TextureRequest {
  /** Pixels per mm. */
  readonly scale: number
  /** Fill and line of the texture. If undefined, those of the drawing are used. */
  readonly paint?: Paint | undefined
  readonly noText?: boolean
  /** Whether the texture is drawn again if the size of the drawing has changed. */
  readonly checksSize?: boolean
  /** Whether an existing texture with a larger scale can be used. */
  readonly takesLarger?: boolean
  /** Area outside which nothing is visible, in mm. */
  readonly within?: Readonly<DrawingBounds>
}

interface CachedTexture extends TextureRequest {
  readonly picture: EffectMaskRenderer
  readonly width: number
  readonly height: number
  isIncomplete: boolean
  /** Number of the last frame that has shown the texture. */
  frame: number
}

const bytesPerPixel = 4
/** Memory limit for all textures, in bytes. Textures that would exceed it get half the scale. */
const mostBytes = 60_000_000
/** Largest width and height of a texture in pixels. Some web views have no larger canvases. */
const longestSide = 4096
const purpose = { isThumbnail: true }

/**
 * Textures of drawings that move. Each is drawn once and looks as in a slide show, without placeholder texts and
 * editing marks.
 */
export class AnimationTextureCache {
  private readonly textures = new Map<string, CachedTexture>()
  private frame = 0

  /**
   * Begins a frame. If memory is short, textures that were used neither in this frame nor in the one before can be
   * removed.
   */
  beginFrame(): void {
    this.frame++
  }

  /**
   * Returns the texture of a drawing. Returns undefined if the drawing shows nothing, or if there is no canvas of its
   * size.
   */
  getTexture(drawing: NamedDrawing, request: TextureRequest): EffectMaskRenderer | undefined {
    const known = this.textures.get(drawing.id)
    if (known && !known.isIncomplete && isCurrent(known, drawing, request)) {
      known.frame = this.frame
      return known.picture
    }
    this.remove(drawing.id)
    let picture: EffectMaskRenderer | undefined
    // The texture is drawn again after all pictures in it have been loaded.
    const isIncomplete = imageLoader.isLacking(() => {
      picture = whileExportingPicture(() => this.draw(drawing, request))
    })
    const texture = this.textures.get(drawing.id)
    if (texture) texture.isIncomplete = isIncomplete
    return picture
  }

  private draw(drawing: NamedDrawing, request: TextureRequest): EffectMaskRenderer | undefined {
    const { paint, noText = false } = request
    const painted = paintedBounds(drawing, request)
    if (!painted) return undefined
    const { w, h } = painted
    const isTooMuch = !this.makeRoom(w * h * request.scale ** 2 * bytesPerPixel)
    const scale = Math.min(isTooMuch ? request.scale / 2 : request.scale, longestSide / Math.max(w, h))
    const texture = renderToTexture(drawing, { scale, bounds: painted, noText, paint, purpose })
    if (!texture) return undefined
    const picture = new EffectMaskRenderer(texture)
    const { frame } = this
    this.textures.set(drawing.id, {
      ...request,
      ...sizeOf(drawing, request.scale),
      picture,
      isIncomplete: false,
      frame,
    })
    return picture
  }

  /**
   * Removes textures that were not used lately, until `needed` more bytes are available. Returns false if there is
   * still too little memory.
   */
  private makeRoom(needed: number): boolean {
    let bytes = this.bytes + needed
    for (const [id, { picture, frame }] of this.textures) {
      if (bytes <= mostBytes) break
      if (frame >= this.frame - 1) continue
      bytes -= bytesOf(picture)
      this.remove(id)
    }
    return bytes <= mostBytes
  }

  remove(id: string): void {
    this.textures.get(id)?.picture.free()
    this.textures.delete(id)
  }

  /** Number of bytes that all textures take, without their working copies. */
  get bytes(): number {
    let bytes = 0
    for (const { picture } of this.textures.values()) bytes += bytesOf(picture)
    return bytes
  }

  /** Frees the working copies of textures. Masks need them only while their effects run. */
  freeCopies(): void {
    for (const { picture } of this.textures.values()) picture.freeCopy()
  }

  clear(): void {
    for (const id of this.textures.keys()) this.remove(id)
  }
}

const bytesOf = ({ canvas }: EffectMaskRenderer): number => canvas.width * canvas.height * bytesPerPixel

function isCurrent(texture: CachedTexture, drawing: NamedDrawing, request: TextureRequest): boolean {
  const isInScale = texture.scale === request.scale || (request.takesLarger === true && texture.scale > request.scale)
  if (!isInScale || (texture.noText ?? false) !== (request.noText ?? false)) return false
  if (!isSamePaint(texture.paint, request.paint)) return false
  if (!request.checksSize) return true
  const { width, height } = sizeOf(drawing, request.scale)
  return width === texture.width && height === texture.height
}

function sizeOf({ bounds }: NamedDrawing, scale: number): { readonly width: number; readonly height: number } {
  return { width: Math.ceil(bounds.w * scale), height: Math.ceil(bounds.h * scale) }
}

/** Scale at which drawings are measured, in pixels per mm. */
const measuringScale = 10

/** Returns a drawing with its bounds, or undefined if it shows nothing. */
export function nameDrawing(id: string, draw: NamedDrawing['draw']): NamedDrawing | undefined {
  const bounds = paintedBounds({ draw }, { scale: measuringScale })
  return bounds && { id, bounds, draw }
}

/**
 * Returns the area in mm that a drawing covers with its shadows, lines and overflowing text. It consists of whole
 * pixels, so that letters are as sharp as on the slide. Returns undefined if nothing is visible.
 */
export function paintedBounds(
  drawing: Pick<NamedDrawing, 'draw'>,
  { scale, noText = false, within }: TextureRequest,
): DrawingBounds | undefined {
  const collector = new BoundsCollector({ width: scale, height: scale, widthMm: 1, heightMm: 1 }, purpose)
  collector.skipsText = noText
  drawing.draw(collector)
  const { bounds } = collector
  if (!bounds) return undefined
  const painted = new DrawingBounds(bounds.x / scale, bounds.y / scale, bounds.r / scale, bounds.b / scale)
  if (!within) return painted
  painted.left = Math.max(painted.left, within.left)
  painted.top = Math.max(painted.top, within.top)
  painted.right = Math.min(painted.right, within.right)
  painted.bottom = Math.min(painted.bottom, within.bottom)
  return painted.w > 0 && painted.h > 0 ? painted : undefined
}

/** Draws a texture at the place of its drawing, or where `transform` moves that place on the slide. */
export function drawTexture(
  graphics: CanvasGraphics,
  { texture: { canvas, x, y, scale } }: EffectMaskRenderer,
  transform?: Readonly<Matrix2D>,
  alpha = 1,
): void {
  const { context, coordinateTransform: toPixels } = graphics
  context.save()
  context.globalAlpha = graphics.globalAlpha * alpha
  if (!transform && scale === toPixels.a) {
    context.setTransform(1, 0, 0, 1, 0, 0)
    context.drawImage(canvas, Math.round(toPixels.mapX(x, y)), Math.round(toPixels.mapY(x, y)))
  } else {
    const matrix = transform ? transform.copy().multiply(toPixels) : toPixels
    context.setTransform(matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f)
    context.drawImage(canvas, x, y, canvas.width / scale, canvas.height / scale)
  }
  context.restore()
}

function isSamePaint(one: Paint | undefined, other: Paint | undefined): boolean {
  if (one === other || !one || !other) return one === other
  const { brush, pen } = other
  const hasSameBrush = one.brush === brush || (brush !== undefined && one.brush?.isEqual(brush) === true)
  return hasSameBrush && (one.pen === pen || (pen !== undefined && one.pen?.isEqual(pen) === true))
}
