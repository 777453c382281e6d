/*
 * Keeps drawings in a plain array and lets simulated pointer events act on them without a real
 * view or document. `Hand` turns coordinates into presses, moves and releases for the page's
 * controller, which reaches back to the page through the `DrawingOwner` methods. Insertions and
 * removals go through `list`, which records them for the page's history, and undo and redo are
 * followed by a recalculation. Position and selection notifications end up as strings in `heard`.
 */
import { RecordedList } from '../../base/history/content-change'
import { History, useHistory } from '../../base/history/history'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import { reference } from '../../base/records/records'
import type { RendererBase } from '../../graphics/renderer-base'
import type { ViewPort } from '../../page/view-port'
import '../../../word/text/registrations'
import { createDefaultTheme } from '../format/default-theme'
import type { DrawingParent } from '../objects/drawing-parent'
import { drawingFields } from '../objects/drawing-props'
import { GraphicObjectBase } from '../objects/graphic-object-base'
import { cursorInfoAt, GraphicObjectsController, pointerDown, pointerMove, pointerUp } from './controller'
import type { DrawingOwner, DrawingView, LockAnswer, Placement } from './owner'
import type { DrawingPointer } from './gestures/pointer-state'
import { clearSelection, selectDrawing } from './selection/selection'
import { restoreSelectionSnapshot, takeSelectionSnapshot, type SelectionEntry } from './selection/selection-snapshot'
import { getTextTargetDrawing } from './text/text-target'

/**
 * `list` below records insertions and removals under these types.
 */
const PlainPageDFH = { Add: 5995, Remove: 5996 }

/** Owner for tests and samples: one page with a list of drawings and an undo history. */
export class PlainPage implements DrawingOwner, DrawingParent {
  readonly id = objectRegistry.newId()
  readonly drawingParentKind = 'sheet'
  readonly colorContext = { theme: createDefaultTheme() }
  readonly drawings: GraphicObjectBase[] = []
  readonly controller: GraphicObjectsController
  readonly history: History
  size: DrawingOwner['size'] = { width: 200, height: 200 }
  rightEdge: number | undefined = undefined
  canEdit = true
  isRestricted = false
  isLocked = false
  view: DrawingView | undefined = undefined
  /** Calls of placed() and selectionChanged(), in order. */
  readonly heard: string[] = []
  /** Missing if locks are never necessary. */
  requestLock: ((drawings: readonly GraphicObjectBase[], then: LockAnswer) => boolean) | undefined = undefined

  constructor() {
    objectRegistry.register(this)
    this.controller = new GraphicObjectsController(this)
    const { controller } = this
    // The callbacks capture `controller`, so it has to be created before the history. Selection
    // snapshots are taken from it and restored to it.
    this.history = useHistory(
      new History({
        getSelectionState: () => takeSelectionSnapshot(controller),
        setSelectionState: state => restoreSelectionSnapshot(controller, state as readonly SelectionEntry[]),
        removeSelection: () => clearSelection(controller),
        // Both paragraph queries return empty lists, even if shapes on the page contain text.
        getAllParagraphs: () => [],
        getParagraphsByList: () => [],
      }),
    )
  }

  get viewPort(): ViewPort | undefined {
    return this.view?.viewPort
  }

  /** Adds drawings without an undo step. */
  fill(drawings: readonly GraphicObjectBase[]): void {
    runWithoutHistory(() => {
      for (const drawing of drawings) this.insertDrawing(drawing)
    })
    // Runs once, after all drawings are in the list and have their parent.
    this.recalculate()
  }

  /** Selects only these drawings. */
  select(...drawings: readonly GraphicObjectBase[]): void {
    // Without this, the drawings would be added to the existing selection.
    clearSelection(this.controller)
    for (const drawing of drawings) selectDrawing(this.controller, drawing, 0)
  }

  getDrawings(): readonly GraphicObjectBase[] {
    return this.drawings
  }

