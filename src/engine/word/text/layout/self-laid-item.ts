import type { RendererBase } from '../../../common/graphics/renderer-base'
import { objectRegistry } from '../../../common/base/object-registry'
import { parentsOf } from '../containers/item-rows'
import type { TextPlace } from '../cursor/text-walk'
import type { CRunDrawState } from '../drawing/run-draw-state'
import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import type { DeleteDirection } from '../typing/typing'
import { CRunElement } from '../run/run-element'
import { CTextRun } from '../run/text-run'

/**
 * An item of a paragraph that lays itself out, such as an equation. It stands in lines with its pieces: between two of them a line
 * may end. The runs inside of it stand in no line; the item reports their changes with its own `startLine`.
 */
export interface SelfLaidItem extends ParagraphItem, ItemParent {
  /** Holds the pieces, in the place of the content. */
  readonly lineRun: ItemLineRun
  /**
   * Brings the pieces up to date when anything has changed. `isInline`: other text stands in the line; otherwise the item chooses
   * its lines itself. `width` is that of the lines, in mm.
   */
  layOut(isInline: boolean, width: number): void
  /** Where a line begins that starts with the piece, from the left margin; undefined where the paragraph's alignment holds. */
  startOf(piece: LinePiece, free: number): number | undefined
  /** Where a cursor at a place inside is shown. */
  pointOf(place: TextPlace): PiecePoint | undefined
  /** The part around a place that is outlined while the cursor stands there. */
  outlineAt(place: TextPlace): (PieceBox & { readonly piece: LinePiece }) | undefined
  /** The place nearest to a point of a piece: to the right of its left end, and below the baseline. */
  placeAt(piece: LinePiece, x: number, y: number): TextPlace | undefined
  /** What is selected of a piece; undefined when all of it is. */
  selectedBoxes(piece: LinePiece): readonly PieceBox[] | undefined
  /** Where the cursor goes from a place inside. Undefined: out of the item. */
  nextPlace(place: TextPlace, direction: Direction, byWord: boolean): TextPlace | undefined
  /** The place above, or with 1 below, in the same line. Undefined where another line comes next. */
  placeBeyond(place: TextPlace, direction: Direction): TextPlace | undefined
  /** The start or end of the part around a place, such as a numerator. Undefined where the line's edge comes next. */
  partEdge(place: TextPlace, edge: 'start' | 'end'): TextPlace | undefined
  /** Removes what stands beside a place inside, or selects what is removed next. False at the edge of the item. */
  removeAt(place: TextPlace, direction: DeleteDirection): boolean
  /** Removes what is selected inside. Answers where that was. */
  removeSelected(): TextPlace | undefined
}

/** In mm from the left end of a piece, and below its baseline. */
export interface PiecePoint {
  readonly piece: LinePiece
  readonly x: number
  /** The top of the cursor. */
  readonly top: number
  readonly height: number
}

export interface PieceBox {
  readonly x: number
  readonly top: number
  readonly width: number
  readonly height: number
}

/** A part of a self-laid item that no line parts. */
export abstract class LinePiece extends CRunElement {
  /** Nothing of the item follows it. Only the last one asks the text behind whether a line may end there. */
  isLast = false
  /** The item ends its line here. */
  endsLine = false
  /** Above and below the baseline, in mm. */
  override inlineHeight = 0
  override inlineDepth = 0
  private length = 0

  override get width(): number {
    return this.isHidden ? 0 : this.length
  }

  override set width(width: number) {
    this.length = width
  }

  abstract override drawInline(renderer: RendererBase, x: number, y: number, state: CRunDrawState): void

  copy(): this {
    return this
  }
}

/** The run with which a self-laid item stands in the lines. It is no part of the document, and has no id. */
export class ItemLineRun extends CTextRun {
  readonly item: SelfLaidItem

  constructor(item: SelfLaidItem) {
    super(undefined, '')
    this.reviewInfo = undefined
    this.parent = item
    this.item = item
  }

  get pieces(): readonly CRunElement[] {
    return this.elements
  }

  /** Layout finds the new ones by itself. */
  setPieces(pieces: readonly LinePiece[]): void {
    this.takeOut(0, this.elements.length)
    this.fill(pieces)
  }
}

export function createLineRun(item: SelfLaidItem): ItemLineRun {
  return objectRegistry.withoutRegistration(() => new ItemLineRun(item))
}

export function isSelfLaid(item: object): item is SelfLaidItem {
  return 'lineRun' in item
}

/** The item that lays out what stands in the run; undefined for ordinary text. */
export function itemAround(run: CTextRun): SelfLaidItem | undefined {
  return run.math && parentsOf(run).find(isSelfLaid)
}
