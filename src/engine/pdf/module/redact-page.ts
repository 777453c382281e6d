/**
 * Takes out of a file what nobody may read: letters, pixels, paths, and what else holds the same words. What is only painted over, or
 * removed by appending, can still be read. Quads are in the file's own space, y upwards.
 */
import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { ModuleHeap } from './module-heap'
import { isolatePage } from './isolate-page'
import type { Redaction } from './rendering-module'
import { firstClippingMode } from './find-fragile-parts'
import { groupFragileParts } from './fragile-parts'

/** What the module calls its kinds of page objects. */
const PageObject = { Text: 1, Path: 2, Image: 3, Form: 5 } as const
/** Of path segments. */
const Segment = { Line: 0, Bezier: 1, Move: 2 } as const
const fillWinding = 2
/** So much of a line's height is left out at top and bottom at first, or the lines above and below would lose letters. */
const narrowed = 1 / 5
/** Turned marks are cut into upright boxes that are so many times smaller than high. */
const boxesInHeight = 3
const mostBoxes = 500
/** Of paths that become pictures. */
const dotsPerPoint = 300 / 72
const largestPicture = 4096
const mostOfBox = 4
const greyOfPatterns = 191
const whiteOfGradients = 255
/** So deep forms may stand in each other. */
const deepestForm = 10

interface RedactingModule {
  readonly module: WrappedPdfiumModule
  readonly heap: ModuleHeap
}

interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Answers the whole file, written anew and without protection. */
export async function redactPages(
  { module, heap }: RedactingModule,
  bytes: Uint8Array<ArrayBuffer>,
  password: string,
  redactions: readonly Redaction[],
): Promise<Uint8Array<ArrayBuffer>> {
  const pages = [...new Set(redactions.map(({ page }) => page))]
  const nameAll = (file: number): void => {
    for (const page of pages) withPage(module, file, page, handle => nameObjects({ module, heap }, handle))
  }
  let isFragile = false
  let named = withFile({ module, heap }, bytes, password, file => {
    isFragile = redactions.some(redaction =>
      readPage(module, file, redaction.page, page =>
        new PageRedaction({ module, heap, file }, page, redaction).hasFragileParts(),
      ),
    )
    if (!isFragile) nameAll(file)
    if (module.EPDF_IsEncrypted(file)) module.EPDF_RemoveEncryption(file)
  })
  if (isFragile) named = withFile({ module, heap }, await groupFragileParts(named, pages), '', nameAll)
  const own = await isolatePage(named, redactions)
  const redacted = withFile({ module, heap }, own, '', file => {
    for (const redaction of redactions) {
      withPage(module, file, redaction.page, page => new PageRedaction({ module, heap, file }, page, redaction).run())
    }
  })
  // Pictures that were cut twice stand there as they were in between, too. What nothing leads to is only left out by the next writing.
  return withFile({ module, heap }, redacted, '', () => {})
}

/** Opens the file, changes it and writes all of it again. */
function withFile(
  { module, heap }: RedactingModule,
  bytes: Uint8Array<ArrayBuffer>,
  password: string,
  change: (file: number) => void,
): Uint8Array<ArrayBuffer> {
  const at = heap.store(bytes)
  const file = module.FPDF_LoadMemDocument(at, bytes.length, password)
  const writer = module.PDFiumExt_OpenFileWriter()
  try {
    if (file === 0) throw new Error('The file could not be redacted')
    change(file)
    module.PDFiumExt_SaveAsCopy(file, writer)
    const size = module.PDFiumExt_GetFileWriterSize(writer)
    if (size <= 0) throw new Error('The redacted file could not be written')
    return heap.using(size, to => {
      module.PDFiumExt_GetFileWriterData(writer, to, size)
      return heap.copy(to, size)
    })
  } finally {
    module.PDFiumExt_CloseFileWriter(writer)
    if (file !== 0) module.FPDF_CloseDocument(file)
    heap.free(at)
  }
}

