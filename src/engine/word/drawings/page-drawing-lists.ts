import type { AreaStart } from '../blocks/container-page'
import type { BlockElement } from '../text/block-element'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { DrawingLayer } from '../document/document-drawings'
import type { WrapObject } from './wrap-ranges'

export function layerOf({ isInline, placement }: CParagraphDrawing): DrawingLayer {
  return isInline ? 'inline' : placement.BehindDoc ? 'behind' : 'front'
}

/** A drawing on a page. One in a header has a place on each page that shows it. */
export interface PlacedDrawing {
  readonly drawing: CParagraphDrawing
  /** In mm. */
  readonly x: number
  readonly y: number
}

/** What stands in one text of a page, by layers; floating ones from back to front. */
export class DrawingLists {
  inline: PlacedDrawing[] = []
  behindText: PlacedDrawing[] = []
  inFront: PlacedDrawing[] = []

  clear(): void {
    this.inline = []
    this.behindText = []
    this.inFront = []
  }

  listOf(layer: DrawingLayer): PlacedDrawing[] {
    return layer === 'inline' ? this.inline : layer === 'behind' ? this.behindText : this.inFront
  }

  add(placed: PlacedDrawing): void {
    this.listOf(layerOf(placed.drawing)).push(placed)
  }

  /** Equal heights count in the order of the text, in which the drawings have come. */
  sort(): void {
    const byHeight = (a: PlacedDrawing, b: PlacedDrawing): number => heightOf(a.drawing) - heightOf(b.drawing)
    this.behindText.sort(byHeight)
    this.inFront.sort(byHeight)
  }

  /** From back to front. */
  get all(): readonly PlacedDrawing[] {
    return [...this.behindText, ...this.inline, ...this.inFront]
  }
}

export function heightOf({ relativeHeight = 0 }: CParagraphDrawing): number {
  return relativeHeight
}

/** The same for the same place of the text. */
export function placeKey({ index, page }: AreaStart): string {
  return `${index}/${page}`
}

/** A drawing, or a table that stands at a place of its own. */
export type FloatingObject = CParagraphDrawing | BlockElement

/** The drawings of a page. Layout makes the record when the first drawing comes there. */
export class PageDrawingLists extends DrawingLists {
  readonly headerFooter = new DrawingLists()
  /** What the body flows around: of its own, and out of header and footer. */
  wraps: WrapObject[] = []
  headerWraps: readonly WrapObject[] = []
  /** What keeps its place while the page is laid out again. */
  readonly placed = new Map<FloatingObject, WrapObject | undefined>()
  /** Their line, or the table itself, had no room here: it begins the next page. */
  readonly refused = new Set<FloatingObject>()
  /** A column has ended before such a line: nothing more comes on the page. */
  isEnded = false
  /** They stood in the first line of the page when they were placed. */
  readonly atTop = new Set<FloatingObject>()
  /** Where the first line of the page begins, in mm, before something pushes it down. */
  firstTop = 0
  /** Lines that begin no lower go behind what floats, in mm: nothing else could stand on the page. */
  freeTop = -Infinity
  /** The same by the place of the text with which the page begins: that can change while it is laid out. */
  readonly freeTops = new Map<string, number>()
  /** How often the page was laid out again as tables there had another size. */
  tablePasses = 0
  /** There was something to flow around when the page was laid out before. */
  hadWraps = false

  /** The object keeps its place from now on. Without `wrap`, no text flows around it. */
  keep(object: FloatingObject, wrap: WrapObject | undefined): void {
    this.giveUp(object)
    this.placed.set(object, wrap)
    if (wrap) this.wraps.push(wrap)
  }

  giveUp(object: FloatingObject): void {
    const known = this.placed.get(object)
    if (known) this.wraps = this.wraps.filter(wrap => wrap !== known)
    this.placed.delete(object)
  }

  /** The page is laid out anew: only what stands in its header and footer is known. */
  begin(headerWraps: readonly WrapObject[]): void {
    this.hadWraps ||= this.wraps.length + this.headerWraps.length > 0
    this.headerWraps = headerWraps
    this.wraps = []
    this.placed.clear()
    this.refused.clear()
    this.atTop.clear()
    this.freeTop = -Infinity
    this.freeTops.clear()
    this.tablePasses = 0
    this.clear()
  }
}
