import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { ScriptObject } from '../../common/scripting/script-object'
import { type CellColor, RgbColor } from '../format/cell-colors'

/** Colour of cells or their text. */
export class ApiColor extends ScriptObject {
  readonly color: Readonly<CellColor>
  private readonly theme: Readonly<CDrawingTheme>

  constructor(color: Readonly<CellColor>, theme: Readonly<CDrawingTheme>) {
    super()
    this.color = color
    this.theme = theme
  }

  /** Returns the colour as 0xRRGGBB. */
  GetRGB(): number {
    return this.color.getRgb(this.theme)
  }
}

/** Returns a colour from its red, green and blue parts. Parts below 0 count as 0, and parts above 255 as 255. */
export function colorOf(parts: readonly unknown[], theme: Readonly<CDrawingTheme>): ApiColor {
  const rgb = parts.reduce<number>((sum, part) => {
    const value = typeof part === 'number' && !Number.isNaN(part) ? part : 0
    return sum * 256 + Math.round(Math.min(Math.max(value, 0), 255))
  }, 0)
  return new ApiColor(new RgbColor({ rgb }).share(), theme)
}