function readPage<T>(module: WrappedPdfiumModule, file: number, index: number, read: (page: number) => T): T {
  const page = module.EPDF_LoadPageNormalized(file, index, 0)
  if (page === 0) throw new Error('A page could not be redacted')
  try {
    return read(page)
  } finally {
    module.FPDF_ClosePage(page)
  }
}

function withPage(module: WrappedPdfiumModule, file: number, index: number, change: (page: number) => void): void {
  readPage(module, file, index, page => {
    change(page)
    if (!module.FPDFPage_GenerateContent(page)) throw new Error('A redacted page could not be written')
  })
}

/** Pictures and forms that have changed get a name of their own on the page, though others show the same. */
function nameObjects({ module, heap }: RedactingModule, page: number): void {
  heap.using(matrixSize, at => {
    for (let index = 0; index < module.FPDFPage_CountObjects(page); index++) {
      const object = module.FPDFPage_GetObject(page, index)
      const type = module.FPDFPageObj_GetType(object)
      if (type !== PageObject.Image && type !== PageObject.Form) continue
      if (module.FPDFPageObj_GetMatrix(object, at)) module.FPDFPageObj_SetMatrix(object, at)
    }
  })
}

const matrixSize = 24
/** A format of bitmaps. */
const withAlpha = 4

interface OpenedFile extends RedactingModule {
  readonly file: number
}

class PageRedaction {
  private readonly module: WrappedPdfiumModule
  private readonly heap: ModuleHeap
  private readonly file: number
  private readonly page: number
  private readonly redaction: Redaction
  private readonly boxes: readonly Box[]

  constructor({ module, heap, file }: OpenedFile, page: number, redaction: Redaction) {
    this.module = module
    this.heap = heap
    this.file = file
    this.page = page
    this.redaction = redaction
    this.boxes = redaction.quads.flatMap(boxesOf)
  }

  /** Whether letters are a clip anywhere on the page, or something can be filled with a pattern. */
  hasFragileParts(): boolean {
    return this.objectsOf([PageObject.Text, PageObject.Path, PageObject.Form]).some(object =>
      this.module.FPDFPageObj_GetType(object) === PageObject.Form
        ? this.isTextClip(object)
        : this.isClippingText(object) || this.canHaveGradient(object),
    )
  }

  run(): void {
    this.whileInactive(this.objectsOf([PageObject.Text]), () => this.drawAnew(object => this.hasTextClip(object)))
    this.drawAnew(object => this.isSlantedPicture(object))
    for (const image of this.objectsOf([PageObject.Image], object => this.isUnderMark(object))) this.joinMask(image)
    this.redactTexts()
    const texts = this.objectsOf([PageObject.Text])
    this.whileInactive(texts, () => {
      this.redact(this.boxes)
      this.drawAnew(object => this.isCut(object))
    })
    for (const quad of this.redaction.quads) this.cover(quad)
  }

  /** Letters that a mark only touches belong to other lines. How much that is depends on how large they are. */
  private redactTexts(): void {
    const isMeant = (object: number): boolean => this.isUnderMark(object)
    const sizes = new Set(this.objectsOf([PageObject.Text], isMeant).map(text => this.sizeOfText(text)))
    for (const size of sizes) {
      // Letters that have stayed stand in new objects by now.
      const others = this.objectsOf([PageObject.Text, PageObject.Path, PageObject.Image], isMeant).filter(
        object => this.module.FPDFPageObj_GetType(object) !== PageObject.Text || this.sizeOfText(object) !== size,
      )
      this.whileInactive(others, () => this.redact(this.boxes.map(box => narrow(box, size))))
    }
  }

