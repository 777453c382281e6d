import type { PDFDocument } from '@cantoo/pdf-lib'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PageHighlight } from '../../common/page/highlights'
import { isPunctuation } from '../../word/text/run/character-classes'
import type { PagePainting } from '../module/page-painting'
import { PdfOpenResult } from '../module/pdf-codes'
import type { RawFileUse } from '../module/raw-file'
import type { RawObjects } from '../module/raw-objects'
import type {
  ModulePage,
  PagePiece,
  PdfLink,
  PdfOutlineEntry,
  PdfRenderingModule,
  Pixels,
  Redaction,
  QuarterTurn,
  ShownField,
} from '../module/rendering-module'
import { PageTextReader, type TextLine } from './page-text-reader'
import { behindLine, beforeLine, gapAt, hitText } from './text-hits'
import {
  boxesOfGlyphs,
  edgeOfGlyph,
  getOrderedSelection,
  getSelectedTextHtml,
  isBefore,
  isEmptySelection,
  isSamePosition,
  quadOf,
  visibleSelection,
  wordAround,
  type Quad,
  type SelectedText,
  type TextPosition,
} from './text-selection'

/** Size of pages that don't define one, in points (A4). */
const defaultSize = { width: 595, height: 842 }

/** A page of the file in its current state. */
export class PdfFilePage {
  /** Width of the unrotated page, in points. */
  readonly width: number
  /** Height of the unrotated page, in points. */
  readonly height: number
  /**
   * Index in the opened file. Undefined for a page that was created in the editor, which has no picture and no text of
   * its own.
   */
  readonly originIndex: number | undefined
  /** Rotation that the file defines. */
  readonly rotationAtOpen: QuarterTurn
  rotation: QuarterTurn
  /** Text of the page, or undefined until it is read. */
  text: PageTextReader | undefined = undefined
  private knownLinks: readonly PdfLink[] | undefined = undefined

  constructor(page: Omit<ModulePage, 'originIndex'> & { readonly originIndex?: number }) {
    const { W, H, Dpi, originIndex, Rotate } = page
    const points = (length: number, otherwise: number): number => {
      const size = (length * pointsPerInch) / Dpi
      return size > 0 && Number.isFinite(size) ? size : otherwise
    }
    this.width = points(W, defaultSize.width)
    this.height = points(H, defaultSize.height)
    this.originIndex = originIndex
    this.rotationAtOpen = this.rotation = Rotate
  }

  /** Whether the text is available. A page that is not from the file has no text and counts as read. */
  get isTextRead(): boolean {
    return this.text !== undefined || this.originIndex === undefined
  }

  /** Forgets an empty text or list of links. It may have been read while the WebAssembly module was not available. */
  forgetMissing(): void {
    if (this.text?.lines.length === 0) this.text = undefined
    if (this.knownLinks?.length === 0) this.knownLinks = undefined
  }

  /** Forgets the text and the links, because the file was replaced. */
  forget(): void {
    this.text = this.knownLinks = undefined
  }

  linksOf(module: PdfRenderingModule): readonly PdfLink[] {
    if (this.originIndex === undefined) return []
    return (this.knownLinks ??= module.getPageLinks(this.originIndex))
  }
}

const pointsPerInch = 72

/** Edge of a letter on the unrotated page, as a rectangle without a width. */
interface PageEdge {
  readonly page: number
  readonly edge: PageHighlight
}

/** The view of a file, which is notified of changes. */
export interface FileViewer {
  /** Called when the pictures and texts of all pages must be read again. */
  fileRestarted?(): void
  /** Called when the WebAssembly module reports that the appearance of pages has changed. */
  pagesRepainted?(pages: readonly number[]): void
  annotationsRepainted?(pages: readonly number[]): void
  formsRepainted?(pages: readonly number[]): void
  /** Called when the selected text has changed. */
  selectionChanged?(): void
}

/** Default for the largest width or height of a page's picture, in pixels. */
const defaultLargestSide = 4096

/** An open PDF file: its pages with their pictures and texts, and the selected text. */
export class CPdfFile {
  /**
   * The file as it was opened, or as redactions and inserted pages have changed it. Other changes are only added when
   * it is saved.
   */
  bytes: Uint8Array<ArrayBuffer>
  /** Number of steps that have blacked something out, without those that were undone. */
  redactions = 0
  readonly module: PdfRenderingModule
  kind = -1
  pages: PdfFilePage[] = []
  viewer: FileViewer | undefined = undefined
  /** Largest width or height of pictures of whole pages, in pixels. 0 means no limit. */
  largestSide = defaultLargestSide
  selection: SelectedText | undefined = undefined
  isPasswordNeeded = false
  /** Password of the file, or an empty text if it needs none. It is only passed to the WebAssembly module. */
  private password = ''

