import { registerPlaceOpener } from '../../common/base/links'
import { History, useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { formatTexts, runTextCommand } from '../../common/drawing/control/text/text-commands'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { registerThemeOwner } from '../../common/drawing/format/theme-refresh'
import { pptyCodec } from '../../common/binary/slide/ppty-codec'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { registerDocumentCodec } from '../../common/editor/document-io/document-codecs'
import { TextDocumentEditor } from '../../common/editor/text-document-editor'
import { TextFonts } from '../../common/editor/text-fonts'
import type { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import { setFontSettings } from '../../common/libfont/font-settings'
import { setMetricsMode } from '../../common/libfont/face-metrics'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { TextEvents } from '../../word/editor/text-events'
import { noTextMarks, registerTextMarks } from '../../word/text/drawing/text-marks'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import '../../word/text/registrations'
import { registerTextInterface } from '../../word/text/text-interface'
import { refresh } from '../model/actions'
import { followSlideLink } from '../model/commands/slide-pointer'
import { setCurrentSlide } from '../model/current-page'
import { CPresentation } from '../model/presentation'
import { SlideAction } from '../model/slide-dfh'
import { shownOfSource, shownSources } from '../model/slide-painting'
import '../model/slide-drawing-rules'
import { SlideSearch } from '../model/slide-search'
import { titleOf } from '../model/slide-titles'
import { buildPrintStream } from '../view/print-slides'
import type { SlideEditorPage } from '../view/slide-editor-page'
import { describeSelectedObjects } from './selected-objects'
import { createCommentReporter } from './shown-comments'
import { SlideInput } from './slide-input'

const foundMarks = { ...noTextMarks, showsSearchResults: true }

/**
 * The editor of presentations, which holds the open presentation. Its commands are in the other files of this folder.
 */
export class PresentationEditor extends TextDocumentEditor {
  readonly kind = 'slide'
  readonly commentDataClass = zyl_CCommentData
  readonly comments = createCommentReporter(this)
  /** The open presentation. Opening a file fills it, or replaces it with another one. */
  presentation: CPresentation
  history: History
  /** Receives the keyboard input. */
  input: SlideInput
  search: SlideSearch
  /** The page that shows the presentation. Without one, it can still be edited. */
  page: SlideEditorPage | undefined = undefined
  private fonts: TextFonts

  constructor() {
    super()
    setMetricsMode('wideScript')
    this.presentation = this.createPresentation()
    registerThemeOwner(this.presentation)
    this.history = useHistory(new History(this.presentation))
    this.input = new SlideInput(this.presentation)
    this.search = this.createSearch()
    this.fonts = new TextFonts()
    registerTextInterface(new TextEvents(this, () => describeSelectedObjects(this)))
    registerTextMarks(() => (this.showsFound ? foundMarks : noTextMarks))
    this.zyl_registerCallback('zyl_onUserActionEnd', () => this.fonts.loadNew())
    registerDocumentCodec(pptyCodec(this))
    registerPlaceOpener(target => followSlideLink(this.presentation, target))
    setFontSettings({ refreshView: () => this.layOutWithNewFonts() })
  }

  /** Creates an empty presentation. */
  createPresentation(): CPresentation {
    return objectRegistry.whileLoading(() => new CPresentation(this))
  }

  private createSearch(): SlideSearch {
    return new SlideSearch(this.presentation, count => {
      if (this.showsFound) this.redrawPages()
      this.raise('zyl_onSearchCountChanged', count)
    })
  }

  /** Called when a presentation has been opened. Shows the first slide when its fonts are loaded. */
  async documentOpened(): Promise<void> {
    const { presentation } = this
    registerThemeOwner(presentation)
    this.history = useHistory(new History(presentation))
    this.input = new SlideInput(presentation)
    this.search.end()
    this.search = this.createSearch()
    this.fonts.stop()
    this.fonts = new TextFonts()
    const [first] = presentation.slides
    const shown = new Set(first ? [...first.drawings, ...shownSources(first).flatMap(shownOfSource)] : [])
    await this.fonts.load(textsIn(shown))
    if (presentation !== this.presentation) return
    this.page?.presentationOpened()
    setCurrentSlide(presentation, 0)
    refresh(presentation)
    const all = presentation.allPages.flatMap(({ drawings }) => drawings)
    this.fonts.loadLater(textsIn(all.filter(drawing => !shown.has(drawing))))
  }

  /** Called when fonts have been loaded late. Lays out all texts again, because their widths have changed. */
  private layOutWithNewFonts(): void {
    const { presentation } = this
    for (const page of presentation.allPages) page.onContentChanged()
    for (const paragraph of presentation.getAllParagraphs()) paragraph.onContentChanged()
    refresh(presentation)
  }

  /** Called when another slide, layout or master is current, or when their number has changed. */
  currentPageChanged(): void {
    const { currentIndex, pages } = this.presentation
    this.raise('zyl_onCurrentPageChanged', currentIndex, pages.length)
  }

  /** The object that selects and changes the drawings of the page with the focus. Undefined if there is no page. */
  get drawings(): GraphicObjectsController | undefined {
    return this.presentation.currentDrawings?.controller
  }

  /** Changes the text that is being edited, or the texts of all selected drawings. */
  changeTexts(change: (text: CBlockContainer) => unknown): void {
    const step = (text: CBlockContainer): void => void change(text)
    if (this.drawings) runTextCommand(this.drawings, step, { description: SlideAction.FormatText })
  }

  /**
   * Changes the formatting of the edited text, or of the texts of all selected drawings. On layouts and masters, this
   * also changes the slides that use them.
   */
  formatTexts(change: (text: CBlockContainer) => void, options?: Parameters<typeof formatTexts>[2]): void {
    if (this.drawings) formatTexts(this.drawings, change, { description: SlideAction.FormatText, ...options })
  }

  redrawPages(): void {
    const { presentation } = this
    for (const slide of presentation.slides) slide.onMarksChanged()
    refresh(presentation)
  }

  protected override writePages(renderer: DocumentRenderer): void {
    buildPrintStream(this.presentation, renderer)
  }

  /** Returns the titles of the first slides, in at most `maxLength` characters. */
  zyl_getDocumentHead(maxLength: number): string {
    let head = ''
    for (const slide of this.presentation.slides) {
      if (head.length >= maxLength) break
      const title = titleOf(slide)
      if (title !== '') head += head === '' ? title : ` ${title}`
    }
    return head.slice(0, maxLength)
  }

  protected refreshAfterUndoRedo(): void {
    refresh(this.presentation)
  }
}

function textsIn(drawings: Iterable<GraphicObjectBase>): readonly CParagraph[] {
  return Array.from(drawings, drawing => drawing.getParagraphs?.() ?? []).flat()
}
