import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import type { HistoryDocument } from '../../common/base/history/history'
import type { RecalcParagraph } from '../../common/base/history/recalc-data'
import { defaultColorMap, type CColorMapping } from '../../common/drawing/format/color-mapping'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { CDocAppProps, CDocCoreProps } from '../../common/drawing/format/document-properties'
import type { RGBA } from '../../common/drawing/format/rgba'
import type { ViewPort } from '../../common/page/view-port'
import { CBlockContainer } from '../blocks/block-container'
import type { NoteRoom, PageFrame } from '../blocks/container-owner'
import { paragraphsOf } from '../blocks/container-selection'
import { frameIntervals } from '../blocks/frame-groups'
import { PropertyBinding } from '../controls/property-binding'
import type { CCustomXmlManager } from '../controls/custom-xml/custom-xml-manager'
import type { WordEditor } from '../editor/word-editor'
import { PageFlow } from '../layout/page-flow'
import { columnAround, firstColumnOf, shiftRecords, type ColumnRecord, type PageRecord } from '../layout/page-records'
import { CRevisionTracker } from '../revisions/revision-tracker'
import { leaveHeaderFooter } from '../sections/header-footer-controller'
import { CHeaderFooterManager } from '../sections/header-footer-manager'
import { CEndnoteManager } from '../sections/notes/endnote-manager'
import { CFootnoteManager } from '../sections/notes/footnote-manager'
import type { NoteOwner } from '../sections/notes/note-content'
import { NoteList } from '../sections/notes/note-list'
import { NoteNumbers } from '../sections/notes/note-numbers'
import { getPageNumberInfo } from '../sections/page-numbers'
import type { ColumnFrame } from '../sections/section-columns'
import { CSectionProps } from '../sections/section-props'
import { SectionsInfo } from '../sections/sections-info'
import type { SectionsDocument } from '../sections/sections-document'
import '../tables/table-block-element'
import type { BlockElement, SelectionState } from '../text/block-element'
import type { DocumentPart, FieldDocument, FormulaContext, PageNumberInfo } from '../text/fields/field-document'
import { docColor, fillColor } from '../text/drawing/text-colors'
import { FieldManager } from '../text/fields/field-manager'
import type { LineInterval, ParagraphContainer, ParagraphItem } from '../text/item-contract'
import {
  noEndInfo,
  type Bounds,
  type CParagraphEndInfo,
  type ContainerRecalcInfo,
  type ColumnEndRequest,
  type ProposedLine,
} from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { BookmarkManager } from '../text/marks/bookmark-manager'
import { CCommentsManager } from '../text/marks/comments-manager'
import { formatListNumber } from '../text/numbering/list-number-text'
import type { MarkerNumbers } from '../text/numbering/numbering-calc'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { CNumberingTable } from '../text/numbering/numbering-table'
import { allCorrections, type AutoCorrectSettings } from '../text/typing/as-you-type-corrector'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { LineNumbers } from '../text/paragraph/line-numbers'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { usesStyle } from '../text/paragraph/paragraph-queries'
import { TextSurroundings } from '../text/paragraph/text-surroundings'
import type { TextPlace } from '../text/cursor/text-walk'
import { CompatibilityMode, defaultTabInterval, positionTolerance } from '../text/props/text-constants'
import { trackChanges } from '../text/props/track-changes-state'
import '../text/registrations'
import { drawingChanges } from '../text/run/drawn-texts'
import { CNoteElement } from '../text/run/note-references'
import type { CRunElement } from '../text/run/run-element'
import { addDefaultStyles } from '../text/styles/default-styles'
import { CStyleCollection } from '../text/styles/style-collection'
import { ActionState, runAction } from './actions'
import type { DocumentDrawings, DrawingPlaces } from './document-drawings'
import type { ScrollRequest } from './held-view'
import { c_oZylDisplayModeInReview, type DisplayModeInReview } from './review/display-modes'
import { DocumentLists } from './document-lists'
import { followNote, noteColumnBelow, textBottomIn } from './document-notes'
import { CDocProtect } from './document-protection'
import { DocumentSettings, type CDocumentBackground } from './document-settings'
import { isDocumentPart, outermostText, textsOf, textsWithDrawings } from './document-texts'
import { getDocumentSelection, removeDocumentSelection, setDocumentSelection } from './document-states'
import { insertParagraphsBehind, removeElementsOfText, selectBetween } from './field-edits'
import { enterNextForm } from './form-moves'
import { evaluateFieldFormula } from './formulas/table-references'
import { findPrevCountingParagraph, getLineNumbers } from './line-counting'
import { CRangeMarkRegistry } from './range-marks'
import { mayChangeTexts } from './range-rights'

