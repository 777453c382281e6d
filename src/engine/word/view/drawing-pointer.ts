import { objectRegistry } from '../../common/base/object-registry'
import { cancelPress, cursorInfoAt, pointerDown, pointerMove, pointerUp } from '../../common/drawing/control/controller'
import { currentPointer, withoutKeys, type DrawingPointer } from '../../common/drawing/control/pointer-state'
import { getEditedText, textOf } from '../../common/drawing/control/text-target'
import { CMoveTrack } from '../../common/drawing/control/tracks/move'
import { takesFinger } from '../../common/drawing/control/touch-answers'
import { columnAt } from '../../common/drawing/shape-text/shape-text-hits'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { setHitDistances } from '../../common/drawing/geometry/hit-distances'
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
 * What the pointer does, where it is near to something. Who only reads has no use for the first press of a finger, which selects
 * the drawing: his finger goes into the text at once, as a mouse does.
 */
function pointerOn({ view, editor }: WordEditorPage, isFinger: boolean, isResting?: boolean): DrawingPointer {
  const mayMove = drawingsOf(editor.document)?.owner.canEdit === true
  setHitDistances(view.pixelSize, isFinger && mayMove)
  return currentPointer(isFinger && mayMove, isResting)
}

interface DrawingPress {
  readonly isFinger: boolean
  /** A long press, which selects a drawing, or a word where the text of one is edited. */
  readonly isResting?: boolean
}

/** True when a drawing takes the press. One behind the text is meant only where no text stands, and by its handles. */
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
  const clickCount = isResting ? (hit?.cursor === 'text' ? 2 : 1) : pointer.clickCount
  return pointerDown(manager, { ...pointer, clickCount }, place.x, place.y, place.page)
}

/** The cursor over a drawing that a press would take. */
export function drawingCursorAt(page: WordEditorPage, place: PagePoint): string | undefined {
  const manager = drawingsOf(page.editor.document)
  if (!manager) return undefined
  const pointer = pointerOn(page, false)
  const info = cursorInfoAt(manager, pointer, place.x, place.y, place.page)
  return info && !(manager.isIdle && isUnderText(manager, place, pointer)) ? info.cursor : undefined
}

/** The text of a drawing that a press would come into. */
export function drawnTextAt({ editor }: WordEditorPage, place: PagePoint): CBlockContainer | undefined {
  const manager = drawingsOf(editor.document)
  const pointer = { ...currentPointer(false), isPressed: true }
  const info = manager && cursorInfoAt(manager, pointer, place.x, place.y, place.page)
  if (info?.cursor !== 'text' || isUnderText(manager!, place, pointer)) return undefined
  const drawing = objectRegistry.get(info.objectId)
  return drawing instanceof GraphicObjectBase ? textOf(drawing) : undefined
}

/** Whether the point lies on what is selected in the text of a drawing. */
export function isOnDrawnSelection(document: Document, { x, y }: PagePoint): boolean {
  const manager = drawingsOf(document)
  const text = manager && getEditedText(manager)
  return text !== undefined && isPointInSelection(text, x, y, columnAt(text, x, y))
}

/** Only the handles of a drawing behind the text lie above that. */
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

/** A pen or an eraser takes every press, on text and tables, too. So does a gesture that is under way. */
export function isDrawingToolInUse(document: Document): boolean {
  return drawingsOf(document)?.isIdle === false
}

export function takesDrawingFinger(page: WordEditorPage, place: PagePoint): FingerTrack | undefined {
  const manager = drawingsOf(page.editor.document)
  if (!manager) return undefined
  const pointer = pointerOn(page, true)
  const track = takesFinger(manager, place)
  return track && manager.isIdle && isUnderText(manager, place, pointer) ? undefined : track
}
