import { pointerDown, pointerMove, pointerUp } from '../../common/drawing/control/controller'
import { startDrawing, startFreeLine } from '../../common/drawing/control/commands/drawing-tools'
import { moveAside } from '../../common/drawing/control/commands/pasted-copies'
import type { DrawingPointer } from '../../common/drawing/control/gestures/pointer-state'
import { getDefaultShapeSize } from '../../common/drawing/objects/shape/shape-factory'
import { DocPosType } from '../text/block-element'
import { holderOf } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'

const pointer: DrawingPointer = {
  isPressed: true,
  button: 'left',
  clickCount: 1,
  ctrl: false,
  shift: true,
  isFinger: false,
}

/**
 * Adds a new shape in the middle of a page and selects it. Its longer side is half as long as the shorter side of the
 * page. It begins where no earlier one does. Freehand lines aren't added, because the user draws them afterwards.
 */
export function addShapeOnPage(manager: WordDrawingsManager, preset: string, page: number): void {
  const { document } = manager
  if (document.cursor.type === DocPosType.HdrFtr && !document.headersFooters.currentPart) return
  if (startFreeLine(manager, preset)) return
  const { xLimit, yLimit } = document.getPageFrame(page)
  const size = getDefaultShapeSize(preset)
  const factor = Math.min(xLimit, yLimit) / 2 / Math.max(size.width, size.height)
  const [width, height] = [size.width * factor, size.height * factor]
  const box = { x: Math.max(0, (xLimit - width) / 2), y: Math.max(0, (yLimit - height) / 2), width, height }
  const others = manager.owner.getDrawings(page).flatMap(drawing => holderOf(drawing) ?? [])
  moveAside(box, others, { width: xLimit, height: yLimit })
  const { x, y } = box
  startDrawing(manager, preset)
  pointerDown(manager, pointer, x, y, page)
  if (Number.isFinite(width + height)) pointerMove(manager, pointer, x + width, y + height, page)
  pointerUp(manager, { ...pointer, isPressed: false }, x, y, page)
}
