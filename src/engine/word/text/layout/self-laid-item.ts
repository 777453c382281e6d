import type { RendererBase } from '../../../common/graphics/renderer-base'
import { objectRegistry } from '../../../common/base/object-registry'
import { parentsOf } from '../containers/item-rows'
import { neighbourRun, type TextPlace } from '../cursor/text-walk'
import type { CRunDrawState } from '../drawing/run-draw-state'
import { RunElementKind, type Direction, type ItemParent, type ParagraphItem } from '../item-contract'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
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
  /** The place nearest to a point of a piece: to the right of its left end, and below the baseline. */
  placeAt(piece: LinePiece, x: number, y: number): TextPlace | undefined
  /** What is selected of a piece; undefined when all of it is. */
  selectedBoxes(piece: LinePiece): readonly PieceBox[] | undefined
  /** Where the cursor goes from a place inside. Undefined: out of the item. */
  nextPlace(place: TextPlace, direction: Direction, byWord: boolean): TextPlace | undefined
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

/** The item that a step from an edge of the run leads into. */
export function itemBeside({ run, position }: TextPlace, direction: Direction): SelfLaidItem | undefined {
  if (direction > 0 ? position < run.elements.length : position > 0) return undefined
  let next = neighbourRun(run, direction)
  // Empty runs stand between items.
  while (next?.isEmpty() && !next.math) next = neighbourRun(next, direction)
  return next && itemAround(next)
}

/** The first or last place inside. */
export function edgePlace(item: SelfLaidItem, edge: 'start' | 'end'): TextPlace | undefined {
  let parent: ItemParent = item
  for (;;) {
    const next: ParagraphItem | undefined = edge === 'start' ? parent.content[0] : parent.content.at(-1)
    if (!next) return undefined
    if (next instanceof CTextRun) return { run: next, position: edge === 'start' ? 0 : next.elements.length }
    if (!('content' in next)) return undefined
    parent = next as ParagraphItem & ItemParent
  }
}

/** The place beside the item, in the text around it. */
export function placeBeside(item: SelfLaidItem, direction: Direction): TextPlace | undefined {
  const run = neighbourRun(item, direction)
  return run && { run, position: direction > 0 ? 0 : run.elements.length }
}

/** Lays out the items that have changed, before the lines are filled. `width` is that of a line, in mm. */
export function layOutItems(paragraph: CParagraph, items: readonly SelfLaidItem[], width: number): void {
  for (const item of items) item.layOut(!isSoleContentAt(paragraph, item), width)
}

/** Nothing else stands in the item's lines: up to the next line breaks, or to the ends of a paragraph without a marker. */
export function isSoleContentAt(paragraph: CParagraph, item: ParagraphItem): boolean {
  const { numPr } = paragraph
  const hasMarker = surroundingsOf(paragraph).shape
    ? compiledProps(paragraph).ParaPr.Bullet?.hasBullet === true
    : numPr !== undefined && !numPr.isNone
  const outermost = parentsOf(item).at(-2) ?? item
  const index = paragraph.content.findIndex(held => held === outermost)
  const start = isAloneTowards(paragraph, index, -1)
  return start !== undefined && (start === 'break' || !hasMarker) && isAloneTowards(paragraph, index, 1) !== undefined
}

/** What ends the way from the item; undefined when text stands there. */
function isAloneTowards(
  { content }: CParagraph,
  from: number,
  direction: Direction,
): 'break' | 'paragraph' | undefined {
  for (let index = from + direction; content[index]; index += direction) {
    const item = content[index]!
    if (item.isEmpty({ anchoredDrawings: true, endMark: true })) continue
    if (!(item instanceof CTextRun)) return undefined
    const { elements } = item
    for (let i = 0; i < elements.length; i++) {
      const element = elements[direction > 0 ? i : elements.length - 1 - i]!
      if (element.kind === RunElementKind.Break) return 'break'
      if (element.isInline && element.kind !== RunElementKind.ParagraphEnd) return undefined
    }
  }
  return 'paragraph'
}
