import { platform } from '../base/platform'
import { CanvasGraphics } from '../graphics/canvas-graphics'
import type { RendererBase } from '../graphics/renderer-base'
import { PicturePool } from './picture-pool'
import type { PageBand } from './view-port'
import type { ShownPage } from './page-records'

/** In device pixels of the view. */
export interface PixelRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** How far a picture reaches beyond the edges of its page, in device pixels. */
export interface PictureMargins {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

const noMargins: PictureMargins = { left: 0, top: 0, right: 0, bottom: 0 }

/** A page and its place in the view. */
export interface PlacedPage {
  readonly page: ShownPage
  readonly rect: PixelRect
  /** Only where something that sticks out of the page is seen. */
  readonly margins?: PictureMargins
}

/** With its margins. */
function wholeRect({ rect, margins = noMargins }: PlacedPage): PixelRect {
  const { left, top, right, bottom } = margins
  return {
    x: rect.x - left,
    y: rect.y - top,
    width: rect.width + left + right,
    height: rect.height + top + bottom,
  }
}

const isSameMargins = (a: PictureMargins, b: PictureMargins): boolean =>
  a.left === b.left && a.top === b.top && a.right === b.right && a.bottom === b.bottom

/** A piece of the picture of a page, in device pixels of the whole picture. */
interface Piece extends PixelRect {
  readonly canvas: HTMLCanvasElement
  /** What has to be drawn again, from one y to another. */
  stale: { top: number; bottom: number } | undefined
}

/** The picture of a page at one zoom. Only the pieces that were seen are there, all of one size: the last may reach beyond. */
interface Picture {
  /** Holds the pieces; stretched at another zoom. */
  readonly layer: HTMLElement
  readonly width: number
  readonly height: number
  /** Parts of these. */
  readonly margins: PictureMargins
  readonly columns: number
  readonly rows: number
  readonly pieceWidth: number
  readonly pieceHeight: number
  readonly pieces: Map<number, Piece>
}

interface PagePicture {
  current: Picture
  /** From another zoom: it is stretched until all that is seen of the current one is there. */
  former: Picture | undefined
}

/** What is drawn at once of the picture of a page, which is `pageWidth` by `pageHeight`; in its pixels. */
export interface DrawnPart extends PixelRect {
  readonly pageWidth: number
  readonly pageHeight: number
  /** The canvas on which the part begins at `canvasY`, in pixels of its own: for what isn't drawn by the graphics. */
  readonly canvas: () => CanvasRenderingContext2D
  readonly canvasY: number
}

interface PictureSource {
  drawPage(page: number, graphics: RendererBase, part: DrawnPart): void
  /** The page stays blank. Told once for each page. */
  pageFailed(page: number, cause: unknown): void
}

interface PictureOptions {
  /** What sticks out of a page is seen on the ground of the view. */
  readonly isTransparent?: boolean
  /** All pages are alike: at any zoom, the canvases of one serve for another. */
  readonly hasEqualPieces?: boolean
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
 * Shows the pages in an element. Their pictures are drawn piece by piece, what is seen first; until then the old picture stays.
 * The browser puts the pieces together, so scrolling only moves them. Lengths are in device pixels.
 */
export class PagePictures {
  private readonly source: PictureSource
  private readonly place: HTMLElement
  /** The pages that are seen, by their indexes: white, with the pieces on them. */
  private readonly sheets = new Map<number, HTMLElement>()
  private readonly pages = new Map<number, PagePicture>()
  private readonly pool = new PicturePool({ spare: 0 })
  private readonly failed = new Set<number>()
  private view = { width: 0, height: 0 }
  private readonly isTransparent: boolean
  private readonly hasEqualPieces: boolean
  /** That of all pieces, once it is known. */
  private pieceWidth: number | undefined = undefined
  /** While two fingers zoom, pictures are only stretched. */
  isHeld = false

  constructor(place: HTMLElement, source: PictureSource, options: PictureOptions = {}) {
    const { isTransparent = false, hasEqualPieces = false } = options
    this.place = place
    this.source = source
    this.isTransparent = isTransparent
    this.hasEqualPieces = hasEqualPieces
  }