  /**
   * The default position is the list's current length, so a drawing without one goes to the front.
   * `_page` is ignored because there is only one page. The deleted flag is reset too, as the
   * drawing may have been removed before.
   */
  insertDrawing(drawing: GraphicObjectBase, _page = 0, position = this.drawings.length): void {
    list.insert(this, position, [drawing])
    drawingFields.parent.set(drawing, this)
    drawingFields.deleted.set(drawing, false)
  }

  /**
   * Returns -1 and changes nothing if the drawing isn't on the page. Removing b from [a, b, c]
   * returns 1, and inserting it at 1 restores the order.
   */
  removeDrawing(drawing: GraphicObjectBase): number {
    const position = this.drawings.indexOf(drawing)
    if (position >= 0) list.remove(this, position)
    return position
  }

  runStep(description: number, step: () => void): void {
    this.history.runAction(description, step)
  }

  recalculate(): void {
    for (const drawing of this.drawings) drawing.recalculate()
  }

  placed(drawings: readonly GraphicObjectBase[], placement: Placement): void {
    // Moving two drawings adds "move 2".
    this.heard.push(`${placement} ${drawings.length}`)
  }

  selectionChanged(): void {
    this.heard.push('selection')
  }

  onDrawingChanged(): void {}

  isTextTarget(drawing: GraphicObjectBase): boolean {
    return getTextTargetDrawing(this.controller) === drawing
  }

  draw(renderer: RendererBase): void {
    // The list runs from back to front, so later drawings cover earlier ones.
    for (const drawing of this.drawings) drawing.draw(renderer)
  }

  undo(): void {
    this.history.undo()
    this.recalculate()
  }

  redo(): void {
    this.history.redo()
    this.recalculate()
  }
}

/**
 * Changes to `drawings` have to go through this list, since changing the array directly would
 * bypass the history.
 */
const list = new RecordedList<PlainPage, GraphicObjectBase>({
  addType: PlainPageDFH.Add,
  removeType: PlainPageDFH.Remove,
  isTarget: object => object instanceof PlainPage,
  items: page => page.drawings,
  form: reference(object => object instanceof GraphicObjectBase),
})

type Place = readonly [x: number, y: number]

/** Simulates a mouse or a finger on the page. */
export class Hand {
  private readonly controller: GraphicObjectsController
  private readonly keys: Partial<DrawingPointer>

  constructor({ controller }: Pick<PlainPage, 'controller'>, keys: Partial<DrawingPointer> = {}) {
    this.controller = controller
    this.keys = keys
  }

  private pointer(isPressed: boolean, clickCount = 1): DrawingPointer {
    // `keys` comes last and so overrides the other values in each event: with `{ isFinger: true
    // }`, presses, moves and releases all come from a finger.
    return { button: 'left', ctrl: false, shift: false, isFinger: false, clickCount, isPressed, ...this.keys }
  }

  press([x, y]: Place, clickCount?: number): boolean {
    return pointerDown(this.controller, this.pointer(true, clickCount), x, y, 0)
  }

  move([x, y]: Place): void {
    // The button counts as held, so this is part of a drag; `cursorAt` covers hovering.
    pointerMove(this.controller, this.pointer(true), x, y, 0)
  }

  release([x, y]: Place): void {
    pointerUp(this.controller, this.pointer(false), x, y, 0)
  }

  /** Returns whether the press was used for a drawing. */
  click(place: Place, clickCount?: number): boolean {
    // The result comes from the press alone; the release can't change it.
    const isTaken = this.press(place, clickCount)
    this.release(place)
    return isTaken
  }

  drag(from: Place, to: Place): void {
    this.press(from)
    // Goes through the midpoint first: from [10, 10] to [30, 50], the moves are [20, 30] and [30,
    // 50]. A state that waits until `isDrag` is true can use up the first move and still gets one
    // at the end point.
    this.move([(from[0] + to[0]) / 2, (from[1] + to[1]) / 2])
    this.move(to)
    this.release(to)
  }

  cursorAt([x, y]: Place): string | undefined {
    // Asks with the button up, and returns undefined if there is no cursor information.
    return cursorInfoAt(this.controller, this.pointer(false), x, y, 0)?.cursor
  }
}
