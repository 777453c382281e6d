import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { SlicedWork } from '../../common/base/sliced-work'
import { objectRegistry } from '../../common/base/object-registry'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import {
  cancelPress,
  cursorInfoAt,
  GraphicObjectsController,
  pointerDown,
  pointerMove,
  pointerUp,
} from '../../common/drawing/control/controller'
import { isInk } from '../../common/drawing/control/commands/ink-tools'
import type { DrawingOwner, DrawingView, LockAnswer } from '../../common/drawing/control/owner'
import {
  countPresses,
  currentPointer,
  withoutKeys,
  type CursorInfo,
  type DrawingPointer,
} from '../../common/drawing/control/gestures/pointer-state'
import { textOf } from '../../common/drawing/control/text/text-target'
import { takesFinger } from '../../common/drawing/control/gestures/touch-answers'
import type { ColorContext } from '../../common/drawing/format/colors'
import { hitDistances, setHitDistances } from '../../common/drawing/geometry/hit-distances'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { PagePoint } from '../../common/page/view-port'
import type { Point } from '../../common/graphics/matrix-2d'
import type { FingerTrack } from '../../common/input/touch/gestures'
import { refreshCursorPosition, transformAtCursor } from '../../word/blocks/container-cursor'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { doAction, refresh } from '../document/history-actions'
import { drawingHolders, type PagePress, type PdfPageObject } from '../document/page-object'
import { placeAbove, stackOf } from '../document/page-stack'
import { sizeInMillimetres } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import { createAnnotation } from '../annotations/new-annotation'
import { PdfAnnotationType } from '../module/pdf-codes'
import { CPdfDrawing } from './page-drawing'

/**
 * Gives the code that selects, drags and changes drawings access to those of a PDF file. Positions are in mm of the
 * unrotated page, unless stated otherwise.
 */
export class PdfDrawings implements DrawingOwner {
  readonly document: CPdfDocument
  readonly controller: GraphicObjectsController
  readonly drawingsLeavePages = false
  readonly keepsPoints = true
  private isFinger = false
  private readonly preparation = new SlicedWork()
  private preparedPage: CPdfPage | undefined = undefined
  /** Objects that the running step has changed. */
  private readonly changed = new Set<PdfPageObject>()

  constructor(document: CPdfDocument) {
    this.document = document
    this.controller = new GraphicObjectsController(this)
  }

  getDrawings(index?: number): readonly GraphicObjectBase[] {
    const { pages } = this.document
    const shown = index === undefined ? pages : pages.slice(index, index + 1)
    return shown.flatMap(page => drawingsOf([...stackOf(page), ...page.objects.fields]))
  }

  /**
   * Returns the drawings near a point. The drawing of an annotation is only created when it is needed, because a page
   * can have thousands of annotations.
   */
  getDrawingsNear({ x, y, page: index }: PagePoint): readonly GraphicObjectBase[] {
    const page = this.document.pages[index]
    const point = { x: x / millimetresPerPoint, y: y / millimetresPerPoint }
    const reach = farthestOutside + hitDistances.outline / millimetresPerPoint
    const isNear = ({ bounds: { left, top, right, bottom } }: PdfPageObject): boolean =>
      point.x > left - reach && point.x < right + reach && point.y > top - reach && point.y < bottom + reach
    return page ? drawingsOf([...stackOf(page), ...page.objects.fields].filter(isNear)) : []
  }

  get shownPage(): number {
    return this.document.editor?.viewer.currentPage ?? 0
  }

  /** Returns the size of the unrotated page, in mm. Saving doesn't move objects to another page. */
  getPageSize(drawing: GraphicObjectBase): { readonly width: number; readonly height: number } | undefined {
    const { page } = drawingHolders.get(outermostOf(drawing)) ?? {}
    return page && sizeInMillimetres(page)
  }

  get colorContext(): ColorContext {
    return this.document.colorContext
  }

  // Permissions

  private get mayEdit(): boolean {
    return this.document.editor?.permits('edit') !== false
  }

  /** Whether the user can change any drawings. Users who can only comment can change only annotations. */
  get canEdit(): boolean {
    return this.mayEdit || this.document.editor?.permits('comment') === true
  }

  get isRestricted(): boolean {
    return !this.canEdit
  }

  protectsObjects(drawings: readonly GraphicObjectBase[]): boolean {
    return !this.mayEdit && !(drawings.length > 0 && drawings.every(isOfAnnotation))
  }