  /** The view has another size or another number of pixels: everything is drawn anew. */
  setView(width: number, height: number): void {
    this.view = { width, height }
    this.pieceWidth = undefined
  }

  clear(): void {
    for (const { current, former } of this.pages.values()) {
      this.release(current)
      this.release(former)
    }
    this.pages.clear()
    this.failed.clear()
    this.pool.trim()
    this.show([])
  }

  /** The canvases of all other pages serve for new pieces: making one costs more than drawing on it. */
  keepOnly(pages: readonly PlacedPage[]): void {
    const kept = new Set(pages.map(({ page }) => page.index))
    for (const page of [...this.pages.keys()]) if (!kept.has(page)) this.drop(page)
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
    const { margins } = picture
    const scale = (picture.height - margins.top - margins.bottom) / Math.max(height, 1)
    const top = band ? margins.top + Math.floor((band.top - bandMargin) * scale) : 0
    const bottom = band ? margins.top + Math.ceil((band.bottom + bandMargin) * scale) : picture.height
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
   * What nobody sees yet is drawn one piece a frame. False when something is left to be drawn.
   */
  update(pages: readonly PlacedPage[], direction: 1 | -1): boolean {
    if (this.isHeld) return true
    // The first picture comes whole.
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
        for (const index of piecesIn(entry.current, wholeRect(placed), area)) {
          const known = entry.current.pieces.get(index)
          if (known && !known.stale) continue
          if (isDrawn && (area === ahead || platform.elapsed() >= end)) return false
          const piece = known ?? this.createPiece(entry.current, index, pages)
          // What would take the place of something nearer is not drawn ahead.
          if (!piece) return true
          this.drawPiece(placed.page, entry.current, piece)
          isDrawn = true
        }
        if (area === seen && entry.former) {
          this.release(entry.former)
          entry.former = undefined
        }
      }
    }
    return true
  }

  /** Puts these pages where they are seen, and takes all others away. What there is no picture of stays blank. */
  show(pages: readonly PlacedPage[]): void {
    const { pixelRatio } = platform.screen
    for (const [index, sheet] of this.sheets) {
      if (pages.some(({ page }) => page.index === index)) continue
      sheet.remove()
      this.sheets.delete(index)
    }
    for (const { page, rect } of pages) {
      const sheet = this.sheets.get(page.index) ?? this.addSheet(page.index)
      sheet.style.width = `${rect.width / pixelRatio}px`
      sheet.style.height = `${rect.height / pixelRatio}px`
      sheet.style.transform = `translate(${rect.x / pixelRatio}px, ${rect.y / pixelRatio}px)`
      const { current, former } = this.pages.get(page.index) ?? {}
      for (const picture of [former, current]) {
        if (!picture) continue
        const { layer, margins } = picture
        const scaleX = rect.width / (picture.width - margins.left - margins.right)
        const scaleY = rect.height / (picture.height - margins.top - margins.bottom)
        const [left, top] = [margins.left * scaleX, margins.top * scaleY]
        const place = left !== 0 || top !== 0 ? `translate(${-left / pixelRatio}px, ${-top / pixelRatio}px)` : ''
        layer.style.transform = place + (scaleX !== 1 || scaleY !== 1 ? ` scale(${scaleX}, ${scaleY})` : '')
        if (layer.parentNode !== sheet) sheet.append(layer)
      }
    }
  }

  private addSheet(index: number): HTMLElement {
    const { pixelRatio } = platform.screen
    const sheet = this.place.ownerDocument.createElement('div')
    // The border, in the colour of the element around, lies outside of the page and takes nothing of it.
    const border = Math.max(Math.round(pixelRatio), 1) / pixelRatio
    const overflow = this.isTransparent ? 'visible' : 'hidden'
    sheet.style.cssText = `position:absolute;left:0;top:0;overflow:${overflow};background:#fff;box-shadow:0 0 0 ${border}px;will-change:transform`
    this.place.append(sheet)
    this.sheets.set(index, sheet)
    return sheet
  }

