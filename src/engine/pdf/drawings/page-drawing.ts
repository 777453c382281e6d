import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { plainTextOf } from '../../common/clipboard/plain-text'
import { removeDrawing } from '../../common/drawing/control/commands/remove-drawings'
import { leaveDrawings } from '../../common/drawing/control/selection/selection'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
// The texts of drawings move with their pages.
import '../../word/drawings/word-drawing-rules'
import { drawingHolders, type PagePress, type PdfPageObject } from '../document/page-object'
import type { CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import type { PointRect } from '../module/rendering-module'
import { PdfDrawingDFH } from './drawing-dfh'
import type { PdfDrawings } from './pdf-drawings'

const nowhere: PointRect = { left: 0, top: 0, right: 0, bottom: 0 }

interface DrawingSource {
  readonly file: CPdfFile | undefined
  readonly originIndex: number
  readonly objectNumber: number
  readonly stored: string
  readonly level: number
}

/** A shape, picture, table or other drawing, as an object of a page. */
export class CPdfDrawing implements PdfPageObject {
  readonly classNumber = PdfDrawingDFH.Drawing
  readonly layer = 'drawings'
  readonly id: string
  page: CPdfPage | undefined = undefined
  /** The drawing itself. Undefined only while the object is read from another user's changes. */
  drawing: GraphicObjectBase | undefined = undefined
  level = 0
  isCovered = false
  /** State of the drawing in the opened file, or undefined if it is new. */
  source: DrawingSource | undefined = undefined
  /** Whether the drawing may differ from the one in the file. */
  isChanged = false
  /** Whether the page's own picture shows the drawing. */
  isDrawnByFile = false

  constructor(drawing?: GraphicObjectBase, id = objectRegistry.newId()) {
    this.id = id
    if (drawing) this.hold(drawing)
    objectRegistry.register(this)
  }

  private hold(drawing: GraphicObjectBase): void {
    this.drawing = drawing
    drawingHolders.set(drawing, this)
  }

  get bounds(): PointRect {
    return this.drawing ? boundsInPoints(this.drawing) : nowhere
  }

  getParagraphs(): readonly CParagraph[] {
    return this.drawing?.getParagraphs?.() ?? []
  }

  get shownText(): string {
    return plainTextOf(this.getParagraphs())
  }

  onDrawingChanged(): void {
    if (!this.page?.document?.isMeasuring) this.isChanged = true
  }

  get fileNumbers(): readonly number[] {
    return this.source ? [this.source.objectNumber] : []
  }

  get covers(): 'all' | undefined {
    return this.page && !this.isDrawnByFile ? 'all' : undefined
  }

  draw(renderer: RendererBase): void {
    if (!this.isDrawnByFile) this.drawing?.draw(renderer)
  }

  layOut(): void {
    const { drawing, page, source, isChanged } = this
    if (drawing) layOutOnPage(drawing, page)
    const usesTheme = drawing?.kind === 'chart' || drawing?.kind === 'smartArt'
    if (usesTheme && (!source || isChanged)) page?.document?.editor?.needThemeFonts()
    const isDrawnByFile = source !== undefined && page !== undefined && !isChanged && !this.isCovered
    if (!source || isDrawnByFile === this.isDrawnByFile) return
    this.isDrawnByFile = isDrawnByFile
    if (!isDrawnByFile && page) this.needFonts()
    source.file?.showAnnotation(source.originIndex, source.objectNumber, isDrawnByFile)
  }

  private get drawings(): PdfDrawings | undefined {
    return this.page?.document?.pageDrawings
  }

  hitTest(point: Point): boolean {
    return this.page !== undefined && this.drawings?.drawingAt(this.page, point) === this.drawing
  }

  press(press: PagePress): void {
    // The fonts may not be loaded yet, because the page's own picture has shown the drawing until now.
    if (this.isDrawnByFile) this.needFonts()
    if (this.page) this.drawings?.press(this.page, press)
  }

  private needFonts(): void {
    this.page?.document?.editor?.needFonts(this.getParagraphs())
  }

  drag(point: Point): void {
    if (this.page) this.drawings?.drag(this.page, point)
  }

  release(point: Point): void {
    if (this.page) this.drawings?.release(this.page, point)
  }

  deactivate(): void {
    if (this.drawings) leaveDrawings(this.drawings.controller)
  }

  remove(): void {
    if (this.drawings && this.drawing) removeDrawing(this.drawings.controller, this.drawing)
  }

  writeRecord(stream: MemoryStream): void {
    objectRegistry.writeReferences(stream, this.drawing ? [this.drawing] : [])
  }

  readRecord(stream: BinaryStreamReader): void {
    const [drawing] = objectRegistry.readReferences(stream)
    if (drawing instanceof GraphicObjectBase) this.hold(drawing)
  }
}

registerObjectClass(PdfDrawingDFH.Drawing, id => new CPdfDrawing(undefined, id))

/** Returns the area of a drawing with its outline, in points. */
export function boundsInPoints({ bounds, pen, kind }: GraphicObjectBase): PointRect {
  const reach = kind === 'tableFrame' ? tableReach : (pen?.w ?? 0) / emuPerPoint
  const [left, top, right, bottom] = [bounds.left, bounds.top, bounds.right, bounds.bottom].map(
    length => length / millimetresPerPoint,
  ) as [number, number, number, number]
  return { left: left - reach, top: top - reach, right: right + reach, bottom: bottom + reach }
}

const emuPerPoint = 12_700
/** Half the width of the line around a table, in points. This half is outside of the table. */
const tableReach = 1.5

/** Lays out a drawing, and updates the page number of the drawing, its members and its text. */
export function layOutOnPage(drawing: GraphicObjectBase, page: CPdfPage | undefined): void {
  drawing.recalculate()
  if (!page) return
  for (const shown of [drawing, ...leavesOf(drawing)]) {
    if (shown.page !== page.index) shown.moveTo(shown.x, shown.y, page.index)
  }
}
