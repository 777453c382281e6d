import type { DrawingView } from '../../common/drawing/control/owner'
import { ThemePaletteSender } from '../../common/page/theme-palette'
import type { ViewPort } from '../../common/page/view-port'
import type { ChangedPart } from '../../word/blocks/typed-lines'
import type { PresentationView } from '../model/presentation-view'
import type { SlidePage } from '../model/slide-page'
import type { SlideEditorPage } from './slide-editor-page'
import type { SlideStage } from './slide-stage'

/** Passes changes of a presentation on to the page that shows it. */
export class SlideDrawingDocument implements PresentationView {
  private readonly page: SlideEditorPage
  private readonly palette: ThemePaletteSender

  constructor(page: SlideEditorPage) {
    this.page = page
    this.palette = new ThemePaletteSender(
      ({ theme, standard }) => page.editor.raise('zyl_onThemeColors', theme, standard),
      { isForText: false },
    )
  }

  private stageOf(shown: SlidePage): SlideStage | undefined {
    return this.page.stages.find(stage => stage.page === shown)
  }

  getViewPort(shown: SlidePage): ViewPort | undefined {
    return this.stageOf(shown)
  }

  getDrawingView(shown: SlidePage): DrawingView | undefined {
    return this.stageOf(shown)
  }

  get notesWidth(): number {
    return this.page.notes.columnWidth
  }

  pagesChanged(pages: ReadonlyMap<SlidePage, ChangedPart>): void {
    const { page } = this
    const { currentPage, pages: listed } = page.editor.presentation
    for (const stage of page.stages) stage.pagesChanged(pages)
    page.thumbnails.pagesChanged(pages)
    if (page.covers.cover) {
      listed.forEach((shown, index) => pages.has(shown) && page.covers.slideChanged(index, shown === currentPage))
    }
    // Undo can give the focus to notes that aren't shown yet, and have no caret that would report it.
    page.frames.mark('layouts', 'caret')
    page.editor.raise('zyl_onDocumentChanged')
    this.checkThemeColors()
  }

  pageListChanged(): void {
    const { page } = this
    page.thumbnails.pageListChanged()
    for (const stage of page.stages) stage.markAll()
    page.cover?.pageListChanged?.()
  }

  currentPageChanged(): void {
    this.page.currentPageChanged()
    this.checkThemeColors()
  }

  selectedPagesChanged(): void {
    this.page.thumbnails.selectionChanged()
  }

  /** Reports the colours of the current slide's theme if they have changed, or in any case if `isForced` is set. */
  checkThemeColors(isForced = false): void {
    const { currentPage } = this.page.editor.presentation
    if (currentPage) this.palette.check(currentPage.colorContext, { isForced })
  }
}