const noSettings = new DocumentSettings().share()
const bodyPart: DocumentPart = { kind: 'body' }

const noIntervals: readonly LineInterval[] = []

/**
 * A text document. It is the container of its main text, the body. Headers, footers and notes are managed by the
 * modules in `sections`. Most functions are in the modules beside this one and in `layout`, and have the document as
 * their first parameter. Documents must be created inside `objectRegistry.whileLoading`, because they are not reported
 * to other users.
 */
export class Document extends CBlockContainer implements SectionsDocument, HistoryDocument, FieldDocument {
  readonly isDocument = true
  /** Undefined in temporary documents. */
  readonly editor: WordEditor | undefined
  readonly styles = new CStyleCollection()
  readonly numbering = new CNumberingTable()
  readonly theme = createDefaultTheme()
  colorMap: Readonly<CColorMapping> = defaultColorMap
  /** Shared record, which `settingFields` replaces with a changed copy. */
  settings: Readonly<DocumentSettings> = noSettings
  background: Readonly<CDocumentBackground> | undefined = undefined
  readonly coreProps = new CDocCoreProps()
  appProps: Readonly<CDocAppProps> = new CDocAppProps().share()
  /** Custom properties of users and programs, as the bytes of the file. They are rarely needed. */
  customProps: Uint8Array | undefined = undefined

  /** Section at the end of the document. */
  readonly lastSection = new CSectionProps(this)
  readonly sections = new SectionsInfo(this)
  readonly headersFooters = new CHeaderFooterManager(this)
  readonly noteList = new NoteList(this)
  readonly noteNumbers = new NoteNumbers(this)
  readonly footnotes = new CFootnoteManager(this)
  readonly endnotes = new CEndnoteManager(this)
  readonly fields = new FieldManager(this)
  readonly bookmarks = new BookmarkManager(this)
  readonly comments = new CCommentsManager(this)
  readonly lists = new DocumentLists(this)
  readonly rangeMarks = new CRangeMarkRegistry(this)
  /** Always the same object. Changes replace its `props`. */
  readonly protection = new CDocProtect(this)
  readonly revisions = new CRevisionTracker(() => this.everyParagraph)
  /** Undefined until the manager of drawings has been created. */
  drawings: DocumentDrawings | undefined = undefined
  customXml: CCustomXmlManager | undefined = undefined
  readonly propertyBinding = new PropertyBinding(this)

  /** Columns of all pages, in the order of the text. */
  override columns: ColumnRecord[] = []
  pages: PageRecord[] = []
  readonly flow = new PageFlow()
  /** Column that the layout is filling. */
  filling: ColumnRecord | undefined = undefined
  /** Number of pages that fields in the text show. Undefined until the first layout has finished. */
  shownPageCount: number | undefined = undefined
  /** Whether the layout is running only because `shownPageCount` has changed. */
  isUpdatingPageCount = false
  /** Number of elements, from the start of the body, whose line numbers are up to date. */
  numberedElements = 0
  /** Indexes of pages that must be drawn again. */
  readonly changedPages = new Set<number>()
  /**
   * Whether body elements, sections, notes or the limits of the body have changed since the last layout. Columns must
   * be filled again then.
   */
  hasOtherElements = true