  protectsText(drawings: readonly GraphicObjectBase[]): boolean {
    return this.protectsObjects(drawings)
  }

  requestLock(drawings: readonly GraphicObjectBase[], then: LockAnswer): boolean {
    const isLocked = coEditing.isLocked(check => {
      for (const drawing of drawings) {
        const holder = drawingHolders.get(drawing)
        if (holder?.lock) check.add(holder.lock, holder.id)
      }
    })
    then(!isLocked, true)
    return !isLocked
  }

  // Changes

  runStep(description: number, step: () => void): void {
    const run = (): void => {
      this.changed.clear()
      step()
      // An annotation is defined by its fields, so these take over changes of its drawing.
      for (const holder of [...this.changed]) holder.applyDrawing?.()
    }
    doAction(this.document, description, run, { right: this.mayEdit ? 'edit' : 'comment' })
  }

  /** Called when the drawing of an object has changed, also by undo and redo. */
  drawingChanged(holder: PdfPageObject): void {
    this.changed.add(holder)
  }

  /** Whether a group is the free text of an annotation with its callout. */
  isUnit(group: GraphicObjectBase): boolean {
    return isOfAnnotation(group)
  }

  insertDrawing(drawing: GraphicObjectBase, page: number, position?: number): void {
    const holder = this.document.pages[page]
    if (!holder) return
    const object = drawingHolders.get(drawing) ?? this.createHolder(drawing)
    const lower = position === undefined ? undefined : this.objectBelow(holder, position)
    pageObjectLists[object.layer].insert(holder, holder.objects[object.layer].length, [object])
    if (position !== undefined) placeAbove(holder, object, lower)
    drawingFields.parent.set(drawing, holder)
    drawingFields.deleted.set(drawing, false)
  }

  /**
   * Returns the object below a drawing that is inserted at the index `position` among the drawings of the page. Notes
   * and text marks are not counted, because they have no drawing. Returns undefined if there is none.
   */
  private objectBelow(page: CPdfPage, position: number): PdfPageObject | undefined {
    const drawings = this.getDrawings(page.index)
    if (position >= drawings.length) return stackOf(page).at(-1)
    const lower = drawings.slice(0, position).map(drawing => drawingHolders.get(drawing))
    return lower.findLast(object => object?.layer !== 'fields')
  }

  /** Returns the page object for a new drawing. Pen strokes become annotations, as in other programs. */
  private createHolder(drawing: GraphicObjectBase): PdfPageObject {
    if (!isInk(drawing)) return new CPdfDrawing(drawing)
    const annotation = createAnnotation(this.document, PdfAnnotationType.Ink, {}).adoptDrawing(drawing)
    this.changed.add(annotation)
    return annotation
  }

  removeDrawing(drawing: GraphicObjectBase): number {
    const object = drawingHolders.get(drawing)
    const { page, layer } = object ?? {}
    if (!object || !page || !layer) return -1
    const position = this.getDrawings(page.index).indexOf(drawing)
    pageObjectLists[layer].remove(page, page.objects[layer].indexOf(object))
    return position
  }

  recalculate(): void {
    refresh(this.document)
  }

  // Notifications

  get events(): DrawingOwner['events'] {
    return this.document.editor
  }

  /** Makes the selected drawing the active object. If no drawing is selected any more, no drawing is active. */
  selectionChanged(): void {
    const { active, editor } = this.document
    const [drawing] = this.controller.selectedDrawings
    const holder = drawing && drawingHolders.get(drawing)
    if (editor && holder && holder !== active.current) editor.viewer.usedPage = holder.page
    if (holder || active.current?.drawing) active.current = holder
    editor?.selectionChanged()
  }

  get view(): DrawingView | undefined {
    return this.document.editor?.page?.drawingOverlay
  }

  /** Scrolls to the cursor, which an on-screen keyboard may cover. */
  scrollToCursor(text: CBlockContainer): void {
    const cursor = refreshCursorPosition(text, { keepsX: true })
    if (cursor) this.document.editor?.viewer.showCursor({ ...cursor, width: 0 }, transformAtCursor(text))
  }

  // Pointer input, in points of the unrotated page

  private pointer(press?: PagePress): DrawingPointer {
    if (press) this.isFinger = press.isFinger
    const { isFinger } = this
    setHitDistances(this.document.viewPort?.pixelSize ?? 0, isFinger)
    return currentPointer(isFinger, press?.isResting)
  }

