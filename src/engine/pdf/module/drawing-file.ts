import type { PDFDocument } from '@cantoo/pdf-lib'
import { init, type WrappedPdfiumModule } from '@embedpdf/pdfium'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { changedFile, isEncrypted } from './changed-file'
import { type OpenFile, readLinks, readOutline } from './file-links'
import { LetterShapes, shapeSize } from './letter-shape'
import { limitMemory } from './memory-limit'
import { ModuleBitmap } from './module-bitmap'
import { ModuleHeap } from './module-heap'
import { PagePainting } from './page-painting'
import { writePageText } from './page-text-writer'
import type { RawFileUse } from './raw-file'
import type { RawObjects } from './raw-objects'
import { pdfAppearanceStates, pdfFileKind, PdfOpenResult } from './pdf-codes'
import {
  type Appearance,
  type Appearances,
  type ModulePage,
  type PagePiece,
  type PdfLink,
  type PdfOutlineEntry,
  type PdfRenderingModule,
  type Pixels,
  type PointRect,
  pointOnPage,
  type QuarterTurn,
  type Redaction,
  type ShownField,
} from './rendering-module'
import { readShownBox } from './shown-box'
import { SystemFonts } from './system-fonts'

/** Error number of the WebAssembly module for a missing or wrong password. */
const passwordError = 4
/**
 * Drawing flag for pixels in the order red, green, blue, alpha. On its own, it draws neither annotations nor fields.
 */
const pictureFlags = 0x10
/** Drawing flag that includes annotations. */
const annotationsFlag = 0x01
/** Drawing flag that selects the annotations for printing instead of those for the screen. */
const printedFlag = 0x800
/** Number of the annotation type of form fields in the WebAssembly module. */
const widgetSubtype = 20
const linkSubtype = 2
const hiddenFlag = 0x02
/** Annotation flag for annotations that are printed. */
const printFlag = 0x04
/** Annotation flags that keep an annotation off the screen. */
const hiddenFlags = hiddenFlag | 0x20
/** Number of pages that stay loaded, because pages are usually drawn several times. */
const mostLoadedPages = 6
const mostPages = 100_000
/** Stands for the whole file where `guarded` expects a page index. */
const wholeFile = -1

/** Starts the module that reads and draws PDF files. One module serves all files. */
export async function startModule(wasmBinary: Uint8Array<ArrayBuffer>): Promise<WrappedPdfiumModule> {
  const module = await init({ wasmBinary: wasmBinary.buffer })
  limitMemory(module.pdfium.wasmExports.memory)
  module.PDFiumExt_Init()
  return module
}

/** A PDF file that is read and drawn by the WebAssembly module. */
export class CDrawingFile implements PdfRenderingModule, OpenFile {
  module: WrappedPdfiumModule
  heap: ModuleHeap
  onRestart: PdfRenderingModule['onRestart'] = undefined
  onMissingFont: PdfRenderingModule['onMissingFont'] = undefined
  onRepaintPages: PdfRenderingModule['onRepaintPages'] = undefined
  onRepaintAnnotations: PdfRenderingModule['onRepaintAnnotations'] = undefined
  onRepaintForms: PdfRenderingModule['onRepaintForms'] = undefined
  onUpdateStatistics: PdfRenderingModule['onUpdateStatistics'] = undefined
  isPunctuation: PdfRenderingModule['isPunctuation'] = undefined
  /** Handle of the document in the WebAssembly module, or 0 if no file is open. */
  handle = 0
  pageCount = 0
  isProtected = false
  /**
   * Whether the file's table of object positions is wrong. The WebAssembly module can still find the objects, but
   * changes can't be appended.
   */
  private isDamaged = false
  private pages: readonly ModulePage[] = []
  /**
   * Address of the file's bytes in the WebAssembly module's memory. They must stay there as long as the file is open.
   */
  private dataAt = 0
  private bytes: Uint8Array<ArrayBuffer> = new Uint8Array()
  /** Module handles of the loaded pages, by page index. The most recently used page is last. */
  private readonly loaded = new Map<number, number>()
  private objects: RawObjects | undefined = undefined
  private readonly failedPages = new Set<number>()
  /** Pictures that are being drawn in steps. */
  private readonly paintings = new Set<PagePainting>()
  /** Whether annotations are shown, by page and object number, as set with `showAnnotation`. */
  private readonly shownAnnotations = new Map<number, Map<number, boolean>>()
  /**
   * Transformations of the annotations that are shown in a different place than in the file, by page and object number.
   */
  private readonly movedAnnotations = new Map<number, Map<number, Readonly<Matrix2D>>>()
  /** Fields that are shown differently than in the file, by page and object number, as set with `showField`. */
  private readonly shownFields = new Map<number, Map<number, ShownField>>()
  /** Pages whose entries in `shownAnnotations` haven't been passed to the WebAssembly module yet. */
  private readonly outdatedPages = new Set<number>()
  /** Original flags of the annotations that are currently hidden, by object number. */
  private readonly hiddenFlags = new Map<number, number>()
  private readonly startAnother: (() => Promise<WrappedPdfiumModule>) | undefined

