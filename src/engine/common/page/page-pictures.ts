import { platform } from '../base/platform'
import { CanvasGraphics } from '../graphics/canvas-graphics'
import type { RendererBase } from '../graphics/renderer-base'
import { PicturePool } from './picture-pool'
import type { PageBand } from './view-port'
import type { ShownPage } from './page-records'

/** Rectangle in device pixels of the view. */
export interface PixelRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

type PixelSize = Pick<PixelRect, 'width' | 'height'>

/** How far a picture reaches beyond the edges of its page, in device pixels. */
export interface PictureMargins {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

const noMargins: PictureMargins = { left: 0, top: 0, right: 0, bottom: 0 }

/** Page with its position in the view. */
export interface PlacedPage {
  readonly page: ShownPage
  readonly rect: PixelRect
  /** Margins around the page, if anything that sticks out of it is visible. */
  readonly margins?: PictureMargins
}

/** Returns the rectangle of a page including its margins. */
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

/** Piece of the picture of a page. Position and size are in device pixels of the whole picture. */
interface Piece extends PixelRect {
  readonly canvas: HTMLCanvasElement
  /** Range of y coordinates that must be drawn again, or undefined if the piece is up to date. */
  stale: { top: number; bottom: number } | undefined
}

/**
 * Picture of a page at one zoom. It only has the pieces that were visible so far. All pieces have the same size, so the
 * last ones may reach beyond the picture.
 */
interface Picture {
  /** Element that contains the pieces. It is stretched when the zoom has changed. */
  readonly layer: HTMLElement
  readonly width: number
  readonly height: number
  /** Margins, which are included in `width` and `height`. */
  readonly margins: PictureMargins
  readonly columns: number
  readonly rows: number
  readonly pieceWidth: number
  readonly pieceHeight: number
  readonly pieces: Map<number, Piece>
}

interface PagePicture {
  current: Picture
  /** Picture at another zoom. It is stretched until all visible pieces of the current picture are drawn. */
  former: Picture | undefined
}

/**
 * Part of a page that is drawn at once. Lengths are in pixels of its picture, in which the whole page is `pageWidth` by
 * `pageHeight`.
 */
export interface DrawnPart extends PixelRect {
  readonly pageWidth: number
  readonly pageHeight: number
  /**
   * Returns the context of the canvas, for content that isn't drawn through the graphics. The part begins there at
   * `canvasY`, in pixels of the canvas.
   */
  readonly canvas: () => CanvasRenderingContext2D
  readonly canvasY: number
}

interface PictureSource {
  drawPage(page: number, graphics: RendererBase, part: DrawnPart): void
  /** Called once for each page that can't be drawn and stays blank. */
  pageFailed(page: number, cause: unknown): void
}

interface PictureOptions {
  /** Whether content that sticks out of a page is visible on the background of the view. */
  readonly isTransparent?: boolean
  /** Whether all pages have the same size, so that a canvas of one page can be reused for another at any zoom. */
  readonly hasEqualPieces?: boolean
}

/** Largest width of a page, as a multiple of the width of the view, for which pieces are as wide as the page. */
const widestPiece = 1.5
/** Number of pieces that are together as high as the view. */
const piecesInView = 8
/**
 * Fraction of the view that is drawn beyond its edges. In the direction of scrolling, more is drawn if there is room.
 */
const around = 1 / 4
/** Largest number of pixels of all pieces, as a multiple of the pixels of the view. */
const mostPixels = 3
/** Time for drawing in one frame, in ms. A frame has time for little more. */
const drawingTime = 8
/**
 * Height that is also redrawn above and below a changed band, in mm, because letters reach beyond the lines that the
 * layout reports.
 */
const bandMargin = 3

/**
 * Shows the pages in an element. Their pictures are drawn piece by piece, beginning with the visible ones, and the old
 * picture is shown until then. The browser puts the pieces together, so scrolling only moves them. Lengths are in
 * device pixels.
 */
export class PagePictures {
  private readonly source: PictureSource
  private readonly container: HTMLElement
  /** White elements of the visible pages, by page index. They contain the pieces. */
  private readonly sheets = new Map<number, HTMLElement>()
  private readonly pages = new Map<number, PagePicture>()
  private readonly pool = new PicturePool({ spare: 0 })
  private readonly failed = new Set<number>()
  private view = { width: 0, height: 0 }
  private readonly isTransparent: boolean
  private readonly hasEqualPieces: boolean
  /** Width of all pieces in device pixels if `hasEqualPieces` is true, or undefined before the first one. */
  private pieceWidth: number | undefined = undefined
  /** Whether pictures are only stretched, because two fingers are zooming. */
  isHeld = false

  constructor(container: HTMLElement, source: PictureSource, options: PictureOptions = {}) {
    const { isTransparent = false, hasEqualPieces = false } = options
    this.container = container
    this.source = source
    this.isTransparent = isTransparent
    this.hasEqualPieces = hasEqualPieces
  }

  /** Sets the size of the view, in device pixels. */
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

  /**
   * Drops the pictures of all other pages. Their canvases are reused for new pieces, because creating one costs more
   * than drawing on it.
   */
  keepOnly(pages: readonly PlacedPage[]): void {
    const keptPages = new Set(pages.map(({ page }) => page.index))
    for (const page of [...this.pages.keys()]) if (!keptPages.has(page)) this.drop(page)
  }

  /** Drops the pictures of pages that no longer exist. `count` is the new number of pages. */
  dropFrom(count: number): void {
    for (const page of [...this.pages.keys()]) if (page >= count) this.drop(page)
  }