  /** In whole points, at least 1. */
  private sizeOfText(text: number): number {
    const { module, heap } = this
    return heap.using(matrixSize + 4, at => {
      const isKnown = module.FPDFPageObj_GetMatrix(text, at) && module.FPDFTextObj_GetFontSize(text, at + matrixSize)
      const [, , c = 0, d = 0, , , size = 0] = heap.floats(at, 7)
      return isKnown ? Math.max(Math.round(size * Math.hypot(c, d)), 1) : 1
    })
  }

  /** False when there was nothing to take, which is no failure. */
  private redact(boxes: readonly Box[]): void {
    const { module, heap, page } = this
    if (boxes.length === 0) return
    heap.using(boxes.length * quadSize, at => {
      boxes.forEach(({ left, top, right, bottom }, index) =>
        heap.floats(at + index * quadSize, 8).set([left, top, right, top, left, bottom, right, bottom]),
      )
      module.EPDFText_RedactInQuads(page, at, boxes.length, true, false)
    })
  }

  /** What a mask hides of a picture becomes clear in the picture itself: masks of another size or kind would be lost. */
  private joinMask(image: number): void {
    const { module, heap } = this
    heap.using(matrixSize + 8, at => {
      const sizeAt = at + matrixSize
      if (!module.FPDFPageObj_GetMatrix(image, at)) return
      if (!module.FPDFImageObj_GetImagePixelSize(image, sizeAt, sizeAt + 4)) return
      const matrix = heap.floats(at, 6).slice()
      const [a = 0, b = 0, c = 0, d = 0] = matrix
      const [across = 0, down = 0] = heap.ints(sizeAt, 2)
      // The mask of a scanned text is finer than its colours.
      const wanted = Math.min(Math.max(Math.hypot(a, b), Math.hypot(c, d)) * dotsPerPoint, largestPicture)
      const finer = Math.max(Math.ceil(wanted / Math.max(across, down, 1)), 1)
      const [width, height] = [across * finer, down * finer]
      heap.floats(at, 6).set([width, 0, 0, height, 0, 0])
      module.FPDFPageObj_SetMatrix(image, at)
      const bitmap = module.FPDFImageObj_GetRenderedBitmap(this.file, this.page, image)
      heap.floats(at, 6).set(matrix)
      module.FPDFPageObj_SetMatrix(image, at)
      if (bitmap === 0) return
      if (this.hasClearPixels(bitmap)) module.FPDFImageObj_SetBitmap(0, 0, image, bitmap)
      module.FPDFBitmap_Destroy(bitmap)
    })
  }

  private hasClearPixels(bitmap: number): boolean {
    const { module, heap } = this
    if (module.FPDFBitmap_GetFormat(bitmap) !== withAlpha) return false
    const length = module.FPDFBitmap_GetStride(bitmap) * module.FPDFBitmap_GetHeight(bitmap)
    return heap.ints(module.FPDFBitmap_GetBuffer(bitmap), length / 4).some(pixel => pixel >>> 24 !== 255)
  }

  private isClippingText(object: number): boolean {
    const { module } = this
    const isText = module.FPDFPageObj_GetType(object) === PageObject.Text
    return isText && module.FPDFTextObj_GetTextRenderMode(object) >= firstClippingMode
  }

  /** A form of letters and what they clip. Changed, it would lose the clip: it stays as it is, or becomes a picture with its letters. */
  private isTextClip(object: number): boolean {
    return this.partsOf(object).some(part => this.isClippingText(part))
  }

  private hasTextClip(object: number, depth = 0): boolean {
    const isInside = (): boolean => this.partsOf(object).some(part => this.hasTextClip(part, depth + 1))
    return this.isTextClip(object) || (depth < deepestForm && isInside())
  }

  /** Of a form. */
  private partsOf(object: number): readonly number[] {
    const { module } = this
    if (module.FPDFPageObj_GetType(object) !== PageObject.Form) return []
    return Array.from({ length: module.FPDFFormObj_CountObjects(object) }, (_, index) =>
      module.FPDFFormObj_GetObject(object, index),
    )
  }

