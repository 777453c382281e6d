import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { imageAddress } from './image-addresses'

/** Picture of the document. A broken picture isn't drawn, and callers don't wait for it. */
interface LoadedImage {
  /** Address from which the picture is loaded. */
  readonly address: string
  readonly status: 'loading' | 'loaded' | 'broken'
  /** Defined if the status is "loaded". */
  readonly image: HTMLImageElement | undefined
}

interface ImageEntry extends LoadedImage {
  status: LoadedImage['status']
  image: HTMLImageElement | undefined
  /** Resolves when loading has ended, with or without success. Never rejects. */
  ended: Promise<void>
}

/** Loads every picture once and keeps it. Pictures are requested by their image id or their address. */
class ImageLoader {
  private readonly images = new Map<string, ImageEntry>()
  /**
   * Called when a picture that was missing in a painting has been loaded, or can't be loaded. The view must be painted
   * again.
   */
  onLatePicture: (() => void) | undefined = undefined
  /** Number of times that something was painted without a picture that was still loading. */
  private missed = 0

  /** Returns the state of a picture, or undefined if it hasn't been requested. */
  find(id: string): LoadedImage | undefined {
    const address = imageAddress(id)
    return address === undefined ? undefined : this.images.get(address)
  }

  /** Returns a picture, or undefined if it can't be drawn. */
  findImage(id: string): HTMLImageElement | undefined {
    return this.find(id)?.image
  }

  /**
   * Returns a picture, or undefined if it can't be drawn yet. Starts to load it if necessary. If it is loading, `onEnd`
   * is called afterwards, with or without success.
   */
  request(id: string, onEnd?: () => void): HTMLImageElement | undefined {
    const entry = this.start(id)
    if (entry?.status === 'loading' && onEnd) void entry.ended.then(onEnd)
    return entry?.image
  }

  /**
   * Returns a picture that is to be painted now, or undefined if it can't be drawn yet. In that case it is loaded, and
   * `onLatePicture` is called afterwards.
   */
  findForPainting(id: string): HTMLImageElement | undefined {
    return this.request(id, () => this.onLatePicture?.()) ?? this.miss(id)
  }

  private miss(id: string): undefined {
    if (this.find(id)?.status === 'loading') this.missed++
    return undefined
  }

  /** Calls `paint` and returns whether it needed a picture that is still loading. */
  isLacking(paint: () => void): boolean {
    const before = this.missed
    paint()
    return this.missed > before
  }

  /**
   * Loads pictures and calls `onReady` when all of them have been loaded or are known to be broken, immediately if none
   * is missing.
   */
  load(ids: Iterable<string>, onReady?: () => void): void {
    const missing = [...ids].flatMap(id => {
      const entry = this.start(id)
      return entry?.status === 'loading' ? [entry.ended] : []
    })
    if (missing.length > 0) void Promise.all(missing).then(onReady)
    else onReady?.()
  }

  /**
   * Resolves when all pictures that are loading now have been loaded or are known to be broken. Undefined if none is
   * loading.
   */
  get pending(): Promise<unknown> | undefined {
    const loading = [...this.images.values()].filter(({ status }) => status === 'loading')
    return loading.length > 0 ? Promise.all(loading.map(({ ended }) => ended)) : undefined
  }

  /**
   * Returns the size of a picture in mm. Undefined until it has been loaded, and for vector graphics without a size.
   */
  getNaturalSize(id: string): { width: number; height: number } | undefined {
    const image = this.findImage(id)
    if (!image?.naturalWidth || !image.naturalHeight) return undefined
    return { width: image.naturalWidth * millimetresPerPixel, height: image.naturalHeight * millimetresPerPixel }
  }

  /** Requests broken pictures again. Returns whether one of them has been loaded now. */
  async retry(): Promise<boolean> {
    const broken = [...this.images.values()].filter(({ status }) => status === 'broken')
    for (const entry of broken) {
      entry.status = 'loading'
      entry.ended = fetchImage(entry)
    }
    await Promise.all(broken.map(({ ended }) => ended))
    return broken.some(({ image }) => image !== undefined)
  }

  clear(): void {
    this.images.clear()
    this.onLatePicture = undefined
  }

  /**
   * Returns the entry of a picture, which is loaded if it hasn't been requested before. Returns undefined if the id has
   * no address from which pictures may be loaded.
   */
  private start(id: string): ImageEntry | undefined {
    const address = imageAddress(id)
    if (address === undefined) return undefined
    let entry = this.images.get(address)
    if (!entry) {
      entry = { address, status: 'loading', image: undefined, ended: Promise.resolve() }
      entry.ended = fetchImage(entry)
      this.images.set(address, entry)
    }
    return entry
  }
}

async function fetchImage(entry: ImageEntry): Promise<void> {
  try {
    entry.image = await platform.loadPicture(entry.address)
    entry.status = 'loaded'
  } catch {
    entry.status = 'broken'
  }
}

export const imageLoader = new ImageLoader()

onResetEngine(() => imageLoader.clear())
