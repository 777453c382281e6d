/*
 * Holds one page of an open document: its size and rotation come from the file's entry, and the
 * objects painted over it are kept in three layers. Changes to a layer go through
 * `pageObjectLists`, whose insert and remove callbacks set the object's `page`, count a comment
 * change and report the object to the document. The document collects reported objects until
 * `showChanges` lays them out and repaints them. Drawings use the page as their parent and reach
 * their page object through `drawingHolders`. `writeRecord` and `readRecord` save and restore a
 * page and must agree on the order of values.
 */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { millimetresPerPixel } from '../../common/base/constants/units'
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import type { HistoryTarget } from '../../common/base/history/change'
import { lazy } from '../../common/base/lazy'
import { ofClass, registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import type { ColorContext } from '../../common/drawing/format/colors'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import type { DrawingParent } from '../../common/drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { OwnLine } from '../../common/graphics/shape-painter'
import type { ViewPort } from '../../common/page/view-port'
import { levelIndexes } from '../../word/text/props/levels'
import { CParagraphProps } from '../../word/text/props/paragraph-props'
import { CRunProps } from '../../word/text/props/run-props'
import { CTextListStyle } from '../../word/text/styles/text-list-style'
import { PdfFilePage } from '../file/pdf-file'
import type { QuarterTurn } from '../module/rendering-module'
import { drawingHolders, isPageObject, pageLayers, type PageLayer, type PdfPageObject } from './page-object'
import { nextLevel } from './page-stack'
import { PdfDFH } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'

/**
 * At 72 dots per inch a dot is one point, so the `W` and `H` passed beside this value are in
 * points, as `width` and `height` are.
 */
const pointsPerInch = 72

/** A page of a PDF file with the objects that are painted over its own picture. */
export class CPdfPage implements RecordedObject, HistoryTarget, DrawingParent {
  readonly classNumber = PdfDFH.Page
  readonly drawingParentKind = 'pdfPage'
  readonly id: string
  document: CPdfDocument | undefined = undefined
  /** Index in the document, or -1 if the page is in none. */
  index = -1
  /** The page as the file describes it. */
  entry: PdfFilePage
  /** Objects of each layer. Use `pageObjectLists` to change them. */
  readonly objects: Readonly<Record<PageLayer, PdfPageObject[]>> = { fields: [], annotations: [], drawings: [] }

  /**
   * A new page draws a fresh id. The factory registered below passes a known id instead, so that
   * references to the page still find it.
   */
  constructor(entry: PdfFilePage, id = objectRegistry.newId()) {
    this.id = id
    this.entry = entry
    objectRegistry.register(this)
  }

  /** Width of the unrotated page, in points. */
  get width(): number {
    return this.entry.width
  }

  /** Height of the unrotated page, in points. */
  get height(): number {
    return this.entry.height
  }

  get rotation(): QuarterTurn {
    return this.entry.rotation
  }

  /** Zoom of the view, where 1 is 100 %. */
  get zoom(): number {
    // Without a view port, or with a pixel size of 0, the zoom is 1. If a pixel covers half of
    // `millimetresPerPixel`, the result is 2.
    const { pixelSize } = this.viewPort ?? {}
    return pixelSize ? millimetresPerPixel / pixelSize : 1
  }

  /** Called when an object was added, changed or removed, also by undo and redo. */
  onObjectChanged(object: PdfPageObject): void {
    // The document keeps a set, so an object that reports several times before the next
    // `showChanges` is laid out once. A page without a document reports nothing.
    this.document?.changedObjects.add(object)
  }

  // Members that drawings use

  get page(): number {
    // Follows `index`, so the number that drawings see changes as soon as `pagesMoved` renumbers
    // the pages.
    return this.index
  }

  get colorContext(): ColorContext | undefined {
    return this.document?.colorContext
  }

  get viewPort(): ViewPort | undefined {
    return this.document?.viewPort
  }

  /**
   * A drawing without a holder is ignored. Otherwise the holder hears of the change first, then
   * the document's drawings, and last the holder is queued for repainting.
   */
  onDrawingChanged(drawing: GraphicObjectBase): void {
    const holder = drawingHolders.get(drawing)
    if (!holder) return
    holder.onDrawingChanged?.()
    this.document?.pageDrawings.drawingChanged(holder)
    this.onObjectChanged(holder)
  }

  /**
   * Compares with `false` on purpose: a drawing without a holder, or whose holder has no
   * `isShown`, counts as visible.
   */
  isDrawingHidden(drawing: GraphicObjectBase): boolean {
    return drawingHolders.get(drawing)?.isShown?.('screen') === false
  }

  /**
   * Looks up the outermost drawing, so a shape within a group gets the line of the object that
   * holds the whole group.
   */
  getOwnLine(drawing: GraphicObjectBase): OwnLine | undefined {
    return drawingHolders.get(outermostOf(drawing))?.ownLine
  }

  isTextTarget(drawing: GraphicObjectBase): boolean {
    return this.document !== undefined && getTextTargetDrawing(this.document.pageDrawings.controller) === drawing
  }

  getTextStyle(): Readonly<CTextListStyle> {
    return textStyle()
  }

  /**
   * Writes the size and rotation, then references to the objects layer by layer. The objects' own
   * data isn't part of this record.
   */
  writeRecord(stream: MemoryStream): void {
    stream.writeDouble(this.width)
    stream.writeDouble(this.height)
    stream.writeInt32(this.rotation)
    for (const layer of pageLayers) objectRegistry.writeReferences(stream, this.objects[layer])
  }

  readRecord(stream: BinaryStreamReader): void {
    // The elements are evaluated from left to right, which matches the order in `writeRecord`.
    const [W, H, turn] = [stream.readDouble(), stream.readDouble(), stream.readInt32()]
    // A rotation that isn't one of the four quarter turns is read as 0, for example 45.
    const Rotate = ([0, 90, 180, 270] as const).find(known => known === turn) ?? 0
    this.entry = new PdfFilePage({ W, H, Dpi: pointsPerInch, Rotate })
    for (const layer of pageLayers) {
      const objects = objectRegistry.readReferences(stream).filter(isPageObject)
      // Objects of another layer are dropped. The length is taken anew for each object, so they
      // are appended in the order in which they were written.
      for (const object of objects) if (object.layer === layer) link(this, layer, this.objects[layer].length, [object])
    }
  }
}

/** Text size of new drawings, in points. Most files have text of this size. */
const textSize = 12

/**
 * Built at the first call and then shared by the pages. All levels get the same size.
 */
const textStyle = lazy(() => {
  const props = new CParagraphProps({ DefaultRunPr: new CRunProps({ FontSize: textSize, FontSizeCS: textSize }) })
  const style = new CTextListStyle()
  for (const level of levelIndexes) style.applyToLevel(level, props)
  return style.share()
})

// Creates an empty page under the given id. Its size of 0 lasts until `readRecord` replaces the
// entry.
registerObjectClass(PdfDFH.Page, id => new CPdfPage(new PdfFilePage({ W: 0, H: 0, Dpi: pointsPerInch, Rotate: 0 }), id))

function link(page: CPdfPage, layer: PageLayer, position: number, objects: readonly PdfPageObject[]): void {
  insertAt(page.objects[layer], position, objects)
  for (const object of objects) {
    object.page = page
    // An object that already has a level keeps it, so one that is removed and put back by undo
    // returns to its old place in the stack instead of the top.
    object.level ||= nextLevel()
    page.onObjectChanged(object)
  }
  if (page.document) page.document.commentChanges++
}

/**
 * Builds the recorded list of one layer. The two type numbers tell its additions and removals
 * apart from those of the other layers.
 */
function objectList(layer: PageLayer, addType: number, removeType: number): RecordedList<CPdfPage, PdfPageObject> {
  return new RecordedList<CPdfPage, PdfPageObject>({
    addType,
    removeType,
    isTarget: ofClass(PdfDFH.Page),
    items: ({ objects }) => objects[layer],
    insert: (page, position, objects) => link(page, layer, position, objects),
    remove(page, position, count) {
      // The object loses its page but keeps its level. `showChanges` then finds no page on it and
      // repaints just the place where it was last shown.
      for (const object of page.objects[layer].splice(position, count)) {
        page.onObjectChanged(object)
        object.page = undefined
      }
      if (page.document) page.document.commentChanges++
    },
    form: reference(isPageObject),
    // Refuses objects of another layer and objects that this layer already has, so an object can't
    // be listed twice.
    accepts: ({ objects }, object) => object.layer === layer && !objects[layer].includes(object),
  })
}

const { AddFields, RemoveFields, AddAnnotations, RemoveAnnotations, AddDrawings, RemoveDrawings } = PdfDFH

/**
 * Lists of the objects on a page, with undo for changes: `pageObjectLists.annotations.insert(page, 0, [annotation])`.
 */
export const pageObjectLists: Readonly<Record<PageLayer, RecordedList<CPdfPage, PdfPageObject>>> = {
  fields: objectList('fields', AddFields, RemoveFields),
  annotations: objectList('annotations', AddAnnotations, RemoveAnnotations),
  drawings: objectList('drawings', AddDrawings, RemoveDrawings),
}