  /** On the page, and in the forms there, but for those that letters clip. */
  private objectsOf(types: readonly number[], isMeant: (object: number) => boolean = () => true): readonly number[] {
    const { module, page } = this
    const found: number[] = []
    const look = (object: number, depth: number): void => {
      const own = module.FPDFPageObj_GetType(object)
      if (types.includes(own)) found.push(object)
      if (depth > deepestForm || this.isTextClip(object)) return
      for (const part of this.partsOf(object)) look(part, depth + 1)
    }
    for (let index = 0; index < module.FPDFPage_CountObjects(page); index++) {
      const object = module.FPDFPage_GetObject(page, index)
      if (isMeant(object)) look(object, 0)
    }
    return found
  }

  private whileInactive(objects: readonly number[], step: () => void): void {
    const { module } = this
    for (const object of objects) module.FPDFPageObj_SetIsActive(object, false)
    try {
      step()
    } finally {
      for (const object of objects) module.FPDFPageObj_SetIsActive(object, true)
    }
  }

  /** These objects of the page become pictures without what is covered. */
  private drawAnew(isMeant: (object: number) => boolean): void {
    const { module, page } = this
    for (let index = module.FPDFPage_CountObjects(page) - 1; index >= 0; index--) {
      const object = module.FPDFPage_GetObject(page, index)
      if (this.isUnderMark(object) && isMeant(object)) this.replaceByPicture(object, index)
    }
  }

  /** It would lose all that stands in the box around a mark, as the picture sees it. */
  private isSlantedPicture(object: number): boolean {
    const { module, heap } = this
    if (module.FPDFPageObj_GetType(object) !== PageObject.Image) return false
    return heap.using(matrixSize, at => {
      if (!module.FPDFPageObj_GetMatrix(object, at)) return false
      const [a = 0, b = 0, c = 0, d = 0] = heap.floats(at, 6)
      return Math.min(Math.abs(a) + Math.abs(d), Math.abs(b) + Math.abs(c)) > slanted
    })
  }

  /** Paths that only reach under a mark are still there whole, unless they are lines or boxes. */
  private isCut(object: number): boolean {
    const type = this.module.FPDFPageObj_GetType(object)
    return type === PageObject.Path ? !this.isPlain(object) : type === PageObject.Form && this.hasCutPath(object, 0)
  }

  private hasCutPath(form: number, depth: number): boolean {
    const { module } = this
    // Where a form puts its paths, only the form knows.
    return (
      depth < deepestForm &&
      this.partsOf(form).some(object => {
        const type = module.FPDFPageObj_GetType(object)
        return type === PageObject.Path
          ? !this.isPlain(object)
          : type === PageObject.Form && this.hasCutPath(object, depth + 1)
      })
    )
  }

  private boundsOf(object: number): Box | undefined {
    const { module, heap } = this
    return heap.using(16, at => {
      if (!module.FPDFPageObj_GetBounds(object, at, at + 4, at + 8, at + 12)) return undefined
      const [left = 0, bottom = 0, right = 0, top = 0] = heap.floats(at, 4)
      return { left, top, right, bottom }
    })
  }

  private isUnderMark(object: number): boolean {
    const bounds = this.boundsOf(object)
    return bounds !== undefined && this.boxes.some(box => overlaps(box, bounds))
  }

  /** Level and upright lines tell nothing, nor do boxes. */
  private isPlain(path: number): boolean {
    const { module, heap } = this
    if (this.canHavePattern(path)) return false
    return heap.using(8, at => {
      let [x, y, lines] = [0, 0, 0]
      for (let index = 0; index < module.FPDFPath_CountSegments(path); index++) {
        const segment = module.FPDFPath_GetPathSegment(path, index)
        const type = module.FPDFPathSegment_GetType(segment)
        if (type === Segment.Bezier || !module.FPDFPathSegment_GetPoint(segment, at, at + 4)) return false
        const [nextX = 0, nextY = 0] = heap.floats(at, 2)
        const isLevel = Math.abs(nextX - x) < straight || Math.abs(nextY - y) < straight
        lines = type === Segment.Line ? lines + 1 : 0
        if (lines > mostOfBox || (lines > 0 && !isLevel)) return false
        ;[x, y] = [nextX, nextY]
      }
      return true
    })
  }