  /**
   * Called when a page must be drawn again. `height` is the height of the page. `band` is the part that has changed, or
   * undefined for the whole page. Both are in mm.
   */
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
   * Draws missing and outdated pieces for a few milliseconds. `direction` is the direction of scrolling, where 1 is
   * down. Pieces that are not visible yet are drawn one per frame. Returns false if something is left to be drawn.
   */
  update(pages: readonly PlacedPage[], direction: 1 | -1): boolean {
    if (this.isHeld) return true
    // The first picture is drawn completely.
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
          // A piece that would replace one nearer to the view is not drawn in advance.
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

  /** Positions the visible pages and removes all others. Parts without a picture stay blank. */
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
        const size = pageSizeIn(picture)
        // The picture from before the paper was turned would be distorted.
        if (!isSameShape(size, rect)) {
          layer.remove()
          continue
        }
        const [scaleX, scaleY] = [rect.width / size.width, rect.height / size.height]
        const [left, top] = [margins.left * scaleX, margins.top * scaleY]
        const translation = left !== 0 || top !== 0 ? `translate(${-left / pixelRatio}px, ${-top / pixelRatio}px)` : ''
        layer.style.transform = translation + (scaleX !== 1 || scaleY !== 1 ? ` scale(${scaleX}, ${scaleY})` : '')
        if (layer.parentNode !== sheet) sheet.append(layer)
      }
    }
  }

  private addSheet(index: number): HTMLElement {
    const { pixelRatio } = platform.screen
    const sheet = this.container.ownerDocument.createElement('div')
    // The border has the colour of the surrounding element. It lies outside of the page and covers nothing of it.
    const border = Math.max(Math.round(pixelRatio), 1) / pixelRatio
    const overflow = this.isTransparent ? 'visible' : 'hidden'
    sheet.style.cssText = `position:absolute;left:0;top:0;overflow:${overflow};background:#fff;box-shadow:0 0 0 ${border}px;will-change:transform`
    this.container.append(sheet)
    this.sheets.set(index, sheet)
    return sheet
  }

  /** Number of pixels of all canvases. */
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
      // The more complete picture is still shown.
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
    const layer = this.container.ownerDocument.createElement('div')
    layer.style.cssText = 'position:absolute;left:0;top:0;transform-origin:0 0'
    return {
      layer,
      width,
      height,
      margins,
      pieceWidth,
      pieceHeight,
      pieces: new Map(),
      columns: Math.ceil(width / pieceWidth),
      rows: Math.ceil(height / pieceHeight),
    }
  }

  /** Creates a piece. Returns undefined if there is only room for pieces that are nearer to the view. */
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
    // A canvas takes memory only once it is painted on. It is therefore left out where the page is blank, and the white
    // element below it is visible.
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
        // Setting the width removes all clips and transforms that were left behind.
        Object.assign(canvas, { width: canvas.width })
        area.top = piece.y
        area.bottom = piece.y + piece.height
        blank()
      }
      this.source.pageFailed(page.index, cause)
    }
  }

  /**
   * Releases pieces until there is room for `pixels`, beginning with those that are farthest from the view. Pieces
   * within `distance` of the view are kept. Returns whether the new piece may be created.
   */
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
    // Visible pieces are drawn in any case.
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

/** Returns the size of the page in its picture, without the margins. */
function pageSizeIn({ width, height, margins: { left, top, right, bottom } }: Picture): PixelSize {
  return { width: width - left - right, height: height - top - bottom }
}

/** Whether two sizes have nearly the same proportions. Rounding to whole pixels changes them a little at every zoom. */
function isSameShape(a: PixelSize, b: PixelSize): boolean {
  const stretch = (a.width * b.height) / (a.height * b.width)
  return stretch > 0.9 && stretch < 1.1
}

function partOf(
  canvas: () => CanvasRenderingContext2D,
  picture: Picture,
  piece: Piece,
  { top, bottom }: PageBand,
): DrawnPart {
  const { margins } = picture
  const { width, height } = pageSizeIn(picture)
  return {
    x: piece.x - margins.left,
    y: top - margins.top,
    width: piece.width,
    height: bottom - top,
    pageWidth: width,
    pageHeight: height,
    canvas,
    canvasY: top - piece.y,
  }
}

/** Returns graphics that draw a part of the page on a piece of its picture. */
function graphicsFor(
  context: () => CanvasRenderingContext2D,
  page: ShownPage,
  picture: Picture,
  piece: Piece,
  { top, bottom }: PageBand,
): CanvasGraphics {
  const { margins } = picture
  const size = {
    ...pageSizeIn(picture),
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
 * Returns the shortest length, in device pixels, that is also whole in layout pixels. Canvases are shown as sharp as
 * they were drawn only if they begin and end at multiples of it.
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

/** Returns the indexes of the pieces of a picture that lie in an area of the view, from top to bottom. */
function* piecesIn(picture: Picture, rect: PixelRect, area: PixelRect): Generator<number> {
  const { columns, rows, width, height, pieceWidth, pieceHeight } = picture
  const [left, top] = [area.x - rect.x, area.y - rect.y]
  const [right, bottom] = [left + area.width, top + area.height]
  if (right <= 0 || bottom <= 0 || left >= width || top >= height) return
  const pieceAt = (position: number, length: number, count: number): number =>
    Math.max(0, Math.min(Math.floor(position / length), count - 1))
  for (let row = pieceAt(top, pieceHeight, rows); row <= pieceAt(bottom, pieceHeight, rows); row++) {
    for (let column = pieceAt(left, pieceWidth, columns); column <= pieceAt(right, pieceWidth, columns); column++) {
      yield row * columns + column
    }
  }
}

/** Returns how far a piece is outside of the view, in pixels. */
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

/** Returns a distance for a page that isn't near the view. It grows with the number of pages in between. */
function farAway(page: number, first = 0): number {
  return 1e6 * (1 + Math.abs(page - first))
}
