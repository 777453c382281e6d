import { millimetresPerInch } from '../base/constants/units'
import { platform } from '../base/platform'
import { escapeHtml } from '../clipboard/copy-html-element'
import { CanvasGraphics } from '../graphics/canvas-graphics'
import { StreamPlayer } from '../graphics/command-stream/stream-player'
import type { EventRegistry } from './event-registry'

declare module './event-registry' {
  interface EngineEvents {
    /** Raised when a printable file of the document is ready. */
    zyl_onPrintUrl: [address: string]
  }
}

const dotsPerMillimetre = 200 / millimetresPerInch
/** Largest number of pixels that a canvas can have on phones. */
const mostPixels = 16_000_000

interface PagePicture {
  readonly address: string
  /** Width of the page, in mm. */
  readonly width: number
  /** Height of the page, in mm. */
  readonly height: number
}

/** Page that is printed as a picture. */
export interface PicturedPage {
  /** Width of the page, in mm. */
  readonly width: number
  /** Height of the page, in mm. */
  readonly height: number
  /** Returns a canvas of the given size, in pixels. Its memory is released as soon as the picture is stored. */
  paint(width: number, height: number): HTMLCanvasElement
}

/** Addresses of the files of the last print, which are needed until the next one. */
let printed: readonly string[] = []

/** Prints the pages of a stream of printing commands. An empty stream prints nothing. */
export function printStream(editor: EventRegistry, stream: Uint8Array): Promise<void> {
  const player = new StreamPlayer(stream)
  return printPictures(editor, pagesOf(player), () => player.strings.title)
}

function* pagesOf(player: StreamPlayer): Iterable<PicturedPage> {
  for (let page = player.nextPage(); page; page = player.nextPage()) {
    const { width: widthMm, height: heightMm } = page
    yield {
      width: widthMm,
      height: heightMm,
      paint(width, height) {
        const canvas = platform.createCanvas(width, height)
        const context = canvas.getContext('2d', { alpha: false })
        if (!context) throw new Error('There is no drawing context for a printed page')
        context.fillStyle = 'white'
        context.fillRect(0, 0, width, height)
        const size = { width, height, widthMm, heightMm }
        player.play(new CanvasGraphics(context, size, { hasFixedScale: true }), widthMm / width)
        return canvas
      },
    }
  }
}

/**
 * Creates an HTML page with a picture of each page, and raises an event with its address, so that a browser can print
 * it.
 */
export async function printPictures(
  editor: EventRegistry,
  pages: Iterable<PicturedPage>,
  getTitle: () => string | undefined,
): Promise<void> {
  const addresses: string[] = []
  const addressOf = (file: Blob): string => {
    const address = URL.createObjectURL(file)
    addresses.push(address)
    return address
  }
  try {
    const pictures: PagePicture[] = []
    for (const page of pages) {
      const { width, height } = page
      const picture = await pictureOf(page)
      if (picture) pictures.push({ width, height, address: addressOf(picture) })
    }
    if (pictures.length === 0) return
    const page = new Blob([pageOf(pictures, getTitle())], { type: 'text/html' })
    editor.raise('zyl_onPrintUrl', addressOf(page))
  } catch (cause) {
    release(addresses)
    throw cause
  }
  release(printed)
  printed = addresses
}

function release(addresses: readonly string[]): void {
  for (const address of addresses) URL.revokeObjectURL(address)
}

/**
 * Returns the picture of a page, or undefined if the page has no size. The memory of the canvas is released
 * immediately.
 */
async function pictureOf(page: PicturedPage): Promise<Blob | undefined> {
  const { width: widthMm, height: heightMm } = page
  if (!(widthMm > 0 && heightMm > 0)) return undefined
  const dots = Math.min(dotsPerMillimetre, Math.sqrt(mostPixels / (widthMm * heightMm)))
  const [width, height] = [Math.max(1, Math.floor(widthMm * dots)), Math.max(1, Math.floor(heightMm * dots))]
  const canvas = page.paint(width, height)
  const picture = await new Promise<Blob | null>(done => canvas.toBlob(done))
  canvas.width = canvas.height = 0
  // Printing fails, because nobody would notice on paper that a page is missing.
  if (!picture) throw new Error('There is no memory for the picture of a printed page')
  return picture
}

/** Returns the HTML page to print, in which each paper size has its own `@page` rule. */
function pageOf(pictures: readonly PagePicture[], title = ''): string {
  const sizes = [...new Set(pictures.map(({ width, height }) => `${width}mm ${height}mm`))]
  const papers = sizes.map((size, index) => `@page paper${index} { size: ${size}; margin: 0 }`)
  const pages = pictures.map(({ address, width, height }) => {
    const paper = sizes.indexOf(`${width}mm ${height}mm`)
    return `<img src="${address}" alt="" style="page: paper${paper}; width: ${width}mm; height: ${height}mm">`
  })
  return `<!doctype html>
<meta charset="utf-8">
<title>${escapeHtml(title)}</title>
<style>
@page { size: ${sizes[0]}; margin: 0 }
${papers.join('\n')}
body { margin: 0 }
img { display: block; break-inside: avoid }
img + img { break-before: page }
</style>
${pages.join('\n')}
`
}
