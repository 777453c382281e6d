/*
 * Works out the outer rectangle of one part of a paragraph and paints its background and border
 * lines. The constructor derives all four edges from the finished layout, so the paragraph needs
 * its lines and layout properties beforehand. Both drawing methods then only read these edges. A
 * paragraph can be split into several parts, and just the parts with its first or last line get
 * the room, spacing and border at that end.
 */
import { LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import type { ColorContext } from '../../../common/drawing/format/colors'
import type { RGBA } from '../../../common/drawing/format/rgba'
import type { Direction } from '../item-contract'
import type { ParagraphPart } from '../layout/layout-records'
import { borderRoom, flowNeighbour, isParagraph, paragraphEdges } from '../layout/paragraph-spacing'
import { finite } from '../props/text-constants'
import { drawBorderLine } from '../paragraph/border-line'
import { compiledProps } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import type { CBorder } from '../props/shading-border-measure'
import { fillRectangles } from './decorations'
import { borderColor, shadingColor } from './text-colors'

/** Shading and borders of one part of a paragraph. Borders are outside the edges of the text. */
export class ParagraphBox {
  private readonly paragraph: CParagraph
  private readonly part: ParagraphPart
  private readonly context: ColorContext
  /** Left outer edge, including the border. */
  private readonly left: number
  /** Right outer edge, including the border. */
  private readonly right: number
  /** Top outer edge, including the border. */
  private readonly top: number
  /** Bottom outer edge, including the border. */
  private readonly bottom: number
  private readonly edges: ReturnType<typeof paragraphEdges>
  /**
   * Whether this part contains the paragraph's last line. It is false if the part has no lines.
   */
  private readonly isEnd: boolean

  constructor(paragraph: CParagraph, part: ParagraphPart, context: ColorContext) {
    this.paragraph = paragraph
    this.part = part
    this.context = context
    this.edges = paragraphEdges(paragraph)
    const { lines, layoutMemory: memory } = paragraph
    const { Ind: indent, Bidi: isFromRight, Brd: borders } = memory!.props!
    // The smaller value wins, so that a hanging first line stays inside the box: 20 with a first
    // line of -5 gives 15, but with +5 it stays 20.
    const start = Math.min(finite(indent.Left), finite(indent.Left) + finite(indent.FirstLine))
    const end = finite(indent.Right)
    // In right-to-left paragraphs the start indent applies to the right side, so the two indents
    // swap. The border room does not swap.
    this.left = part.x + (isFromRight ? end : start) - borderRoom(borders.Left)
    this.right = part.xLimit - (isFromRight ? start : end) + borderRoom(borders.Right)
    const [first, last] = [lines[part.firstLine], lines[part.lastLine]]
    this.isEnd = last?.isLast === true
    const { topRoom, bottomRoom, spaceBefore, spaceAfter, isJoinedAbove, isJoinedBelow } = this.edges
    // Spacing belongs to the box only where it is joined to its neighbour, which leaves no gap
    // between the two boxes.
    const above = part.firstLine === 0 ? topRoom + (isJoinedAbove ? spaceBefore : 0) : 0
    const below = this.isEnd ? bottomRoom + (isJoinedBelow ? spaceAfter : 0) : 0
    // The box never begins above its part. With a part at 10, a first line at 3 and 5 above it,
    // the result is 10 instead of 8.
    this.top = Math.max(part.y + (first?.top ?? 0) - above, part.y)
    this.bottom = part.y + (last?.bottom ?? 0) + below
  }

  drawShading(renderer: RendererBase): void {
    const { paragraph, part, left, right, edges, context } = this
    const color = shadingColor(paragraph.layoutMemory?.props?.Shd, context)
    if (!color) return
    // A joined box includes the spacing, but a neighbour with another colour or none must not have
    // it shaded. The spacing is then cut off again, and the limits below keep the rectangle from
    // turning inside out.
    const isAlone = (isJoined: boolean, direction: Direction): boolean =>
      isJoined && !this.isShadedAlike(direction, color)
    const isCutAbove = part.firstLine === 0 && isAlone(edges.isJoinedAbove, -1)
    const isCutBelow = this.isEnd && isAlone(edges.isJoinedBelow, 1)
    const top = isCutAbove ? Math.min(this.top + edges.spaceBefore, this.bottom) : this.top
    const bottom = isCutBelow ? Math.max(this.bottom - edges.spaceAfter, top) : this.bottom
    fillRectangles(renderer, [{ left, right, top, bottom, lineWidth: 0, color }])
  }

  /** Whether the neighbouring paragraph has the same colour. The space between them is then shaded too. */
  private isShadedAlike(direction: Direction, { R, G, B }: Readonly<RGBA>): boolean {
    const neighbour = flowNeighbour(this.paragraph, direction)
    // Only red, green and blue are compared, so a different alpha still counts as alike. A
    // neighbour that isn't a paragraph or has no shading gives false.
    const other = isParagraph(neighbour) && shadingColor(compiledProps(neighbour).ParaPr.Shd, this.context)
    return other ? other.R === R && other.G === G && other.B === B : false
  }

  drawBorders(renderer: RendererBase): void {
    const { paragraph, part, edges, left, right, top, bottom } = this
    const { Left: leftBorder, Right: rightBorder } = paragraph.layoutMemory!.props!.Brd
    const [first, last] = [paragraph.lines[part.firstLine], paragraph.lines[part.lastLine]]
    const line = { left, right, drawsSingleEmpty: true }
    if (edges.topBorder && part.firstLine === 0 && first) {
      drawBorderLine(
        renderer,
        first,
        edges.topBorder,
        { ...line, alignment: LineAlignment.After, y: top },
        this.context,
      )
    }
    // The edges are outer ones, so the line lies before the bottom edge and after the top one,
    // which keeps its thickness inside the box.
    if (edges.bottomBorder && this.isEnd && last) {
      const place = { ...line, alignment: LineAlignment.Before, y: bottom }
      drawBorderLine(renderer, last, edges.bottomBorder, place, this.context)
    }
    this.drawSide(renderer, leftBorder, LineAlignment.After, left)
    this.drawSide(renderer, rightBorder, LineAlignment.Before, right)
  }

  private drawSide(
    renderer: RendererBase,
    border: Readonly<CBorder> | undefined,
    alignment: LineAlignment,
    x: number,
  ): void {
    // Sides are drawn for every part, over its full height, unlike the top and bottom borders.
    if (!border?.hasLine) return
    const { R, G, B } = borderColor(border, this.context)
    renderer.beginCommand('paragraphBorder')
    renderer.setPenColor(R, G, B, 255)
    renderer.drawVerticalLine(alignment, x, this.top, this.bottom, finite(border.Size))
    renderer.endCommand()
  }
}
