import { outermostOf } from '../../../common/drawing/control/commands/command-protocol'
import { sitesOfEnds } from '../../../common/drawing/control/connectors/attached-ends'
import { cancelGesture, GraphicObjectsController } from '../../../common/drawing/control/controller'
import { requestDrawingLocks } from '../../../common/drawing/control/lock-requests'
import type { DrawingOwner, LockAnswer } from '../../../common/drawing/control/owner'
import { clearSelection, getSelectedDrawings } from '../../../common/drawing/control/selection/selection'
import { scrollToTextCursor } from '../../../common/drawing/control/text/text-commands'
import { getTextTargetDrawing, syncTextCursor } from '../../../common/drawing/control/text/text-target'
import { connectorsAttachedTo } from '../../../common/drawing/control/tracks/connector'
import type { ColorContext } from '../../../common/drawing/format/colors'
import { CConnectorShape } from '../../../common/drawing/objects/shape/connector-shape'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { AnchorKind } from '../../../common/drawing/objects/sheet-anchor'
import type { PageArea } from '../../../common/graphics/renderer-base'
import { imageLoader } from '../../../common/images/image-loader'
import { refreshCursorPosition, transformAtCursor } from '../../../word/blocks/container-cursor'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { registerWorkbookSeams } from '../../model/book/workbook-seams'
import { mirroredCorner, type CellPlaces } from '../../model/drawings/cell-places'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { giveDrawingName, giveTextSize } from '../../model/drawings/new-drawings'
import { anchorOf, insertDrawingIntoSheet, removeDrawingFromSheet } from '../../model/drawings/sheet-drawings'
import { sheetSeams } from '../../model/sheet-seams'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { DrawingIndex } from './drawing-index'
import { gridPlaces } from './grid-places'
import { drawingAreas } from './sheet-drawing-area'
import { SheetDrawingDocument } from './sheet-drawing-document'
import { findSmartArtShape } from './smart-art-shapes'

/**
 * Creates the anchor of a new drawing. Connectors and ink move and resize with the cells. All other drawings keep their
 * size, because rows are lower on paper than on the screen, and texts would lose lines.
 */
function newAnchor(drawing: GraphicObjectBase): DrawingAnchor {
  const { OneCell, TwoCell } = AnchorKind
  const isDrawnByHand = drawing instanceof Shape && drawing.props.spPr.geometry?.preset === undefined
  const movesWithCells = isDrawnByHand || drawing instanceof CConnectorShape
  return new DrawingAnchor(drawing, { kind: TwoCell, editAs: movesWithCells ? TwoCell : OneCell })
}

/** The drawings of one sheet as its view shows them, and their selection. */
export class SheetDrawingObjects implements DrawingOwner {
  readonly book: BookView
  readonly sheetView: SheetGridView
  readonly controller: GraphicObjectsController
  readonly view: SheetDrawingDocument
  readonly index: DrawingIndex
  private shownAt = ''

  constructor(book: BookView, sheetView: SheetGridView) {
    this.book = book
    this.sheetView = sheetView
    this.controller = new GraphicObjectsController(this)
    this.view = new SheetDrawingDocument(this, book)
    const { drawings } = sheetView.model
    this.index = new DrawingIndex(drawings)
    drawings.viewPort = this.view.viewPort
    drawings.textTarget = () => getTextTargetDrawing(this.controller)
    this.linesMoved()
    imageLoader.load(this.sheet.headerFooterPictures.flatMap(({ image }) => image ?? []))
  }

  get sheet(): Worksheet {
    return this.sheetView.model
  }

  get hasSelection(): boolean {
    return this.controller.selectedDrawings.length > 0
  }

  // Positions

  /** Called when the positions of cells on the screen have changed. */
  linesMoved(): void {
    this.sheet.drawings.places = gridPlaces(this.sheetView)
  }

  /** Positions of the cells as they are shown now. */
  get places(): CellPlaces | undefined {
    this.checkPlaces()
    return this.sheet.drawings.places
  }

  private checkPlaces(): void {
    const { zoom, pixelRatio, isRightToLeft } = this.sheetView
    const shownAt = `${zoom} ${pixelRatio} ${isRightToLeft}`
    if (shownAt !== this.shownAt) this.linesMoved()
    this.shownAt = shownAt
  }

  /** Updates the drawings in a part of the sheet, given in mm, and returns them from back to front. */
  layOutIn(area: PageArea): readonly GraphicObjectBase[] {
    this.checkPlaces()
    const shown = this.index.findIn(area)
    for (const drawing of shown) this.layOut(drawing)
    return shown
  }

  /** Updates all drawings. Drawings that have never been visible can't be hit before that. */
  layOutAll(): void {
    this.checkPlaces()
    for (const drawing of this.sheet.drawings.list) this.layOut(drawing)
  }

  private layOut(drawing: GraphicObjectBase): void {
    anchorOf(drawing).place()
    drawing.recalculate()
    this.sheet.drawings.changed.delete(drawing)
    this.index.onLaidOut(drawing)
  }

  /** Updates the visible and the selected drawings. */
  recalculate(): void {
    if (this.sheet.drawings.list.length === 0) return
    for (const area of drawingAreas(this.sheetView)) this.layOutIn(area.visibleArea)
    for (const drawing of this.controller.selectedDrawings) this.layOut(drawing)
    this.book.requestDraw()
  }