  constructor(bytes: Uint8Array<ArrayBuffer>, module: PdfRenderingModule) {
    this.bytes = bytes
    this.module = module
  }

  /** Whether the file can be shown. */
  get isValid(): boolean {
    return this.kind >= 0
  }

  /** Always false, because the WebAssembly module has its own character maps. */
  get isCharacterMapNeeded(): boolean {
    return false
  }

  takeCharacterMap(_bytes: Uint8Array): void {}

  close(): void {
    this.kind = -1
    this.module.close()
  }

  /** Opens a file that needs a password. A wrong password changes nothing. */
  openWithPassword(password: string): void {
    if (this.module.loadFromDataWithPassword(password) !== PdfOpenResult.Opened) return
    this.password = password
    this.opened()
  }

  /**
   * Reads the fields and annotations of the file, or returns undefined if it has none. `next` is a file that will
   * replace this one. If it is given, it is read instead.
   */
  readObjects(next?: Uint8Array<ArrayBuffer>): Promise<RawObjects | undefined> {
    return this.module.readObjects(this.password, next)
  }

  /** Loads the objects of the file so that they can be changed. */
  loadRaw(use: RawFileUse): Promise<PDFDocument> {
    return this.module.loadRaw(this.bytes, this.password, use)
  }

  /**
   * Returns the file without the content at the given places. The open file doesn't change until `replace` is called.
   */
  redact(redactions: readonly Redaction[]): Promise<Uint8Array<ArrayBuffer>> {
    return this.module.redact(this.bytes, this.password, redactions)
  }

  /** Returns a file with only these pages. `bytes` is this file as it would be saved. */
  extractPages(bytes: Uint8Array<ArrayBuffer>, pages: readonly number[]): Promise<Uint8Array<ArrayBuffer>> {
    return this.module.extractPages(bytes, this.password, pages)
  }

  /**
   * Returns this file with the pages of another one after its own. The open file doesn't change until `replace` is
   * called.
   */
  merge(added: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
    return this.module.mergePages(this.bytes, this.password, added)
  }

  /** Replaces the bytes of the open file. Its pages keep their origin indexes. */
  replace(bytes: Uint8Array<ArrayBuffer>): void {
    // Lines and glyphs can have different numbers in the new file.
    this.clearSelection()
    this.bytes = bytes
    this.module.replaceFile(bytes, this.password)
    for (const page of this.pages) page.forget()
    this.viewer?.fileRestarted?.()
  }

  /** Draws all pages and reads their texts again, with the fonts that the WebAssembly module has now. */
  reopen(): void {
    this.replace(this.bytes)
  }

  /** Returns another file with the protection of this one. */
  protect(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
    return this.module.protect(bytes, this.password)
  }

  /** Called when the WebAssembly module has opened the file. */
  opened(): void {
    const { module } = this
    this.isPasswordNeeded = false
    this.kind = module.getType()
    module.onRestart = () => this.restart()
    module.onRepaintPages = pages => this.viewer?.pagesRepainted?.(pages)
    module.onRepaintAnnotations = pages => this.viewer?.annotationsRepainted?.(pages)
    module.onRepaintForms = pages => this.viewer?.formsRepainted?.(pages)
    module.isPunctuation = isPunctuation
    this.pages = module.getPages().map(page => new PdfFilePage(page))
  }

  private restart(): void {
    if (this.module.loadFromDataWithPassword(this.password) !== PdfOpenResult.Opened) return
    for (const page of this.pages) page.forgetMissing()
    this.viewer?.fileRestarted?.()
  }

  get outline(): readonly PdfOutlineEntry[] {
    return this.module.getStructure()
  }

  /** Current index of each page, by its origin index. Links and the outline refer to origin indexes. */
  get placesOfPages(): ReadonlyMap<number, number> {
    return new Map(
      this.pages.flatMap(({ originIndex }, index) => (originIndex === undefined ? [] : [[originIndex, index]])),
    )
  }

  // Pictures

  /**
   * Begins a picture of a page that is drawn in steps. Returns undefined if the page is not from the file or can't be
   * drawn.
   */
  startPainting(page: number, piece: PagePiece): PagePainting | undefined {
    const originIndex = this.pages[page]?.originIndex
    return originIndex === undefined ? undefined : this.module.startPainting(originIndex, piece)
  }

  /** Begins a white picture of the whole unrotated page. If the given size is too large, the picture is smaller. */
  startPagePicture(page: number, width: number, height: number): PagePainting | undefined {
    const entry = this.pages[page]
    if (!entry) return undefined
    const size = this.limitedSize(width, height)
    const matrix = new Matrix2D(size.width / entry.width, 0, 0, size.height / entry.height)
    return this.startPainting(page, { ...size, matrix, background: 0xffffff })
  }