  /** Patterns can hold pictures and words. The module calls all of them grey; a box that is no more than that looks the same as a picture. */
  private canHavePattern(path: number): boolean {
    const { module } = this
    return this.isAllOf(path, module.FPDFPageObj_GetFillColor, greyOfPatterns)
  }

  /** The module calls those white. */
  private canHaveGradient(object: number): boolean {
    const { module } = this
    return [module.FPDFPageObj_GetFillColor, module.FPDFPageObj_GetStrokeColor].some(read =>
      this.isAllOf(object, read, whiteOfGradients),
    )
  }

  private isAllOf(object: number, read: WrappedPdfiumModule['FPDFPageObj_GetFillColor'], value: number): boolean {
    const { heap } = this
    return heap.using(16, at => {
      const isKnown = read(object, at, at + 4, at + 8, at + 12)
      return !isKnown || heap.ints(at, 3).every(part => part === value)
    })
  }

  private replaceByPicture(object: number, index: number): void {
    const { module, heap, page } = this
    const bounds = this.boundsOf(object)
    if (!bounds) return
    const [across, down] = [bounds.right - bounds.left, bounds.top - bounds.bottom]
    const dots = Math.min(dotsPerPoint, largestPicture / Math.max(across, down, 1))
    const [width, height] = [Math.max(1, Math.ceil(across * dots)), Math.max(1, Math.ceil(down * dots))]
    const bitmap = module.FPDFBitmap_Create(width, height, 1)
    if (bitmap === 0) throw new Error('There is no memory left to redact')
    try {
      module.FPDFBitmap_FillRect(bitmap, 0, 0, width, height, 0)
      this.alone(object, () => this.paint(bitmap, bounds, width, height, dots))
      for (const box of this.boxes) {
        const [left, top] = [Math.floor((box.left - bounds.left) * dots), Math.floor((bounds.top - box.top) * dots)]
        const [right, bottom] = [
          Math.ceil((box.right - bounds.left) * dots),
          Math.ceil((bounds.top - box.bottom) * dots),
        ]
        const from = { x: Math.max(0, left), y: Math.max(0, top) }
        const [wide, high] = [Math.min(right, width) - from.x, Math.min(bottom, height) - from.y]
        if (wide > 0 && high > 0) module.FPDFBitmap_FillRect(bitmap, from.x, from.y, wide, high, 0)
      }
      const image = module.FPDFPageObj_NewImageObj(this.file)
      if (image !== 0) {
        module.FPDFImageObj_SetBitmap(0, 0, image, bitmap)
        heap.using(matrixSize, at => {
          heap.floats(at, 6).set([across, 0, 0, down, bounds.left, bounds.bottom])
          module.FPDFPageObj_SetMatrix(image, at)
        })
        module.FPDFPage_InsertObjectAtIndex(page, image, index)
      }
      if (this.keepTexts(object)) return
      module.FPDFPage_RemoveObject(page, object)
      module.FPDFPageObj_Destroy(object)
    } finally {
      module.FPDFBitmap_Destroy(bitmap)
    }
  }

  /** Those of a form stay, above the picture of all else. False when there are none. */
  private keepTexts(object: number, depth = 0): boolean {
    const { module } = this
    const type = module.FPDFPageObj_GetType(object)
    if (type !== PageObject.Form || depth > deepestForm) return type === PageObject.Text
    if (this.isTextClip(object)) return false
    for (const inner of this.partsOf(object).toReversed()) {
      if (this.keepTexts(inner, depth + 1)) continue
      if (module.FPDFFormObj_RemoveObject(object, inner)) module.FPDFPageObj_Destroy(inner)
    }
    return module.FPDFFormObj_CountObjects(object) > 0
  }