  // Drawings

  getDrawings(): readonly GraphicObjectBase[] {
    return this.sheet.drawings.list
  }

  get rightEdge(): number | undefined {
    return this.places?.isRightToLeft ? mirroredCorner : undefined
  }

  get colorContext(): ColorContext {
    return this.sheet.drawings.colorContext
  }

  insertDrawing(drawing: GraphicObjectBase, _page = 0, position?: number): void {
    giveDrawingName(drawing, this.getDrawings())
    if (drawing instanceof Shape && !drawing.drawingBase) giveTextSize(drawing)
    drawing.drawingBase ??= newAnchor(drawing)
    insertDrawingIntoSheet(this.sheet, drawing, position)
    anchorOf(drawing).cellsFromBounds()
  }

  removeDrawing(drawing: GraphicObjectBase): number {
    return removeDrawingFromSheet(drawing) ?? -1
  }

  removeSlicers(slicers: readonly GraphicObjectBase[]): void {
    sheetSeams.removeSlicers(this.sheet.workbook, slicers)
  }

  placed(drawings: readonly GraphicObjectBase[]): void {
    for (const drawing of drawings) anchorOf(drawing).cellsFromBounds()
  }

  runStep(description: number, step: () => void): void {
    this.checkPlaces()
    for (const drawing of this.controller.selectedDrawings) this.layOut(drawing)
    this.layOutFollowers()
    const { history } = this.sheet.workbook
    const { drawings } = this.sheet
    history.runAction(description, () => {
      step()
      // Drawings whose frames were changed by the step are anchored to other cells.
      for (const drawing of drawings.changed) {
        if (!drawing.deleted && !drawing.group && anchorOf(drawing).isPlaced) anchorOf(drawing).cellsFromBounds()
      }
    })
  }

  /**
   * Updates connectors that follow the selected drawings, even if they have never been visible. The drawings at both of
   * their ends decide where they lead.
   */
  private layOutFollowers(): void {
    const { controller } = this
    const drawings = this.getDrawings()
    for (const connector of connectorsAttachedTo(drawings, getSelectedDrawings(controller))) {
      if (!(connector instanceof CConnectorShape)) continue
      for (const site of sitesOfEnds(connector, new Set(drawings))) if (site) this.layOut(outermostOf(site.drawing))
      this.layOut(outermostOf(connector))
    }
  }

  // Rights

  get canEdit(): boolean {
    return this.book.editor.permits('edit')
  }

  /** Whether the sheet protection locks one of these drawings or, for an empty list, prevents new drawings. */
  protectsObjects(drawings: readonly GraphicObjectBase[]): boolean {
    const isLocked = ({ props }: GraphicObjectBase): boolean => props.clientData.fLocksWithSheet !== false
    return this.sheet.isForbidden('objects') && (drawings.length === 0 || drawings.some(isLocked))
  }

  protectsText(drawings: readonly GraphicObjectBase[]): boolean {
    return this.sheet.isForbidden('objects') && drawings.some(({ props }) => props.fLocksText !== false)
  }

  requestLock(drawings: readonly GraphicObjectBase[], then: LockAnswer): boolean {
    return requestDrawingLocks(drawings, then)
  }

  // Notifications

  get events(): DrawingOwner['events'] {
    return this.book.editor
  }

  selectionChanged(): void {
    const { book } = this
    book.refreshSelectionInfo()
    book.bus.trigger('refreshSelectionName')
    book.requestMarks()
    book.textInput?.refresh()
  }

  commandDone(): void {
    scrollToTextCursor(this.controller)
  }

  /**
   * Deselects the drawings, and ends drawing tools. Called when another sheet is shown, or when drawings can't be
   * changed any more.
   */
  leave(): void {
    cancelGesture(this.controller)
    this.deselect()
  }

  /** Called when cells are selected instead of drawings. An active drawing tool stays active. */
  deselect(): void {
    const { controller } = this
    if (!this.hasSelection && controller.isIdle) return
    controller.setPointerState(controller.pointerState.restState)
    clearSelection(controller)
    syncTextCursor(controller)
    this.selectionChanged()
  }

  /** Scrolls to the text cursor, which a soft keyboard may have covered. */
  scrollToCursor(text: CBlockContainer): void {
    const caret = refreshCursorPosition(text, { keepsX: true })
    if (!caret) return
    const transform = transformAtCursor(text)
    const { x, y, height } = caret
    const top = transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y }
    this.view.viewPort.scrollTo({ ...top, width: 0, height })
  }
}

const objectsOfViews = new WeakMap<SheetGridView, SheetDrawingObjects>()

/** Returns the drawings of a sheet view, which are created on the first call. */
export function drawingObjectsOf(book: BookView, sheetView = book.activeSheetView): SheetDrawingObjects {
  let objects = objectsOfViews.get(sheetView)
  if (!objects) {
    objectsOfViews.set(sheetView, (objects = new SheetDrawingObjects(book, sheetView)))
    registerWorkbookSeams({ findSmartArtShape: id => findSmartArtShape(drawingObjectsOf(book), id) })
  }
  return objects
}

/** Returns the drawings of a sheet view. Undefined for sheets that are printed, or shown without a workbook view. */
export function findDrawingObjects(sheetView: SheetGridView): SheetDrawingObjects | undefined {
  return objectsOfViews.get(sheetView)
}