  /** `startAnother` starts a new module that replaces this one after a crash. */
  constructor(module: WrappedPdfiumModule, startAnother?: () => Promise<WrappedPdfiumModule>) {
    this.module = module
    this.heap = new ModuleHeap(module)
    this.startAnother = startAnother
  }

  loadFromData(bytes: Uint8Array<ArrayBuffer>): number {
    this.close()
    this.bytes = bytes
    this.dataAt = this.heap.store(bytes)
    return this.load('')
  }

  loadFromDataWithPassword(password: string): number {
    return this.load(password)
  }

  replaceFile(bytes: Uint8Array<ArrayBuffer>, password: string): void {
    this.closeDocument()
    this.bytes = bytes
    this.dataAt = this.heap.store(bytes)
    this.load(password)
  }

  private load(password: string): number {
    return this.guarded(wholeFile, () => this.loadUnguarded(password)) ?? PdfOpenResult.Failed
  }

  private loadUnguarded(password: string): number {
    const { module, dataAt, bytes } = this
    SystemFonts.of(module).onMissing = letter => this.onMissingFont?.(letter)
    this.handle = module.FPDF_LoadMemDocument(dataAt, bytes.length, password)
    if (this.handle === 0) {
      return module.FPDF_GetLastError() === passwordError ? PdfOpenResult.NeedsPassword : PdfOpenResult.Failed
    }
    this.hiddenFlags.clear()
    for (const page of this.shownAnnotations.keys()) this.outdatedPages.add(page)
    this.pages = this.readPages()
    this.pageCount = this.pages.length
    this.isProtected = isEncrypted(this, this.handle, dataAt, bytes.length)
    this.isDamaged = !module.FPDF_DocumentHasValidCrossReferenceTable(this.handle)
    if (this.pageCount > 0) return PdfOpenResult.Opened
    this.close()
    return PdfOpenResult.Failed
  }

  close(): void {
    this.closeDocument()
    this.dataAt = this.pageCount = 0
    this.objects = undefined
    this.bytes = new Uint8Array()
    this.failedPages.clear()
    this.shownAnnotations.clear()
    this.movedAnnotations.clear()
    this.shownFields.clear()
    this.outdatedPages.clear()
  }

  private closeDocument(): void {
    for (const painting of [...this.paintings]) painting.close()
    this.closePages(0)
    if (this.handle !== 0) this.module.FPDF_CloseDocument(this.handle)
    this.heap.free(this.dataAt)
    this.handle = 0
  }

  /**
   * Runs `ask`, which uses a page or the whole file. Returns undefined if no file is open or if the WebAssembly module
   * crashes. After a crash, its memory is unusable: a new module takes over the file, and the page that caused the
   * crash stays empty.
   */
  private guarded<Result>(page: number, ask: () => Result): Result | undefined {
    if (this.dataAt === 0 || this.failedPages.has(page)) return undefined
    try {
      return ask()
    } catch (cause) {
      if (!(cause instanceof WebAssembly.RuntimeError || cause instanceof RangeError)) throw cause
      if (page !== wholeFile) this.failedPages.add(page)
      for (const painting of this.paintings) painting.lose()
      this.paintings.clear()
      this.loaded.clear()
      this.handle = this.dataAt = 0
      void this.restart()
      return undefined
    }
  }

  private async restart(): Promise<void> {
    const { bytes } = this
    const module = await this.startAnother?.()
    // The file may have been closed in the meantime.
    if (!module || this.bytes !== bytes) return
    this.module = module
    this.heap = new ModuleHeap(module)
    this.dataAt = this.heap.store(bytes)
    this.onRestart?.()
  }

