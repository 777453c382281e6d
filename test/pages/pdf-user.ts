import type { Page } from 'playwright-core'
import type { PdfEditor } from '../../src/engine/pdf/editor/pdf-editor'
import { EditorUser, type Point } from './editor-user'
import { stableBox } from './page-test'

/** A simulated user with a PDF file on the phone. */
export class PdfUser extends EditorUser<PdfEditor> {
  constructor(page: Page) {
    super(page, 'pdf')
  }

  /** Waits until the document is open, but not for fonts, because the text of PDF pages is drawn as pictures. */
  protected override async documentIsReady(): Promise<void> {
    await this.frame.locator('#btn-settings:not(:disabled)').waitFor()
  }

  /** Returns the position of the first visible occurrence of a text, in pixels of the page. */
  async placeOf(text: string): Promise<Point> {
    const position = await this.ask((editor, searched) => {
      const { viewer } = editor
      const { width, height } = viewer.size
      for (let page = viewer.visiblePages.first; page <= viewer.visiblePages.last; page++) {
        const { pointsToScreen } = viewer.getPageTransforms(page)!
        for (const line of viewer.file!.readText(page)) {
          const start = line.text.indexOf(searched)
          if (start < 0) continue
          const { x, y, cosine, sine, ascent } = line.metrics
          const distance = line.distanceTo(start + Math.floor(searched.length / 2))
          const point = [
            x + distance * cosine + (ascent / 3) * sine,
            y + distance * sine - (ascent / 3) * cosine,
          ] as const
          const [left, top] = [pointsToScreen.mapX(...point), pointsToScreen.mapY(...point)]
          if (left > 0 && left < width && top > 0 && top < height) return [left, top] as const
        }
      }
      return undefined
    }, text)
    const area = await stableBox(this.frame.locator('#id_main_view'))
    return [area.x + position![0], area.y + position![1]]
  }
}
