import { millimetresPerPixel } from '../../base/constants/units'
import { platform } from '../../base/platform'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { Matrix2D } from '../../graphics/matrix-2d'
import { TextLine } from './text-line'

/** Draws a line of text as a sample of a font. */
export class CTextSamplePreview {
  fontName = 'Arial'
  isBold = false
  isItalic = false
  /** Font size, in points. */
  fontSize = 11
  Text = ''
  private readonly canvas: HTMLCanvasElement

  /** `canvas` belongs to the caller, and already has the size at which it is shown. */
  constructor(canvas: HTMLCanvasElement) {
    this.canvas = canvas
  }

  /** Draws the text in the middle of the canvas. Text that is too long is cut off on both sides. */
  drawTextSample(): void {
    const { canvas, Text, fontName: name, fontSize: size, isBold, isItalic } = this
    const { width, height } = canvas
    const context = canvas.getContext('2d')
    if (!context) return
    context.clearRect(0, 0, width, height)
    if (Text === '') return
    const line = new TextLine(Text, { name, size, isBold, isItalic })
    const millimetres = millimetresPerPixel / platform.screen.pixelRatio
    const free = (room: number, length: number): number => Math.trunc((room - length / millimetres) / 2) * millimetres
    const sizes = { width, height, widthMm: width * millimetres, heightMm: height * millimetres }
    const position = new Matrix2D(1, 0, 0, 1, free(width, line.width), free(height, line.height))
    line.draw(new CanvasGraphics(context, sizes), position)
  }
}
