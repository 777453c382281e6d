import { clipboardLetterOf, commandLetter, isCommand, undoStepOf } from '../../common/input/command-keys'
import { Composition } from '../../common/input/text-input/composition'
import type { InputKind, TextAroundCaret, TextInputTarget } from '../../common/input/text-input/input-target'
import { scrollBy } from '../../common/page/page-scroll'
import type { PdfViewerPage } from './viewer-page'

/** Distance that an arrow key scrolls, in layout pixels. */
const arrowStep = 45
/** Part of the view that stays visible when the page keys scroll. */
const keptPart = 1 / 10

/** Passes typed text to the active object, and scrolls the pages with other keys. */
export class ViewerKeys implements TextInputTarget {
  private readonly page: PdfViewerPage
  private readonly composition = new Composition()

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
    this.composition.replaceAroundCaret(this.input, before, after, text, composing)
  }

  endComposition(): void {
    this.composition.end(this.input)
  }

  /** Returns 'keys' if nothing can be typed, because selected text can still be copied. */
  inputKind(): InputKind {
    const kind = this.input.inputKind()
    return kind === 'none' ? 'keys' : kind
  }

  keyDown(event: KeyboardEvent): boolean {
    if (this.input.keyDown?.(event)) return true
    const { page } = this
    const { editor } = page
    const step = undoStepOf(event)
    if (step) {
      editor[`zyl_${step}`]()
      return true
    }
    const isWriting = this.input.inputKind() !== 'none'
    const letter = clipboardLetterOf(event)
    if (letter && letter !== 'v' && !isWriting && this.copyChosenPages(letter === 'x')) return true
    if (letter && editor.zyl_pressClipboardKey(letter)) return true
    if (isWriting) return false
    if (isCommand(event) && commandLetter(event) === 'a') {
      editor.zyl_selectAll()
      return true
    }
    const { openSize, places } = page.view
    const screen = openSize.height * (1 - keptPart)
    const distances: Readonly<Record<string, number>> = {
      ArrowUp: -arrowStep,
      ArrowDown: arrowStep,
      PageUp: -screen,
      PageDown: screen,
      Home: -places.contentHeight,
      End: places.contentHeight,
    }
    const distance = event.ctrlKey || event.altKey || event.metaKey ? undefined : distances[event.key]
    if (distance !== undefined) scrollBy(page, 0, distance)
    return distance !== undefined
  }

  /** Copies or cuts the pages that the user has selected among the thumbnails, unless something else is selected. */
  private copyChosenPages(isCut: boolean): boolean {
    const { editor, thumbnails } = this.page
    const indexes = thumbnails?.chosenPages ?? []
    if (indexes.length === 0 || editor.canCopy()) return false
    const pages = indexes.map(index => editor.document.pages[index])
    void editor.zyl_copyPages(indexes).then(isCopied => {
      // Copying can take long, and pages may have moved meanwhile.
      const remaining = pages.flatMap(page => (page && editor.document.pages.includes(page) ? page.index : []))
      if (isCut && isCopied) editor.zyl_removePages(remaining)
    })
    return true
  }
}