  readonly action = new ActionState()
  isEditingControls = false
  /** How tracked changes are shown. */
  reviewMode: DisplayModeInReview = c_oZylDisplayModeInReview.Edit
  /** Whether the text is shown as if all tracked changes were accepted or rejected. It can't be edited then. */
  isReviewPreview = false
  /** Whether the user wants to track changes. Undefined if the settings of the document decide. */
  recordsByChoice: boolean | undefined = undefined
  /** Corrections that are made while text is typed. */
  autoCorrect: AutoCorrectSettings = allCorrections
  autoCorrectPasses = 0
  /** Request to scroll the view to the cursor. */
  scrollRequest: ScrollRequest | undefined = undefined
  private shownIn: ViewPort | undefined = undefined
  private ownSurroundings: TextSurroundings | undefined = undefined
  private mainParagraphs: readonly CParagraph[] | undefined = undefined
  /** Paragraphs of headers, footers and notes. */
  private marginParagraphs: readonly CParagraph[] | undefined = undefined
  private marginNotes: readonly unknown[] = []
  /** Paragraphs of all texts including drawings, and the state of the document for which they were found. */
  private foundParagraphs: { readonly state: readonly unknown[]; readonly paragraphs: readonly CParagraph[] } = {
    state: [],
    paragraphs: [],
  }

  constructor(editor?: WordEditor) {
    super()
    this.editor = editor
    addDefaultStyles(this.styles)
    this.styles.findParagraphs = ids => this.everyParagraph.filter(paragraph => usesStyle(paragraph, ids))
  }

  // Properties that the content of the document needs.

  override get document(): Document {
    return this
  }

  get body(): CBlockContainer {
    return this
  }

  override get viewPort(): ViewPort | undefined {
    return this.shownIn
  }

  override set viewPort(viewPort: ViewPort | undefined) {
    this.shownIn = viewPort
  }

  override get surroundings(): TextSurroundings {
    const { styles, theme, numbering } = this
    const mathSettings = () => this.settings.math
    return (this.ownSurroundings ??= new TextSurroundings({ styles, theme, numbering, mathSettings }))
  }

  get pageColor(): Readonly<RGBA> | undefined {
    const { Color: color, Unifill: fill } = this.background ?? {}
    if (fill) return fillColor(fill, { theme: this.theme })
    return color && !color.Auto ? docColor(color) : undefined
  }

  override get compatibilityMode(): number {
    return this.settings.compatibilityMode ?? CompatibilityMode.Newest
  }

  override get defaultTab(): number {
    return this.settings.defaultTab ?? defaultTabInterval
  }

  get listSeparator(): string | undefined {
    return this.settings.listSeparator || undefined
  }

  get decimalSeparator(): string | undefined {
    return this.settings.decimalSeparator || undefined
  }

  get mirrorMargins(): boolean {
    return this.settings.mirrorMargins ?? false
  }

  get gutterAtTop(): boolean {
    return this.settings.gutterAtTop ?? false
  }

  get evenAndOddHeaders(): boolean {
    return this.settings.evenAndOddHeaders ?? false
  }

  get floats(): DrawingPlaces | undefined {
    return this.drawings?.floats
  }

  get isRestricted(): boolean {
    return this.editor?.permits('edit') === false
  }

  get isFillingForms(): boolean {
    return this.editor?.isFillingForms === true
  }

  /** Whether the user only reads the document or fills in its forms. Headers are then a part of the page like others. */
  get isBeingRead(): boolean {
    return this.isFillingForms || this.isRestricted
  }

  onFormFilled(form: ParagraphItem): void {
    enterNextForm(this, form)
  }

  override pageOfColumn(column: number): number {
    return this.columns[column]?.page ?? 0
  }

  getPageFrame(page: number): PageFrame {
    const { width, height } = this.pages[page] ?? this.lastSection.pageSize
    return { x: 0, y: 0, xLimit: width, yLimit: height }
  }

  /** Returns the area between the margins of a page. Headers and footers that are larger than the margins reduce it. */
  getContentFrame(page: number, section?: number): PageFrame {
    const pageSection = this.sections.entries[section ?? -1]?.section ?? this.pages[page]?.section ?? this.lastSection
    const frame = pageSection.getContentFrame(page)
    const { top, bottom } = this.headersFooters.getBodyLimits(page) ?? { top: frame.y, bottom: frame.yLimit }
    return { ...frame, y: top, yLimit: bottom }
  }

