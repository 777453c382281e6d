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
 * An item of a paragraph that lays itself out, such as an equation. Lines contain its pieces, and may end between two
 * of them. The runs inside the item are not in any line; the item reports their changes with its own `startLine`.
 */
export interface SelfLaidItem extends ParagraphItem, ItemParent {
  /** The run that holds the pieces and represents the item in the lines. */
  readonly lineRun: ItemLineRun
  /**
   * Updates the pieces if anything has changed. `isInline` is true if the line has other text too; otherwise the item
   * chooses its lines itself. `width` is the width of the lines, in mm.
   */
  layOut(isInline: boolean, width: number): void
  /**
   * Returns the distance from the left edge of a line to the piece that begins the line, or undefined if the
   * paragraph's alignment applies. `free` is the unused width of the line.
   */
  startOf(piece: LinePiece, free: number): number | undefined
  /** Returns the point where a cursor inside the item is shown. */
  pointOf(place: TextPlace): PiecePoint | undefined
  /** Returns the part around a place that is outlined while the cursor is there. */
  outlineAt(place: TextPlace): (PieceBox & { readonly piece: LinePiece }) | undefined
  /**
   * Returns the place nearest to a point of a piece. `x` is measured from the piece's left end, `y` downwards from its
   * baseline.
   */
  placeAt(piece: LinePiece, x: number, y: number): TextPlace | undefined
  /** Returns the selected areas of a piece, or undefined if all of it is selected. */
  selectedBoxes(piece: LinePiece): readonly PieceBox[] | undefined
  /** Returns where the cursor moves from a place inside, or undefined if it leaves the item. */
  nextPlace(place: TextPlace, direction: Direction, byWord: boolean): TextPlace | undefined
  /** Returns the place above (-1) or below (1) within the same line, or undefined if another line comes next. */
  placeBeyond(place: TextPlace, direction: Direction): TextPlace | undefined
  /**
   * Returns the start or end of the part around a place, such as a numerator, or undefined if the line's edge comes
   * next.
   */
  partEdge(place: TextPlace, edge: 'start' | 'end'): TextPlace | undefined
  /**
   * Removes the content beside a place inside, or selects what is removed next. Returns false at the edge of the item.
   */
  removeAt(place: TextPlace, direction: DeleteDirection): boolean
  /** Removes the selected content inside the item and returns the place where it was. */
  removeSelected(): TextPlace | undefined
}

/** Position of a cursor, in mm from the left end of a piece and downwards from its baseline. */
export interface PiecePoint {
  readonly piece: LinePiece
  readonly x: number
  /** Top of the cursor. */
  readonly top: number
  readonly height: number
}

export interface PieceBox {
  readonly x: number
  readonly top: number
  readonly width: number
  readonly height: number
}

/** A part of a self-laid item that is never split between lines. */
export abstract class LinePiece extends CRunElement {
  /**
   * Whether this is the last piece of the item. Only then does the text after it decide whether a line may end there.
   */
  isLast = false
  /** Whether the item ends its line after this piece. */
  endsLine = false
  /** Height above the baseline, in mm. */
  override inlineHeight = 0
  /** Depth below the baseline, in mm. */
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

/** The run that represents a self-laid item in the lines. It is not part of the document and has no id. */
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

  /** Replaces the pieces. The layout notices the new ones by itself. */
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

/** Returns the self-laid item that contains the run, or undefined for ordinary text. */
export function itemAround(run: CTextRun): SelfLaidItem | undefined {
  return run.math && parentsOf(run).find(isSelfLaid)
}
