/*
 * Connects the general page rulers to a Word page: the base class gets the two elements, and asks
 * this class for the zoom, the ruler state and the corners of pages. Guides and the end of changes
 * go back to the page as marks for redrawing.
 */
import { PageRulers } from '../../common/page/page-rulers'
import type { RulerState } from '../../common/rulers/ruler-target'
import type { WordEditorPage } from './word-editor-page'
import { readRulerState, WordRulerTarget } from './word-ruler-target'

export class TextRulers extends PageRulers {
  readonly target: WordRulerTarget
  private readonly page: WordEditorPage

  constructor(page: WordEditorPage) {
    // `page` and `target` are still unset while the base constructor runs, so it can't use the
    // members that read them.
    super(page.elements.main, page.elements.view)
    this.page = page
    this.target = new WordRulerTarget(page.editor)
  }

  get zoom(): number {
    return this.page.view.places.zoom / 100
  }

  protected findState(): RulerState | undefined {
    return readRulerState(this.page.view)
  }

  cornerOfPage(index: number): { readonly x: number; readonly y: number } {
    const { view } = this.page
    const shown = view.places.at(index)
    return shown ? view.cornerOf(shown) : { x: 0, y: 0 }
  }

  showGuide(direction: 'horizontal' | 'vertical', position: number | undefined): void {
    this.page.guide = position === undefined ? undefined : { direction, position }
    // Also marked when the guide is removed, or the old line would stay visible.
    this.page.mark('overlay')
  }

  dragStarted(): void {
    this.page.editor.input.acceptComposed()
  }

  protected redraw(): void {
    this.page.mark('rulers', 'overlay')
  }
}
