import { millimetresPerPoint } from '../../base/constants/units'
import { BoundsCollector } from '../../graphics/bounds-collector'
import { FlatteningPen } from '../../graphics/line-ends'
import type { Point } from '../../graphics/matrix-2d'
import type { PaintColor } from '../../graphics/paint-color'
import type { LineAlignment, RendererCommand } from '../../graphics/renderer-base'
import { traceOutline } from '../../libfont/font-engine/glyph-outline'

/** A letter, or a line below or through letters, as closed lines in mm. */
export interface TextOutline {
  readonly color: PaintColor
  readonly parts: readonly (readonly Point[])[]
  /** Letters keep their form where text follows a path. */
  readonly isLetter: boolean
  /** Where its letters stand. */
  readonly baseline: number
  /** Counted from the text's start. */
  readonly line: number
}

/** Collects the outlines of a text that is drawn into it. */
export class TextOutlineCollector extends BoundsCollector {
  readonly outlines: TextOutline[] = []
  lineCount = 0
  private baseline = 0

  constructor() {
    super({ width: 1, height: 1, widthMm: 1, heightMm: 1 })
  }

  override beginCommand(command?: RendererCommand): void {
    if (command === 'line') this.lineCount++
  }

  override fillGlyph(glyph: number, x: number, y: number): void {
    const { face } = this.faces.face ?? {}
    const { size = 0 } = this.font ?? {}
    if (!face) return
    const pen = new FlatteningPen(piecesOfCurve)
    const traced = {
      moveTo: pen.moveTo.bind(pen),
      lineTo: pen.lineTo.bind(pen),
      quadraticCurveTo: pen.quadTo.bind(pen),
      bezierCurveTo: pen.curveTo.bind(pen),
      closePath: pen.closePath.bind(pen),
    }
    traceOutline(face.outline(glyph), traced, x, y, (size * millimetresPerPoint) / face.unitsPerEm)
    this.baseline = y
    this.add(
      pen.parts.map(({ points }) => points),
      this.brushColor,
      true,
    )
  }

  override drawHorizontalLine(_alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void {
    const [top, bottom] = [y, y + thickness]
    const band = [
      { x: x1, y: top },
      { x: x2, y: top },
      { x: x2, y: bottom },
      { x: x1, y: bottom },
    ]
    this.add([band], this.penColor, false)
  }

  private add(parts: readonly (readonly Point[])[], color: PaintColor, isLetter: boolean): void {
    if (parts.length === 0) return
    this.outlines.push({ color, parts, isLetter, baseline: this.baseline, line: Math.max(this.lineCount - 1, 0) })
  }
}

/** Of letters, whose curves are short. */
const piecesOfCurve = 8
