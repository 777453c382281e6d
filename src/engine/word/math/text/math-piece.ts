import type { RendererBase } from '../../../common/graphics/renderer-base'
import { isTextRun } from '../../text/cursor/content-pos'
import type { CRunDrawState } from '../../text/drawing/run-draw-state'
import { LinePiece } from '../../text/layout/self-laid-item'
import type { CRunElement } from '../../text/run/run-element'
import type { CTextRun } from '../../text/run/text-run'
import type { MathPoint, MathSize } from '../math-layout'
import type { CMathObject } from '../objects/math-object'
import type { CMathSlot } from '../slot/math-slot'
import { isObject, placeElement, placeholderOf, placeRunStart } from '../slot/slot-layout'
import { MathDrawState } from './math-drawing'
import { CMathBreak, CMathElement, MathElementKind } from './math-elements'
import { mathPropsOf } from './math-run-props'
import { isOperator } from './operator-classes'

/**
 * The part of an object broken between lines that is outside the broken argument, such as a bracket. Belongs to one
 * piece.
 */
export interface ObjectExtra {
  /** Arguments of the object that belong to this part. */
  readonly slots: readonly CMathSlot[]
  draw(state: MathDrawState): void
}

interface RunPart {
  readonly run: CTextRun
  readonly from: number
  to: number
}

const noGround = { ascent: 0, height: 0 }

/** The part of an equation between two places where a line can break. */
export class MathPiece extends LinePiece {
  /** Parts of runs, in reading order. */
  readonly runs: RunPart[] = []
  readonly objects: CMathObject[] = []
  readonly extras: ObjectExtra[] = []
  /** Slots that are empty, or whose content can be divided between lines. */
  readonly slots: CMathSlot[] = []

  /** Number of the operator in the first line below which the line of this piece begins, or 0 for none. */
  standsBelow = 0

  /** Height of shading and highlight. Pieces in the same line share the largest one. */
  ground: Pick<MathSize, 'ascent' | 'height'> = noGround

  /**
   * Empties the piece, so that the next layout can use it again. Content that returns to the same place needn't be
   * placed again.
   */
  clear(): this {
    this.runs.length = this.objects.length = this.extras.length = this.slots.length = 0
    this.inlineHeight = this.inlineDepth = 0
    this.isLast = this.endsLine = false
    this.standsBelow = 0
    return this
  }

  get kind(): number {
    return MathElementKind.Piece
  }

  drawInline(renderer: RendererBase, x: number, y: number, runs: CRunDrawState): void {
    new MathDrawState(renderer, runs, x, y).drawPiece(this)
  }
}

/** Collects the content of an equation, and divides it into pieces where lines can break. */
export class PieceCollector {
  readonly pieces: MathPiece[] = []
  /** The piece to which content is added. */
  piece: MathPiece
  /** Right end of the current piece on its baseline, where the next element is placed. */
  readonly point: MathPoint = { x: 0, y: 0 }
  /** Width of a line, in mm. */
  readonly lineWidth: number
  /** Whether lines break after operators instead of before them. */
  private readonly breaksBehind: boolean
  private isBreakDue = false
  private readonly before: readonly CRunElement[]

  /** `before` contains the pieces of the last layout, which are used again. */
  constructor(lineWidth: number, breaksBehind: boolean, before: readonly CRunElement[] = []) {
    this.before = before
    this.lineWidth = lineWidth
    this.breaksBehind = breaksBehind
    this.piece = this.begin()
  }

  private begin(): MathPiece {
    const old = this.before[this.pieces.length]
    const piece = old instanceof MathPiece ? old.clear() : new MathPiece()
    this.pieces.push(piece)
    this.point.x = 0
    this.isBreakDue = false
    return piece
  }

  /** Completes the last piece and returns all of them. */
  end(): readonly MathPiece[] {
    this.piece.width = this.point.x
    this.piece.isLast = true
    return this.pieces
  }

  /** Begins a new piece, and a new line if `endsLine` is set. */
  private next(endsLine = false): void {
    this.piece.width = this.point.x
    if (endsLine) this.piece.endsLine = true
    this.piece = this.begin()
  }

  /**
   * Begins a new line, placed below the given operator of the first line. Does nothing if the current piece is still
   * empty.
   */
  startLine(operator: number): void {
    if (this.point.x === 0) return
    this.next(true)
    this.piece.standsBelow = operator
  }

  /** Adds the content of a slot, between whose elements lines can break. */
  addSlot(slot: CMathSlot): void {
    const { piece, point } = this
    Object.assign(slot, { x: point.x, y: point.y, piece })
    piece.slots.push(slot)
    for (const item of slot.content) {
      if (isObject(item)) item.addPieces(this)
      else if (isTextRun(item)) this.addRun(item)
    }
    const placeholder = placeholderOf(slot)
    if (!placeholder) return
    this.grow(slot)
    point.x += placeholder.advance
  }

  private addRun(run: CTextRun): void {
    const { brk } = mathPropsOf(run)
    // Without its operator, the break has no meaning.
    if (brk !== undefined && isOperator(run.elements[0]?.codePoint)) this.startLine(brk)
    if (this.isBreakDue) this.next()
    placeRunStart(run, this.point, this.piece)
    let part = this.beginPart(run, 0)
    const { elements } = run
    // An indexed loop, because it runs for every character of a long equation at each keystroke.
    for (let index = 0; index < elements.length; index++) {
      const element = elements[index]
      if (!(element instanceof CMathElement)) continue
      const isOperator = element.canStartLine && this.point.x > 0
      if (this.isBreakDue || (isOperator && !this.breaksBehind)) {
        this.next()
        part = this.beginPart(run, index)
      }
      placeElement(element, this.point, this.piece)
      part.to = index + 1
      this.grow(element)
      this.isBreakDue = isOperator && this.breaksBehind
      if (!(element instanceof CMathBreak)) continue
      this.next(true)
      part = this.beginPart(run, index + 1)
    }
  }

  private beginPart(run: CTextRun, from: number): RunPart {
    const part = { run, from, to: from }
    this.piece.runs.push(part)
    return part
  }

  /** Adds an object as a whole, without line breaks in it. */
  addObject(object: CMathObject): void {
    if (this.isBreakDue) this.next()
    this.grow(object)
    object.setPosition(this.point, this.piece)
    this.piece.objects.push(object)
  }

  /** Adds the part of an object before or after its broken argument. `width` is the total width of that part, in mm. */
  addExtra(
    size: MathSize,
    width: number,
    createExtra: (point: Readonly<MathPoint>, piece: MathPiece) => ObjectExtra,
  ): void {
    this.grow(size)
    this.piece.extras.push(createExtra({ ...this.point }, this.piece))
    this.point.x += width
  }

  private grow({ ascent, height }: Pick<MathSize, 'ascent' | 'height'>): void {
    const { piece } = this
    piece.inlineHeight = Math.max(piece.inlineHeight, ascent)
    piece.inlineDepth = Math.max(piece.inlineDepth, height - ascent)
  }
}