  getType(): number {
    return pdfFileKind
  }

  // Pages

  getPages(): readonly ModulePage[] {
    return this.pages
  }

  private readPages(): readonly ModulePage[] {
    const { module, heap, handle } = this
    const pages: ModulePage[] = []
    const count = Math.min(module.FPDF_GetPageCount(handle), mostPages)
    let existing = 0
    heap.using(8, at => {
      for (let originIndex = 0; originIndex < count; originIndex++) {
        const isKnown = module.EPDF_GetPageSizeByIndexNormalized(handle, originIndex, at)
        const [W = 0, H = 0] = isKnown ? heap.floats(at, 2) : []
        const turns = module.EPDF_GetPageRotationByIndex(handle, originIndex)
        pages.push({ W, H, Dpi: 72, originIndex, Rotate: ((((turns % 4) + 4) % 4) * 90) as QuarterTurn })
        if (isKnown) existing = pages.length
      }
    })
    // The file itself says how many pages it has, which can be far too many.
    return pages.slice(0, existing)
  }

  shownBox(page: number): PointRect {
    return readShownBox(this, this.handle, page)
  }

  /**
   * Returns the WebAssembly module's handle of a page, or 0 if the page can't be read. The page stays loaded until
   * enough others are used.
   */
  private pageHandle(index: number): number {
    const { loaded } = this
    const page = loaded.get(index) ?? this.loadPage(index)
    if (page === 0) return 0
    loaded.delete(index)
    loaded.set(index, page)
    this.closePages(mostLoadedPages)
    return page
  }

  private loadPage(index: number): number {
    return this.handle === 0 ? 0 : this.module.EPDF_LoadPageNormalized(this.handle, index, 0)
  }

  /** Closes the least recently used pages until only `count` are loaded. */
  private closePages(count: number): void {
    for (const [index, page] of this.loaded) {
      if (this.loaded.size <= count) return
      this.loaded.delete(index)
      this.module.FPDF_ClosePage(page)
    }
  }

  // Pictures

  getPagePixmap(page: number, width: number, height: number, background: number): Pixels | undefined {
    const { W, H } = this.pages[page] ?? {}
    const matrix = new Matrix2D(width / (W || 1), 0, 0, height / (H || 1))
    return this.getPagePiece(page, { width, height, matrix, background })
  }

  getPagePiece(
    page: number,
    { width, height, matrix, background, isPrinted = false, memory }: PagePiece,
  ): Pixels | undefined {
    return this.guarded(page, () => {
      const handle = this.pageHandle(page)
      if (handle === 0) return undefined
      this.hideAnnotations(page, handle)
      const { module } = this
      const flags = pictureFlags | annotationsFlag | (isPrinted ? printedFlag : 0)
      const paint = (bitmap: number, at: number) => {
        module.FPDF_RenderPageBitmapWithMatrix(bitmap, handle, at, at + 24, flags)
        this.paintMovedAnnotations(page, handle, bitmap, { matrix, isPrinted })
        this.paintFields(page, handle, bitmap, at, isPrinted)
        return true
      }
      return this.paint(width, height, matrix, 0xff000000 + background, paint, memory)
    })
  }

  startPainting(page: number, piece: PagePiece): PagePainting | undefined {
    return this.guarded(page, () => {
      const handle = this.pageHandle(page)
      const { W, H } = this.pages[page] ?? { W: 0, H: 0 }
      if (handle === 0) return undefined
      this.hideAnnotations(page, handle)
      // The module draws one picture of a loaded page at a time. Other pictures load the page again meanwhile.
      this.loaded.delete(page)
      const { matrix } = piece
      const painted = {
        handle,
        width: W,
        height: H,
        flags: pictureFlags | annotationsFlag,
        guard: <Result>(ask: () => Result) => this.guarded(page, ask),
        finish: (bitmap: number) => {
          this.paintMovedAnnotations(page, handle, bitmap, { matrix, isPrinted: false })
          this.withMatrix(matrix, piece, at => this.paintFields(page, handle, bitmap, at, false))
        },
        release: (painting: PagePainting) => {
          if (!this.paintings.delete(painting)) return
          if (this.loaded.has(page)) this.module.FPDF_ClosePage(handle)
          else this.loaded.set(page, handle)
        },
      }
      const painting = new PagePainting(this, painted, piece)
      this.paintings.add(painting)
      return painting
    })
  }

