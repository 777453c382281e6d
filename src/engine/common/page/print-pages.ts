import type { DocumentRenderer } from '../graphics/command-stream/document-renderer'
import type { RendererBase } from '../graphics/renderer-base'
import { pageDecorations } from './page-decorations'

interface PrintedPage {
  /** In mm. */
  readonly width: number
  readonly height: number
  draw(renderer: RendererBase): void
}

/** Writes pages one after the other, and what is drawn on every page. */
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
