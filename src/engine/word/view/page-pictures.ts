import { platform } from '../../common/base/platform'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { PicturePool } from '../../common/page/picture-pool'
import type { PageBand } from '../../common/page/view-port'
import type { ShownPage } from './page-records'
import { drawBlankPage, type PixelRect } from './page-tile'

/** A page and its place in the view. */
export interface PlacedPage {
  readonly page: ShownPage
  readonly rect: PixelRect
}

/** A piece of the picture of a page, in device pixels of the whole picture. */
interface Piece extends PixelRect {
  readonly canvas: HTMLCanvasElement
  /** What has to be drawn again, from one y to another. */
  stale: { top: number; bottom: number } | undefined
}

/** The picture of a page at one zoom. Only the pieces that were seen are there. */
interface Picture {
  readonly width: number
  readonly height: number
  readonly columns: number
  readonly rows: number
  readonly pieces: Map<number, Piece>
}

interface PagePicture {
  current: Picture
  /** From another zoom: it is stretched until all that is seen of the current one is there. */
  former: Picture | undefined
}

/** What came of drawing in a frame. */
export interface PictureUpdate {
  /** Nothing is left to be drawn. */
  isComplete: boolean
  /** The part of the view that looks different; empty when the top lies below the bottom. */
  top: number
  bottom: number
}

export interface PictureSource {
  drawPage(page: number, graphics: RendererBase): void
  /** The page stays blank. Told once for each page. */
  pageFailed(page: number, cause: unknown): void
}

/** Pieces are as wide as the page, unless it is so many times as wide as the view. */
const widestPiece = 1.5
/** So many pieces are as high as the view. */
const piecesInView = 8
/** So much of the view is drawn beyond its edges, and where it is scrolled to, as much as there is room for. */
const around = 1 / 4
/** All pieces together have at most so many times the pixels of the view. */
const mostPixels = 3
/** In ms; a frame has time for little more. */
const drawingTime = 8
/** Letters reach beyond the lines that layout names, in mm. */
const bandMargin = 3

/**
 * Pictures of the pages, from which the view is put together. They are drawn piece by piece, what is seen first; until then the
 * old picture stays. Lengths are in device pixels.
 */
export class PagePictures {
  private readonly source: PictureSource
  private readonly pages = new Map<number, PagePicture>()
  private readonly pool = new PicturePool({ spare: 0 })
  private readonly failed = new Set<number>()
  private view = { width: 0, height: 0 }
  /** While two fingers zoom, pictures are only stretched. */
  isHeld = false

  constructor(source: PictureSource) {
    this.source = source
  }

  /** The view has another size or another number of pixels: everything is drawn anew. */
  setView(width: number, height: number): void {
    this.view = { width, height }
  }

  clear(): void {
    for (const { current, former } of this.pages.values()) {
      this.release(current)
      this.release(former)
    }
    this.pages.clear()
    this.failed.clear()
    this.pool.trim()
  }

  /** Pages from this one on don't exist any more. */
  dropFrom(count: number): void {
    for (const page of [...this.pages.keys()]) if (page >= count) this.drop(page)
  }

  /** `height` is that of the page; the band is in mm, too. */
  pageChanged(page: number, height: number, band?: PageBand): void {
    this.failed.delete(page)
    const picture = this.pages.get(page)?.current
    if (!picture) return
    const scale = picture.height / Math.max(height, 1)
    const top = band ? Math.floor((band.top - bandMargin) * scale) : 0
    const bottom = band ? Math.ceil((band.bottom + bandMargin) * scale) : picture.height
    for (const piece of picture.pieces.values()) {
      const stale = {
        top: Math.max(Math.min(top, piece.stale?.top ?? Infinity), piece.y),
        bottom: Math.min(Math.max(bottom, piece.stale?.bottom ?? 0), piece.y + piece.height),
      }
      if (stale.top < stale.bottom) piece.stale = stale
    }
  }

  /**
   * Draws what is missing or out of date, for a few milliseconds. `direction` is where the view is scrolled to: 1 downwards.
   * What nobody sees yet is drawn one piece a frame.
   */
  update(pages: readonly PlacedPage[], direction: 1 | -1): PictureUpdate {
    const update: PictureUpdate = { isComplete: true, top: Infinity, bottom: -Infinity }
    if (this.isHeld) return update
    // The first picture comes whole: every frame that shows more of it would copy the view again.
    const end = this.pool.lockedPixels === 0 ? Infinity : platform.elapsed() + drawingTime
    const { width, height } = this.view
    const seen = { x: 0, y: 0, width, height }
    const [besideX, besideY] = [width * around, height * around]
    const ahead = {
      x: -besideX,
      y: direction < 0 ? -2 * height : -besideY,
      width: width + 2 * besideX,
      height: 3 * height + besideY,
    }
    let isDrawn = false
    for (const area of [seen, ahead]) {
      for (const placed of pages) {
        const entry = this.pictureOf(placed)
        for (const index of piecesIn(entry.current, placed.rect, area)) {
          const known = entry.current.pieces.get(index)
          if (known && !known.stale) continue
          if (isDrawn && (area === ahead || platform.elapsed() >= end)) return { ...update, isComplete: false }
          const piece = known ?? this.createPiece(entry.current, index, pages)
          // What would take the place of something nearer is not drawn ahead.
          if (!piece) return update
          const { top, bottom } = piece.stale ?? { top: piece.y, bottom: piece.y + piece.height }
          this.drawPiece(placed.page, entry.current, piece)
          isDrawn = true
          if (area === ahead) continue
          update.top = Math.min(update.top, placed.rect.y + top)
          update.bottom = Math.max(update.bottom, placed.rect.y + bottom)
        }
        if (area === seen && entry.former) {
          this.release(entry.former)
          entry.former = undefined
          Object.assign(update, { top: 0, bottom: height })
        }
      }
    }
    return update
  }

