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

/** What an object that is parted between lines has in a piece beside the argument in which it is parted. */
export interface ObjectExtra {
  /** Its other arguments there. */
  readonly slots: readonly CMathSlot[]
  draw(state: MathDrawState): void
}

interface RunPart {
  readonly run: CTextRun
  readonly from: number
  to: number
}

const noGround = { ascent: 0, height: 0 }

/** What stands in an equation between two places where a line may end. */
export class MathPiece extends LinePiece {
  /** In reading order. */
  readonly runs: RunPart[] = []
  readonly objects: CMathObject[] = []
  readonly extras: ObjectExtra[] = []
  /** Those whose content is parted here, or that are empty. */
  readonly slots: CMathSlot[] = []

  /** Its line stands below the operator with that number in the first line. 0: below none. */
  standsBelow = 0

  /** How high shading and highlight are: as high as all pieces that stand in a row. */
  ground: Pick<MathSize, 'ascent' | 'height'> = noGround

  /** Nothing stands in it any more. What comes back to the same place need not be placed again. */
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

/** Takes up what an equation holds, and parts it into pieces. */
export class PieceCollector {
  readonly pieces: MathPiece[] = []
  /** The one that is open. */
  piece: MathPiece
  /** Behind what stands in it, on the baseline. */
  readonly point: MathPoint = { x: 0, y: 0 }
  /** In mm. */
  readonly lineWidth: number
  /** Lines end behind operators, not before them. */
  private readonly breaksBehind: boolean
  private isBreakDue = false
  private readonly before: readonly CRunElement[]

  /** `before` are the pieces of the last layout. */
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

  /** The last piece is complete. */
  end(): readonly MathPiece[] {
    this.piece.width = this.point.x
    this.piece.isLast = true
    return this.pieces
  }

  /** What follows stands in a new piece, and with `endsLine` in a new line. Nothing happens before the first element. */
  private next(endsLine = false): void {
    this.piece.width = this.point.x
    if (endsLine) this.piece.endsLine = true
    this.piece = this.begin()
  }

  /** What follows stands in a new line, below an operator of the first one. Nothing happens before the first element of a piece. */
  startLine(operator: number): void {
    if (this.point.x === 0) return
    this.next(true)
    this.piece.standsBelow = operator
  }

  /** Adds what stands in a slot, which may be parted. */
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
    if (brk !== undefined) this.startLine(brk)
    if (this.isBreakDue) this.next()
    placeRunStart(run, this.point, this.piece)
    let part = this.beginPart(run, 0)
    const { elements } = run
    // Every letter of a long equation comes by here at each keystroke.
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

  /** Adds an object that is not parted. */
  addObject(object: CMathObject): void {
    if (this.isBreakDue) this.next()
    this.grow(object)
    object.setPosition(this.point, this.piece)
    this.piece.objects.push(object)
  }

  /** Adds what an object has before or behind the argument in which it is parted. All of it is `width` wide. */
  addExtra(size: MathSize, width: number, place: (point: Readonly<MathPoint>, piece: MathPiece) => ObjectExtra): void {
    this.grow(size)
    this.piece.extras.push(place({ ...this.point }, this.piece))
    this.point.x += width
  }

  private grow({ ascent, height }: Pick<MathSize, 'ascent' | 'height'>): void {
    const { piece } = this
    piece.inlineHeight = Math.max(piece.inlineHeight, ascent)
    piece.inlineDepth = Math.max(piece.inlineDepth, height - ascent)
  }
}
