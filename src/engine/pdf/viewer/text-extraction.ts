import { platform } from '../../common/base/platform'
import type { CPdfFile } from '../file/pdf-file'

/** In ms: so long pages are read in one go. */
const sliceLength = 6

interface ExtractionHost {
  readonly visiblePages: { readonly first: number; readonly last: number }
  /** A finger moves the pages: nothing else may take time. */
  readonly isMoving: boolean
  /** The text of these pages is there now. */
  pagesRead(pages: readonly number[]): void
  allPagesRead(): void
}

/** Reads the text of all pages while nothing else happens: first that of the pages that are seen. */
export class TextExtraction {
  isAllRead = false
  private readonly file: CPdfFile
  private readonly host: ExtractionHost
  /** All pages before it have been read. */
  private next = 0
  private isStopped = false

  constructor(file: CPdfFile, host: ExtractionHost) {
    this.file = file
    this.host = host
  }

  start(): void {
    // Behind the frame, which is painted first.
    platform.requestFrame(() => setTimeout(() => this.run()))
  }

  stop(): void {
    this.isStopped = true
  }

  private run(): void {
    if (this.isStopped || this.isAllRead) return
    const end = platform.elapsed() + sliceLength
    const read: number[] = []
    while (!this.host.isMoving && !this.isAllRead && platform.elapsed() < end) {
      const page = this.extractTextStep()
      if (page !== undefined) read.push(page)
    }
    if (read.length > 0) this.host.pagesRead(read)
    if (this.isAllRead) this.host.allPagesRead()
    else this.start()
  }

  /** Reads one page. Answers which one; undefined when there is none left. */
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