  private paintMovedAnnotations(
    page: number,
    handle: number,
    bitmap: number,
    { matrix, isPrinted }: Required<Pick<PagePiece, 'matrix' | 'isPrinted'>>,
  ): void {
    const { module, heap } = this
    for (const [objectNumber, transform] of this.movedAnnotations.get(page) ?? []) {
      const annotation = module.EPDFPage_GetAnnotByObjectNumber(handle, objectNumber)
      if (annotation === 0) continue
      // The page itself is drawn without this annotation because it is marked as hidden. The module draws no hidden
      // annotations, so the mark is removed for a moment.
      const flags = module.FPDFAnnot_GetFlags(annotation)
      module.FPDFAnnot_SetFlags(annotation, flags & ~hiddenFlags)
      heap.using(24, at => {
        if (isPrinted && (flags & printFlag) === 0) return
        const { a, b, c, d, e, f } = transform.copy().multiply(matrix)
        heap.floats(at, 6).set([a, b, c, d, e, f])
        module.EPDF_RenderAnnotBitmap(bitmap, handle, annotation, 0, at, pictureFlags)
      })
      module.FPDFAnnot_SetFlags(annotation, flags)
      module.FPDFPage_CloseAnnot(annotation)
    }
  }

  private paintFields(page: number, handle: number, bitmap: number, matrixAt: number, isPrinted: boolean): void {
    const { module } = this
    const shownFields = this.shownFields.get(page)
    if (module.FPDF_GetFormType(this.handle) <= 0) return
    const count = module.FPDFPage_GetAnnotCount(handle)
    for (let index = 0; index < count; index++) {
      const annotation = module.FPDFPage_GetAnnot(handle, index)
      if (annotation === 0) continue
      if (module.FPDFAnnot_GetSubtype(annotation) === widgetSubtype) {
        const flags = module.FPDFAnnot_GetFlags(annotation)
        const shown = shownFields?.get(module.EPDFAnnot_GetObjectNumber(annotation)) ?? {
          isOnScreen: (flags & hiddenFlags) === 0,
          isOnPaper: (flags & (hiddenFlag | printFlag)) === printFlag,
        }
        const paint = (): void =>
          void module.EPDF_RenderAnnotBitmap(bitmap, handle, annotation, 0, matrixAt, pictureFlags)
        if (isPrinted ? shown.isOnPaper : shown.isOnScreen) {
          // The module draws no hidden annotations.
          if (flags & hiddenFlags) module.FPDFAnnot_SetFlags(annotation, flags & ~hiddenFlags)
          if (shown.state === undefined) paint()
          else this.inState(annotation, shown.state, paint)
          if (flags & hiddenFlags) module.FPDFAnnot_SetFlags(annotation, flags)
        }
      }
      module.FPDFPage_CloseAnnot(annotation)
    }
  }

  /**
   * Creates a bitmap, calls `paint` with it and returns its pixels. `matrixAt` is the address of the six numbers of the
   * matrix, which are followed by the four of the clip rectangle.
   */
  private paint(
    width: number,
    height: number,
    matrix: Readonly<Matrix2D>,
    ground: number,
    paint: (bitmap: number, matrixAt: number) => boolean,
    memory?: Uint8ClampedArray<ArrayBuffer>,
  ): Pixels | undefined {
    const bitmap = ModuleBitmap.create(this, width, height, ground)
    try {
      const isPainted = bitmap && this.withMatrix(matrix, bitmap, at => paint(bitmap.handle, at))
      return isPainted ? bitmap.read(memory) : undefined
    } finally {
      bitmap?.free()
    }
  }

  /** Calls `step` with the address of the six numbers of a matrix, and the four of the rectangle of a whole picture. */
  private withMatrix<Result>(
    { a, b, c, d, e, f }: Readonly<Matrix2D>,
    { width, height }: Pick<Pixels, 'width' | 'height'>,
    step: (matrixAt: number) => Result,
  ): Result {
    const { heap } = this
    return heap.using(40, at => {
      heap.floats(at, 10).set([a, b, c, d, e, f, 0, 0, width, height])
      return step(at)
    })
  }

