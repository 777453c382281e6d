import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { c_oZylEDocProtect, type DocumentProtectionType } from '../../common/base/constants/document-protection'
import { History, useHistory } from '../../common/base/history/history'
import { registerPlaceOpener } from '../../common/base/links'
import { objectRegistry } from '../../common/base/object-registry'
import { docyCodec } from '../../common/binary/word/docy-codec'
import { isInkAction } from '../../common/drawing/control/commands/drawing-actions'
import { zyl_CCommentDataWord } from '../../common/editor/comments/comment-data'
import { registerDocumentCodec, registerFileWriter } from '../../common/editor/document-io/document-codecs'
import type { CommandRight } from '../../common/editor/editor-base'
import { TextDocumentEditor } from '../../common/editor/text-document-editor'
import { TextFonts } from '../../common/editor/text-fonts'
import type { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import { setMetricsMode } from '../../common/libfont/face-metrics'
import '../../common/input/activity-watcher'
import { imageLoader } from '../../common/images/image-loader'
import { setFontSettings } from '../../common/libfont/font-settings'
import type { ViewPort } from '../../common/page/view-port'
import type { WordEditorPage } from '../view/word-editor-page'
import { onFragmentInserted } from '../blocks/fragment-insertion'
import { ContainerInput } from '../blocks/container-input'
import { registerFieldDocument } from '../text/fields/field-document'
import { getText } from '../text/paragraph/paragraph-text'
import { ActionFlag, request } from '../document/actions'
import {
  isChosenControlSelected,
  isCursorInChosenControl,
  isSelectionInControl,
  isTextAroundInControl,
} from '../document/control-rights'
import { Document } from '../document/document'
import { pressKey } from '../document/document-keys'
import { DocumentPointer } from '../document/document-pointer'
import { goToBookmark } from '../document/fields/bookmark-commands'
import { showCopies } from '../drawings/copied-drawings'
import { WordDrawingsManager } from '../drawings/drawings-manager'
import { currentText } from '../document/position-types'
import { isSelectionInRangeMarks, isTextAroundInRangeMarks } from '../document/range-rights'
import { outsidePreview } from '../document/review/review-display'
import { CDocumentSearch } from '../document/search/document-search'
import { separateNotes } from '../sections/notes/note-copies'
import { showPages } from '../layout/layout-slices'
import { noTextMarks, registerTextMarks } from '../text/drawing/text-marks'
import { trackChanges } from '../text/props/track-changes-state'
import { CAsYouTypeCorrector } from '../text/typing/as-you-type-corrector'
import { registerTextInterface } from '../text/text-interface'
import { followRevisions } from './revision-events'
import { describeSelectedObjects } from './selected-objects'
import { commentMarks, createCommentReporter } from './shown-comments'
import { TextEvents } from './text-events'
import { textFileWriter } from './text-file'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called with the number of search results that have been found so far. */
    zyl_onSearchCountChanged: [count: number]
    /**
     * Called when the document protection has changed. `userId` is the id of the user who has changed it, or undefined
     * after an undo.
     */
    zyl_onChangeDocumentProtection: [userId: string | undefined]
  }
}

/** Rights that each kind of document protection allows. */
const rightsUnderProtection: Readonly<Record<DocumentProtectionType, ReadonlySet<CommandRight>>> = {
  [c_oZylEDocProtect.None]: new Set(['comment', 'fillForm', 'edit']),
  [c_oZylEDocProtect.ReadOnly]: new Set(),
  [c_oZylEDocProtect.Comments]: new Set(['comment']),
  [c_oZylEDocProtect.Forms]: new Set(['fillForm']),
  [c_oZylEDocProtect.TrackedChanges]: new Set(['comment', 'fillForm', 'edit']),
}

/** Number of paragraphs whose fonts are loaded before the first page is shown. */
const firstParagraphs = 200

/**
 * Command object of text documents, which holds the document. Its commands are defined in other files of this folder.
 */
export class WordEditor extends TextDocumentEditor {
  readonly kind = 'word'
  readonly commentDataClass = zyl_CCommentDataWord
  readonly comments = createCommentReporter(this)
  /** Current document. Opening a file fills or replaces it. */
  document: Document
  history: History
  pointer: DocumentPointer
  search: CDocumentSearch
  /** Receiver of keyboard input. */
  input: ContainerInput
  /** Page that shows the document. Undefined if the document is edited without being shown. */
  page: WordEditorPage | undefined = undefined
  private fonts: TextFonts

  constructor() {
    super()
    setMetricsMode('eastAsian')
    this.document = this.createDocument()
    registerFieldDocument(this.document)
    this.history = useHistory(new History(this.document))
    this.pointer = new DocumentPointer(this.document)
    this.search = this.createSearch()
    this.input = this.createInput()
    this.fonts = new TextFonts()
    this.zyl_registerCallback('zyl_onUserActionEnd', () => this.fonts.loadNew())
    followRevisions(this)
    onFragmentInserted(() => separateNotes(this.document))
    onFragmentInserted(({ drawings }) => showCopies(this.document, drawings))
    registerTextInterface(new TextEvents(this, () => describeSelectedObjects(this.document)))
    registerPlaceOpener(bookmarkName => goToBookmark(this.document, bookmarkName))
    registerTextMarks(() => ({
      ...noTextMarks,
      ...commentMarks(this),
      showsSearchResults: this.showsFound,
      isRestricted: this.isLimitedToRanges,
      formColor: this.document.settings.color,
    }))
    registerDocumentCodec(docyCodec(this))
    registerFileWriter(textFileWriter(this))
    setFontSettings({ refreshView: () => this.layOutWithNewFonts() })
    imageLoader.onLatePicture = () => this.redrawPages()
  }

