import type { InputKind, TextAroundCaret, TextInputTarget } from '../../common/input/text-input/input-target'
import { scrollBy } from '../../common/page/page-scroll'
import type { PdfViewerPage } from './viewer-page'

/** In layout pixels. */
const arrowStep = 45
/** So much of the view stays when the keys show the next part. */
const keptPart = 1 / 10

/** What is typed goes to the active object; other keys move through the pages. */
export class ViewerKeys implements TextInputTarget {
  private readonly page: PdfViewerPage

  constructor(page: PdfViewerPage) {
    this.page = page
  }

  private get input(): TextInputTarget {
    return this.page.editor.input
  }

  textAroundCaret(max: number): TextAroundCaret {
    return this.input.textAroundCaret(max)
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    this.input.replaceAroundCaret(before, after, text, composing)
  }

  endComposition(): void {
    this.input.endComposition()
  }

  /** Also where nothing can be typed: the selected text is copied. */
  inputKind(): InputKind {
    const kind = this.input.inputKind()
    return kind === 'none' ? 'keys' : kind
  }

  keyDown(event: KeyboardEvent): boolean {
    if (this.input.keyDown?.(event)) return true
    if (this.input.inputKind() !== 'none') return false
    const { page } = this
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'a') {
      page.editor.zyl_selectAll()
      return true
    }
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'c' && this.copyChosenPages()) return true
    const { openSize, places } = page.view
    const screen = openSize.height * (1 - keptPart)
    const ways: Readonly<Record<string, number>> = {
      ...{ ArrowUp: -arrowStep, ArrowDown: arrowStep, PageUp: -screen, PageDown: screen },
      ...{ Home: -places.contentHeight, End: places.contentHeight },
    }
    const way = event.ctrlKey || event.altKey || event.metaKey ? undefined : ways[event.key]
    if (way !== undefined) scrollBy(page, 0, way)
    return way !== undefined
  }

  /** Those that are chosen among the small pages, unless something else is selected. */
  private copyChosenPages(): boolean {
    const { editor, thumbnails } = this.page
    const pages = thumbnails?.chosenPages ?? []
    if (pages.length === 0 || editor.canCopy()) return false
    void editor.zyl_copyPages(pages)
    return true
  }
}