  /** The pixels of all canvases. */
  get pixelCount(): number {
    return this.pool.images.reduce((sum, { canvas }) => sum + canvas.width * canvas.height, 0)
  }

  private pictureOf(placed: PlacedPage): PagePicture {
    const { page, margins = noMargins } = placed
    const rect = wholeRect(placed)
    const known = this.pages.get(page.index)
    const isSame = known?.current.width === rect.width && known.current.height === rect.height
    if (isSame && isSameMargins(known.current.margins, margins)) return known
    const current = this.createPicture(rect, margins)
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

  private createPicture({ width, height }: PixelRect, margins: PictureMargins): Picture {
    const { view, hasEqualPieces } = this
    const columns = width <= view.width * widestPiece ? 1 : Math.ceil(width / Math.max(view.width, 1))
    const unit = wholeLength(platform.screen.pixelRatio)
    const fittingWidth = Math.ceil(width / columns / unit) * unit
    const pieceWidth = hasEqualPieces ? (this.pieceWidth ??= fittingWidth) : fittingWidth
    const pieceHeight = Math.ceil(Math.max(view.height, 1) / piecesInView / unit) * unit
    const layer = this.place.ownerDocument.createElement('div')
    layer.style.cssText = 'position:absolute;left:0;top:0;transform-origin:0 0'
    return {
      ...{ layer, width, height, margins, pieceWidth, pieceHeight, pieces: new Map() },
      ...{ columns: Math.ceil(width / pieceWidth), rows: Math.ceil(height / pieceHeight) },
    }
  }

  /** Undefined when there is room only for pieces that are nearer to the view. */
  private createPiece(picture: Picture, index: number, pages: readonly PlacedPage[]): Piece | undefined {
    const { x, y, width, height } = pieceRect(picture, index)
    const placed = pages.find(({ page }) => this.pages.get(page.index)?.current === picture)
    const distance = placed ? distanceOf({ x, y, width, height }, picture, wholeRect(placed), this.view) : 0
    if (!this.makeRoom(width * height, distance, pages)) return undefined
    const canvas = this.pool.lock(width, height)
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
    const [left, top, wide, high] = [x, y, width, height].map(length => `${length / platform.screen.pixelRatio}px`)
    canvas.style.cssText = `position:absolute;left:${left};top:${top};width:${wide};height:${high}`
    const piece: Piece = { canvas, x, y, width, height, stale: { top: y, bottom: y + height } }
    picture.pieces.set(index, piece)
    return piece
  }

  private drawPiece(page: ShownPage, picture: Picture, piece: Piece): void {
    const { canvas } = piece
    // Opaque pictures are copied faster.
    const context = canvas.getContext('2d', { alpha: this.isTransparent })
    const whole = { top: piece.y, bottom: piece.y + piece.height }
    // A canvas takes memory once it is painted on. So where the page is blank, the white below it shows.
    const wasBlank = !canvas.parentNode
    const area = wasBlank ? whole : (piece.stale ?? whole)
    piece.stale = undefined
    if (!context) return
    const blank = (): void => {
      const [y, height] = [area.top - piece.y, area.bottom - area.top]
      context.fillStyle = '#FFFFFF'
      if (this.isTransparent) context.clearRect(0, y, piece.width, height)
      else context.fillRect(0, y, piece.width, height)
    }
    let isOpen = false
    const open = (): CanvasRenderingContext2D => {
      if (isOpen) return context
      isOpen = true
      if (wasBlank) picture.layer.append(canvas)
      context.save()
      context.setTransform(1, 0, 0, 1, 0, 0)
      context.beginPath()
      context.rect(0, area.top - piece.y, piece.width, area.bottom - area.top)
      context.clip()
      blank()
      return context
    }
    if (!wasBlank) open()
    try {
      const graphics = graphicsFor(open, page, picture, piece, area)
      const part = partOf(open, picture, piece, area)
      if (!this.failed.has(page.index)) graphics.collectLetters(() => this.source.drawPage(page.index, graphics, part))
      if (isOpen) context.restore()
    } catch (cause) {
      this.failed.add(page.index)
      if (isOpen) {
        // Whatever clips and transforms were left behind go with the old size.
        Object.assign(canvas, { width: canvas.width })
        area.top = piece.y
        area.bottom = piece.y + piece.height
        blank()
      }
      this.source.pageFailed(page.index, cause)
    }
  }

  /** The pieces that are farthest from the view go first, and none that is as near as `distance`. */
  private makeRoom(pixels: number, distance: number, pages: readonly PlacedPage[]): boolean {
    const limit = mostPixels * this.view.width * this.view.height
    const isEnough = (): boolean => this.pool.lockedPixels + pixels <= limit
    if (isEnough()) return true
    const rects = new Map(pages.map(placed => [placed.page.index, wholeRect(placed)]))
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
    picture?.layer.remove()
  }

  private releasePiece({ pieces }: Picture, key: number): void {
    const piece = pieces.get(key)
    pieces.delete(key)
    if (!piece) return
    piece.canvas.remove()
    this.pool.unlock(piece.canvas)
  }
}

function partOf(
  canvas: () => CanvasRenderingContext2D,
  { width, height, margins }: Picture,
  piece: Piece,
  { top, bottom }: PageBand,
): DrawnPart {
  return {
    ...{ x: piece.x - margins.left, y: top - margins.top, width: piece.width, height: bottom - top },
    pageWidth: width - margins.left - margins.right,
    pageHeight: height - margins.top - margins.bottom,
    canvas,
    canvasY: top - piece.y,
  }
}

/** Draws a part of the page onto a piece of its picture. */
function graphicsFor(
  context: () => CanvasRenderingContext2D,
  page: ShownPage,
  { width, height, margins }: Picture,
  piece: Piece,
  { top, bottom }: PageBand,
): CanvasGraphics {
  const size = {
    width: width - margins.left - margins.right,
    height: height - margins.top - margins.bottom,
    widthMm: page.width || 1,
    heightMm: page.height || 1,
  }
  const graphics = new CanvasGraphics(context, size)
  const left = piece.x - margins.left
  graphics.setOrigin(-left, margins.top - piece.y)
  const [scaleX, scaleY] = [size.widthMm / size.width, size.heightMm / size.height]
  graphics.visibleArea = {
    left: left * scaleX,
    top: (top - margins.top) * scaleY,
    right: (left + piece.width) * scaleX,
    bottom: (bottom - margins.top) * scaleY,
  }
  return graphics
}

/**
 * The shortest length that is whole in layout pixels too. Only canvases that begin and end at such places are shown as sharp as
 * they were drawn.
 */
function wholeLength(pixelRatio: number): number {
  for (let length = 1; length <= 160; length++) {
    const pixels = Math.round(length * pixelRatio)
    if (pixels > 0 && Math.abs(length * pixelRatio - pixels) < 0.001) return pixels
  }
  return 1
}

function pieceRect({ columns, pieceWidth: width, pieceHeight: height }: Picture, index: number): PixelRect {
  return { x: (index % columns) * width, y: Math.floor(index / columns) * height, width, height }
}

/** The pieces of a picture that lie in an area of the view, from the top. */
function* piecesIn(picture: Picture, rect: PixelRect, area: PixelRect): Generator<number> {
  const { columns, rows, width, height, pieceWidth, pieceHeight } = picture
  const [left, top] = [area.x - rect.x, area.y - rect.y]
  const [right, bottom] = [left + area.width, top + area.height]
  if (right <= 0 || bottom <= 0 || left >= width || top >= height) return
  const pieceAt = (place: number, length: number, count: number): number =>
    Math.max(0, Math.min(Math.floor(place / length), count - 1))
  for (let row = pieceAt(top, pieceHeight, rows); row <= pieceAt(bottom, pieceHeight, rows); row++) {
    for (let column = pieceAt(left, pieceWidth, columns); column <= pieceAt(right, pieceWidth, columns); column++) {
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