  /** Copies what there is of a page into an area of the view; the rest stays blank. */
  paint(context: CanvasRenderingContext2D, { page, rect }: PlacedPage, area: PixelRect): void {
    const { current, former } = this.pages.get(page.index) ?? {}
    if (!current || former || current.width !== rect.width || current.height !== rect.height) {
      drawBlankPage(context, rect)
    } else {
      for (const index of piecesIn(current, rect, area)) {
        if (current.pieces.has(index)) continue
        const { x, y, width, height } = pieceRect(current, index)
        drawBlankPage(context, { x: rect.x + x, y: rect.y + y, width, height })
      }
    }
    if (former) paintPicture(context, former, rect, area)
    if (current) paintPicture(context, current, rect, area)
  }

  /** The pixels of all canvases. */
  get pixelCount(): number {
    return this.pool.images.reduce((sum, { canvas }) => sum + canvas.width * canvas.height, 0)
  }

  private pictureOf({ page, rect }: PlacedPage): PagePicture {
    const known = this.pages.get(page.index)
    if (known?.current.width === rect.width && known.current.height === rect.height) return known
    const current = this.createPicture(rect)
    const entry: PagePicture = { current, former: undefined }
    if (known) {
      // The more complete one goes on showing.
      const keepsFormer = known.former !== undefined
      entry.former = known.former ?? known.current
      if (keepsFormer) this.release(known.current)
    }
    this.pages.set(page.index, entry)
    return entry
  }

  private createPicture({ width, height }: PixelRect): Picture {
    const { view } = this
    const columns = width <= view.width * widestPiece ? 1 : Math.ceil(width / Math.max(view.width, 1))
    const rows = Math.ceil(height / Math.max(Math.ceil(view.height / piecesInView), 1))
    return { width, height, columns, rows, pieces: new Map() }
  }

  /** Undefined when there is room only for pieces that are nearer to the view. */
  private createPiece(picture: Picture, index: number, pages: readonly PlacedPage[]): Piece | undefined {
    const { x, y, width, height } = pieceRect(picture, index)
    const rect = pages.find(({ page }) => this.pages.get(page.index)?.current === picture)?.rect
    const distance = rect ? distanceOf({ x, y, width, height }, picture, rect, this.view) : 0
    if (!this.makeRoom(width * height, distance, pages)) return undefined
    // All pieces of a picture fit into the same canvases.
    const canvas = this.pool.lock(Math.ceil(picture.width / picture.columns), Math.ceil(picture.height / picture.rows))
    const piece: Piece = { canvas, x, y, width, height, stale: { top: y, bottom: y + height } }
    picture.pieces.set(index, piece)
    return piece
  }

  private drawPiece(page: ShownPage, picture: Picture, piece: Piece): void {
    const { canvas } = piece
    // Opaque pictures are copied faster.
    const context = canvas.getContext('2d', { alpha: false })
    const area = piece.stale ?? { top: piece.y, bottom: piece.y + piece.height }
    piece.stale = undefined
    if (!context) return
    const blank = (): void => {
      context.fillStyle = '#FFFFFF'
      context.fillRect(0, area.top - piece.y, piece.width, area.bottom - area.top)
    }
    context.save()
    context.setTransform(1, 0, 0, 1, 0, 0)
    context.beginPath()
    context.rect(0, area.top - piece.y, piece.width, area.bottom - area.top)
    context.clip()
    blank()
    if (this.failed.has(page.index)) return context.restore()
    try {
      this.source.drawPage(page.index, graphicsFor(context, page, picture, piece, area))
      context.restore()
    } catch (cause) {
      this.failed.add(page.index)
      // Whatever clips and transforms were left behind go with the old size.
      Object.assign(canvas, { width: canvas.width })
      area.top = piece.y
      area.bottom = piece.y + piece.height
      blank()
      this.source.pageFailed(page.index, cause)
    }
  }

