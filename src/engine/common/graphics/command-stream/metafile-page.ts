import type { MemoryStream } from '../../base/memory-stream'
import { mapFontName } from '../../libfont/selection/font-selector'
import type { SymbolRemapping } from '../../libfont/selection/symbol-fonts'
import type { FontStyle } from '../../libfont/font-types'
import type { Matrix2D } from '../matrix-2d'
import type { FillColor, LineShape, PaintShadow } from '../renderer-base'
import { BrushType, metafileCommands as commands, packColor, type TextureMode } from './metafile-commands'

/** Style of strokes. Lengths are in mm. */
export interface Pen {
  readonly color: FillColor
  readonly width: number
  readonly dashes: readonly number[]
  readonly shape: LineShape
}

/** Page of a stream. Remembers which settings were written last, and writes a setting only when it changes. */
export class MetafilePage {
  /** Page width in mm. */
  readonly width: number
  /** Page height in mm. */
  readonly height: number
  /** Position in the stream at which the page begins. */
  readonly start: number
  /**
   * If defined, maps the characters of the current font to those that are written instead, because they show the same
   * symbols.
   */
  remapping: SymbolRemapping | undefined = undefined

  private readonly stream: MemoryStream
  private readonly pen = { color: -1, alpha: -1, width: -1, dashes: '', shape: '' }
  private readonly brush = { type: 0, color: -1, alpha: -1, texture: '' }
  private readonly font = { asked: '', name: '', size: -1, style: -1 }
  private matrix: Readonly<Matrix2D> | undefined = undefined
  private shadow: Readonly<PaintShadow> | undefined = undefined

  constructor(width: number, height: number, stream: MemoryStream) {
    this.width = width
    this.height = height
    this.stream = stream
    this.start = stream.pos
  }

  /** Sets the pen. `opacity`, from 0 to 1, is a factor for everything that is drawn. */
  setPen({ color, width, dashes, shape }: Pen, opacity: number): void {
    const { pen, stream } = this
    const packed = packColor(color)
    if (packed !== pen.color) commands.penColor.write(stream, (pen.color = packed))
    const alpha = alphaByte(color.alpha * opacity)
    if (alpha !== pen.alpha) commands.penAlpha.write(stream, (pen.alpha = alpha))
    if (width !== pen.width) commands.penWidth.write(stream, (pen.width = width))
    const pattern = dashes.join()
    if (pattern !== pen.dashes) commands.penDash.write(stream, dashes)
    pen.dashes = pattern
    const { join, cap, miterLimit } = shape
    const form = `${join} ${cap} ${miterLimit}`
    if (form !== pen.shape) commands.lineShape.write(stream, join, cap, miterLimit)
    pen.shape = form
  }

  setBrushColor(color: FillColor, opacity: number): void {
    const { brush, stream } = this
    if (brush.type !== BrushType.Solid) commands.brushType.write(stream, (brush.type = BrushType.Solid))
    const packed = packColor(color)
    if (packed !== brush.color) commands.brushColor.write(stream, (brush.color = packed))
    this.setBrushAlpha(color.alpha * opacity)
  }

  setBrushTexture(image: string, mode: TextureMode, alpha: number): void {
    const { brush, stream } = this
    const texture = `${mode} ${image}`
    if (brush.type !== BrushType.Texture || brush.texture !== texture) {
      if (brush.type !== BrushType.Texture) commands.brushType.write(stream, BrushType.Texture)
      commands.texturePath.write(stream, image)
      commands.textureMode.write(stream, mode)
      Object.assign(brush, { type: BrushType.Texture, color: -1, alpha: -1, texture })
    }
    this.setBrushAlpha(alpha)
  }

  /** Must be called when another kind of brush has been written, so that the next brush is written completely. */
  forgetBrush(): void {
    Object.assign(this.brush, { type: 0, color: -1, alpha: -1 })
  }

  private setBrushAlpha(alpha: number): void {
    const value = alphaByte(alpha)
    if (value !== this.brush.alpha) commands.brushAlpha.write(this.stream, (this.brush.alpha = value))
  }

  setFont(name: string, size: number, style: FontStyle): void {
    const { font, stream } = this
    // Returns early, because the font is set for every letter.
    if (name === font.asked && size === font.size && style === font.style) return
    font.asked = name
    const mapping = mapFontName(name, style)
    this.remapping = mapping?.remapping
    const { name: served = name } = mapping?.family ?? {}
    if (served !== font.name) commands.fontName.write(stream, (font.name = served))
    if (size !== font.size) commands.fontSize.write(stream, (font.size = size))
    if (style !== font.style) commands.fontStyle.write(stream, (font.style = style))
  }

  setTransform(matrix: Readonly<Matrix2D>): void {
    if (matrix === this.matrix || this.matrix?.isEqual(matrix)) return
    const { a, b, c, d, e, f } = matrix
    this.matrix = matrix
    commands.transform.write(this.stream, a, b, c, d, e, f)
  }

  setShadow(shadow: Readonly<PaintShadow> | undefined): void {
    if (shadow === this.shadow) return
    this.shadow = shadow
    const { x = 0, y = 0, blur = 0, color = noColor } = shadow ?? {}
    const isOn = shadow !== undefined
    commands.shadow.write(this.stream, isOn, x, y, blur, packColor(color), alphaByte(color.alpha))
  }
}

const noColor: FillColor = { red: 0, green: 0, blue: 0, alpha: 0 }

export function alphaByte(alpha: number): number {
  return Math.round(Math.min(Math.max(alpha, 0), 255)) || 0
}
