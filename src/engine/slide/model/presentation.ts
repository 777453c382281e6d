import type { HistoryTarget } from '../../common/base/history/change'
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import type { HistoryDocument } from '../../common/base/history/history'
import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { CDocCoreProps } from '../../common/drawing/format/document-properties'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { ContainerDocument, PageFrame } from '../../word/blocks/container-owner'
import { CDocTableCell } from '../../word/tables/table-cell'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { containerOf } from '../../word/text/paragraph/paragraph-commands'
import { usesStyle } from '../../word/text/paragraph/paragraph-queries'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CTableProps } from '../../word/text/props/table-props'
import { CStyleCollection } from '../../word/text/styles/style-collection'
import { CStyleDefaults } from '../../word/text/styles/style-props'
import { allCorrections, type AutoCorrectSettings } from '../../word/text/typing/as-you-type-corrector'
import type { PresentationEditor } from '../editor/presentation-editor'
import { ActionState, runAction } from './actions'
import type { CSlideComment } from './comments/slide-comment'
import { MasterSlide } from './master-slide'
import { NotesMaster } from './notes-page'
import { CPresentationProps } from './presentation-props'
import type { PresentationView } from './presentation-view'
import { getPresentationSelection, removePresentationSelection, setPresentationSelection } from './selection-states'
import { Slide } from './slide'
import { SlideDFH } from './slide-dfh'
import type { SlideDrawings } from './slide-drawings'
import { drawingsOn } from './slide-drawings'
import { SlideLinkIndex } from './slide-links'
import type { PageSize, SlidePage } from './slide-page'
import { sizeInMillimetres } from './slide-size'

/** Where keys and commands go: to the list of slides, to the current one, to its notes, or to its effects. */
export type PresentationFocus = 'thumbnails' | 'slide' | 'notes' | 'animation'

const noProps = new CPresentationProps().share()
/** Of the table that the paragraph stands in. */
function tableStyleOf({ parent }: CParagraph): string | undefined {
  const owner = containerOf(parent)?.owner
  return owner instanceof CDocTableCell ? owner.table?.styleId : undefined
}

/** Text in tables looks as text elsewhere on the slide, but for what their styles say. */
const tableDefaults = new CStyleDefaults({ TablePr: new CTableProps().setPresentationDefaults() }).share()

/**
 * A presentation. Its work stands in the modules beside this one, as functions that take it first. Made inside
 * `objectRegistry.whileLoading`: no other instance has to be told of it.
 */
export class CPresentation implements HistoryTarget, HistoryDocument, ContainerDocument {
  /** What changes of themes ask for. */
  readonly kind = 'presentation'
  readonly id = objectRegistry.newId()
  /** Missing in temporary presentations, such as what is copied. */
  readonly editor: PresentationEditor | undefined
  view: PresentationView | undefined = undefined

  /** Shared: `presentationFields` puts a changed copy here. */
  props: Readonly<CPresentationProps> = noProps
  // `presentationLists` changes these
  readonly slides: Slide[] = []
  readonly slideMasters: MasterSlide[] = []
  readonly notesMasters: NotesMaster[] = []
  /** About all of it. `commentList` changes them. */
  readonly slideComments: CSlideComment[] = []
  readonly tableStyles = new CStyleCollection(tableDefaults)
  readonly coreProps = new CDocCoreProps()

  // What is shown and selected

  focus: PresentationFocus = 'slide'
  /** Masters and their layouts are edited instead of slides. `setMasterView` sets it. */
  isMasterView = false
  /** The one that is shown. `setCurrentSlide` sets it. */
  currentPage: SlidePage | undefined = undefined
  /** Those selected in the list, in its order; `selectPages` sets them. */
  selectedPages: readonly SlidePage[] = []
  /** That of the slide which was current last. */
  lastMaster: MasterSlide | undefined = undefined

  readonly action = new ActionState()
  readonly links = new SlideLinkIndex()
  /** What is corrected while somebody types. */
  autoCorrect: AutoCorrectSettings = { ...allCorrections, bulletedLists: false, numberedLists: false }
  autoCorrectPasses = 0
  /** They look different since the last layout pass. */
  readonly changedPages = new Set<SlidePage>()
  /** Slides, layouts or masters have come, gone or moved since then. */
  hasOtherPages = false
  isThemeChanged = false
  /** While it stays the same, so do the comments. */
  commentChanges = 0
  private ownSurroundings: TextSurroundings | undefined = undefined
  private knownSize: PageSize | undefined = undefined

  constructor(editor?: PresentationEditor) {
    this.editor = editor
    this.tableStyles.findParagraphs = ids =>
      this.getAllParagraphs().filter(paragraph => usesStyle(paragraph, ids) || ids.has(tableStyleOf(paragraph)))
    objectRegistry.register(this)
  }

  /** Of slides, layouts and masters, in mm. */
  get size(): PageSize {
    return (this.knownSize ??= sizeInMillimetres(this.props.sldSz))
  }

  /** What the list shows: the slides, or each master with its layouts behind it. */
  get pages(): readonly SlidePage[] {
    return this.isMasterView ? this.slideMasters.flatMap(master => [master, ...master.layouts]) : this.slides
  }