  showAnnotation(page: number, objectNumber: number, isShown: boolean, transform?: Readonly<Matrix2D>): void {
    const moved = this.movedAnnotations.get(page) ?? new Map<number, Readonly<Matrix2D>>()
    this.movedAnnotations.set(page, moved)
    if (isShown && transform) moved.set(objectNumber, transform)
    else moved.delete(objectNumber)
    const shown = this.shownAnnotations.get(page) ?? new Map<number, boolean>()
    this.shownAnnotations.set(page, shown)
    shown.set(objectNumber, isShown && !transform)
    this.outdatedPages.add(page)
  }

  showField(page: number, objectNumber: number, shown?: ShownField): void {
    const known = this.shownFields.get(page) ?? new Map<number, ShownField>()
    this.shownFields.set(page, known)
    if (shown) known.set(objectNumber, shown)
    else known.delete(objectNumber)
  }

  forgetPages(first: number): void {
    for (const known of [this.shownAnnotations, this.movedAnnotations, this.shownFields]) {
      for (const page of known.keys()) if (page >= first) known.delete(page)
    }
  }

  /** Changes the flags of annotations in the WebAssembly module so that it draws only those that should be shown. */
  private hideAnnotations(page: number, handle: number): void {
    if (!this.outdatedPages.delete(page)) return
    const { module, hiddenFlags: flagsBefore } = this
    for (const [objectNumber, isShown] of this.shownAnnotations.get(page) ?? []) {
      const before = flagsBefore.get(objectNumber)
      if (isShown === (before === undefined)) continue
      const annotation = module.EPDFPage_GetAnnotByObjectNumber(handle, objectNumber)
      if (annotation === 0) continue
      const flags = before ?? module.FPDFAnnot_GetFlags(annotation)
      module.FPDFAnnot_SetFlags(annotation, isShown ? flags : flags | hiddenFlag)
      if (isShown) flagsBefore.delete(objectNumber)
      else flagsBefore.set(objectNumber, flags)
      module.FPDFPage_CloseAnnot(annotation)
    }
  }

  getAppearance(page: number, objectNumber: number, width: number, height: number): Appearances | undefined {
    return this.guarded(page, () => this.paintAppearance(page, objectNumber, width, height))
  }

  private paintAppearance(page: number, objectNumber: number, width: number, height: number) {
    const { module, heap } = this
    const pageHandle = this.pageHandle(page)
    const annotation = pageHandle === 0 ? 0 : module.EPDFPage_GetAnnotByObjectNumber(pageHandle, objectNumber)
    if (annotation === 0) return undefined
    // The module draws no hidden annotations.
    const flags = module.FPDFAnnot_GetFlags(annotation)
    module.FPDFAnnot_SetFlags(annotation, flags & ~hiddenFlags)
    try {
      const rect = heap.using(16, at => {
        if (!module.FPDFAnnot_GetRect(annotation, at)) return undefined
        const [left = 0, top = 0, right = 0, bottom = 0] = heap.floats(at, 4)
        return {
          left: Math.min(left, right),
          top: Math.max(top, bottom),
          right: Math.max(left, right),
          bottom: Math.min(top, bottom),
        }
      })
      if (!rect || rect.right <= rect.left || rect.top <= rect.bottom) return undefined
      const corner = pointOnPage(this.shownBox(page), { x: rect.left, y: rect.top })
      const [scaleX, scaleY] = [width / (rect.right - rect.left), height / (rect.top - rect.bottom)]
      const matrix = new Matrix2D(scaleX, 0, 0, scaleY, -corner.x * scaleX, -corner.y * scaleY)
      const paintState = (state: number): Appearance | undefined => {
        const pixels = this.paint(width, height, matrix, 0, (bitmap, at) =>
          module.EPDF_RenderAnnotBitmap(bitmap, pageHandle, annotation, state, at, pictureFlags),
        )
        return pixels && { ...pixels, x: 0, y: 0 }
      }
      const checked = this.objects?.checkedStateOf(objectNumber)
      const paintStates = (state: number) => {
        if (checked === undefined) return paintState(state)
        const [Yes, Off] = [checked, 'Off'].map(name => this.inState(annotation, name, () => paintState(state)))
        return { Yes, Off }
      }
      return Object.fromEntries(pdfAppearanceStates.map((state, index) => [state, paintStates(index)]))
    } finally {
      module.FPDFAnnot_SetFlags(annotation, flags)
      module.FPDFPage_CloseAnnot(annotation)
    }
  }

