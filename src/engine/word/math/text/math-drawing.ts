import type { RGBA } from '../../../common/drawing/format/rgba'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import { beginLetters } from '../../text/drawing/letter-painter'
import { searchColor } from '../../text/drawing/line-decorations'
import type { CRunDrawState } from '../../text/drawing/run-draw-state'
import { setBrush, TextLines } from '../../text/drawing/text-lines'
import { ReviewType } from '../../text/props/review-info'
import type { CTextRun } from '../../text/run/text-run'
import type { CMathObject } from '../objects/math-object'
import { drawStrikeout } from '../objects/object-colours'
import type { CMathSlot } from '../slot/math-slot'
import { firstRunOf, placeholderOf } from '../slot/slot-layout'
import { CMathElement, type MathGlyph } from './math-elements'
import type { MathPiece } from './math-piece'

/**
 * Baseline and height of a line of text. Lengths are in mm, `y` is measured downwards from the baseline of the equation
 * piece.
 */
type TextLine = Pick<CMathSlot, 'y' | 'ascent' | 'height'>

/**
 * Draws one piece of an equation. Everything in the piece has its position relative to the left end of the piece's
 * baseline, in mm.
 */
export class MathDrawState {
  readonly renderer: RendererBase
  /** Provides the colours of runs and objects. */
  readonly runs: CRunDrawState
  /** Left end of the piece on the page, in mm. */
  readonly x: number
  /** Baseline of the piece on the page, in mm. */
  readonly y: number
  private readonly lines = new TextLines()

  constructor(renderer: RendererBase, runs: CRunDrawState, x: number, y: number) {
    this.renderer = renderer
    this.runs = runs
    this.x = x
    this.y = y
  }

  drawPiece(piece: MathPiece): void {
    const line = { y: 0, ...piece.ground }
    for (const slot of piece.slots) this.drawPlaceholder(slot)
    for (const { run, from, to } of piece.runs) this.drawRun(run, line, from, to)
    for (const object of piece.objects) {
      const { shading, highlight } = this.runs.colorsOf(object.compiledProps)
      for (const color of [shading, highlight]) if (color) this.fillGround(line, object.x, object.width, color)
      this.drawObject(object)
    }
    for (const extra of piece.extras) extra.draw(this)
    this.lines.draw(this.renderer)
  }

  /** Draws a run or a part of it. `line` gives the baseline, and the height of shading and highlight. */
  drawRun(run: CTextRun, line: TextLine, from = 0, to = run.elements.length): void {
    if (from >= to) return
    const { runs, renderer } = this
    runs.setCurrentRun(run)
    const { shading, highlight } = runs.colors
    if (shading) this.fillBehind(run, line, from, to, shading)
    if (highlight) this.fillBehind(run, line, from, to, highlight)
    for (const { start, end } of runs.foundIn(run)) {
      this.fillBehind(run, line, Math.max(from, start), Math.min(to, end), searchColor)
    }
    const painter = beginLetters(renderer, runs)
    const base = this.y + line.y
    for (let index = from; index < to; index++) {
      const element = run.elements[index]
      if (!(element instanceof CMathElement)) continue
      this.drawGlyph(element.glyph, element.x + element.leftGap, line.y, painter?.letters)
      const { width, glyph } = element
      const { Strikeout, DStrikeout } = runs.props
      const props = { Strikeout, DStrikeout, FontSize: glyph.fontSize }
      const reviewType = runs.reviewType === ReviewType.Removed ? ReviewType.Removed : ReviewType.Common
      if (!Strikeout && !DStrikeout && reviewType === ReviewType.Common) continue
      const box = { left: this.x + element.x, width, lineBase: base, base }
      this.lines.add({ props, colors: runs.colors, reviewType }, element, box)
    }
    painter?.paint(renderer)
  }

  private fillBehind(run: CTextRun, line: TextLine, from: number, to: number, color: Readonly<RGBA>): void {
    const [first, last] = [run.elements[from], run.elements[to - 1]]
    if (from >= to || !(first instanceof CMathElement) || !(last instanceof CMathElement)) return
    this.fillGround(line, first.x, last.x + last.width - first.x, color)
  }

  private fillGround({ y, ascent, height }: TextLine, x: number, width: number, color: Readonly<RGBA>): void {
    setBrush(this.renderer, color)
    this.renderer.fillRect(this.x + x, this.y + y - ascent, width, height)
  }

  private drawPlaceholder(slot: CMathSlot): void {
    const placeholder = placeholderOf(slot)
    const run = placeholder && firstRunOf(slot)
    if (!run) return
    this.runs.setCurrentRun(run)
    setBrush(this.renderer, this.runs.colors.text)
    this.drawGlyph(placeholder, slot.x, slot.y)
  }

  /** Draws a character in the brush colour. `x` and `y` are the left end of its baseline in the piece, in mm. */
  drawGlyph({ grapheme, fontSize }: MathGlyph, x: number, y: number, renderer = this.renderer): void {
    drawGrapheme(grapheme, renderer, this.x + x, this.y + y, fontSize)
  }

  drawObject(object: CMathObject): void {
    object.drawElements(this)
    drawStrikeout(this, object, this.lines)
  }
}
