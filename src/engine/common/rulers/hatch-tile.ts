import { platform } from '../base/platform'

export interface HatchTileSize {
  readonly width: number
  readonly height: number
  readonly lineWidth: number
  /** Between two lines. */
  readonly gap: number
}

/** In device pixels. */
export function hatchTileSize(ratio: number): HatchTileSize {
  const isHalf = ratio % 1 >= 0.5
  const line = isHalf ? Math.floor(ratio) : Math.round(ratio)
  const unit = isHalf ? ratio : ratio >= 1 ? Math.round(ratio) : ratio
  const length = (count: number): number =>
    isHalf && ratio >= 1 ? Math.round(count * (Math.floor(ratio) + 0.5)) : count * unit
  // On coarse screens there would be no line at all, and drawing them would never end.
  const lineWidth = Math.max(line, 1)
  return {
    width: Math.max(Math.trunc(length(7)), 1),
    height: Math.max(Math.trunc(length(8)), 1),
    lineWidth,
    gap: isHalf ? Math.max(Math.round(ratio), 1) : lineWidth,
  }
}

/** The grid that fills marks of tables and columns, as a small picture that is repeated. */
export class HatchTile {
  private canvas: HTMLCanvasElement | undefined

  get picture(): HTMLCanvasElement | undefined {
    return this.canvas
  }

  /** Answers the tile when it had to be drawn anew, and nothing while the old one fits. */
  update(ratio = platform.screen.pixelRatio): HTMLCanvasElement | undefined {
    const { width, height, lineWidth, gap } = hatchTileSize(ratio)
    if (this.canvas?.width === width) return undefined
    const canvas = platform.createCanvas(width, height)
    const context = canvas.getContext('2d')
    this.canvas = canvas
    if (!context) return canvas
    context.fillStyle = '#ffffff'
    context.fillRect(0, 0, width, height)
    context.strokeStyle = '#646464'
    context.lineWidth = lineWidth
    context.beginPath()
    for (let y = 0.5 * lineWidth + gap; y < height; y += gap + lineWidth) {
      context.moveTo(0, y)
      context.lineTo(width, y)
    }
    for (let x = 0.5 * lineWidth + gap; x < width; x += gap + lineWidth) {
      context.moveTo(x, 0)
      context.lineTo(x, height)
    }
    context.stroke()
    return canvas
  }
}
