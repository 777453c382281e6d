/** Drawings of a sheet, which are in front of its cells. */
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { insertAt, RecordedList, type ItemForm } from '../../../common/base/history/content-change'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { enumeration, nested, reference } from '../../../common/base/records/records'
import type { ColorContext } from '../../../common/drawing/format/colors'
import type { DrawingParent } from '../../../common/drawing/objects/drawing-parent'
import { drawingFields } from '../../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { ViewPort } from '../../../common/page/view-port'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import type { CellPlaces } from './cell-places'
import { DrawingAnchor } from './drawing-anchor'

/** Types of recorded changes to the drawings of a sheet. The numbers 8700 to 8749 are reserved for them. */
export const SheetDrawingsDFH = { Add: 8700, Remove: 8701, Anchors: 8702, Anchor: 8703 } as const

/** The drawings of a sheet, from back to front. Each has a `DrawingAnchor`, which it keeps after it was removed. */
export class SheetDrawings implements DrawingParent {
  readonly drawingParentKind = 'sheet'
  /** Derived from the id of the sheet, so that it is the same for all users. */
  readonly id: string
  readonly workbook: Workbook
  readonly sheetId: string
  readonly list: GraphicObjectBase[] = []
  /** Drawings whose appearance has changed since they were last laid out. */
  readonly changed = new Set<GraphicObjectBase>()
  /** Whether the workbook is still being read, so that other sheets can be missing. */
  isBeingRead = false

  // Set by the view that shows the sheet

  viewPort: ViewPort | undefined = undefined
  /** Maps positions on the sheet to the paper. Undefined unless the sheet is being printed. */
  drawingTransform: Readonly<Matrix2D> | undefined = undefined
  textTarget: (() => GraphicObjectBase | undefined) | undefined = undefined
  private shownPlaces: CellPlaces | undefined
  /** Incremented whenever the positions of cells change. */
  placesVersion = 0
  /** Incremented whenever the position of a drawing may have changed. */
  anchorsVersion = 0

  constructor({ id, workbook }: Worksheet) {
    this.id = `${id}/drawings`
    this.sheetId = id
    this.workbook = workbook
    objectRegistry.register(this)
  }

  get colorContext(): ColorContext {
    return { theme: this.workbook.theme }
  }

  /** Positions of rows and columns, or undefined without a view, because only a view knows the size of cells. */
  get places(): CellPlaces | undefined {
    return this.shownPlaces
  }

  /** Has to be set again whenever rows or columns have moved. */
  set places(places: CellPlaces | undefined) {
    this.shownPlaces = places
    this.placesVersion++
    this.anchorsVersion++
  }

  anchorsChanged(): void {
    this.anchorsVersion++
  }

  /**
   * Notifies drawings that they were added to the sheet or removed from it. Does nothing while the workbook is being
   * read.
   */
  tellPlaced(drawings: readonly GraphicObjectBase[], isThere: boolean): void {
    if (!this.isBeingRead) for (const drawing of drawings) drawing.onPlaced?.(isThere)
  }

  onDrawingChanged(drawing: GraphicObjectBase): void {
    this.changed.add(drawing)
    this.workbook.eventBus.trigger('redrawSheet')
  }

  isDrawingHidden({ drawingBase }: GraphicObjectBase): boolean {
    return drawingBase instanceof DrawingAnchor && drawingBase.isHidden
  }

  isTextTarget(drawing: GraphicObjectBase): boolean {
    return this.textTarget?.() === drawing
  }
}

const anchorKind = enumeration(AnchorKind)
const anchorCoords = nested(CAnchorCoords)
const drawingReference = reference(object => object instanceof GraphicObjectBase)

/** Form of a drawing in a recorded change. It includes the anchor, which other users don't have yet. */
const placedDrawing: ItemForm<GraphicObjectBase> = {
  isReference: true,
  write(stream: MemoryStream, drawing) {
    drawingReference.write(stream, drawing)
    const { kind, editAs, coords } = anchorOf(drawing)
    anchorKind.write(stream, kind)
    anchorKind.write(stream, editAs)
    anchorCoords.write(stream, coords)
  },
  read(stream: BinaryStreamReader) {
    const drawing = drawingReference.read(stream)
    const kind = anchorKind.read(stream)
    const editAs = anchorKind.read(stream)
    const coords = anchorCoords.read(stream)
    if (drawing) drawing.drawingBase ??= new DrawingAnchor(drawing, { kind, editAs, coords })
    return drawing
  },
}

const drawingList = new RecordedList<SheetDrawings, GraphicObjectBase>({
  addType: SheetDrawingsDFH.Add,
  removeType: SheetDrawingsDFH.Remove,
  isTarget: object => object instanceof SheetDrawings,
  items: sheet => sheet.list,
  insert(sheet, position, drawings) {
    for (const drawing of drawings) anchorOf(drawing).sheet = sheet
    insertAt(sheet.list, position, drawings)
    sheet.tellPlaced(drawings, true)
  },
  remove: (sheet, position, count) => sheet.tellPlaced(sheet.list.splice(position, count), false),
  form: placedDrawing,
  accepts: (sheet, drawing) => !drawing.group && !sheet.list.includes(drawing),
  after(sheet) {
    sheet.anchorsChanged()
    sheet.workbook.eventBus.trigger('redrawSheet')
  },
})

/** Returns the anchor of a drawing. Creates one if the drawing was never on a sheet. */
export function anchorOf(drawing: GraphicObjectBase): DrawingAnchor {
  const { drawingBase } = drawing
  if (drawingBase instanceof DrawingAnchor) return drawingBase
  const anchor = new DrawingAnchor(drawing)
  drawing.drawingBase = anchor
  return anchor
}

/**
 * Inserts a drawing at `position` in the order from back to front, and returns its position. Without a valid `position`
 * it is inserted in front of all others. A drawing that was on a sheet before keeps its anchor, and `kind` is ignored.
 */
export function insertDrawingIntoSheet(
  { drawings }: Worksheet,
  drawing: GraphicObjectBase,
  position?: number,
  kind: AnchorKind = AnchorKind.TwoCell,
): number {
  const { length } = drawings.list
  const index = position !== undefined && position >= 0 && position <= length ? Math.trunc(position) : length
  drawing.drawingBase ??= new DrawingAnchor(drawing, { kind })
  drawingFields.parent.set(drawing, drawings)
  drawingFields.deleted.set(drawing, false)
  drawingList.insert(drawings, index, [drawing])
  return index
}

/**
 * Removes a drawing from its sheet and returns the position that it had, or undefined if it was on no sheet. The
 * drawing keeps its anchor, for undo.
 */
export function removeDrawingFromSheet(drawing: GraphicObjectBase): number | undefined {
  const { sheet } = anchorOf(drawing)
  const position = sheet?.list.indexOf(drawing) ?? -1
  if (!sheet || position < 0) return undefined
  drawingList.remove(sheet, position)
  const { signatureLine } = drawing.props
  if (signatureLine) sheet.workbook.eventBus.trigger('zyl_onAddSignature', signatureLine.id)
  return position
}
