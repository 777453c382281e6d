import { lineMiddle, OffScreenRenderer } from './off-screen-renderer'
import type { LineAlignment } from './renderer-base'

/** Width of lines without a thickness, in mm. On a screen, they are one pixel wide. */
export const thinnestLine = 0.1

/** Base class of renderers that write pages for printing. They draw the lines of tables and borders as strokes. */
export abstract class PaperRenderer extends OffScreenRenderer {
  /** Draws a solid line with the colour of the pen. `width` is in mm and is never 0. */
  protected abstract strokeLine(x1: number, y1: number, x2: number, y2: number, width: number): void

  drawHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void {
    const width = thickness || thinnestLine
    const middle = y + lineMiddle(alignment) * width
    this.strokeLine(x1, middle, x2, middle, width)
  }

  drawVerticalLine(alignment: LineAlignment, x: number, y1: number, y2: number, thickness: number): void {
    const width = thickness || thinnestLine
    const middle = x + lineMiddle(alignment) * width
    this.strokeLine(middle, y1, middle, y2, width)
  }

  drawDoubleHorizontalLine(_alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void {
    const width = thickness || thinnestLine
    for (const middle of [y - thickness / 2, y + 1.5 * thickness]) this.strokeLine(x1, middle, x2, middle, width)
  }
}
