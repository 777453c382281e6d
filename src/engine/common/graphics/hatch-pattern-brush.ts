import type { PresetPattern } from '../base/constants/drawing-codes'
import { platform } from '../base/platform'
import { HatchSide, hatchPatterns } from './hatch-patterns'
import { paintColor, type PaintColor } from './paint-color'

/** Hatch pattern in two colours, as 64 pixels and as a tile that can be repeated. */
export class HatchPatternBrush {
  readonly pattern: PresetPattern
  /** Red, green, blue and alpha of each pixel, row by row. */
  readonly pixels = new Uint8ClampedArray(HatchSide * HatchSide * 4)
  private foreground: PaintColor | undefined
  private background: PaintColor | undefined
  private canvas: HTMLCanvasElement | undefined

  constructor(pattern: PresetPattern) {
    this.pattern = pattern
  }

  /** Sets both colours. All components, including alpha, are from 0 to 255. */
  setColors(
    foregroundRed: number,
    foregroundGreen: number,
    foregroundBlue: number,
    foregroundAlpha: number,
    backgroundRed: number,
    backgroundGreen: number,
    backgroundBlue: number,
    backgroundAlpha: number,
  ): void {
    const foreground = paintColor(foregroundRed, foregroundGreen, foregroundBlue, foregroundAlpha)
    const background = paintColor(backgroundRed, backgroundGreen, backgroundBlue, backgroundAlpha)
    if (foreground.style === this.foreground?.style && background.style === this.background?.style) return
    this.foreground = foreground
    this.background = background
    this.canvas = undefined
    hatchPatterns()[this.pattern]?.forEach((value, index) => {
      const { red, green, blue, alpha } = value === 0 ? foreground : background
      this.pixels.set([red, green, blue, alpha], index * 4)
    })
  }

  /** Returns the tile to pass to `createPattern` with "repeat". */
  getCanvas(): HTMLCanvasElement {
    if (!this.canvas) {
      this.canvas = platform.createCanvas(HatchSide, HatchSide)
      const context = this.canvas.getContext('2d')
      const image = context?.createImageData(HatchSide, HatchSide)
      image?.data.set(this.pixels)
      if (image) context?.putImageData(image, 0, 0)
    }
    return this.canvas
  }
}