  override getFloatIntervals(
    line: Bounds,
    page: number,
    ignored?: readonly ParagraphContainer[],
  ): readonly LineInterval[] {
    if (this.isFillingFrame) return noIntervals
    const { frames = [] } = this.filling ?? columnAround(this.columns, page, line) ?? {}
    const floating = this.floats?.getIntervals(line, page, this, ignored) ?? noIntervals
    if (frames.length === 0) return floating
    return [...frameIntervals(frames, line), ...floating].toSorted((a, b) => a.left - b.left)
  }

  // Functions that the layout of paragraphs needs.

  readonly recalcInfo: ContainerRecalcInfo = {
    request: undefined as ColumnEndRequest | undefined,
    acceptsRequest(): boolean {
      return this.request === undefined
    },
  }

  override acceptLine({ page, left, right, bottom, notes, drawings }: ProposedLine): boolean {
    const { footnotes } = this
    if (drawings.length > 0 && this.floats?.refusesLine(drawings, page)) return false
    if (footnotes.notes.length === 0) return true
    const column = notes.length > 0 ? noteColumnBelow(this, page, left, right) : undefined
    if (bottom > footnotes.limitBetween(page, left, right, column) + positionTolerance) {
      footnotes.refuse(notes)
      return false
    }
    return column === undefined || footnotes.placeNotes(page, column, bottom, notes)
  }

  override get noteRoom(): NoteRoom | undefined {
    return this.filling && this.footnotes.notes.length > 0 ? this.footnotes : undefined
  }

  getTextBottom(page: number, column: ColumnFrame): number {
    return textBottomIn(this, page, column)
  }

  override getPrevElementEndInfo({ previous }: CDocElementBase): CParagraphEndInfo {
    const text = previous?.getContainers().at(-1)
    const last = isParagraph(previous) ? previous : text && paragraphsOf(text).at(-1)
    return last?.parts.at(-1)?.endInfo ?? noEndInfo
  }

  isSectionStart(paragraph: CParagraph, page: number): boolean {
    const index = this.sections.indexAt(paragraph.index)
    return index > 0 && this.sections.entries[index]!.firstPage === page
  }

  getLineNumbers(paragraph: CParagraph): LineNumbers | undefined {
    return getLineNumbers(this, paragraph)
  }

  findPrevCountingParagraph(paragraph: CParagraph, isInSection: boolean): CParagraph | undefined {
    return findPrevCountingParagraph(this, paragraph, isInSection)
  }

  override getNumbers(paragraph: CParagraph, which: keyof MarkerNumbers = 'current'): readonly number[] | undefined {
    return this.lists.getNumbers(paragraph, which)
  }

  override onListsChanged(from: CParagraph): void {
    this.lists.forgetFrom(from)
  }

  override noticeParagraph(paragraph: CParagraph): void {
    this.lists.notice(paragraph)
  }

  override updateListNumbers(): void {
    this.lists.update()
  }

  // Functions that fields and marks need.

  get paragraphs(): readonly CParagraph[] {
    return (this.mainParagraphs ??= paragraphsOf(this))
  }

  get otherParagraphs(): readonly CParagraph[] {
    const { footnotes, endnotes } = this.noteList
    const isKnown = this.marginNotes[0] === footnotes && this.marginNotes[1] === endnotes
    if (!isKnown) this.marginParagraphs = undefined
    this.marginNotes = [footnotes, endnotes]
    return (this.marginParagraphs ??= textsOf(this).slice(1).flatMap(paragraphsOf))
  }

  getPart({ parent }: CParagraph): DocumentPart {
    const owner = outermostText(containerOf(parent))?.owner
    return owner && isDocumentPart(owner) ? owner : bodyPart
  }

  override getPageCount(): number {
    const { pages, shownPageCount, appProps } = this
    // Until the first layout has finished, the number in the opened file is better. Files saved so early keep it.
    return shownPageCount === undefined ? Math.max(pages.length, appProps.Pages ?? 0) : pages.length
  }

