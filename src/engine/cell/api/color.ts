import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { ScriptObject } from '../../common/scripting/script-object'
import { type CellColor, RgbColor } from '../format/cell-colors'

/** A colour of cells and their text. */
export class ApiColor extends ScriptObject {
  readonly color: Readonly<CellColor>
  private readonly theme: Readonly<CDrawingTheme>

  constructor(color: Readonly<CellColor>, theme: Readonly<CDrawingTheme>) {
    super()
    this.color = color
    this.theme = theme
  }

  /** 0xRRGGBB. */
  GetRGB(): number {
    return this.color.getRgb(this.theme)
  }
}

/** Parts outside of 0 to 255 go to the nearest end. */
export function colorOf(parts: readonly unknown[], theme: Readonly<CDrawingTheme>): ApiColor {
  const rgb = parts.reduce<number>((sum, part) => {
    const value = typeof part === 'number' && !Number.isNaN(part) ? part : 0
    return sum * 256 + Math.round(Math.min(Math.max(value, 0), 255))
  }, 0)
  return new ApiColor(new RgbColor({ rgb }).share(), theme)
}