  /** Calls `ask` while a check box or radio button temporarily has the state `name`. */
  private inState<Result>(annotation: number, name: string, ask: () => Result): Result {
    const { module, heap } = this
    const setState = (text: string) => heap.usingText(text, at => module.FPDFAnnot_SetStringValue(annotation, 'AS', at))
    const before = heap.readText(
      (at, length) => module.FPDFAnnot_GetStringValue(annotation, 'AS', at, length),
      'utf-16le',
    )
    setState(name)
    try {
      return ask()
    } finally {
      setState(before)
    }
  }

  // Text

  getPageText(page: number): Uint8Array<ArrayBuffer> {
    return this.guarded(page, () => this.readText(page, text => this.writeText(page, text))) ?? new Uint8Array()
  }

  /** Returns the text of a page with all its blanks, or an empty text if it can't be read. */
  readPlainText(page: number): string {
    const { FPDFText_CountChars: countOf, FPDFText_GetUnicode: codeOf } = this.module
    const read = (text: number): string =>
      Array.from({ length: countOf(text) }, (_, index) => String.fromCharCode(codeOf(text, index))).join('')
    return this.guarded(page, () => this.readText(page, read)) ?? ''
  }

  /**
   * Calls `read` with the WebAssembly module's number for the text of a page. The page is not kept loaded, because its
   * text is read only once. Returns undefined if the page has no text.
   */
  private readText<Result>(page: number, read: (text: number) => Result): Result | undefined {
    const { module, loaded } = this
    const known = loaded.get(page)
    const handle = known ?? this.loadPage(page)
    const text = handle === 0 ? 0 : module.FPDFText_LoadPage(handle)
    const result = text === 0 ? undefined : read(text)
    if (text !== 0) module.FPDFText_ClosePage(text)
    if (known === undefined && handle !== 0) module.FPDF_ClosePage(handle)
    return result
  }

  private writeText(page: number, text: number): Uint8Array<ArrayBuffer> {
    const { module, heap } = this
    const box = this.shownBox(page)
    const {
      FPDFText_GetUnicode: codeOf,
      FPDFText_GetLooseCharBox: boxOf,
      FPDFText_GetCharOrigin: originOf,
    } = module.pdfium.wasmExports
    const nowhere = { left: -box.left, top: box.top, right: -box.left, bottom: box.top }
    const found = { ...nowhere }
    return heap.using(16 + shapeSize, at => {
      let [numbers, coordinates] = [heap.floats(at, 4), heap.doubles(at, 2)]
      // The views are empty if the module has allocated more memory, which moves them.
      const renewViews = (): void => {
        if (numbers.length === 0) [numbers, coordinates] = [heap.floats(at, 4), heap.doubles(at, 2)]
      }
      const shapes = new LetterShapes(module, heap, text, at + 16)
      return writePageText({
        count: Math.max(module.FPDFText_CountChars(text), 0),
        codeAt: index => codeOf(text, index),
        isHyphenAt: index => module.FPDFText_IsHyphen(text, index) === 1,
        boxAt(index) {
          if (!boxOf(text, index, at)) return nowhere
          renewViews()
          found.left = numbers[0]! - box.left
          found.top = box.top - numbers[1]!
          found.right = numbers[2]! - box.left
          found.bottom = box.top - numbers[3]!
          return found
        },
        originAt(index) {
          const isKnown = originOf(text, index, at, at + 8)
          renewViews()
          return pointOnPage(box, isKnown ? { x: coordinates[0]!, y: coordinates[1]! } : { x: 0, y: 0 })
        },
        shapeAt: index => shapes.shapeAt(index),
      })
    })
  }

  getPageLinks(page: number): readonly PdfLink[] {
    const links = this.guarded(page, () => {
      const handle = this.pageHandle(page)
      return handle === 0 ? [] : readLinks(this, page, handle)
    })
    return links ?? []
  }

  getStructure(): readonly PdfOutlineEntry[] {
    return this.guarded(wholeFile, () => readOutline(this)) ?? []
  }

  // Objects

  async loadRaw(bytes: Uint8Array<ArrayBuffer>, password: string, use: RawFileUse): Promise<PDFDocument> {
    const { loadAnyFile } = await import('./raw-file')
    const isWrong = this.isDamaged && bytes === this.bytes
    return loadAnyFile(this, bytes, this.isProtected ? password : undefined, isWrong ? 'rewrite' : use)
  }

