import { platform } from '../../../common/base/platform'
import { imageLoader } from '../../../common/images/image-loader'
import { PicturePool } from '../../../common/page/picture-pool'
import type { SlidePage } from '../../model/slide-page'
import { paintPicture } from '../../model/slide-picture'

interface Thumbnail {
  readonly canvas: HTMLCanvasElement
  readonly width: number
  readonly height: number
  isDirty: boolean
  /** Whether some images hadn't been loaded when the page was drawn. */
  isIncomplete: boolean
}

/** Page in the strip of thumbnails, and the size of its picture in device pixels. */
export interface WantedPicture {
  readonly page: SlidePage
  readonly width: number
  readonly height: number
}

/** Largest number of pictures that are kept, visible or not. */
const mostPictures = 60
/** Time without changes after which the picture of a changed slide is drawn again, in ms. */
const restTime = 300
/** Time for the layout of slides in each frame, in ms. */
const layoutTime = 4

interface PicturesHost {
  /** Called when there is something to draw. */
  wake(): void
  failed(cause: unknown): void
}

/** Pictures of the thumbnails, by page. */
export class ThumbnailPictures {
  private readonly host: PicturesHost
  private readonly pictures = new Map<SlidePage, Thumbnail>()
  private readonly pool = new PicturePool({ spare: 0 })
  /** Time of each page's last change, in ms, as platform.elapsed() returns it. */
  private readonly changed = new Map<SlidePage, number>()
  /** Pages that can't be drawn. They stay white until they change. */
  private readonly broken = new Set<SlidePage>()
  private rest: ReturnType<typeof setTimeout> | undefined = undefined

  constructor(host: PicturesHost) {
    this.host = host
  }

  /** Returns the picture of a page, or undefined if there is none yet. It can be outdated or have the wrong size. */
  get(page: SlidePage): HTMLCanvasElement | undefined {
    return this.pictures.get(page)?.canvas
  }

  pagesChanged(pages: Iterable<SlidePage>): void {
    const now = platform.elapsed()
    for (const page of pages) {
      this.broken.delete(page)
      const known = this.pictures.get(page)
      if (known) known.isDirty = true
      this.changed.set(page, now)
    }
  }

  /** Called when an image has been loaded late. Pages that were drawn without it must be drawn again. */
  pictureCame(): void {
    for (const picture of this.pictures.values()) picture.isDirty ||= picture.isIncomplete
  }

  /** Draws at most one picture that is missing or outdated. Returns whether there is work for another frame. */
  renderNextThumbnail(requests: readonly WantedPicture[]): boolean {
    const now = platform.elapsed()
    let wait = Infinity
    for (const [index, { page, width, height }] of requests.entries()) {
      const known = this.pictures.get(page)
      const isGood = known && !known.isDirty && known.width === width && known.height === height
      if (isGood || this.broken.has(page)) continue
      const rested = now - (this.changed.get(page) ?? -Infinity)
      if (known && rested < restTime) {
        wait = Math.min(wait, restTime - rested)
        continue
      }
      // A slide that was never shown takes some frames for its layout, and another one for its picture.
      const isNew = page.changedDrawings.size > 0
      if (!page.layOut(layoutTime) || isNew) return true
      this.render(page, width, height)
      this.forgetFarthest(requests)
      return index < requests.length - 1 || wait < Infinity
    }
    if (wait < Infinity) this.drawAfterRest(wait)
    return false
  }

  drawAfterRest(time: number = restTime): void {
    clearTimeout(this.rest)
    this.rest = setTimeout(() => this.host.wake(), time)
  }

  private render(page: SlidePage, width: number, height: number): void {
    this.drop(page)
    this.changed.delete(page)
    const canvas = this.pool.lock(width, height)
    // Setting the size removes what a failed picture has left behind.
    Object.assign(canvas, { width, height })
    const picture = { canvas, width, height, isDirty: false, isIncomplete: false }
    this.pictures.set(page, picture)
    try {
      picture.isIncomplete = imageLoader.isLacking(() => paintPicture(canvas, page))
    } catch (cause) {
      this.broken.add(page)
      this.drop(page)
      this.host.failed(cause)
    }
  }

  private forgetFarthest(requests: readonly WantedPicture[]): void {
    if (this.pictures.size <= mostPictures) return
    const seen = new Set(requests.map(({ page }) => page))
    for (const page of this.pictures.keys()) {
      if (this.pictures.size <= mostPictures) return
      if (!seen.has(page)) this.drop(page)
    }
  }

  private drop(page: SlidePage): void {
    const known = this.pictures.get(page)
    if (!known) return
    this.pictures.delete(page)
    this.pool.unlock(known.canvas)
  }

  clear(): void {
    for (const page of [...this.pictures.keys()]) this.drop(page)
    this.changed.clear()
    this.broken.clear()
    this.pool.trim()
  }
}