  private limitedSize(width: number, height: number): { readonly width: number; readonly height: number } {
    const { largestSide } = this
    const times = largestSide > 0 ? Math.max(width / largestSide, height / largestSide, 1) : 1
    const side = (length: number): number => {
      const whole = Math.max(Math.round(length / times), 1)
      return largestSide > 0 ? Math.min(whole, largestSide) : whole
    }
    return { width: side(width), height: side(height) }
  }

  getPagePiece(page: number, piece: PagePiece): Pixels | undefined {
    const originIndex = this.pages[page]?.originIndex
    return originIndex === undefined ? undefined : this.module.getPagePiece(originIndex, piece)
  }

  /**
   * Sets whether the page's own picture shows an annotation as the file defines it. `transform` moves the annotation to
   * another place.
   */
  showAnnotation(originIndex: number, objectNumber: number, isShown: boolean, transform?: Readonly<Matrix2D>): void {
    this.module.showAnnotation(originIndex, objectNumber, isShown, transform)
    const pages = this.pages.flatMap((page, index) => (page.originIndex === originIndex ? index : []))
    this.viewer?.annotationsRepainted?.(pages)
  }

  /** Sets how the page's own picture shows a field. Without `shown`, the field looks as the file defines it. */
  showField(originIndex: number, objectNumber: number, shown?: ShownField): void {
    this.module.showField(originIndex, objectNumber, shown)
    const pages = this.pages.flatMap((page, index) => (page.originIndex === originIndex ? index : []))
    this.viewer?.formsRepainted?.(pages)
  }

  // Text

  /** Returns the lines of a page, or undefined until its text is read. */
  linesOf(page: number): readonly TextLine[] | undefined {
    const entry = this.pages[page]
    return entry?.isTextRead ? (entry.text?.lines ?? []) : undefined
  }

  readText(page: number): readonly TextLine[] {
    const entry = this.pages[page]
    if (entry?.originIndex !== undefined) {
      entry.text ??= new PageTextReader(this.module.getPageText(entry.originIndex))
    }
    return this.linesOf(page) ?? []
  }

  /** Returns the glyph at a point of the unrotated page, in mm. `glyph` is -1 if there is none. */
  hitTestText(page: number, x: number, y: number): ReturnType<typeof hitText> {
    return hitText(this.readText(page), inPoints({ x, y }))
  }

  /**
   * Returns the gap between two glyphs that is nearest to a point, or the beginning of a page without text. If a selection
   * has begun at `start`, text that is slanted to its first line doesn't count.
   */
  private positionAt(page: number, x: number, y: number, start?: TextPosition): TextPosition {
    const first = start && this.linesOf(start.page)?.[start.line]
    return { page, ...(gapAt(this.readText(page), inPoints({ x, y }), first) ?? { line: 0, glyph: beforeLine }) }
  }

  // Selection

  get hasSelection(): boolean {
    return this.selection !== undefined && !isEmptySelection(this.selection)
  }

  get orderedSelection(): SelectedText | undefined {
    return this.selection && getOrderedSelection(this.selection)
  }

  select(selection: SelectedText | undefined): void {
    this.selection = selection
    this.viewer?.selectionChanged?.()
  }

  clearSelection(): void {
    if (this.selection) this.select(undefined)
  }

  /** Begins a selection at a point. With `extend`, the existing selection is extended to this point instead. */
  startSelection(page: number, x: number, y: number, extend = false): void {
    const start = extend ? this.selection?.start : undefined
    const position = this.positionAt(page, x, y, start)
    this.select({ start: start ?? position, end: position })
  }

  moveSelectionEnd(page: number, x: number, y: number): void {
    const end = this.positionAt(page, x, y, this.selection?.start)
    this.selectBetween(this.selection?.start ?? end, end)
  }

  /** Selects the text between a point and the farther end of `word`, which stays selected. */
  extendSelection(word: SelectedText, page: number, x: number, y: number): void {
    const position = this.positionAt(page, x, y, word.start)
    const { start, end } = getOrderedSelection(word)
    if (isBefore(position, start)) this.selectBetween(end, position)
    else this.selectBetween(start, isBefore(end, position) ? position : end)
  }

  /** Sets the selection unless it is already the same. */
  private selectBetween(start: TextPosition, end: TextPosition): void {
    const { selection } = this
    if (!selection || !isSamePosition(selection.start, start) || !isSamePosition(selection.end, end)) {
      this.select({ start, end })
    }
  }

  /** Selects the word at a point. Returns false if there is none. */
  selectWord(page: number, x: number, y: number): boolean {
    const { line: index, glyph } = this.hitTestText(page, x, y)
    const line = this.linesOf(page)?.[index]
    if (!line || glyph < 0) return false
    const { from, to } = wordAround(line, glyph)
    this.select({ start: { page, line: index, glyph: from }, end: { page, line: index, glyph: to } })
    return true
  }