  private infoAt(page: CPdfPage, { x, y }: Point, pointer: DrawingPointer): CursorInfo | undefined {
    const [left, top] = [x * millimetresPerPoint, y * millimetresPerPoint]
    return cursorInfoAt(this.controller, withoutKeys(pointer), left, top, page.index)
  }

  /**
   * Returns the topmost drawing at a point, or undefined if there is none. If it is in a group, the outermost group is
   * returned.
   */
  drawingAt(page: CPdfPage, point: Point): GraphicObjectBase | undefined {
    const { objectId = '' } = this.infoAt(page, point, this.pointer()) ?? {}
    const drawing = objectRegistry.get(objectId)
    return drawing instanceof GraphicObjectBase ? outermostOf(drawing) : undefined
  }

  /**
   * Whether a press continues what is being drawn, hits a handle of the selection, or adds a drawing to the selection
   * with Shift or Control. Objects on top are then ignored.
   */
  takesPress(page: CPdfPage, press: PagePress): boolean {
    const { controller } = this
    if (!controller.isIdle) return true
    if (controller.selectedDrawings.length === 0) return false
    const info = this.infoAt(page, press, this.pointer(press))
    return info?.isHandle === true || (info !== undefined && press.extend)
  }

  takesFinger(page: CPdfPage, { x, y }: Point): FingerTrack | undefined {
    setHitDistances(this.document.viewPort?.pixelSize ?? 0, true)
    return takesFinger(this.controller, { x: x * millimetresPerPoint, y: y * millimetresPerPoint, page: page.index })
  }

  press(page: CPdfPage, press: PagePress): void {
    const { x, y, presses, isResting = false } = press
    // A long press on text selects the word, like a double click.
    this.isFinger = press.isFinger
    const isOnText = isResting && this.infoAt(page, press, this.pointer())?.cursor === 'text'
    if (isOnText) this.isFinger = false
    const clickCount = countPresses({ presses, isResting }, isOnText)
    setHitDistances(this.document.viewPort?.pixelSize ?? 0, this.isFinger)
    const pointer = { ...currentPointer(this.isFinger, isResting), isPressed: true, clickCount }
    pointerDown(this.controller, pointer, x * millimetresPerPoint, y * millimetresPerPoint, page.index)
    if (this.view && this.preparedPage !== page) this.preparation.start(this.prepare(page), () => {})
  }

  /** Creates the drawings of all annotations on a page, little by little. A dragged drawing snaps to their edges. */
  private *prepare(page: CPdfPage): Generator<undefined, void> {
    this.preparedPage = page
    for (const object of stackOf(page)) {
      // Reading the property creates the drawing.
      if (object.page === page && object.drawing) yield
    }
  }

  drag(page: CPdfPage, { x, y }: Point): void {
    const pointer = { ...this.pointer(), isPressed: true }
    pointerMove(this.controller, pointer, x * millimetresPerPoint, y * millimetresPerPoint, page.index)
  }

  release(page: CPdfPage, point: Point): void {
    const { controller, isFinger } = this
    const { activeGroup: before } = controller
    const [x, y] = [point.x * millimetresPerPoint, point.y * millimetresPerPoint]
    pointerUp(controller, this.pointer(), x, y, page.index)
    const { activeGroup: entered } = controller
    if (!isFinger || !entered || entered === before || !isOfAnnotation(entered)) return
    // A free text with a callout is a group. A second tap edits its text, as in other free texts.
    const [member] = entered.selection.selectedDrawings
    if (!member || !textOf(member)) return
    this.press(page, { ...point, presses: 1, extend: false, isFinger })
    pointerUp(controller, this.pointer(), x, y, page.index)
  }

  cancel(): void {
    cancelPress(this.controller)
  }
}

/** Largest distance, in points, by which lines and texts of annotations extend beyond their rectangles. */
const farthestOutside = 30

/** Returns the drawings of the visible objects. Hidden ones can't be pressed. */
const drawingsOf = (objects: readonly PdfPageObject[]): readonly GraphicObjectBase[] =>
  objects.flatMap(object => (object.isShown?.('screen') === false ? [] : (object.drawing ?? [])))

const isOfAnnotation = (drawing: GraphicObjectBase): boolean => drawingHolders.get(drawing)?.layer === 'annotations'
