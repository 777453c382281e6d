import { onResetEngine } from './reset-engine'

/** Properties of the device's screen. */
interface ScreenInfo {
  /**
   * Number of device pixels per layout pixel, which is a CSS pixel: 1 on ordinary screens, 2 or more on dense ones. Can
   * change while the app runs.
   */
  readonly pixelRatio: number
  /** Whether the user mainly points with fingers. */
  readonly isTouch: boolean
}

/** The functions of the device that the engine needs. `editor/page-platform.ts` implements them for web pages. */
export interface Platform {
  /** Creates a canvas that isn't part of a page yet. The size is in pixels. */
  createCanvas(width: number, height: number): HTMLCanvasElement
  /** Loads and decodes a picture. Rejects if the address has no picture. */
  loadPicture(url: string): Promise<HTMLImageElement>

  /** Returns the current time in ms since 1970, UTC. */
  now(): number
  /** Returns the time in ms since a fixed moment. It never decreases, even if the clock is changed. */
  elapsed(): number

  /**
   * Calls `callback` once before the next frame is painted, with the time as in `elapsed`. Returns an id for
   * `cancelFrame`.
   */
  requestFrame(callback: (time: number) => void): number
  cancelFrame(id: number): void

  /** Full address to which relative addresses refer, or undefined if there is no page. */
  readonly baseAddress: string | undefined
  /** Loads the whole content of an address. Rejects with a `FetchError`. */
  fetchBytes(url: string): Promise<Uint8Array<ArrayBuffer>>
  fetchText(url: string): Promise<string>

  /** Returns the address at which the host can read a written file. */
  fileAddress(bytes: Uint8Array<ArrayBuffer>, mimeType: string): Promise<string>

  // The next two exist only in hosts that keep the pictures of an open document in a media folder. File names are
  // relative to it.

  /** Copies a picture that came with a drawing into the document's media folder and returns its name there. */
  copyToMedia?(name: string): string | undefined
  /** Returns the path by which the document that is being written refers to a picture. */
  getTemporaryPath?(name: string): string | undefined

  /**
   * Leaves the document for another page or program. Called only by `openLink`, which checks whether the address is
   * allowed.
   */
  openAddress(url: string): void

  readonly screen: ScreenInfo
}

/** Thrown if an address can't be read. */
export class FetchError extends Error {
  override readonly name = 'FetchError'
  readonly url: string
  /** HTTP status of the response, or 0 if there was none or an empty one from disk. */
  readonly status: number

  constructor(url: string, status: number) {
    super(`Nothing could be read at the address (status ${status})`)
    this.url = url
    this.status = status
  }
}

/** Time between two frames if there is no page, in ms. */
const frameInterval = 40
/**
 * Timers of requested frames if there is no page. `resetEngine` cancels them, because their document no longer exists.
 */
const openFrames = new Set<number>()

/** The platform that `resetEngine` restores. By default there is no page, so it has a clock but can't draw or fetch. */
let installed: Platform = {
  createCanvas: () => needsPage('A canvas'),
  loadPicture: async () => needsPage('A picture'),
  now: () => Date.now(),
  elapsed: () => performance.now(),
  requestFrame(callback) {
    const id = Number(
      setTimeout(() => {
        openFrames.delete(id)
        callback(performance.now())
      }, frameInterval),
    )
    openFrames.add(id)
    return id
  },
  cancelFrame(id) {
    openFrames.delete(id)
    clearTimeout(id)
  },
  baseAddress: undefined,
  fetchBytes: async () => needsPage('Fetching'),
  fetchText: async () => needsPage('Fetching'),
  fileAddress: async () => needsPage('Handing over a file'),
  openAddress: () => needsPage('Opening an address'),
  screen: { pixelRatio: 1, isTouch: false },
}

function needsPage(what: string): never {
  throw new Error(`${what} needs a platform that provides it`)
}

/** The platform in use. Tests can replace its members, and `resetEngine` restores them. */
export const platform: { -readonly [Member in keyof Platform]: Platform[Member] } = { ...installed }

/**
 * Sets the platform. A page calls this once before it uses the engine, with `pagePlatform` from
 * `editor/page-platform.ts`.
 */
export function installPlatform(newPlatform: Platform): void {
  installed = newPlatform
  Object.assign(platform, newPlatform)
}

onResetEngine(() => {
  for (const id of openFrames) clearTimeout(id)
  openFrames.clear()
  // These are optional. If the installed platform lacks them, assigning it would not remove them.
  delete platform.copyToMedia
  delete platform.getTemporaryPath
  Object.assign(platform, installed)
})

/** Converts a length from device pixels to layout pixels. */
export function devicePixelsToLayout(length: number): number {
  return length / platform.screen.pixelRatio
}

/** Sets the size of a canvas in layout pixels, with one stored pixel for each device pixel. This clears the canvas. */
export function sizeCanvas(canvas: HTMLCanvasElement, width: number, height: number): void {
  const { pixelRatio } = platform.screen
  canvas.width = Math.round(width * pixelRatio)
  canvas.height = Math.round(height * pixelRatio)
  canvas.style.width = `${width}px`
  canvas.style.height = `${height}px`
}
