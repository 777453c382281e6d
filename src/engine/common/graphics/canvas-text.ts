/** Paints text on a canvas with the pictures that fonts keep of their glyphs. */
import { millimetresPerInch } from '../base/constants/units'
import { fontsVersion } from '../libfont/fonts-version'
import type { FontRecord, FontSlot, FontStyle } from '../libfont/font-types'
import type { GlyphBitmap, PixelRect } from '../libfont/glyphs/glyph-bitmap'
import { identityTransform, type GlyphInfo, type TextTransform } from '../libfont/glyphs/loaded-font-face'
import type { PlacedGlyph } from '../libfont/glyphs/glyph-layout'
import { openFontByName } from '../libfont/open-face'
import { fontOfSlot, styleOf } from '../libfont/slot-fonts'
import { remapSymbolChar } from '../libfont/selection/symbol-fonts'
import type { CanvasGraphics } from './canvas-graphics'
import { applyBrush, pixelAt } from './canvas-paths'
import type { PaintColor } from './paint-color'
import type { PaintContext } from './paint-context'
import type { PixelBounds } from './renderer-base'

type Graphics = CanvasGraphics<PaintContext>

/** Font that was set last. `version` is the state of the installed fonts for which its face was opened. */
export interface CurrentFont {
  readonly name: string
  readonly size: number
  readonly style: FontStyle
  readonly version: number
}

export function setFont(graphics: Graphics, font: Readonly<FontRecord>): void {
  setFontByName(graphics, font.name, font.size, styleOf(font))
}

export function setFontSlot(graphics: Graphics, slot: FontSlot, scale?: number): void {
  setFont(graphics, fontOfSlot(graphics.textProps, slot, scale))
}

export function setFontByName(graphics: Graphics, name: string, size: number, style: FontStyle): void {
  const { font, coordinateTransform } = graphics
  const version = fontsVersion()
  if (font?.name === name && font.size === size && font.style === style && font.version === version) return
  const mapping = openFontByName(name, graphics.faces, {
    size,
    style,
    // The glyph size follows the zoom: this is the number of device pixels per inch of the drawing.
    dpiX: coordinateTransform.a * millimetresPerInch,
    dpiY: coordinateTransform.d * millimetresPerInch,
    transform: textTransform(graphics, 0, 0),
  })
  graphics.remapping = mapping?.remapping
  // Opening the font may have read a font file immediately, which changes the version.
  graphics.font = { name, size, style, version: fontsVersion() }
}

export function fillChar(graphics: Graphics, x: number, y: number, text: string): void {
  const codePoint = text.codePointAt(0)
  if (codePoint !== undefined) fillCodePoint(graphics, x, y, codePoint)
}

export function fillCodePoint(graphics: Graphics, x: number, y: number, codePoint: number): void {
  const shown = remap(graphics, codePoint)
  paintGlyphs(
    graphics,
    layOut(graphics, x, y, (penX, penY) => graphics.faces.layoutChar(shown, penX, penY)),
  )
}

/** Paints a glyph, given by its index in the current font face. */
export function fillGlyph(graphics: Graphics, glyph: number, x: number, y: number): void {
  paintGlyphs(
    graphics,
    layOut(graphics, x, y, (penX, penY) => graphics.faces.layoutGlyphIndex(glyph, penX, penY)),
  )
}

/** Paints a text and returns the bounding box of the painted pixels. */
export function fillText(graphics: Graphics, text: string, x: number, y: number): PixelBounds {
  const shown = graphics.remapping
    ? Array.from(text, character => String.fromCodePoint(remap(graphics, character.codePointAt(0)!))).join('')
    : text
  return paintGlyphs(
    graphics,
    layOut(graphics, x, y, (penX, penY) => graphics.faces.layoutText(shown, penX, penY)),
  )
}

/**
 * Paints the first character of a text, stretched to a size in device pixels. Its upper left corner stays where it is.
 */
export function fillCharSized(
  graphics: Graphics,
  x: number,
  y: number,
  text: string,
  width: number,
  height: number,
): void {
  const codePoint = text.codePointAt(0)
  if (codePoint === undefined) return
  const shown = remap(graphics, codePoint)
  const glyphs = layOut(graphics, x, y, (penX, penY) => graphics.faces.layoutChar(shown, penX, penY))
  paintGlyphs(graphics, glyphs, { width, height })
}

function remap({ remapping }: Graphics, codePoint: number): number {
  return remapping ? remapSymbolChar(codePoint, remapping) : codePoint
}

/**
 * Returns the current transform without its translation, for glyphs in device pixels. The point (x, y) stays where it
 * is.
 */