  override getPageNumber(page: number): string {
    const { pageNumber, sectionIndex, hasNoSection } = this.getPageNumberInfo(page)
    if (hasNoSection) return String(page + 1)
    const { format } = this.sections.entries[sectionIndex]?.section.settings.pgNumType ?? {}
    return formatListNumber(pageNumber, format ?? NumberingFormat.decimal)
  }

  getPageSection(page: number): number | undefined {
    const record = this.pages[page]
    const index = record ? this.sections.indexOf(record.section) : -1
    return index < 0 ? undefined : index
  }

  get finishedPages(): number {
    return this.columns[this.flow.column]?.page ?? Infinity
  }

  getPageNumberInfo(page: number): PageNumberInfo {
    // The first page has its number before it is laid out, so that a file which is saved early contains it.
    return getPageNumberInfo(this.sections, page, this.getPageSection(page) ?? (page === 0 ? 0 : undefined))
  }

  isEvenPage(page: number): boolean {
    return this.getPageNumberInfo(page).pageNumber % 2 === 0
  }

  getNoteNumber(reference: CRunElement): string {
    return reference instanceof CNoteElement ? (reference.customMark ?? reference.getShownText()) : ''
  }

  evaluateFormula(formula: string, context: FormulaContext): { readonly text: string } | { readonly error: string } {
    return evaluateFieldFormula(this, formula, context)
  }

  selectRange(start: TextPlace, end: TextPlace): void {
    selectBetween(this, start, end)
  }

  saveSelection(): SelectionState {
    return this.getSelectionState()
  }

  restoreSelection(saved: SelectionState): void {
    this.setSelectionState(saved)
  }

  insertParagraphs(behind: CParagraph, added: readonly CParagraph[]): void {
    insertParagraphsBehind(behind, added)
  }

  removeElements(removed: readonly CDocElementBase[]): void {
    removeElementsOfText(removed)
  }

  // Functions that the history needs.

  getAllParagraphs(): readonly RecalcParagraph[] {
    return this.everyParagraph
  }

  /** Paragraphs of all texts, including those in drawings. */
  private get everyParagraph(): readonly CParagraph[] {
    const state = [this.paragraphs, this.otherParagraphs, drawingChanges.count]
    if (!state.every((part, i) => part === this.foundParagraphs.state[i])) {
      this.foundParagraphs = { state, paragraphs: textsWithDrawings(this).flatMap(paragraphsOf) }
    }
    return this.foundParagraphs.paragraphs
  }

  getParagraphsByList(listId: string, level: number): readonly RecalcParagraph[] {
    return this.everyParagraph.filter(
      ({ listLevel }) => listLevel?.listId === listId && (listLevel.level ?? 0) === level,
    )
  }

  getSelectionState(): SelectionState {
    return getDocumentSelection(this)
  }

  setSelectionState(state: SelectionState): void {
    setDocumentSelection(this, state)
  }

  removeSelection(): void {
    removeDocumentSelection(this)
  }

  // Functions that are called for changes.

  override putIn(position: number, added: readonly BlockElement[]): void {
    super.putIn(position, added)
    this.onElementsMoved(position, added.length, added)
  }

  override takeOut(position: number, count: number): readonly BlockElement[] {
    const removed = super.takeOut(position, count)
    this.onElementsMoved(position, -removed.length, removed)
    return removed
  }

  private onElementsMoved(position: number, count: number, elements: readonly BlockElement[]): void {
    // The base class adds the first paragraph before the fields of the document are set.
    if (!this.flow) return
    shiftRecords(this.columns, position, count)
    this.flow.elementsMoved(position, count)
    this.lists.elementsMoved(position, elements)
    if (elements.some(element => isParagraph(element) && element.sectPr)) {
      this.sections.forget()
      this.markSection(position)
    }
    this.hasOtherElements = true
    this.mainParagraphs = undefined
  }

  override markChanged(index: number, count?: number): void {
    super.markChanged(index, count)
    this.numberedElements = Math.min(this.numberedElements, Math.max(index, 0))
  }

