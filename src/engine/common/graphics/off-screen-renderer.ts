import type { FontRecord, FontSlot, FontStyle, TextFonts } from '../libfont/font-types'
import { fontOfSlot, styleOf } from '../libfont/slot-fonts'
import type { Matrix2D, Point } from './matrix-2d'
import { LineAlignment, type DrawingPurpose, type PageArea } from './renderer-base'

/**
 * Base class of renderers that record what is drawn instead of showing it. They have no pixels and ignore marks that
 * only help on a screen.
 */
export abstract class OffScreenRenderer {
  readonly purpose: DrawingPurpose = { isThumbnail: true, hasFixedScale: true }
  visibleArea: PageArea | undefined = undefined
  objectDrawer: ((object: object) => void) | undefined = undefined
  globalAlpha = 1
  pathPoints: Point[] | undefined = undefined
  protected textProps: TextFonts = {}
  protected integerGrid = false

  abstract transform(a: number, b: number, c: number, d: number, e: number, f: number): void
  abstract setFontByName(name: string, size: number, style: FontStyle): void
  abstract fillText(text: string, x: number, y: number): void
  abstract drawHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void

  setTransformMatrix({ a, b, c, d, e, f }: Readonly<Matrix2D>): void {
    this.transform(a, b, c, d, e, f)
  }

  setIntegerGrid(on: boolean): void {
    this.integerGrid = on
  }

  getIntegerGrid(): boolean {
    return this.integerGrid
  }

  setFont(font: Readonly<FontRecord>): void {
    this.setFontByName(font.name, font.size, styleOf(font))
  }

  setTextProps(props: TextFonts): void {
    this.textProps = props
  }

  setFontSlot(slot: FontSlot, scale?: number): void {
    this.setFont(fontOfSlot(this.textProps, slot, scale))
  }

  fillChar(x: number, y: number, text: string): void {
    const codePoint = text.codePointAt(0)
    if (codePoint !== undefined) this.fillCodePoint(x, y, codePoint)
  }

  fillCodePoint(x: number, y: number, codePoint: number): void {
    this.fillText(String.fromCodePoint(codePoint), x, y)
  }

  /** Draws the first character of `text` in its normal size, because a size in pixels has no meaning here. */
  fillCharSized(x: number, y: number, text: string): void {
    this.fillChar(x, y, text)
  }

  drawHorizontalLineExt(
    alignment: LineAlignment,
    y: number,
    x1: number,
    x2: number,
    thickness: number,
    leftExtension: number,
    rightExtension: number,
  ): void {
    this.drawHorizontalLine(alignment, y, x1 - leftExtension, x2 + rightExtension, thickness)
  }

  drawLockMarker(): void {}
  drawLockFrame(): void {}
  drawLockPolygons(): void {}
  drawAnchorIcon(): void {}
  drawBracketMark(): void {}
  drawBarMark(): void {}
  drawLabelBox(): void {}
  tintPage(): void {}
}

/** Returns the distance of the line's middle from its nominal position, in line thicknesses. */
export function lineMiddle(alignment: LineAlignment): number {
  return alignment === LineAlignment.After ? 0.5 : alignment === LineAlignment.Before ? -0.5 : 0
}
