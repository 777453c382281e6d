import { editorSkin } from '../../../common/graphics/editor-skin'
import type { PaneBox } from './pane-control'

/** Length of the ruler's labelled sections at each zoom step, in px and in seconds. */
const zoomSteps = [
  [60, 1],
  [30, 1],
  [40, 2],
  [40, 5],
  [40, 10],
  [40, 30],
  [40, 60],
] as const
const firstZoom = 1
const finePixels = 30
/** Number of parts into which short marks divide a section, if the section is `finePixels` long. */
const fineTicks = 10
/** Number of parts into which short marks divide any other section. */
const coarseTicks = 2
const scrollBoxWidth = 12
const minute = 60
const boxAlphas = { pressed: 0.5, hovered: 0.4, normal: 0.25 } as const

/** Returns a time such as "5", or "1:05" from one minute on. */
export function formatTime(seconds: number): string {
  const whole = Math.round(seconds * 10) / 10
  if (whole < minute) return String(whole)
  return `${Math.floor(whole / minute)}:${String(Math.floor(whole % minute)).padStart(2, '0')}`
}

/** The time axis of the animation pane. Positions are in px from the left edge of the axis. */
export class TimeRuler {
  private zoom = firstZoom
  /** Time at the left edge, in seconds. */
  startTime = 0
  /** Position of the play head in px, or undefined while nothing is played. */
  playHead: number | undefined = undefined
  box: keyof typeof boxAlphas = 'normal'
  width = 0
  /** Time at which the last effect ends, in ms. */
  end = 0

  toPixels(milliseconds: number): number {
    const [pixels, seconds] = this.step
    return (milliseconds * pixels) / seconds / 1000
  }

  toMilliseconds(pixels: number): number {
    const [length, seconds] = this.step
    return (pixels / length) * seconds * 1000
  }

  private get step(): readonly [pixels: number, seconds: number] {
    return zoomSteps[this.zoom] ?? zoomSteps[firstZoom]
  }

  zoomBy(steps: number): void {
    this.zoom = Math.min(Math.max(this.zoom + steps, 0), zoomSteps.length - 1)
  }

  scrollTo(seconds: number): void {
    this.startTime = Math.max(0, seconds)
  }

  get canScrollBack(): boolean {
    return this.startTime > 0
  }

  /** Returns the position of a time, in px from the left edge. */
  placeOf(milliseconds: number): number {
    return this.toPixels(milliseconds) - this.toPixels(1000 * this.startTime)
  }

  /**
   * Returns the position of the play head, in px. Scrolls if it would leave the visible part. `offset` is the time, in
   * ms, at which the playing group begins.
   */
  getPlayHeadX(elapsed: number, offset: number): number {
    const x = this.placeOf(elapsed + offset)
    if (x < 0) {
      this.startTime = 0
      return 0
    }
    if (x <= this.width) return x
    const half = this.toMilliseconds(this.width) / 1000 / 2
    this.startTime += half
    return x - this.toPixels(1000 * half)
  }

  /** Marks of the axis, with positions in px. Marks with a time, in seconds, are longer and labelled. */
  get ticks(): readonly { readonly x: number; readonly time: number | undefined }[] {
    const [pixels, seconds] = this.step
    const count = pixels === finePixels ? fineTicks : coarseTicks
    const step = seconds / count
    const first = Math.trunc(this.startTime / step)
    const last = Math.round((this.startTime + this.toMilliseconds(this.width) / 1000) / step)
    return Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => {
      const tick = first + index
      return { x: this.placeOf(1000 * tick * step), time: tick % count === 0 ? tick * step : undefined }
    }).filter(({ x }) => x >= 0 && x <= this.width)
  }

  // Scroll box

  private get scrollRange(): { readonly seconds: number; readonly pixels: number } {
    const seen = this.toMilliseconds(this.width)
    return { seconds: Math.max(this.end, 1000 * this.startTime + seen) / 1000, pixels: this.width - scrollBoxWidth }
  }

  get boxX(): number {
    const { seconds, pixels } = this.scrollRange
    return seconds > 0 ? Math.min(1, this.startTime / seconds) * pixels : 0
  }

  isOnBox(x: number): boolean {
    return x >= this.boxX && x <= this.boxX + scrollBoxWidth
  }

  dragBox(distance: number): void {
    const { seconds, pixels } = this.scrollRange
    if (pixels > 0) this.scrollTo(this.startTime + (distance / pixels) * seconds)
  }

  /** Draws the axis into the given box. */
  draw(context: CanvasRenderingContext2D, { x, y, width, height }: PaneBox): void {
    const { colors } = editorSkin
    context.strokeStyle = colors['canvas-ruler-border']
    context.strokeRect(x + 0.5, y + 0.5, width - 1, height - 1)
    context.strokeStyle = context.fillStyle = colors['canvas-ruler-mark']
    context.textAlign = 'center'
    context.beginPath()
    for (const tick of this.ticks) {
      const tickX = Math.round(x + tick.x) + 0.5
      context.moveTo(tickX, y + height)
      context.lineTo(tickX, y + height * (tick.time === undefined ? 0.8 : 0.6))
      if (tick.time !== undefined) context.fillText(formatTime(tick.time), tickX, y + height * 0.3)
    }
    context.stroke()
    this.drawScrollBox(context, { x, y, width, height })
  }

  private drawScrollBox(context: CanvasRenderingContext2D, { x, y, height }: PaneBox): void {
    const { colors } = editorSkin
    const left = Math.round(x + this.boxX)
    context.save()
    context.globalAlpha = boxAlphas[this.box]
    context.fillStyle = colors['canvas-scroll-thumb-pressed']
    context.fillRect(left, y, scrollBoxWidth, height)
    context.restore()
    context.strokeStyle = colors['canvas-ruler-border']
    context.strokeRect(left + 0.5, y + 0.5, scrollBoxWidth - 1, height - 1)
  }
}
