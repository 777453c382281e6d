import type { PDFDocument } from '@cantoo/pdf-lib'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PageHighlight } from '../../common/page/highlights'
import { isPunctuation } from '../../word/text/run/character-classes'
import { PdfOpenResult } from '../module/pdf-codes'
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
  boxOfGlyphs,
  getOrderedSelection,
  getSelectedTextHtml,
  isEmptySelection,
  quadOf,
  selectedLines,
  wordAround,
  type Quad,
  type SelectedText,
  type TextPosition,
} from './text-selection'

/** A page without a size is shown as one of A4; in points. */
const defaultSize = { width: 595, height: 842 }

/** A page of the file as it is now: pages made in the editor have no origin index, hence no picture and no text. */
export class PdfFilePage {
  /** Of the unturned page, in points. */
  readonly width: number
  readonly height: number
  readonly originIndex: number | undefined
  /** As the file has it. */
  readonly rotationAtOpen: QuarterTurn
  rotation: QuarterTurn
  /** Missing until it is read. */
  text: PageTextReader | undefined = undefined
  private knownLinks: readonly PdfLink[] | undefined = undefined

  constructor(page: Omit<ModulePage, 'originIndex'> & { readonly originIndex?: number }) {
    const { W, H, Dpi, originIndex, Rotate } = page
    const points = (length: number, otherwise: number): number => {
      const given = (length * pointsPerInch) / Dpi
      return given > 0 && Number.isFinite(given) ? given : otherwise
    }
    this.width = points(W, defaultSize.width)
    this.height = points(H, defaultSize.height)
    this.originIndex = originIndex
    this.rotationAtOpen = this.rotation = Rotate
  }

  /** A page that has none counts as read. */
  get isTextRead(): boolean {
    return this.text !== undefined || this.originIndex === undefined
  }

  /** What was asked while nobody could answer. */
  forgetMissing(): void {
    if (this.text?.lines.length === 0) this.text = undefined
    if (this.knownLinks?.length === 0) this.knownLinks = undefined
  }

  /** The file is another one. */
  forget(): void {
    this.text = this.knownLinks = undefined
  }

  linksOf(module: PdfRenderingModule): readonly PdfLink[] {
    if (this.originIndex === undefined) return []
    return (this.knownLinks ??= module.getPageLinks(this.originIndex))
  }
}

const pointsPerInch = 72

/** Who shows the file, and hears what changes in it. */
export interface FileViewer {
  /** The pictures and texts of pages may have been missing for a while. */
  fileRestarted?(): void
  /** Pages look different, because the module says so. */
  pagesRepainted?(pages: readonly number[]): void
  annotationsRepainted?(pages: readonly number[]): void
  formsRepainted?(pages: readonly number[]): void
  /** Another text is selected, or none. */
  selectionChanged?(): void
}

/** The largest side of a page's picture, in pixels. */
const defaultLargestSide = 4096

/** One opened PDF file: its pages with their pictures and texts, and what is selected of these. */
export class CPdfFile {
  /** As the file was opened, without what was taken out of it since. Saving begins with these. */
  bytes: Uint8Array<ArrayBuffer>
  readonly module: PdfRenderingModule
  kind = -1
  pages: PdfFilePage[] = []
  viewer: FileViewer | undefined = undefined
  /** Of pictures of whole pages, in pixels; 0 without a limit. */
  largestSide = defaultLargestSide
  selection: SelectedText | undefined = undefined
  isPasswordNeeded = false
  /** Empty for a file that opens without one. It is told to nobody but the module. */
  private password = ''

  constructor(bytes: Uint8Array<ArrayBuffer>, module: PdfRenderingModule) {
    this.bytes = bytes
    this.module = module
  }

  /** It can be shown. */
  get isValid(): boolean {
    return this.kind >= 0
  }

  /** The module has its own character maps. */
  get isCharacterMapNeeded(): boolean {
    return false
  }

  takeCharacterMap(_bytes: Uint8Array): void {}

  close(): void {
    this.kind = -1
    this.module.close()
  }

  /** Opens a file that needs a password. A wrong one changes nothing. */
  openWithPassword(password: string): void {
    if (this.module.loadFromDataWithPassword(password) !== PdfOpenResult.Opened) return
    this.password = password
    this.opened()
  }

  /** What the file says of its fields and annotations, if it has any. `next` is a file that is about to take its place. */
  readObjects(next?: Uint8Array): Promise<RawObjects | undefined> {
    return this.module.readObjects(this.password, next)
  }

  /** The file as its objects, to be changed. With `isAppended`, saving writes the changes behind the old bytes. */
  async loadRaw(isAppended: boolean): Promise<PDFDocument> {
    const { loadRawFile } = await import('../module/raw-objects')
    return loadRawFile(this.bytes, this.password, isAppended)
  }

  /** The file without what stands there. It is not that file yet: `replace` makes it so. */
  redact(redactions: readonly Redaction[]): Promise<Uint8Array<ArrayBuffer>> {
    return this.module.redact(this.bytes, this.password, redactions)
  }

  /** A file of these pages alone. `bytes` is this file as it would be saved. */
  extractPages(bytes: Uint8Array<ArrayBuffer>, pages: readonly number[]): Promise<Uint8Array<ArrayBuffer>> {
    return this.module.extractPages(bytes, this.password, pages)
  }

  /** This file with the pages of another one behind its own. It is not that file yet: `replace` makes it so. */
  merge(added: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
    return this.module.mergePages(this.bytes, this.password, added)
  }

  /** Another file takes the place of this one. What has an origin index keeps it. */
  replace(bytes: Uint8Array<ArrayBuffer>): void {
    this.bytes = bytes
    this.module.replaceFile(bytes, this.password)
    for (const page of this.pages) page.forget()
    this.viewer?.fileRestarted?.()
  }

