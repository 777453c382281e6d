/**
 * Stores the coloured pictures of glyphs. Small pictures share pages. A page has only one colour, because a browser
 * copies the whole page if it is changed between two drawings from it.
 */
import { onCanvasesEmptied } from '../../base/kept-canvases'
import { platform } from '../../base/platform'

/**
 * Width and height of a shared page in pixels. It is small, because the copy made by the browser is as large as the
 * page.
 */
export const PageSide = 128
/** Largest width and height of a picture on a shared page, in pixels. Larger ones have a canvas of their own. */
export const MaxSharedSide = 50
/** Largest number of pixels of all pages, which use 32 MB. */
const maxPixels = (32 * 1024 * 1024) / 4
/** Space between neighbouring pictures, so that they don't mix when they are stretched. */
const gap = 1

/** Object that is notified when its picture in one colour has been removed. */
export interface PictureOwner {
  dropPicture(color: number): void
}

/** Position of the picture of one glyph in one colour. */
export interface GlyphPlace {
  readonly page: GlyphPage
  readonly x: number
  readonly y: number
}

class GlyphPage {
  readonly canvas: HTMLCanvasElement
  readonly context: CanvasRenderingContext2D
  readonly color: number
  readonly owners: PictureOwner[] = []
  lastUse = 0
  // Pictures are arranged in rows, each as high as its highest picture.
  private x = 0
  private y = 0
  private rowHeight = 0

  constructor(color: number, width: number, height: number) {
    this.color = color
    this.canvas = platform.createCanvas(width, height)
    this.context = this.canvas.getContext('2d')!
  }

  get pixels(): number {
    return this.canvas.width * this.canvas.height
  }

  /** Returns a position for a picture, or undefined if the page is full. */
  reserve(width: number, height: number): GlyphPlace | undefined {
    if (this.x + width > this.canvas.width) {
      this.x = 0
      this.y += this.rowHeight
      this.rowHeight = 0
    }
    if (this.y + height > this.canvas.height) return undefined
    const place = { page: this, x: this.x, y: this.y }
    this.x += width + gap
    this.rowHeight = Math.max(this.rowHeight, height + gap)
    return place
  }
}

class GlyphHeap {
  private pages = new Set<GlyphPage>()
  /** Page of each colour that still has free space. */
  private openPages = new Map<number, GlyphPage>()
  private pixels = 0
  private clock = 0

  /**
   * Returns a position for a picture. If the pictures need too much memory, the pages that haven't been used for the
   * longest time are removed.
   */
  allocate(owner: PictureOwner, color: number, width: number, height: number): GlyphPlace {
    const place =
      Math.max(width, height) > MaxSharedSide
        ? this.addPage(color, width, height).reserve(width, height)!
        : this.allocateShared(color, width, height)
    place.page.owners.push(owner)
    this.touch(place.page)
    return place
  }

  /** Must be called when something is drawn from a page. */
  touch(page: GlyphPage): void {
    page.lastUse = ++this.clock
  }

  clear(): void {
    for (const page of this.pages) this.drop(page)
  }

  private allocateShared(color: number, width: number, height: number): GlyphPlace {
    const place = this.openPages.get(color)?.reserve(width, height)
    if (place) return place
    const page = this.addPage(color, PageSide, PageSide)
    this.openPages.set(color, page)
    return page.reserve(width, height)!
  }

  private addPage(color: number, width: number, height: number): GlyphPage {
    while (this.pixels + width * height > maxPixels) {
      let oldest: GlyphPage | undefined
      for (const page of this.pages) if (!oldest || page.lastUse < oldest.lastUse) oldest = page
      this.drop(oldest!)
    }
    const page = new GlyphPage(color, width, height)
    this.pages.add(page)
    this.pixels += page.pixels
    return page
  }

  private drop(page: GlyphPage): void {
    this.pages.delete(page)
    this.pixels -= page.pixels
    if (this.openPages.get(page.color) === page) this.openPages.delete(page.color)
    for (const owner of page.owners) owner.dropPicture(page.color)
    // Some web views release a canvas late unless it is empty.
    page.canvas.width = 0
  }
}

export const glyphHeap = new GlyphHeap()

onCanvasesEmptied(() => glyphHeap.clear())
