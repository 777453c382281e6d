import type { DocumentRenderer } from '../graphics/command-stream/document-renderer'
import type { RendererBase } from '../graphics/renderer-base'
import { pageDecorations } from './page-decorations'

interface PrintedPage {
  /** Width, in mm. */
  readonly width: number
  /** Height, in mm. */
  readonly height: number
  draw(renderer: RendererBase): void
}

/** Writes pages for printing, including the decorations that are drawn on every page. */
export function printPages(renderer: DocumentRenderer, pages: Iterable<PrintedPage>): void {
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
}