  selectLine(page: number, x: number, y: number): void {
    const { line, glyph } = this.hitTestText(page, x, y)
    if (glyph >= 0) this.select({ start: { page, line, glyph: beforeLine }, end: { page, line, glyph: behindLine } })
  }

  /** Selects the text of all pages. It must have been read before. */
  selectAll(): void {
    const last = this.pages.findLastIndex((_page, index) => (this.linesOf(index)?.length ?? 0) > 0)
    if (last < 0) return
    const first = this.pages.findIndex((_page, index) => (this.linesOf(index)?.length ?? 0) > 0)
    this.select({
      start: { page: first, line: 0, glyph: beforeLine },
      end: { page: last, line: this.linesOf(last)!.length - 1, glyph: behindLine },
    })
  }

  /** Whether a point of the unrotated page, in mm, is on selected text or between its lines. */
  isSelectedAt(page: number, x: number, y: number): boolean {
    return this.selectedBoxes(page).some(({ x: left, y: top, width, height, direction: [c, s] = [1, 0] }) => {
      const [right, down] = [x - left, y - top]
      const [along, below] = [right * c + down * s, down * c - right * s]
      return along >= 0 && along <= width && below >= -height / 2 && below <= height * 1.5
    })
  }

  /** Returns the rectangles of the selected text on a page, in mm of the unrotated page. */
  selectedBoxes(page: number): readonly PageHighlight[] {
    const lines = this.hasSelection && this.linesOf(page)
    if (!this.selection || !lines) return []
    return visibleSelection(this.selection, page, lines).flatMap(({ line, from, to }) => boxesOfGlyphs(line, from, to))
  }

  /**
   * Returns the edges where the selected text begins and ends, with the indexes of their pages. Returns undefined if no
   * text is selected.
   */
  get selectionEnds(): { readonly start: PageEdge; readonly end: PageEdge } | undefined {
    const { selection, selectedPages: pages } = this
    if (!selection) return undefined
    const partsOn = (page: number) => visibleSelection(selection, page, this.linesOf(page) ?? [])
    // A selection can begin after the last letter of a page, and end before the first letter of another.
    const [first, last] = [pages, pages.toReversed()].map(list => list.find(page => partsOn(page).length > 0))
    if (first === undefined || last === undefined) return undefined
    const [begin, finish] = [partsOn(first)[0]!, partsOn(last).at(-1)!]
    return {
      start: { page: first, edge: edgeOfGlyph(begin.line, begin.from, 'start') },
      end: { page: last, edge: edgeOfGlyph(finish.line, finish.to - 1, 'end') },
    }
  }

  /** Corners of the selected lines on each page, in points. */
  get selectionQuads(): readonly { readonly page: number; readonly quads: readonly Quad[] }[] {
    return this.selectedPages.map(page => {
      this.readText(page)
      return { page, quads: this.selectedBoxes(page).map(quadOf) }
    })
  }

  private get selectedPages(): readonly number[] {
    const { start, end } = (this.hasSelection && this.orderedSelection) || {}
    if (!start || !end) return []
    return Array.from({ length: end.page - start.page + 1 }, (_, i) => start.page + i)
  }

  getSelectedTextHtml(page: number, plain?: { text: string }): string {
    if (!this.selection || !this.hasSelection) return ''
    return getSelectedTextHtml(this.selection, page, this.readText(page), plain)
  }

  /** Selected text of all pages. */
  get selectedText(): { readonly html: string; readonly text: string } {
    const plain = { text: '' }
    const html = this.selectedPages.map(page => this.getSelectedTextHtml(page, plain)).join('')
    return { html, text: plain.text.replace(/\n$/, '') }
  }
}

const inPoints = ({ x, y }: Point): Point => ({ x: x / millimetresPerPoint, y: y / millimetresPerPoint })

/**
 * Opens a file. Returns undefined if the bytes can't be read as a file. For a protected file, `isPasswordNeeded` is
 * set.
 */
export function openPdfFile(bytes: Uint8Array<ArrayBuffer>, module: PdfRenderingModule): CPdfFile | undefined {
  const file = new CPdfFile(bytes, module)
  const result = module.loadFromData(bytes)
  if (result === PdfOpenResult.Opened) file.opened()
  else if (result === PdfOpenResult.NeedsPassword) file.isPasswordNeeded = true
  else {
    file.close()
    return undefined
  }
  return file
}

/** Opens a file that needs a password. A wrong password changes nothing. */
export function openPdfFileWithPassword(file: CPdfFile, password: string): void {
  file.openWithPassword(password)
}