  /** Another file gets the protection that this one has. */
  protect(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
    return this.module.protect(bytes, this.password)
  }

  /** The module has opened the file. */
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

  /** Where pages stand now, by their origin indexes: links and the outline name those. */
  get placesOfPages(): ReadonlyMap<number, number> {
    return new Map(
      this.pages.flatMap(({ originIndex }, index) => (originIndex === undefined ? [] : [[originIndex, index]])),
    )
  }

  // Pictures

  /** The whole unturned page; undefined for one that the file doesn't have or can't draw. */
  getPagePicture(page: number, width?: number, height?: number, background = 0xffffff): HTMLCanvasElement | undefined {
    const entry = this.pages[page]
    if (entry?.originIndex === undefined) return undefined
    const size = this.limitedSize(width ?? entry.width, height ?? entry.height)
    const pixels = this.module.getPagePixmap(entry.originIndex, size.width, size.height, background)
    return pixels && toCanvas(pixels)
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

  /** Whether the pictures of its page show an annotation as the file has it, and where. */
  showAnnotation(originIndex: number, objectNumber: number, isShown: boolean, way?: Readonly<Matrix2D>): void {
    this.module.showAnnotation(originIndex, objectNumber, isShown, way)
    const pages = this.pages.flatMap((page, index) => (page.originIndex === originIndex ? index : []))
    this.viewer?.annotationsRepainted?.(pages)
  }

  /** The same for a field; without `shown`, as the file says. */
  showField(originIndex: number, objectNumber: number, shown?: ShownField): void {
    this.module.showField(originIndex, objectNumber, shown)
    const pages = this.pages.flatMap((page, index) => (page.originIndex === originIndex ? index : []))
    this.viewer?.formsRepainted?.(pages)
  }

  // Text

  /** Undefined until it is read; empty for a page without any. */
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

  /** The glyph at a point of the unturned page, in mm; `glyph` is -1 when there is none. */
  hitTestText(page: number, x: number, y: number): ReturnType<typeof hitText> {
    return hitText(this.readText(page), inPoints({ x, y }))
  }

  /** The nearest gap between two glyphs. A page without text has its beginning. */
  private positionAt(page: number, x: number, y: number): TextPosition {
    return { page, ...(gapAt(this.readText(page), inPoints({ x, y })) ?? { line: 0, glyph: beforeLine }) }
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

  /** A new selection begins there; with `extend`, the one that there is goes on to this place. */
  startSelection(page: number, x: number, y: number, extend = false): void {
    const place = this.positionAt(page, x, y)
    this.select({ start: extend ? (this.selection?.start ?? place) : place, end: place })
  }

  moveSelectionEnd(page: number, x: number, y: number): void {
    const end = this.positionAt(page, x, y)
    const start = this.selection?.start ?? end
    const { end: before } = this.selection ?? {}
    const isSame = before?.page === end.page && before.line === end.line && before.glyph === end.glyph
    if (!isSame) this.select({ start, end })
  }

  /** False when there is no word. */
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

  /** The text of all pages has to be read. */
  selectAll(): void {
    const last = this.pages.findLastIndex((_page, index) => (this.linesOf(index)?.length ?? 0) > 0)
    if (last < 0) return
    const first = this.pages.findIndex((_page, index) => (this.linesOf(index)?.length ?? 0) > 0)
    this.select({
      start: { page: first, line: 0, glyph: beforeLine },
      end: { page: last, line: this.linesOf(last)!.length - 1, glyph: behindLine },
    })
  }

  /** Whether a point of the unturned page, in mm, is on selected text or between its lines. */
  isSelectedAt(page: number, x: number, y: number): boolean {
    return this.selectedBoxes(page).some(({ x: left, y: top, width, height, direction: [c, s] = [1, 0] }) => {
      const [right, down] = [x - left, y - top]
      const [along, below] = [right * c + down * s, down * c - right * s]
      return along >= 0 && along <= width && below >= -height / 2 && below <= height * 1.5
    })
  }

  /** A rectangle for each selected line of a page, in mm of the unturned page. */
  selectedBoxes(page: number): readonly PageHighlight[] {
    const lines = this.hasSelection && this.linesOf(page)
    if (!this.selection || !lines) return []
    return Array.from(selectedLines(this.selection, page, lines), ({ line, from, to }) => boxOfGlyphs(line, from, to))
  }

  /** The same in points, for all pages. */
  get selectionQuads(): readonly { readonly page: number; readonly quads: readonly Quad[] }[] {
    return this.selectedPages.map(page => ({ page, quads: this.selectedBoxes(page).map(quadOf) }))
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

  /** What is selected on all pages. */
  get selectedText(): { readonly html: string; readonly text: string } {
    const plain = { text: '' }
    const html = this.selectedPages.map(page => this.getSelectedTextHtml(page, plain)).join('')
    return { html, text: plain.text.replace(/\n$/, '') }
  }
}

const inPoints = ({ x, y }: Point): Point => ({ x: x / millimetresPerPoint, y: y / millimetresPerPoint })

function toCanvas({ data, width, height }: Pixels): HTMLCanvasElement | undefined {
  const canvas = platform.createCanvas(width, height)
  canvas.getContext('2d', { alpha: false })?.putImageData(new ImageData(data, width, height), 0, 0)
  return canvas
}

/** Undefined when the bytes are no file that can be opened. One that is protected waits for its password. */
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

/** A wrong password changes nothing. */
export function openPdfFileWithPassword(file: CPdfFile, password: string): void {
  file.openWithPassword(password)
}
