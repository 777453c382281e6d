import { platform } from '../../common/base/platform'
import type { CPdfFile } from '../file/pdf-file'
import type { PagePainting } from '../module/page-painting'

/**
 * Largest number of pixels in the pictures of all pages that aren't visible. It is enough for several pages at the
 * usual zoom, and for one at a high zoom. The pictures need up to 64 MB.
 */
const mostPixelsOutOfSight = 4096 ** 2
/** Time for drawing before a picture is first shown, in ms. Most pages are complete by then. */
const firstStep = 100
/**
 * Time for drawing in one frame, in ms. The WebAssembly module often needs a little more, because it pauses only
 * between objects.
 */
const stepTime = 8
/** Time after which an unfinished picture is shown again with what was added, in ms. */
const showInterval = 1000

/** Picture of a whole, unrotated page. */
interface Picture {
  readonly canvas: HTMLCanvasElement
  /** Size for which the picture was requested, in pixels. */
  readonly width: number
  readonly height: number
  readonly isWhole: boolean
  /** Whether an object on the page has changed since. The picture is only shown until there is a new one. */
  readonly isOutdated?: boolean
}

export interface SlowPicturesHost {
  readonly view: { readonly visiblePages: { readonly first: number; readonly last: number } }
  /** Whether a finger is moving the pages. Nothing is drawn meanwhile, so that the movement stays smooth. */
  readonly isMoving: boolean
  /** Called when more of a page can be shown. */
  pictureGrown(page: number): void
}

/**
 * Pictures of whole pages that take long to draw. One page at a time is drawn little by little, so that people can
 * scroll or leave meanwhile.
 */
export class SlowPictures {
  private readonly file: CPdfFile
  private readonly host: SlowPicturesHost
  /** Pictures by page index. The most recently used one is last. */
  private readonly pictures = new Map<number, Picture>()
  private current:
    | { readonly page: number; readonly width: number; readonly height: number; readonly painting: PagePainting }
    | undefined = undefined
  /** Pages that are drawn after the current one, if they are still needed. */
  private readonly waiting = new Set<number>()
  private shownAt = 0

  constructor(file: CPdfFile, host: SlowPicturesHost) {
    this.file = file
    this.host = host
  }

  /**
   * Returns what can be shown of a page now, and begins a picture of the given size if there is none. Returns undefined
   * if nothing has been drawn yet.
   */
  get(page: number, width: number, height: number): HTMLCanvasElement | undefined {
    const hasSize = (other: { readonly width: number; readonly height: number } | undefined): boolean =>
      other?.width === width && other.height === height
    const known = this.pictures.get(page)
    const { current } = this
    if (current && current.page !== page) this.waiting.add(page)
    else if (!(hasSize(current) || (known?.isWhole && !known.isOutdated && hasSize(known)))) {
      this.start(page, width, height)
    }
    const picture = this.pictures.get(page)
    if (picture) this.keep(page, picture)
    return picture?.canvas
  }

  private start(page: number, width: number, height: number): void {
    this.stop()
    const painting = this.file.startPagePicture(page, width, height)
    if (!painting) return
    this.current = { page, width, height, painting }
    const isWhole = painting.draw(firstStep)
    this.show(isWhole)
    if (isWhole) this.stop()
    else platform.requestFrame(() => this.step(painting))
  }

  /** Draws for the time that a frame has, until the page is complete. */
  private step(painting: PagePainting): void {
    const { current, host, waiting } = this
    if (!current || current.painting !== painting) return
    if (!this.isVisible(current.page) && [...waiting].some(page => this.isVisible(page))) {
      waiting.add(current.page)
      return this.goOn()
    }
    if (!host.isMoving) {
      const isWhole = painting.draw(stepTime)
      if (isWhole || platform.elapsed() - this.shownAt > showInterval) {
        this.show(isWhole)
        host.pictureGrown(current.page)
      }
      if (isWhole) return this.goOn()
    }
    platform.requestFrame(() => this.step(painting))
  }

  /** Ends the current picture. Pages that still need one ask for it when they are drawn again. */
  private goOn(): void {
    this.stop()
    const pages = [...this.waiting]
    this.waiting.clear()
    for (const page of pages) this.host.pictureGrown(page)
  }

  private stop(): void {
    this.current?.painting.close()
    this.current = undefined
  }

  /**
   * Makes a picture of what has been drawn of the current page. An older complete picture of the page is kept until the
   * new one is complete too.
   */
  private show(isWhole: boolean): void {
    const { page, width, height, painting } = this.current!
    this.shownAt = platform.elapsed()
    if (!isWhole && this.pictures.get(page)?.isWhole) return
    const { pixels } = painting
    if (!pixels) return
    const canvas = platform.createCanvas(pixels.width, pixels.height)
    canvas
      .getContext('2d', { alpha: false })
      ?.putImageData(new ImageData(pixels.data, pixels.width, pixels.height), 0, 0)
    this.drop(page)
    this.keep(page, { canvas, width, height, isWhole })
  }

  private keep(page: number, picture: Picture): void {
    this.pictures.delete(page)
    this.pictures.set(page, picture)
    // A page without a picture would vanish at its next change. Those that are drawn ahead will soon be visible, too.
    let room = mostPixelsOutOfSight
    for (const [other, { canvas }] of [...this.pictures].toReversed()) {
      if (this.isVisible(other)) continue
      room -= canvas.width * canvas.height
      if (room < 0 && other !== page) this.drop(other)
    }
  }

  private isVisible(page: number): boolean {
    const { first, last } = this.host.view.visiblePages
    return first <= page && page <= last
  }

  /**
   * Removes the picture of a page. Its canvas is emptied, because some web views otherwise keep its memory for a long
   * time.
   */
  private drop(page: number): void {
    const picture = this.pictures.get(page)
    this.pictures.delete(page)
    if (picture) picture.canvas.width = picture.canvas.height = 0
  }

  /**
   * Called when objects on a page have changed, for example when a stroke was erased. The page doesn't vanish while it is
   * drawn again.
   */
  renew(page: number): void {
    const picture = this.pictures.get(page)
    if (picture) this.pictures.set(page, { ...picture, isOutdated: true })
    if (this.current?.page === page) this.goOn()
  }

  /** Called when the content of a page has changed in the file. What was blacked out must not be shown any more. */
  forget(page: number): void {
    this.drop(page)
    if (this.current?.page === page) this.goOn()
  }

  clear(): void {
    this.stop()
    this.waiting.clear()
    for (const page of [...this.pictures.keys()]) this.drop(page)
  }
}
