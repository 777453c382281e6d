import type { HistoryTarget } from '../../common/base/history/change'
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import type { HistoryDocument } from '../../common/base/history/history'
import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { CDocCoreProps } from '../../common/drawing/format/document-properties'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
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
import { isTitle, placeholderOf } from './placeholders'
import { CPresentationProps } from './presentation-props'
import type { PresentationView } from './presentation-view'
import { getPresentationSelection, removePresentationSelection, setPresentationSelection } from './selection-states'
import { Slide } from './slide'
import { SlideDFH } from './slide-dfh'
import type { SlideDrawings } from './slide-drawings'
import { drawingsOn } from './slide-drawings'
import type { LostLinks } from './slide-links'
import type { PageSize, SlidePage } from './slide-page'
import { sizeInMillimetres } from './slide-size'

/**
 * The part of the screen that keys and commands apply to: the list of slides, the current slide, its notes, or its
 * effects.
 */
export type PresentationFocus = 'thumbnails' | 'slide' | 'notes' | 'animation'

const noProps = new CPresentationProps().share()
const textCorrections: AutoCorrectSettings = { ...allCorrections, bulletedLists: false }
const titleCorrections: AutoCorrectSettings = { ...textCorrections, numberedLists: false }

/** Returns the id of the style of the table that contains the paragraph, or undefined if it is in no table. */
function tableStyleOf({ parent }: CParagraph): string | undefined {
  const owner = containerOf(parent)?.owner
  return owner instanceof CDocTableCell ? owner.table?.styleId : undefined
}

/** Text in tables is formatted like other text on the slide, except for what table styles change. */
const tableDefaults = new CStyleDefaults({ TablePr: new CTableProps().setPresentationDefaults() }).share()

/**
 * A presentation. Its commands are functions in the other files of this folder, with the presentation as their first
 * parameter. It must be created inside `objectRegistry.whileLoading`, because other users need not be told about it.
 */
export class CPresentation implements HistoryTarget, HistoryDocument, ContainerDocument {
  /** Distinguishes a presentation from a text document when a theme changes. */
  readonly kind = 'presentation'
  readonly id = objectRegistry.newId()
  /** The editor, or undefined in temporary presentations such as copied content. */
  readonly editor: PresentationEditor | undefined
  view: PresentationView | undefined = undefined

  /** Immutable properties. `presentationFields` replaces them with a changed copy. */
  props: Readonly<CPresentationProps> = noProps
  // All lists of pages are changed only through `presentationLists`.
  readonly slides: Slide[] = []
  readonly slideMasters: MasterSlide[] = []
  readonly notesMasters: NotesMaster[] = []
  /** Comments on the presentation as a whole. Changed only through `commentList`. */
  readonly slideComments: CSlideComment[] = []
  readonly tableStyles = new CStyleCollection(tableDefaults)
  readonly coreProps = new CDocCoreProps()

  // Current page and selection

  focus: PresentationFocus = 'slide'
  /** Whether masters and layouts are edited instead of slides. Changed only through `setMasterView`. */
  isMasterView = false
  /** The page that is shown. Changed only through `setCurrentSlide`. */
  currentPage: SlidePage | undefined = undefined
  /** Pages selected in the list, in the order of the list. Changed only through `selectPages`. */
  selectedPages: readonly SlidePage[] = []
  /** The master of the slide that was current last. */
  lastMaster: MasterSlide | undefined = undefined

  readonly action = new ActionState()
  /** Links that led to removed slides, by the id of the slide. */
  readonly lostLinks = new Map<string, LostLinks>()
  autoCorrectPasses = 0
  /** Pages that look different since the last layout pass. */
  readonly changedPages = new Set<SlidePage>()
  /** Whether slides, layouts or masters were added, removed, moved or resized since the last layout pass. */
  havePagesMoved = false
  isThemeChanged = false
  /** A number that increases whenever comments change. */
  commentChanges = 0
  private ownSurroundings: TextSurroundings | undefined = undefined
  private knownSize: PageSize | undefined = undefined

  constructor(editor?: PresentationEditor) {
    this.editor = editor
    this.tableStyles.findParagraphs = ids =>
      this.getAllParagraphs().filter(paragraph => usesStyle(paragraph, ids) || ids.has(tableStyleOf(paragraph)))
    objectRegistry.register(this)
  }

  /** Size of slides, layouts and masters, in mm. */
  get size(): PageSize {
    return (this.knownSize ??= sizeInMillimetres(this.props.sldSz))
  }