  /** Creates an empty document. */
  createDocument(): Document {
    return objectRegistry.whileLoading(() => {
      const document = new Document(this)
      new WordDrawingsManager(document)
      return document
    })
  }

  /** View that shows the pages. */
  get viewPort(): ViewPort | undefined {
    return this.document.viewPort
  }

  set viewPort(viewPort: ViewPort | undefined) {
    this.document.viewPort = viewPort
    request(this.document, ActionFlag.All)
  }

  async documentOpened(): Promise<void> {
    const { document, page } = this
    // Opening a file can replace the document. The new one has no view yet.
    const viewPort = page?.view ?? document.viewPort
    registerFieldDocument(document)
    Object.assign(trackChanges, { userId: this.user.id, userName: this.user.name })
    document.updateTracking()
    this.history = useHistory(new History(document))
    this.pointer = new DocumentPointer(document)
    this.search.end()
    this.search = this.createSearch()
    this.input = this.createInput()
    document.viewPort = viewPort
    this.fonts.stop()
    this.fonts = new TextFonts()
    const { paragraphs, otherParagraphs } = document
    const firstFonts = this.fonts.load(paragraphs.slice(0, firstParagraphs))
    this.fonts.loadLater([...paragraphs.slice(firstParagraphs), ...otherParagraphs])
    await firstFonts
    if (document === this.document) request(document, ActionFlag.All)
  }

  private createSearch(): CDocumentSearch {
    return new CDocumentSearch(this.document, count => {
      if (this.showsFound) this.redrawPages()
      this.raise('zyl_onSearchCountChanged', count)
    })
  }

  redrawPages(): void {
    this.document.onLookChanged()
    showPages(this.document)
  }

  private createInput(): ContainerInput {
    const { document } = this
    return new ContainerInput({
      current: () => (this.permits('edit') && !isCursorInChosenControl(document) ? currentText(document) : undefined),
      runUndoStep: (description, step) => {
        // A finger that is still on the text must not prevent typing.
        if (this.pointer.isPressed) this.pointer.up()
        return document.runAction(description, step)
      },
      mayRemoveAround: (before, after) =>
        !this.isLimitedToRanges ||
        isTextAroundInRangeMarks(document, before, after) ||
        (this.isFillingForms && isTextAroundInControl(document, before, after)),
      keyDown: event => pressKey(document, event),
      removeChosen: () =>
        isChosenControlSelected(document) &&
        pressKey(document, { key: 'Backspace', shiftKey: false, ctrlKey: false, metaKey: false }),
      corrector: new CAsYouTypeCorrector(document),
    })
  }

  /** Called when fonts have been loaded late. Lays out all texts again, because their widths have changed. */
  private layOutWithNewFonts(): void {
    this.document.markAllChanged()
    this.fonts.markTextsInDrawings()
    request(this.document, ActionFlag.UpdateSelection)
  }

  protected override writePages(renderer: DocumentRenderer): void {
    this.page?.view.buildPrintStream(renderer)
  }

  zyl_getDocumentHead(maxLength: number): string {
    const texts: string[] = []
    let length = 0
    for (const paragraph of this.document.paragraphs) {
      if (length >= maxLength) break
      const text = getText(paragraph, { paragraphSeparator: '', cellSeparator: '', rowSeparator: '' })
      if (text.trim() !== '') length += texts.push(text) > 1 ? text.length + 1 : text.length
    }
    return texts.join(' ').slice(0, maxLength)
  }

  /**
   * Whether rights, restrictions and the document's protection allow a command that needs this right. A restricted
   * document can have editable parts: if the selection is in one of them, `kind` is the change to check there.
   */
  override permits(right: CommandRight, kind: LockCheckKind = LockCheckKind.CheckAddText): boolean {
    if (right === 'none') return true
    if (this.document.isReviewPreview && right !== 'comment') return false
    if (this.permitsEverywhere(right)) return true
    if (right !== 'edit') return false
    if (this.isLimitedToRanges && isSelectionInRangeMarks(this.document, kind)) return true
    return this.isFillingForms && isSelectionInControl(this.document, kind)
  }

  private permitsEverywhere(right: CommandRight): boolean {
    return super.permits(right) && rightsUnderProtection[this.document.protection.editType].has(right)
  }

  /** Whether the user may fill in the document's controls, but not edit anything else. */
  get isFillingForms(): boolean {
    return this.permitsEverywhere('fillForm') && !this.permitsEverywhere('edit')
  }

  /** Whether rights and restrictions allow a command that needs this right. The document's protection is ignored. */
  hasRight(right: CommandRight): boolean {
    return super.permits(right)
  }

  /**
   * Whether the document can be changed only in ranges that are open to the user. False in read-only mode, where
   * nothing can be changed.
   */
  get isLimitedToRanges(): boolean {
    const isRestricted = !super.permits('edit')
    const isOpen = super.permits('comment') || super.permits('fillForm')
    return isRestricted ? isOpen : !rightsUnderProtection[this.document.protection.editType].has('edit')
  }

  /** Undoes all changes of the document itself, because a review preview has no changes of its own. */
  override zyl_undoAllChanges(): void {
    outsidePreview(this.document, () => super.zyl_undoAllChanges())
  }

  protected refreshAfterUndoRedo(): void {
    const omitted = isInkAction(this.history.replayedAction) ? ActionFlag.ScrollToCursor : 0
    request(this.document, ActionFlag.All & ~(ActionFlag.ReportState | omitted))
  }
}
