import { objectRegistry } from '../../common/base/object-registry'
import { cancelPress, cursorInfoAt, pointerDown, pointerMove, pointerUp } from '../../common/drawing/control/controller'
import {
  askCursorBelowHandles,
  countPresses,
  currentPointer,
  withoutKeys,
  type DrawingPointer,
} from '../../common/drawing/control/gestures/pointer-state'
import { getEditedText, textOf } from '../../common/drawing/control/text/text-target'
import { CMoveTrack } from '../../common/drawing/control/tracks/move'
import { takesFinger } from '../../common/drawing/control/gestures/touch-answers'
import { columnAt } from '../../common/drawing/shape-text/shape-text-hits'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { setHitDistances, withOutlineDistance } from '../../common/drawing/geometry/hit-distances'
import type { FingerTrack } from '../../common/input/touch/gestures'
import type { PagePoint } from '../../common/page/view-port'
import { isPointInSelection } from '../blocks/container-hit-tests'
import type { CBlockContainer } from '../blocks/block-container'
import type { Document } from '../document/document'
import { showDropPlace } from '../drawings/anchors'
import { holderOf } from '../drawings/drawing-holders'
import { getDrawingLayerAt, isOnBodyText } from '../drawings/drawing-layer-hit'
import { drawingsOf, type WordDrawingsManager } from '../drawings/drawings-manager'
import type { WordEditorPage } from './word-editor-page'

/**
 * Returns the current pointer and sets the hit distances for it. In read-only mode a finger counts as a mouse: it
 * enters the text of a drawing at once, because selecting the drawing first would be of no use.
 */
function pointerOn({ view, editor }: WordEditorPage, isFinger: boolean, isResting?: boolean): DrawingPointer {
  const mayMove = drawingsOf(editor.document)?.owner.canEdit === true
  setHitDistances(view.pixelSize, isFinger && mayMove)
  return currentPointer(isFinger && mayMove, isResting)
}

interface DrawingPress {
  readonly isFinger: boolean
  /** Whether this is a long press. It selects a drawing, or a word if the text of the drawing is being edited. */
  readonly isResting?: boolean
}

/**
 * Presses the drawing at `place` and returns whether it has handled the press. A drawing behind the text does so only
 * on its handles and where there is no text.
 */
export function pressDrawings(
  page: WordEditorPage,
  place: PagePoint,
  { isFinger, isResting = false }: DrawingPress,
): boolean {
  const { document } = page.editor
  const manager = drawingsOf(document)
  if (!manager) return false
  const pointer = pointerOn(page, isFinger, isResting)
  const asking = withoutKeys(pointer)
  const hit = cursorInfoAt(manager, asking, place.x, place.y, place.page)
  if (manager.isIdle && (!hit || isUnderText(manager, place, asking))) return false
  manager.pointerPlace = place
  page.editor.input.endComposition()
  const clickCount = countPresses({ presses: pointer.clickCount, isResting }, hit?.cursor === 'text')
  return pointerDown(manager, { ...pointer, clickCount }, place.x, place.y, place.page)
}

/** Returns the cursor for a drawing that a press at `place` would hit. */
export function drawingCursorAt(page: WordEditorPage, place: PagePoint): string | undefined {
  const manager = drawingsOf(page.editor.document)
  if (!manager) return undefined
  const pointer = pointerOn(page, false)
  const info = cursorInfoAt(manager, pointer, place.x, place.y, place.page)
  return info && !(manager.isIdle && isUnderText(manager, place, pointer)) ? info.cursor : undefined
}

/**
 * Returns the text of a drawing at `place`, even if the frame or a handle of the drawing covers it. They would cover a
 * low text completely.
 */
export function drawnTextAt(page: WordEditorPage, place: PagePoint): CBlockContainer | undefined {
  const manager = drawingsOf(page.editor.document)
  if (!manager) return undefined
  const pointer = { ...pointerOn(page, false), isPressed: true }
  const info = withOutlineDistance(0, () => askCursorBelowHandles(manager, { ...place, pointer }))
  if (!info || info === true || info.cursor !== 'text' || isUnderText(manager, place, pointer)) return undefined
  const drawing = objectRegistry.get(info.objectId)
  return drawing instanceof GraphicObjectBase ? textOf(drawing) : undefined
}

/** Whether the point is on selected text in a drawing. */
export function isOnDrawnSelection(document: Document, { x, y }: PagePoint): boolean {
  const manager = drawingsOf(document)
  const text = manager && getEditedText(manager)
  return text !== undefined && isPointInSelection(text, x, y, columnAt(text, x, y))
}

/** Whether body text covers the drawing at `place`. Handles are always above the text. */
function isUnderText(manager: WordDrawingsManager, place: PagePoint, pointer: DrawingPointer): boolean {
  return getDrawingLayerAt(manager, place, { pointer }) === 'behind' && isOnBodyText(manager.document, place)
}

export function dragDrawings(page: WordEditorPage, place: PagePoint | undefined, isFinger: boolean): void {
  const manager = drawingsOf(page.editor.document)
  if (!manager || !place) return
  manager.pointerPlace = place
  pointerMove(manager, pointerOn(page, isFinger), place.x, place.y, place.page)
  const isMoved = manager.activeTracks.some(track => track instanceof CMoveTrack)
  const [drawing] = manager.selectedDrawings
  if (isMoved && drawing && holderOf(drawing)?.isInline) showDropPlace(page.editor.document, drawing, place)
}

export function releaseDrawings(page: WordEditorPage, place: PagePoint | undefined, isFinger: boolean): void {
  const manager = drawingsOf(page.editor.document)
  const { x, y, page: index } = place ?? manager?.pointerPlace ?? { x: 0, y: 0, page: 0 }
  if (!manager) return
  pointerUp(manager, pointerOn(page, isFinger), x, y, index)
  manager.pointerPlace = undefined
}

export function cancelDrawingPress(page: WordEditorPage): void {
  const manager = drawingsOf(page.editor.document)
  if (!manager) return
  cancelPress(manager)
  manager.pointerPlace = undefined
}

/**
 * Whether a drawing tool such as a pen or an eraser is in use, or a drag is running. All presses belong to it then,
 * also on text and tables.
 */
export function isDrawingToolInUse(document: Document): boolean {
  return drawingsOf(document)?.isIdle === false
}

/**
 * Returns what a finger does if it is pressed on a drawing at `place` and then moves. Undefined if it scrolls the view.
 */
export function drawingFingerTrack(page: WordEditorPage, place: PagePoint): FingerTrack | undefined {
  const manager = drawingsOf(page.editor.document)
  if (!manager) return undefined
  const pointer = pointerOn(page, true)
  const track = takesFinger(manager, place)
  return track && manager.isIdle && isUnderText(manager, place, pointer) ? undefined : track
}
