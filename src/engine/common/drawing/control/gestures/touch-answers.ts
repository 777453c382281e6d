import { refreshCursorPosition, transformAtCursor } from '../../../../word/blocks/container-cursor'
import { getSelectionBounds as getTextBounds, isSelectionEmpty } from '../../../../word/blocks/container-selection'
import type { CursorPlace, SelectionBounds as TextSelectionBounds } from '../../../../word/text/block-element'
import type { Matrix2D } from '../../../graphics/matrix-2d'
import type { FingerTrack } from '../../../input/touch/gestures'
import type { PagePoint } from '../../../page/view-port'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { hitDistances } from '../../geometry/hit-distances'
import { cursorInfoAt, type GraphicObjectsController } from '../controller'
import { getFrameHandles } from './frame-handles'
import { rotationHandleIndex } from './handle-directions'
import { getSelectionBounds, type SelectionBounds } from '../selection/selection-bounds'
import type { DrawingPointer } from './pointer-state'
import { getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { getEditedText } from '../text/text-target'

/** Information about selected drawings for the touch managers. Lengths are in mm on a page. */
interface DrawingTouchAnswers {
  /** Position of the caret. Undefined while text is selected. */
  readonly caret?: CursorPlace | undefined
  /** Positions of the handles of selected text. */
  readonly selection?: TextSelectionBounds | undefined
  /** Transform from the text with the caret or selection to the page. */
  readonly transform?: Readonly<Matrix2D> | undefined
  /**
   * Bounds of the selected drawings with their rotation handles, which menus must not cover. Undefined while text is
   * edited.
   */
  readonly object?: {
    readonly left: number
    readonly top: number
    readonly right: number
    readonly bottom: number
    readonly page: number
  }
}

export function getTouchAnswers(controller: GraphicObjectsController): DrawingTouchAnswers {
  const text = getEditedText(controller)
  if (text) {
    const transform = transformAtCursor(text)
    return isSelectionEmpty(text)
      ? { transform, caret: refreshCursorPosition(text, { keepsX: true }) }
      : { transform, selection: getTextBounds(text) }
  }
  const bounds = getSelectionBounds(controller)
  if (!bounds) return {}
  const { left, top, right, bottom } = withRotationHandles(controller, bounds)
  return { object: { left, top, right, bottom, page: bounds.page } }
}

/** Space around a rotation handle that belongs to it, in layout pixels. */
const handleReach = 8

function withRotationHandles(controller: GraphicObjectsController, { union, page }: SelectionBounds): DrawingBounds {
  const all = union.copy()
  if (isObjectProtected(controller)) return all
  const reach = handleReach * hitDistances.pixel
  for (const drawing of getSelectedDrawings(controller)) {
    const handle = getFrameHandles(drawing).find(({ index }) => index === rotationHandleIndex)
    if (!handle || drawing.selectionPage !== page) continue
    const [x, y] = [drawing.transform.mapX(handle.x, handle.y), drawing.transform.mapY(handle.x, handle.y)]
    all.add(new DrawingBounds(x - reach, y - reach, x + reach, y + reach))
  }
  return all
}

const finger: DrawingPointer = {
  isPressed: true,
  button: 'left',
  clickCount: 1,
  ctrl: false,
  shift: false,
  isFinger: true,
}

/**
 * Returns what happens if a finger is pressed at this point and then moved: it drags a selected drawing or one of its
 * handles, draws if a drawing tool is in use, or uses a control such as a slider in any drawing. Returns undefined if
 * it scrolls the view.
 */
export function takesFinger(controller: GraphicObjectsController, { x, y, page }: PagePoint): FingerTrack | undefined {
  if (!controller.isIdle) return 'drag'
  const info = cursorInfoAt(controller, finger, x, y, page)
  if (info?.takesFinger) return 'use'
  // Without a selection, and in read-only mode, a finger scrolls everywhere else.
  if (controller.selectedDrawings.length === 0 || isObjectProtected(controller)) return undefined
  const isOnSelected = getSelectedDrawings(controller).some(({ id }) => id === info?.objectId)
  return info?.isHandle || (info?.cursor === 'move' && isOnSelected) ? 'drag' : undefined
}