function textTransform({ currentTransform, coordinateTransform }: Graphics, x: number, y: number): TextTransform {
  const { a, b, c, d } = currentTransform
  if (a === 1 && b === 0 && c === 0 && d === 1) return identityTransform
  const ratio = coordinateTransform.d / coordinateTransform.a
  const shearY = b * ratio
  const shearX = c / ratio
  return [a, shearY, shearX, d, x - (a * x + shearX * y), y - (shearY * x + d * y)]
}

/** Lays out a text at a point. If the font is damaged, its text is left out without affecting the rest of the page. */
function layOut(
  graphics: Graphics,
  x: number,
  y: number,
  layOutAt: (penX: number, penY: number) => void,
): readonly PlacedGlyph[] {
  const { faces, fullTransform } = graphics
  const penX = fullTransform.mapX(x, y)
  const penY = fullTransform.mapY(x, y)
  faces.setTextTransform(textTransform(graphics, penX, penY))
  try {
    layOutAt(penX, penY)
  } catch {
    return []
  }
  return faces.string.glyphs
}

/** Picture of a glyph and how it is painted on the canvas. Lengths are in device pixels. */
export interface PlacedPicture {
  readonly bitmap: GlyphBitmap
  readonly left: number
  readonly top: number
  readonly color: PaintColor
  readonly alpha: number
  readonly stretch: { readonly width: number; readonly height: number } | undefined
  readonly clip: PixelRect | undefined
}

/**
 * Paints glyphs and returns the bounding box of the painted pixels. Every glyph is stretched to `stretch` if it is
 * given, in device pixels.
 */
function paintGlyphs(
  graphics: Graphics,
  glyphs: readonly PlacedGlyph[],
  stretch?: { width: number; height: number },
): PixelBounds {
  const bounds = { x: 100_000, y: 100_000, r: -100_000, b: -100_000 }
  const { kind, brushColor: color, globalAlpha, textAlpha, glyphClip: clip, faces } = graphics
  const alpha = (globalAlpha * textAlpha * color.alpha) / 255
  graphics.withIntegerGrid(true, () => {
    const pictures = graphics.waitingPictures ?? []
    for (const { info, x, y } of glyphs) {
      const penX = faces.string.originX + x
      const penY = faces.string.originY + y
      const { bitmap } = info
      if (!bitmap) {
        if (info.state === 'absent') continue
        const { box } = info
        extend(bounds, Math.floor(penX + box.left), Math.floor(penY + box.top), penX + box.right, penY + box.bottom)
        fillOutline(graphics, info, penX, penY)
        continue
      }
      if (bitmap.width === 0) continue
      const { width, height } = stretch ?? bitmap
      const left = pixelAt(penX) + bitmap.left
      const top = pixelAt(penY) - bitmap.top
      extend(bounds, left, top, left + width, top + height)
      if (kind === 'bounds') graphics.context.fillRect(left, top, width, height)
      else pictures.push({ bitmap, left, top, color, alpha, stretch, clip })
    }
    if (!graphics.waitingPictures) paintPictures(graphics.context, pictures)
  })
  return bounds
}

/** Paints glyph pictures. All of them are created before the first is painted, see `GlyphBitmap`. */
export function paintPictures(context: PaintContext, pictures: readonly PlacedPicture[]): void {
  if (pictures.length === 0) return
  const { globalAlpha } = context
  for (const { bitmap, color } of pictures) bitmap.setColor(color.red, color.green, color.blue)
  for (const { bitmap, left, top, color, alpha, stretch, clip } of pictures) {
    bitmap.setColor(color.red, color.green, color.blue)
    context.globalAlpha = alpha
    if (stretch) bitmap.drawSized(context, left, top, stretch.width, stretch.height)
    else if (clip) bitmap.drawClipped(context, left, top, clip)
    else bitmap.draw(context, left, top)
  }
  context.globalAlpha = globalAlpha
}

function extend(bounds: PixelBounds, left: number, top: number, right: number, bottom: number): void {
  bounds.x = Math.min(bounds.x, left)
  bounds.y = Math.min(bounds.y, top)
  bounds.r = Math.max(bounds.r, Math.ceil(right))
  bounds.b = Math.max(bounds.b, Math.ceil(bottom))
}

/** Fills the outline of a glyph that is too large to keep a picture of it. */
function fillOutline(graphics: Graphics, glyph: GlyphInfo, x: number, y: number): void {
  const { context, faces, globalAlpha, textAlpha, glyphClip } = graphics
  context.save()
  if (glyphClip) {
    context.beginPath()
    context.rect(glyphClip.left, glyphClip.top, glyphClip.right - glyphClip.left, glyphClip.bottom - glyphClip.top)
    context.clip()
  }
  applyBrush(graphics)
  context.globalAlpha = globalAlpha * textAlpha
  context.beginPath()
  faces.face?.traceGlyph(glyph, context, x, y)
  context.fill()
  graphics.beginPath()
  context.restore()
}
