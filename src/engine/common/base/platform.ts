import { onResetEngine } from './reset-engine'

/** The screen that the document is shown on. */
interface ScreenInfo {
  /** Device pixels for each layout pixel: 1 on ordinary screens, 2 or more on dense ones. It changes with the screen. */
  readonly pixelRatio: number
  /** Fingers are the main way to point. */
  readonly isTouch: boolean
}

/** What the engine needs of the machine it runs on. The one for web pages stands in `editor/page-platform.ts`. */
export interface Platform {
  /** A canvas that stands on no page yet, with its size in pixels. */
  createCanvas(width: number, height: number): HTMLCanvasElement
  /** Loads and decodes a picture; fails when the address gives none. */
  loadPicture(url: string): Promise<HTMLImageElement>

  /** Milliseconds since 1970, UTC. */
  now(): number
  /** Milliseconds since some fixed moment; they never go back, whatever happens to the clock. */
  elapsed(): number

  /** Calls back once before the next frame is painted, with the time of `elapsed`. Answers an id for `cancelFrame`. */
  requestFrame(callback: (time: number) => void): number
  cancelFrame(id: number): void

  /** All that the address gives; fails with a `FetchError`. */
  fetchBytes(url: string): Promise<Uint8Array<ArrayBuffer>>
  fetchText(url: string): Promise<string>

  /** The address under which a written file is handed to whoever stores it. */
  fileAddress(bytes: Uint8Array<ArrayBuffer>, mimeType: string): Promise<string>

  // Only of hosts that keep the pictures of an open document in a folder of their own. Names are relative to that.

  /** Puts a picture that came with a drawing into the document's media folder, and answers its name there. */
  copyToMedia?(name: string): string | undefined
  /** Where a picture of the document lies while it is being written. */
  getTemporaryPath?(name: string): string | undefined

  /** Leaves the document for another page or program. Only `openLink` calls it, which knows what may be opened. */
  openAddress(url: string): void

  readonly screen: ScreenInfo
}

/** An address could not be read. */
export class FetchError extends Error {
  override readonly name = 'FetchError'
  readonly url: string
  /** The HTTP status of the answer; 0 when there was none, or an empty one from disk. */
  readonly status: number

  constructor(url: string, status: number) {
    super(`Nothing could be read at the address (status ${status})`)
    this.url = url
    this.status = status
  }
}

/** Between two frames where nothing is painted. */
const frameInterval = 40
/** The frames that are still to come without a page; `resetEngine` cancels them, since their document is gone. */
const openFrames = new Set<number>()

/** Without a page there is a clock, but nothing to draw on and nothing to fetch from. */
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
  fetchBytes: async () => needsPage('Fetching'),
  fetchText: async () => needsPage('Fetching'),
  fileAddress: async () => needsPage('Handing over a file'),
  openAddress: () => needsPage('Opening an address'),
  screen: { pixelRatio: 1, isTouch: false },
}

function needsPage(what: string): never {
  throw new Error(`${what} needs a platform that provides it`)
}

/** The platform in use. Tests put their own members into it; `resetEngine` takes them out again. */
export const platform: { -readonly [Member in keyof Platform]: Platform[Member] } = { ...installed }

/** A page calls this once, with the `pagePlatform` of `editor/page-platform.ts`, before it touches the engine. */
export function installPlatform(given: Platform): void {
  installed = given
  Object.assign(platform, given)
}

onResetEngine(() => {
  for (const id of openFrames) clearTimeout(id)
  openFrames.clear()
  // What was put in where nothing was.
  delete platform.copyToMedia
  delete platform.getTemporaryPath
  Object.assign(platform, installed)
})

/** Layout pixels for a length in device pixels. */
export function devicePixelsToLayout(length: number): number {
  return length / platform.screen.pixelRatio
}

/** Gives a canvas its size in layout pixels, with one stored pixel for each pixel of the screen. What it shows is lost. */
export function sizeCanvas(canvas: HTMLCanvasElement, width: number, height: number): void {
  const { pixelRatio } = platform.screen
  canvas.width = Math.round(width * pixelRatio)
  canvas.height = Math.round(height * pixelRatio)
  canvas.style.width = `${width}px`
  canvas.style.height = `${height}px`
}