  /** In `pages`; -1 when nothing is shown. A slide that was removed just now still says where it stood. */
  get currentIndex(): number {
    const { currentPage, currentSlide } = this
    return currentSlide?.index ?? (currentPage ? this.pages.indexOf(currentPage) : -1)
  }

  /** Undefined in the view of masters. */
  get currentSlide(): Slide | undefined {
    return this.currentPage instanceof Slide ? this.currentPage : undefined
  }

  /** The page with the focus: the current one, or its notes. */
  get editedPage(): SlidePage | undefined {
    return this.focus === 'notes' ? (this.currentSlide?.editedNotes ?? this.currentPage) : this.currentPage
  }

  /** What is selected on that page, and the commands about it. */
  get currentDrawings(): SlideDrawings | undefined {
    const { editedPage } = this
    return editedPage && drawingsOn(editedPage)
  }

  // What its texts ask

  /** Table styles are those of all pages; the theme is that of each. */
  get surroundings(): TextSurroundings {
    return (this.ownSurroundings ??= objectRegistry.withoutRegistration(
      () => new TextSurroundings({ styles: this.tableStyles, theme: createDefaultTheme() }),
    ))
  }

  get isRestricted(): boolean {
    return this.editor?.permits('edit') === false
  }

  getPageFrame(): PageFrame {
    const { width, height } = this.size
    return { x: 0, y: 0, xLimit: width, yLimit: height }
  }

  getContentFrame(): PageFrame {
    return this.getPageFrame()
  }

  runAction(description: number, step: () => void): boolean {
    return runAction(this, description, step)
  }

  // What the history asks

  getSelectionState(): readonly unknown[] {
    return getPresentationSelection(this)
  }

  setSelectionState(state: unknown): void {
    setPresentationSelection(this, state)
  }

  removeSelection(): void {
    removePresentationSelection(this)
  }

  /** All pages, notes included. */
  get allPages(): readonly SlidePage[] {
    const { slides, slideMasters, notesMasters } = this
    const masters = slideMasters.flatMap(master => [master, ...master.layouts])
    return [...masters, ...notesMasters, ...slides, ...slides.flatMap(({ notes }) => notes ?? [])]
  }

  getAllParagraphs(): readonly CParagraph[] {
    return this.allPages.flatMap(page => page.drawings.flatMap(drawing => drawing.getParagraphs?.() ?? []))
  }

  /** There are no lists but bullets. */
  getParagraphsByList(): readonly CParagraph[] {
    return []
  }

  /** Masters, layouts, slides and notes that show the theme. */
  getThemeUsers(theme: CDrawingTheme): readonly SlidePage[] {
    return this.allPages.filter(page => page.theme === theme)
  }

  // Changes mark here what they have touched

  onPagesMoved(): void {
    this.onCommentsChanged()
    this.slides.forEach((slide, index) => (slide.index = index))
    this.hasOtherPages = true
  }

  /** Also those on slides, which come and go with them. */
  onCommentsChanged(): void {
    this.commentChanges++
  }

  /** The numbers that slides show. */
  onNumbersChanged(): void {
    for (const slide of this.slides) slide.onLookChanged()
  }

  onSizeChanged(): void {
    this.knownSize = undefined
    this.hasOtherPages = true
    for (const page of this.allPages) page.onLookChanged()
  }

  onTextStyleChanged(): void {
    for (const page of this.allPages) page.onContentChanged()
  }
}

const ofClass =
  <Page extends SlidePage>(type: abstract new (...args: never[]) => Page) =>
  (object: RegisteredObject): object is Page =>
    object instanceof type

function pageList<Page extends Slide | MasterSlide | NotesMaster>(
  listOf: (presentation: CPresentation) => Page[],
  isPage: (object: RegisteredObject) => object is Page,
  addType: number,
  removeType: number,
): RecordedList<CPresentation, Page> {
  return new RecordedList<CPresentation, Page>({
    addType,
    removeType,
    isTarget: object => object instanceof CPresentation,
    items: listOf,
    insert(presentation, position, pages) {
      for (const page of pages) {
        page.presentation = presentation
        page.onLookChanged()
      }
      insertAt(listOf(presentation), position, pages)
    },
    remove: (presentation, position, count) => void listOf(presentation).splice(position, count),
    form: reference(isPage),
    accepts: (presentation, page) => !listOf(presentation).includes(page),
    after: presentation => presentation.onPagesMoved(),
  })
}

const { AddSlides, RemoveSlides, AddMasters, RemoveMasters, AddNotesMasters, RemoveNotesMasters } = SlideDFH

/** The recorded lists of a presentation: `presentationLists.slides.insert(presentation, 0, [slide])`. */
export const presentationLists = {
  slides: pageList(({ slides }) => slides, ofClass(Slide), AddSlides, RemoveSlides),
  slideMasters: pageList(({ slideMasters }) => slideMasters, ofClass(MasterSlide), AddMasters, RemoveMasters),
  notesMasters: pageList(({ notesMasters }) => notesMasters, ofClass(NotesMaster), AddNotesMasters, RemoveNotesMasters),
}
