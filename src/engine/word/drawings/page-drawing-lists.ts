import type { AreaStart } from '../blocks/container-column'
import type { BlockElement } from '../text/block-element'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { DrawingLayer } from '../document/document-drawings'
import type { WrapObject } from './wrap-ranges'

export function layerOf({ isInline, placement }: CParagraphDrawing): DrawingLayer {
  return isInline ? 'inline' : placement.BehindDoc ? 'behind' : 'front'
}

/** A drawing on a page. A drawing in a header has a place on each page that shows it. */
export interface PlacedDrawing {
  readonly drawing: CParagraphDrawing
  /** Horizontal position in mm. */
  readonly x: number
  /** Vertical position in mm. */
  readonly y: number
}

/** Drawings of one text on a page, by layer. Floating drawings are in order from back to front. */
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

  /** Sorts floating drawings by stacking height. Drawings of equal height stay in text order. */
  sort(): void {
    const byHeight = (a: PlacedDrawing, b: PlacedDrawing): number => heightOf(a.drawing) - heightOf(b.drawing)
    this.behindText.sort(byHeight)
    this.inFront.sort(byHeight)
  }

  /** All drawings from back to front. */
  get all(): readonly PlacedDrawing[] {
    return [...this.behindText, ...this.inline, ...this.inFront]
  }
}

export function heightOf({ relativeHeight = 0 }: CParagraphDrawing): number {
  return relativeHeight
}

/** Returns a key that identifies a place in the text. */
export function placeKey({ index, part }: AreaStart): string {
  return `${index}/${part}`
}

/** A drawing or a floating table. */
export type FloatingObject = CParagraphDrawing | BlockElement

/**
 * Drawings of a page, and areas that its text flows around. The layout creates this record when the page gets the first
 * of them.
 */
export class PageDrawingLists extends DrawingLists {
  readonly headerFooter = new DrawingLists()
  /** Areas of the body that its text flows around. */
  wraps: WrapObject[] = []
  /** Areas of the header and footer that the body text flows around. */
  headerWraps: readonly WrapObject[] = []
  /** Objects that keep their place while the page is laid out again, with the area that text flows around. */
  readonly placed = new Map<FloatingObject, WrapObject | undefined>()
  /** Objects that had no room on the page. Their line, or the table itself, begins the next page. */
  readonly refused = new Set<FloatingObject>()
  /** Whether a column has ended before the line of a refused object, so that nothing more is put on this page. */
  isEnded = false
  /** Objects that were in the first line of the page when they were placed. */
  readonly atTop = new Set<FloatingObject>()
  /** Where the first line of the page would begin if nothing pushed it down, in mm. */
  firstTop = 0
  /**
   * Position in mm. Lines that begin at or above it overlap floating objects, because the page would be empty
   * otherwise.
   */
  freeTop = -Infinity
  /** Values of `freeTop` by the text position that begins the page, which can change during layout. */
  readonly freeTops = new Map<string, number>()
  /** Number of times the page was laid out again because its floating tables had changed their size. */
  tablePasses = 0
  /** Whether text flowed around anything in the previous layout of the page. */
  hadWraps = false

  /** Keeps an object at its place during the layout. Without `wrap`, no text flows around it. */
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

  /** Starts a new layout of the page. Only the drawings of its header and footer are known at this point. */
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