  override forgetListNumbers(inner?: CBlockContainer): void {
    if (inner && outermostText(inner) !== this) return this.forgetOtherTexts()
    this.mainParagraphs = undefined
    if (inner) this.lists.forget()
  }

  /** Called when headers, footers, notes or paragraphs in them were added or removed. */
  forgetOtherTexts(): void {
    this.marginParagraphs = undefined
  }

  override onElementChanged(element: CDocElementBase): void {
    super.onElementChanged(element)
    if (element.parent === this && this.sections.notice(element)) this.markSection(element.index)
  }

  /** Marks a section up to `element` for layout, because these elements now belong to another section. */
  private markSection(element: number): void {
    this.hasOtherElements = true
    const first = (this.sections.entries[this.sections.indexAt(element) - 1]?.end?.index ?? -1) + 1
    this.markChanged(first, Math.max(element - first + 1, 0))
  }

  /**
   * Called when the settings of a section have changed, such as the page size. Changes of its headers and page numbers
   * are reported separately.
   */
  onSectionChanged(section: CSectionProps): void {
    const index = this.sections.indexOf(section)
    if (index < 0) return
    const first = (this.sections.entries[index - 1]?.end?.index ?? -1) + 1
    const end = this.sections.entries[index]?.end?.index ?? this.content.length - 1
    this.hasOtherElements = true
    this.noteNumbers.forget()
    this.markChanged(first, end - first + 1)
    this.onPageNumbersChanged()
  }

  onHeadersChanged(): void {
    this.forgetOtherTexts()
    const { headersFooters, sections } = this
    headersFooters.onSlotsChanged()
    const { currentPart } = headersFooters
    if (currentPart && !sections.parts.includes(currentPart)) leaveHeaderFooter(headersFooters)
  }

  onBodyLimitsChanged(firstPage: number, lastPage: number): void {
    const { columns } = this
    // Pages after the end of the text contain only notes, whose position depends on the last element.
    const [first, last] = [firstPage, lastPage].map(page => {
      return columns[firstColumnOf(columns, page)]?.start.index ?? this.content.length - 1
    }) as [number, number]
    this.hasOtherElements = true
    this.markChanged(first, last - first + 1)
  }

  onNoteChanged(owner: NoteOwner): void {
    followNote(this, owner)
  }

  /** Called when page numbers have changed, which can change the headers of pages. */
  onPageNumbersChanged(): void {
    this.sections.forgetNumbers()
    this.headersFooters.onSlotsChanged()
    this.onPageCountChanged()
  }

  /** Called when page numbers or the number of pages have changed. Lines that show them are laid out again. */
  onPageCountChanged(): void {
    this.headersFooters.onNumbersChanged()
    for (const paragraph of this.everyParagraph) {
      const line = paragraph.lines.findIndex(({ isBoundToPage }) => isBoundToPage)
      if (line >= 0 && !paragraph.parent?.getHeaderFooterKind()) paragraph.onContentChanged(line)
    }
  }

  /** Marks the body, headers, footers and notes for layout. */
  markAllChanged(): void {
    for (const paragraph of [...this.paragraphs, ...this.otherParagraphs]) paragraph.onContentChanged()
  }

  /** Called when the protection has changed. `userId` is the user who changed it, or undefined after an undo. */
  onProtectionChanged(userId: string | undefined): void {
    this.updateTracking()
    this.editor?.raise('zyl_onChangeDocumentProtection', userId)
  }

  /**
   * Updates whether changes are tracked. The user or the settings decide, unless the rights of the user or a protection
   * require it.
   */
  updateTracking(): void {
    const isForced = this.protection.editType === c_oZylEDocProtect.TrackedChanges || this.editor?.isReviewOnly === true
    trackChanges.isOn = isForced || (this.recordsByChoice ?? this.settings.trackRevisions === true)
  }

  /** Marks all pages to be drawn again. Their layout remains valid. */
  onLookChanged(): void {
    for (const page of this.pages.keys()) this.changedPages.add(page)
  }

  runAction(description: number, step: () => void): boolean {
    return runAction(this, description, step)
  }

  mayChange(places: readonly TextPlace[]): boolean {
    return mayChangeTexts(this, places)
  }
}
