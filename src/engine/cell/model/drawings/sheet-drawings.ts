/** What lies on a sheet above its cells. */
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

/** From 8,700 to 8,749: drawings on sheets. */
export const SheetDrawingsDFH = { Add: 8700, Remove: 8701, Anchors: 8702, Anchor: 8703 } as const

/** The drawings of a sheet, from back to front. Each has its `DrawingAnchor`, which it keeps when it is taken away. */
export class SheetDrawings implements DrawingParent {
  readonly drawingParentKind = 'sheet'
  /** Follows from that of the sheet, so that it is the same for everybody. */
  readonly id: string
  readonly workbook: Workbook
  readonly sheetId: string
  readonly list: GraphicObjectBase[] = []
  /** They look different, and were not laid out since. */
  readonly changed = new Set<GraphicObjectBase>()
  /** A file is read: other sheets can still be missing. */
  isBeingRead = false

  // Of the view that shows the sheet

  viewPort: ViewPort | undefined = undefined
  /** Leads to the paper, while the sheet is printed. */
  drawingTransform: Readonly<Matrix2D> | undefined = undefined
  textTarget: (() => GraphicObjectBase | undefined) | undefined = undefined
  private shownPlaces: CellPlaces | undefined
  /** Goes up whenever cells have other places. */
  placesVersion = 0
  /** Goes up whenever some drawing may have another place. */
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

  /** Undefined without a view: then nobody knows how large cells are. */
  get places(): CellPlaces | undefined {
    return this.shownPlaces
  }

  /** To be set again when lines have got other places. */
  set places(places: CellPlaces | undefined) {
    this.shownPlaces = places
    this.placesVersion++
    this.anchorsVersion++
  }

  anchorsChanged(): void {
    this.anchorsVersion++
  }

  /** Tells drawings that they have come to the sheet, or left it. */
  tellPlaced(drawings: readonly GraphicObjectBase[], isThere: boolean): void {
    if (!this.isBeingRead) for (const drawing of drawings) drawing.onPlaced?.(isThere)
  }

  onDrawingChanged(drawing: GraphicObjectBase): void {
    this.changed.add(drawing)
    this.workbook.eventBus.trigger('drawWS')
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

/** A drawing comes with its anchor, which others don't have yet. */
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
    sheet.workbook.eventBus.trigger('drawWS')
  },
})

/** That of a drawing which stands on no sheet yet is new. */
export function anchorOf(drawing: GraphicObjectBase): DrawingAnchor {
  const { drawingBase } = drawing
  if (drawingBase instanceof DrawingAnchor) return drawingBase
  const anchor = new DrawingAnchor(drawing)
  drawing.drawingBase = anchor
  return anchor
}

/**
 * Puts a drawing on the sheet, in front of all others when there is no such position. One that stood on a sheet before keeps
 * its anchor, whatever kind is asked for. Answers its position.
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

/** Answers the position that the drawing had; undefined when it lies on no sheet. Its anchor stays with it, for undo. */
export function removeDrawingFromSheet(drawing: GraphicObjectBase): number | undefined {
  const { sheet } = anchorOf(drawing)
  const position = sheet?.list.indexOf(drawing) ?? -1
  if (!sheet || position < 0) return undefined
  drawingList.remove(sheet, position)
  const { signatureLine } = drawing.props
  if (signatureLine) sheet.workbook.eventBus.trigger('zyl_onAddSignature', signatureLine.id)
  return position
}