  async readObjects(password: string, next?: Uint8Array<ArrayBuffer>): ReturnType<PdfRenderingModule['readObjects']> {
    const { module, handle, pageCount, bytes } = this
    const pages = Array.from({ length: pageCount }, (_, page) => page)
    if (!next && module.FPDF_GetFormType(handle) <= 0 && !pages.some(page => this.hasAnnotations(page)))
      return undefined
    const raw = await this.loadRaw(next ?? bytes, password, 'read')
    const { RawObjects } = await import('./raw-objects')
    const objects = new RawObjects(raw)
    // The file may have been closed in the meantime.
    if (this.bytes === bytes) this.objects = objects
    return objects
  }

  /** Whether a page has annotations other than links. Links can't be changed, and `getPageLinks` reads them. */
  private hasAnnotations(page: number): boolean {
    const { module, handle } = this
    const count = module.EPDFPage_GetAnnotCountRaw(handle, page)
    for (let index = 0; index < count; index++) {
      const annotation = module.EPDFPage_GetAnnotRaw(handle, page, index)
      const isLink = annotation !== 0 && module.FPDFAnnot_GetSubtype(annotation) === linkSubtype
      if (annotation !== 0) module.FPDFPage_CloseAnnot(annotation)
      if (!isLink) return true
    }
    return false
  }

  getStartID(): number {
    return this.objects?.startId ?? 1
  }

  getInteractiveFormsStandardFonts(): readonly string[] {
    return []
  }

  getInteractiveFormsEmbeddedFonts(): readonly string[] {
    return [...(this.objects?.fonts.keys() ?? [])]
  }

  getFontByID(name: string): Uint8Array | undefined {
    return this.objects?.readFont(name)
  }

  addFont(letter: string, bytes: Uint8Array): void {
    SystemFonts.of(this.module).add(letter, bytes)
  }

  // Protection

  protect(bytes: Uint8Array<ArrayBuffer>, password: string): Uint8Array<ArrayBuffer> {
    const { module, handle } = this
    if (handle === 0) throw new Error('The file that says how to protect is not open')
    const permissions = module.FPDF_GetDocUserPermissions(handle)
    const ownerPassword = module.EPDF_IsOwnerUnlocked(handle) && password !== '' ? password : randomPassword()
    return changedFile(this, bytes, '', file => {
      if (!module.EPDF_SetEncryption(file, password, ownerPassword, permissions)) {
        throw new Error('The file could not be protected again')
      }
    })
  }

  async redact(
    bytes: Uint8Array<ArrayBuffer>,
    password: string,
    redactions: readonly Redaction[],
  ): Promise<Uint8Array<ArrayBuffer>> {
    const { redactPages } = await import('./redaction/redact-pages')
    const inFile = redactions.map(redaction => {
      const { left, top } = this.shownBox(redaction.page)
      const turn = (value: number, index: number): number => (index % 2 === 0 ? value + left : top - value)
      return { ...redaction, quads: redaction.quads.map(quad => quad.map(turn)) }
    })
    try {
      const redacted = await redactPages(this, bytes, password, inFile)
      return this.isProtected ? this.protect(redacted, password) : redacted
    } catch (cause) {
      // Large pictures can need more memory than is available, which crashes the module.
      this.guarded(wholeFile, () => {
        throw cause
      })
      throw cause
    }
  }

  rewrite(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
    return changedFile(this, bytes, '')
  }

  async extractPages(bytes: Uint8Array<ArrayBuffer>, password: string, pages: readonly number[]) {
    const { extractPages } = await import('./merge-pages')
    return this.rewrite(await extractPages(await this.loadRaw(bytes, password, 'rewrite'), pages))
  }

  async mergePages(bytes: Uint8Array<ArrayBuffer>, password: string, added: Uint8Array<ArrayBuffer>) {
    const { mergePages } = await import('./merge-pages')
    const { loadAnyFile } = await import('./raw-file')
    const raw = await this.loadRaw(bytes, password, 'append')
    const merged = await mergePages(raw, await loadAnyFile(this, added, '', 'rewrite'), this.pageCount)
    return this.isProtected ? this.protect(merged, password) : merged
  }
}

/** Returns an owner password that nobody needs to know. */
function randomPassword(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('')
}
