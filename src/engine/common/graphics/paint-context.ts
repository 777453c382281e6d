import type { Point } from './matrix-2d'

/** Part of a canvas context that painting needs, so that another object can replace a canvas. */
export interface PaintContext {
  fillStyle: string | CanvasGradient | CanvasPattern
  strokeStyle: string | CanvasGradient | CanvasPattern
  globalAlpha: number
  globalCompositeOperation?: GlobalCompositeOperation
  lineWidth: number
  lineJoin: CanvasLineJoin
  lineCap: CanvasLineCap
  miterLimit: number
  imageSmoothingEnabled: boolean
  /** Horizontal offset of shadows in device pixels, regardless of the transform. */
  shadowOffsetX: number
  /** Vertical offset of shadows in device pixels, regardless of the transform. */
  shadowOffsetY: number
  /** Blur of shadows in device pixels, regardless of the transform. */
  shadowBlur: number
  shadowColor: string
  save(): void
  restore(): void
  setTransform(a: number, b: number, c: number, d: number, e: number, f: number): void
  transform(a: number, b: number, c: number, d: number, e: number, f: number): void
  translate(x: number, y: number): void
  scale(x: number, y: number): void
  beginPath(): void
  moveTo(x: number, y: number): void
  lineTo(x: number, y: number): void
  quadraticCurveTo(controlX: number, controlY: number, x: number, y: number): void
  bezierCurveTo(control1X: number, control1Y: number, control2X: number, control2Y: number, x: number, y: number): void
  closePath(): void
  rect(x: number, y: number, width: number, height: number): void
  fill(): void
  stroke(): void
  clip(): void
  setLineDash(lengths: readonly number[]): void
  fillRect(x: number, y: number, width: number, height: number): void
  drawImage(image: CanvasImageSource, x: number, y: number, width: number, height: number): void
  drawImage(
    image: CanvasImageSource,
    sourceX: number,
    sourceY: number,
    sourceWidth: number,
    sourceHeight: number,
    x: number,
    y: number,
    width: number,
    height: number,
  ): void
  createPattern(image: CanvasImageSource, repetition: string): CanvasPattern | null
  createLinearGradient(x0: number, y0: number, x1: number, y1: number): CanvasGradient
  createRadialGradient(x0: number, y0: number, r0: number, x1: number, y1: number, r1: number): CanvasGradient
}

/** Begins a new path that connects the points. */
export function tracePolyline(context: PaintContext, points: readonly Point[]): void {
  context.beginPath()
  points.forEach(({ x, y }, index) => (index === 0 ? context.moveTo(x, y) : context.lineTo(x, y)))
}