  /** Nothing else is on the page meanwhile. */
  private alone(object: number, step: () => void): void {
    const { module, page } = this
    const others = Array.from({ length: module.FPDFPage_CountObjects(page) }, (_, index) =>
      module.FPDFPage_GetObject(page, index),
    ).filter(other => other !== object)
    this.whileInactive(others, step)
  }

  private paint(bitmap: number, bounds: Box, width: number, height: number, dots: number): void {
    const { module, heap, page, file, redaction } = this
    heap.using(40, at => {
      const isCropped = module.EPDF_GetPageBoxByIndex(file, redaction.page, 1, at)
      if (!isCropped) module.EPDF_GetPageBoxByIndex(file, redaction.page, 0, at)
      const [left = 0, top = 0] = heap.floats(at, 2)
      const corner = [(left - bounds.left) * dots, (bounds.top - top) * dots] as const
      heap.floats(at, 10).set([dots, 0, 0, dots, ...corner, 0, 0, width, height])
      module.FPDF_RenderPageBitmapWithMatrix(bitmap, page, at, at + matrixSize, 0)
    })
  }

  /** What stood there is covered in the colour of the mark. */
  private cover([x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0]: readonly number[]): void {
    const { module, page } = this
    const [red, green, blue] = this.redaction.color
    const path = module.FPDFPageObj_CreateNewPath(x1, y1)
    module.FPDFPath_LineTo(path, x2, y2)
    module.FPDFPath_LineTo(path, x4, y4)
    module.FPDFPath_LineTo(path, x3, y3)
    module.FPDFPath_Close(path)
    module.FPDFPageObj_SetFillColor(path, red, green, blue, 255)
    module.FPDFPath_SetDrawMode(path, fillWinding, false)
    module.FPDFPage_InsertObject(page, path)
  }
}

const quadSize = 32
/** In points: what differs by less is level. */
const straight = 0.05
/** Pictures that lean by less lose hardly more than they have to. */
const slanted = 1

const overlaps = (one: Box, other: Box): boolean =>
  one.left < other.right && one.right > other.left && one.bottom < other.top && one.top > other.bottom

function narrow({ left, top, right, bottom }: Box, textSize: number): Box {
  const margin = Math.min(top - bottom, textSize) * narrowed
  return { left, right, top: top - margin, bottom: bottom + margin }
}

/** One upright box, or many small ones along a turned quad. */
export function boxesOf(quad: readonly number[]): readonly Box[] {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] = quad
  const around = (xs: readonly number[], ys: readonly number[]): Box => ({
    ...{ left: Math.min(...xs), right: Math.max(...xs), top: Math.max(...ys), bottom: Math.min(...ys) },
  })
  const whole = around([x1, x2, x3, x4], [y1, y2, y3, y4])
  if (Math.abs(y1 - y2) < straight || Math.abs(x1 - x2) < straight) return [whole]
  const [length, height] = [Math.hypot(x2 - x1, y2 - y1), Math.hypot(x3 - x1, y3 - y1)]
  const side = Math.max(height / boxesInHeight, Math.sqrt((length * height) / mostBoxes), straight)
  const [columns, rows] = [Math.ceil(length / side), Math.ceil(height / side)]
  const at = (column: number, row: number): readonly [number, number] => {
    const [along, down] = [column / columns, row / rows]
    return [x1 + (x2 - x1) * along + (x3 - x1) * down, y1 + (y2 - y1) * along + (y3 - y1) * down]
  }
  return Array.from({ length: columns * rows }, (_, index) => {
    const [column, row] = [index % columns, Math.floor(index / columns)]
    const corners = [at(column, row), at(column + 1, row), at(column, row + 1), at(column + 1, row + 1)]
    return around(
      corners.map(([x]) => x),
      corners.map(([, y]) => y),
    )
  })
}
