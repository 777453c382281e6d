/** Finds the outline buttons under a finger or mouse pointer. Points are in canvas pixels. */
import type { Point } from '../../../common/graphics/matrix-2d'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { showOutlineLevel, toggleGroup } from './outline-changes'
import {
  drawOutlineLevelButton,
  isOutlineInactive,
  levelButtonBox,
  type ShownGroup,
  shownGroups,
} from './outline-painter'

/**
 * Largest distance from the centre of a group button at which a press hits it, in layout pixels. The nearest button
 * wins.
 */
const reach = 22

interface LevelButton {
  readonly levelIndex: number
  readonly forColumns: boolean
}

/** Whether the point is in the bands for groups beside the headers. */
export function isOnOutline(view: SheetGridView, { x, y }: Point): boolean {
  return y < view.headersTop || view.toCanvasX(x) < view.headersLeft
}

/**
 * Presses the button at a point. Returns a function to call when the pointer is released, or undefined if there is no
 * button or the user may not use it.
 */
export function pressOutline(view: SheetGridView, point: Point): (() => void) | undefined {
  if (!mayFold(view)) return undefined
  const level = levelButtonAt(view, point)
  if (level) {
    const { levelIndex, forColumns } = level
    drawOutlineLevelButton(view, view.cellCanvas, levelIndex, { forColumns, isPressed: true, clearFirst: true })
    return () => showOutlineLevel(view, !forColumns, levelIndex + 1)
  }
  const found = groupButtonAt(view, point)
  return found && (() => toggleGroup(view, !found.forColumns, found.button.level, found.button.group))
}

/**
 * Whether the user may open and close groups. In read-only mode, locks of other users don't prevent this, because it
 * doesn't affect them.
 */
function mayFold(view: SheetGridView): boolean {
  const { bus, coEditing } = view.bookView
  if (isOutlineInactive(view)) return false
  if (bus.trigger('canEdit') === false) return true
  return !coEditing.isGloballyLocked && !coEditing.isLockedByOthers({ sheetId: view.model.id })
}

/** Returns the nearest level button if the point is beside the headers' corner, where these buttons are. */
function levelButtonAt(view: SheetGridView, { x, y }: Point): LevelButton | undefined {
  const canvasX = view.toCanvasX(x)
  const { headersLeft, headersTop, cellsLeft, cellsTop } = view
  for (const forColumns of [false, true]) {
    const isInZone = forColumns
      ? canvasX >= headersLeft && canvasX < cellsLeft && y < headersTop
      : canvasX < headersLeft && y >= headersTop && y < cellsTop
    const count = view.outline.levels(!forColumns).length
    if (!isInZone || count === 0) continue
    const along = forColumns ? y : canvasX
    const distances = Array.from({ length: count }, (_, index) => {
      const box = levelButtonBox(view, index, forColumns)
      return Math.abs(along - (forColumns ? box.y + box.height / 2 : box.x + box.width / 2))
    })
    return { levelIndex: distances.indexOf(Math.min(...distances)), forColumns }
  }
  return undefined
}

function groupButtonAt(
  view: SheetGridView,
  { x, y }: Point,
): { readonly button: ShownGroup; readonly forColumns: boolean } | undefined {
  const canvasX = view.toCanvasX(x)
  const isInRows = canvasX < view.headersLeft && y >= view.cellsTop
  const isInColumns = y < view.headersTop && canvasX >= view.cellsLeft
  if (!isInRows && !isInColumns) return undefined
  let nearest: ShownGroup | undefined
  let least = reach * view.pixelRatio
  for (const button of shownGroups(view, isInColumns)) {
    const distance = Math.hypot(canvasX - button.left - button.size / 2, y - button.top - button.size / 2)
    if (distance >= least) continue
    least = distance
    nearest = button
  }
  return nearest && { button: nearest, forColumns: isInColumns }
}