  /** The pieces that are farthest from the view go first, and none that is as near as `distance`. */
  private makeRoom(pixels: number, distance: number, pages: readonly PlacedPage[]): boolean {
    const limit = mostPixels * this.view.width * this.view.height
    const isEnough = (): boolean => this.pool.lockedPixels + pixels <= limit
    if (isEnough()) return true
    const rects = new Map(pages.map(({ page, rect }) => [page.index, rect]))
    const [first] = pages
    const found: { readonly distance: number; readonly drop: () => void }[] = []
    for (const [index, { current, former }] of this.pages) {
      const rect = rects.get(index)
      for (const picture of [current, former]) {
        for (const [key, piece] of picture?.pieces ?? []) {
          const away = rect ? distanceOf(piece, picture!, rect, this.view) : farAway(index, first?.page.index)
          if (away > distance) found.push({ distance: away, drop: () => this.releasePiece(picture!, key) })
        }
      }
    }
    found.sort((a, b) => b.distance - a.distance)
    for (const { drop } of found) {
      drop()
      if (isEnough()) return true
    }
    // What is seen is drawn in any case.
    return distance === 0
  }

  private drop(page: number): void {
    const entry = this.pages.get(page)
    this.release(entry?.current)
    this.release(entry?.former)
    this.pages.delete(page)
  }

  private release(picture: Picture | undefined): void {
    for (const key of [...(picture?.pieces.keys() ?? [])]) this.releasePiece(picture!, key)
  }

  private releasePiece({ pieces }: Picture, key: number): void {
    const piece = pieces.get(key)
    pieces.delete(key)
    if (piece) this.pool.unlock(piece.canvas)
  }
}

function paintPicture(context: CanvasRenderingContext2D, picture: Picture, rect: PixelRect, area: PixelRect): void {
  const [scaleX, scaleY] = [rect.width / picture.width, rect.height / picture.height]
  // While fingers zoom, dense screens hide the coarse pixels, and smooth ones take too long.
  context.imageSmoothingEnabled = platform.screen.pixelRatio < 2
  for (const { canvas, x, y, width, height } of picture.pieces.values()) {
    // Whole pixels, or seams would show between the pieces.
    const left = rect.x + Math.round(x * scaleX)
    const top = rect.y + Math.round(y * scaleY)
    const right = rect.x + Math.round((x + width) * scaleX)
    const bottom = rect.y + Math.round((y + height) * scaleY)
    const isOutside = right <= area.x || bottom <= area.y || left >= area.x + area.width || top >= area.y + area.height
    if (!isOutside) context.drawImage(canvas, 0, 0, width, height, left, top, right - left, bottom - top)
  }
}

/** Draws a part of the page onto a piece of its picture. */
function graphicsFor(
  context: CanvasRenderingContext2D,
  page: ShownPage,
  { width, height }: Picture,
  piece: Piece,
  { top, bottom }: PageBand,
): CanvasGraphics {
  const size = { width, height, widthMm: page.width || 1, heightMm: page.height || 1 }
  const graphics = new CanvasGraphics(context, size)
  graphics.setOrigin(-piece.x, -piece.y)
  const [scaleX, scaleY] = [size.widthMm / width, size.heightMm / height]
  graphics.visibleArea = {
    left: piece.x * scaleX,
    top: top * scaleY,
    right: (piece.x + piece.width) * scaleX,
    bottom: bottom * scaleY,
  }
  return graphics
}

function pieceRect({ width, height, columns, rows }: Picture, index: number): PixelRect {
  const [column, row] = [index % columns, Math.floor(index / columns)]
  const x = Math.round((width * column) / columns)
  const y = Math.round((height * row) / rows)
  return {
    x,
    y,
    width: Math.round((width * (column + 1)) / columns) - x,
    height: Math.round((height * (row + 1)) / rows) - y,
  }
}

/** The pieces of a picture that lie in an area of the view, from the top. */
function* piecesIn(picture: Picture, rect: PixelRect, area: PixelRect): Generator<number> {
  const { columns, rows, width, height } = picture
  const [left, top] = [area.x - rect.x, area.y - rect.y]
  const [right, bottom] = [left + area.width, top + area.height]
  if (right <= 0 || bottom <= 0 || left >= width || top >= height) return
  const pieceAt = (place: number, length: number, count: number): number =>
    Math.max(0, Math.min(Math.floor((place * count) / length), count - 1))
  for (let row = pieceAt(top, height, rows); row <= pieceAt(bottom, height, rows); row++) {
    for (let column = pieceAt(left, width, columns); column <= pieceAt(right, width, columns); column++) {
      yield row * columns + column
    }
  }
}

/** How far a piece is from being seen, in pixels. */
function distanceOf(
  piece: PixelRect,
  picture: Picture,
  rect: PixelRect,
  { width, height }: { readonly width: number; readonly height: number },
): number {
  const [scaleX, scaleY] = [rect.width / picture.width, rect.height / picture.height]
  const left = rect.x + piece.x * scaleX
  const top = rect.y + piece.y * scaleY
  const besideX = Math.max(left - width, -left - piece.width * scaleX, 0)
  const besideY = Math.max(top - height, -top - piece.height * scaleY, 0)
  return Math.max(besideX, besideY)
}

/** Pages that are not near the view, by how many pages lie between. */
function farAway(page: number, first = 0): number {
  return 1e6 * (1 + Math.abs(page - first))
}
