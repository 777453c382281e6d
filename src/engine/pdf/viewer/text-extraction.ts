import { platform } from '../../common/base/platform'
import type { CPdfFile } from '../file/pdf-file'

/** Time for reading pages without a pause, in ms. */
const sliceLength = 6

interface ExtractionHost {
  readonly visiblePages: { readonly first: number; readonly last: number }
  /** Whether a finger is moving the pages. No text is read meanwhile, so that the movement stays smooth. */
  readonly isMoving: boolean
  /** Called when the text of these pages has been read. */
  pagesRead(pages: readonly number[]): void
  allPagesRead(): void
}

/** Reads the text of all pages while the program is idle, beginning with the visible pages. */
export class TextExtraction {
  isAllRead = false
  private readonly file: CPdfFile
  private readonly host: ExtractionHost
  /** Index of the first page that may still be unread. */
  private next = 0
  private isStopped = false

  constructor(file: CPdfFile, host: ExtractionHost) {
    this.file = file
    this.host = host
  }

  start(): void {
    // The text is read after the next frame has been painted.
    platform.requestFrame(() => setTimeout(() => this.run()))
  }

  stop(): void {
    this.isStopped = true
  }

  private run(): void {
    if (this.isStopped || this.isAllRead) return
    const end = platform.elapsed() + sliceLength
    const readPages: number[] = []
    while (!this.host.isMoving && !this.isAllRead && platform.elapsed() < end) {
      const page = this.extractTextStep()
      if (page !== undefined) readPages.push(page)
    }
    if (readPages.length > 0) this.host.pagesRead(readPages)
    if (this.isAllRead) this.host.allPagesRead()
    else this.start()
  }

  /** Reads the text of one page. Returns its index, or undefined if all pages have been read. */
  extractTextStep(): number | undefined {
    const { pages } = this.file
    const { first, last } = this.host.visiblePages
    let page = first
    while (page <= last && pages[page]?.isTextRead !== false) page++
    if (page > last) {
      while (pages[this.next]?.isTextRead) this.next++
      page = this.next
    }
    this.isAllRead = page >= pages.length
    if (this.isAllRead) return undefined
    this.file.readText(page)
    return page
  }
}
