import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { imageAddress } from './image-addresses'

/** A picture of the document. What is broken stays so: nobody waits for it, and nothing of it is drawn. */
interface LoadedImage {
  /** Where it was loaded from. */
  readonly address: string
  readonly status: 'loading' | 'loaded' | 'broken'
  /** Present once the status is "loaded". */
  readonly image: HTMLImageElement | undefined
}

interface ImageEntry extends LoadedImage {
  status: LoadedImage['status']
  image: HTMLImageElement | undefined
  /** Never fails. */
  ended: Promise<void>
}

/** Loads every picture once and keeps it. Pictures are asked for by their image id or their address. */
class ImageLoader {
  private readonly images = new Map<string, ImageEntry>()
  /** Something was painted without a picture that has come now: whoever shows it paints it again. */
  onLatePicture: (() => void) | undefined = undefined
  /** How often something was painted without a picture that was still on its way. */
  private missed = 0

  /** What is known of a picture; undefined when nobody has asked to load it. */
  find(id: string): LoadedImage | undefined {
    const address = imageAddress(id)
    return address === undefined ? undefined : this.images.get(address)
  }

  /** The picture itself, when it can be drawn. */
  findImage(id: string): HTMLImageElement | undefined {
    return this.find(id)?.image
  }

  /** The same, and starts to load a picture that is not there yet; `onEnd` is called only then, whether it came or not. */
  request(id: string, onEnd?: () => void): HTMLImageElement | undefined {
    const entry = this.start(id)
    if (entry?.status === 'loading' && onEnd) void entry.ended.then(onEnd)
    return entry?.image
  }

  /** The picture for whoever paints it now. One that is not there yet starts to load, and the view hears when it has come. */
  findForPainting(id: string): HTMLImageElement | undefined {
    return this.request(id, () => this.onLatePicture?.()) ?? this.miss(id)
  }

  private miss(id: string): undefined {
    if (this.find(id)?.status === 'loading') this.missed++
    return undefined
  }

  /** Runs a step that paints. True when it lacked a picture that is still on its way. */
  isLacking(paint: () => void): boolean {
    const before = this.missed
    paint()
    return this.missed > before
  }

  /** Loads pictures and calls back when every one of them has come or is known to be broken; at once when none is missing. */
  load(ids: Iterable<string>, onReady?: () => void): void {
    const missing = [...ids].flatMap(id => {
      const entry = this.start(id)
      return entry?.status === 'loading' ? [entry.ended] : []
    })
    if (missing.length > 0) void Promise.all(missing).then(onReady)
    else onReady?.()
  }

  /** Ends when every picture that is on its way now has come or is known to be broken; undefined when there is none. */
  get pending(): Promise<unknown> | undefined {
    const loading = [...this.images.values()].filter(({ status }) => status === 'loading')
    return loading.length > 0 ? Promise.all(loading.map(({ ended }) => ended)) : undefined
  }

  /** In millimetres; undefined until the picture has come, and for drawings without a size of their own. */
  getNaturalSize(id: string): { width: number; height: number } | undefined {
    const image = this.findImage(id)
    if (!image?.naturalWidth || !image.naturalHeight) return undefined
    return { width: image.naturalWidth * millimetresPerPixel, height: image.naturalHeight * millimetresPerPixel }
  }

  clear(): void {
    this.images.clear()
    this.onLatePicture = undefined
  }

  /** Undefined when the id has no address that pictures may be loaded from. */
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
