import { millimetresPerPixel } from '../../base/constants/units'
import { platform } from '../../base/platform'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { Matrix2D } from '../../graphics/matrix-2d'
import { TextLine } from './text-line'

/** A line of text that shows how a font looks. */
export class CTextSamplePreview {
  fontName = 'Arial'
  isBold = false
  isItalic = false
  /** In points. */
  fontSize = 11
  Text = ''
  private readonly canvas: HTMLCanvasElement

  /** `canvas` belongs to the caller, and has the size that it is shown with. */
  constructor(canvas: HTMLCanvasElement) {
    this.canvas = canvas
  }

  /** In the middle of the canvas. What is too long for it is cut off on both sides. */
  drawTextSample(): void {
    const { canvas, Text, fontName: name, fontSize: size, isBold, isItalic } = this
    const { width, height } = canvas
    const context = canvas.getContext('2d')
    if (!context) return
    context.clearRect(0, 0, width, height)
    if (Text === '') return
    const line = new TextLine(Text, { name, size, isBold, isItalic })
    const millimetres = millimetresPerPixel / platform.screen.pixelRatio
    const free = (room: number, taken: number): number => Math.trunc((room - taken / millimetres) / 2) * millimetres
    const sizes = { width, height, widthMm: width * millimetres, heightMm: height * millimetres }
    const place = new Matrix2D(1, 0, 0, 1, free(width, line.width), free(height, line.height))
    line.draw(new CanvasGraphics(context, sizes), place)
  }
}
