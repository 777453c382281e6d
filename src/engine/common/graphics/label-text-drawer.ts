import { codePointsOf } from '../base/code-points'
import { clustersWidth, drawClusters } from '../libfont/graphemes'
import { FontTextMeasurer } from '../libfont/text-measurer'
import type { RendererBase } from './renderer-base'

const gray = 68

/** One line of text for labels above and beside a document. */
export class LabelTextDrawer {
  /** In millimetres. */
  readonly width: number
  readonly height: number
  private readonly measurer = new FontTextMeasurer()
  private readonly codePoints: readonly number[]
  private readonly size: number

  /** The size is in points. */
  constructor(text: string, fontName: string, size: number) {
    this.size = size
    this.codePoints = codePointsOf(text)
    this.measurer.setFont({ name: fontName, size, bold: false, italic: false })
    this.width = clustersWidth(this.clusters()) * size
    this.height = this.measurer.getHeight()
  }

  /** (x, y) is the top left corner of the line. */
  draw(renderer: RendererBase, x: number, y: number): void {
    renderer.setBrushColor(gray, gray, gray, 255)
    drawClusters(this.clusters(), renderer, x, y + this.measurer.getAscent(), this.size)
  }

  private clusters() {
    return this.measurer.shape(this.codePoints).clusters
  }
}