  /** The pages in the list: the slides, or in the master view each master followed by its layouts. */
  get pages(): readonly SlidePage[] {
    return this.isMasterView ? this.slideMasters.flatMap(master => [master, ...master.layouts]) : this.slides
  }

  /**
   * Index of the current page in `pages`, or -1 if nothing is shown. For a slide that has just been removed, it is the
   * former index.
   */
  get currentIndex(): number {
    const { currentPage, currentSlide } = this
    return currentSlide?.index ?? (currentPage ? this.pages.indexOf(currentPage) : -1)
  }

  /** The current slide, or undefined in the master view. */
  get currentSlide(): Slide | undefined {
    return this.currentPage instanceof Slide ? this.currentPage : undefined
  }

  /** The page with the focus: the current one or its notes. */
  get editedPage(): SlidePage | undefined {
    return this.focus === 'notes' ? (this.currentSlide?.editedNotes ?? this.currentPage) : this.currentPage
  }

  /** The object that selects and changes the drawings of the page with the focus. Undefined if there is no page. */
  get currentDrawings(): SlideDrawings | undefined {
    const { editedPage } = this
    return editedPage && drawingsOn(editedPage)
  }

  // For texts

  /**
   * Contains the table styles, which apply to all pages. Its theme is only a default, because each page has its own
   * theme.
   */
  get surroundings(): TextSurroundings {
    return (this.ownSurroundings ??= objectRegistry.withoutRegistration(
      () => new TextSurroundings({ styles: this.tableStyles, theme: createDefaultTheme() }),
    ))
  }

  /** Corrections that are made while the user types. A title such as "1. Start" begins no list. */
  get autoCorrect(): AutoCorrectSettings {
    const { currentDrawings } = this
    const edited = currentDrawings && getTextTargetDrawing(currentDrawings.controller)
    const placeholder = edited && placeholderOf(edited)
    return placeholder && isTitle(placeholder) ? titleCorrections : textCorrections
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

  // For the history

  getSelectionState(): readonly unknown[] {
    return getPresentationSelection(this)
  }

  setSelectionState(state: unknown): void {
    setPresentationSelection(this, state)
  }

  removeSelection(): void {
    removePresentationSelection(this)
  }

  /** All masters, layouts, slides and notes. */
  get allPages(): readonly SlidePage[] {
    const { slides, slideMasters, notesMasters } = this
    const masters = slideMasters.flatMap(master => [master, ...master.layouts])
    return [...masters, ...notesMasters, ...slides, ...slides.flatMap(({ notes }) => notes ?? [])]
  }

  getAllParagraphs(): readonly CParagraph[] {
    return this.allPages.flatMap(page => page.drawings.flatMap(drawing => drawing.getParagraphs?.() ?? []))
  }

  /** Always empty, because paragraphs on slides have bullets but no lists. */
  getParagraphsByList(): readonly CParagraph[] {
    return []
  }

  /** Returns the masters, layouts, slides and notes that use the theme. */
  getThemeUsers(theme: CDrawingTheme): readonly SlidePage[] {
    return this.allPages.filter(page => page.theme === theme)
  }

  // Notifications of changes

  onPagesMoved(): void {
    this.onCommentsChanged()
    this.slides.forEach((slide, index) => {
      if (slide.index === index) return
      slide.index = index
      if (slide.hasNumber) slide.onLookChanged()
    })
    this.havePagesMoved = true
  }

  /** Called when comments have changed, also because their slide was added or removed. */
  onCommentsChanged(): void {
    this.commentChanges++
  }

  /** Called when the numbers of slides have changed. */
  onNumbersChanged(): void {
    for (const slide of this.slides) slide.onLookChanged()
  }

  onSizeChanged(): void {
    this.knownSize = undefined
    this.havePagesMoved = true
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

/**
 * The lists of a presentation, which are changed with undo: `presentationLists.slides.insert(presentation, 0,
 * [slide])`.
 */
export const presentationLists = {
  slides: pageList(({ slides }) => slides, ofClass(Slide), AddSlides, RemoveSlides),
  slideMasters: pageList(({ slideMasters }) => slideMasters, ofClass(MasterSlide), AddMasters, RemoveMasters),
  notesMasters: pageList(({ notesMasters }) => notesMasters, ofClass(NotesMaster), AddNotesMasters, RemoveNotesMasters),
}
