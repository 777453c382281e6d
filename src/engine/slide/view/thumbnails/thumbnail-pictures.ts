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
  /** It was drawn before all pictures had come that the page shows. */
  isIncomplete: boolean
}

/** A small slide of the strip, and how large its picture is, in device pixels. */
export interface WantedPicture {
  readonly page: SlidePage
  readonly width: number
  readonly height: number
}

/** So many pictures are kept, seen or not. */
const mostPictures = 60
/** In ms: the picture of a slide that is being changed waits until nothing has changed for so long. */
const restTime = 300
/** In ms, for each frame. */
const layoutTime = 4

interface PicturesHost {
  /** There is something to draw now. */
  wake(): void
  failed(cause: unknown): void
}

/** The pictures of small slides, by the pages that they show. */
export class ThumbnailPictures {
  private readonly host: PicturesHost
  private readonly pictures = new Map<SlidePage, Thumbnail>()
  private readonly pool = new PicturePool({ spare: 0 })
  /** When they were changed last, by the clock of frames. */
  private readonly changed = new Map<SlidePage, number>()
  /** Those that can't be drawn stay white until they change. */
  private readonly broken = new Set<SlidePage>()
  private rest: ReturnType<typeof setTimeout> | undefined = undefined

  constructor(host: PicturesHost) {
    this.host = host
  }

  /** What there is of a page: perhaps out of date, or of another size. */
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

  /** One that something was drawn without. */
  pictureCame(): void {
    for (const picture of this.pictures.values()) picture.isDirty ||= picture.isIncomplete
  }

  /** Draws at most one picture that is missing or out of date. Answers whether another frame has something to do. */
  renderNextThumbnail(wanted: readonly WantedPicture[]): boolean {
    const now = platform.elapsed()
    let wait = Infinity
    for (const [index, { page, width, height }] of wanted.entries()) {
      const known = this.pictures.get(page)
      const isGood = known && !known.isDirty && known.width === width && known.height === height
      if (isGood || this.broken.has(page)) continue
      const rested = now - (this.changed.get(page) ?? -Infinity)
      if (known && rested < restTime) {
        wait = Math.min(wait, restTime - rested)
        continue
      }
      // A slide that nobody has seen yet takes some frames, and one to draw it.
      const isNew = page.changedDrawings.size > 0
      if (!page.layOut(layoutTime) || isNew) return true
      this.render(page, width, height)
      this.forgetFarthest(wanted)
      return index < wanted.length - 1 || wait < Infinity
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
    // Whatever a picture that failed has left behind goes with the old size.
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

  private forgetFarthest(wanted: readonly WantedPicture[]): void {
    if (this.pictures.size <= mostPictures) return
    const seen = new Set(wanted.map(({ page }) => page))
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
