import type { MemoryStream } from '../base/memory-stream'
import type { RendererBase } from '../graphics/renderer-base'
import { pageDecorations } from './page-decorations'

/** Writes pages in place of showing them. */
export interface PrintRenderer extends RendererBase {
  /** In mm. */
  beginPage(width: number, height: number): void
  endPage(): void
  readonly stream: MemoryStream
}

export interface PrintedPage {
  /** In mm. */
  readonly width: number
  readonly height: number
  draw(renderer: RendererBase): void
}

/** Writes pages one after the other; what the screen alone shows is the renderer's affair. */
export function printPages(renderer: PrintRenderer, pages: Iterable<PrintedPage>): MemoryStream {
  pageDecorations.start()
  try {
    let index = 0
    for (const { width, height, draw } of pages) {
      renderer.beginPage(width, height)
      draw(renderer)
      pageDecorations.draw(index++, renderer)
      renderer.endPage()
    }
  } finally {
    pageDecorations.end()
  }
  return renderer.stream
}
