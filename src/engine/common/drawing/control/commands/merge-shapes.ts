/** Merges the selected shapes, or cuts them into pieces. */
import { hasSameItems } from '../../../base/same-items'
import type { CalculatedPath } from '../../geometry/calculated-geometry'
import type { Matrix2D } from '../../../graphics/matrix-2d'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { Shape } from '../../objects/shape/shape'
import type { MergeOperation, ReplayedPath } from './boolean-paths'
import { runObjectsCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import {
  clearSelection,
  getOwnerDrawings,
  getSelectedDrawings,
  isObjectProtected,
  selectDrawing,
} from '../selection/selection'

export type { MergeOperation } from './boolean-paths'

const operations: ReadonlySet<unknown> = new Set<MergeOperation>([
  'unite',
  'intersect',
  'subtract',
  'exclude',
  'divide',
])
const isOperation = (name: unknown): name is MergeOperation => operations.has(name)

const mergedKinds: ReadonlySet<unknown> = new Set(['shape', 'picture', 'embeddedObject'])

/** Returns the filled paths of a drawing. Lines, such as those of callouts, don't belong to the merged area. */
function filledPaths(drawing: GraphicObjectBase): readonly CalculatedPath[] {
  return (drawing.calculatedGeometry?.paths ?? []).filter(({ list }) => list.isFilled)
}

function canMerge(drawing: GraphicObjectBase): boolean {
  const { kind, group, lock } = drawing
  if (group || lock === 'other' || !mergedKinds.has(kind)) return false
  const paths = filledPaths(drawing)
  return paths.length > 0 && paths.every(({ numbers }) => numbers.every(Number.isFinite))
}

/** Whether the selected drawings can be merged, by the given operation or by any. */
export function canMergeShapes(controller: GraphicObjectsController, operation?: unknown): boolean {
  const drawings = getSelectedDrawings(controller)
  const isMixed = drawings.some(({ selectionPage }) => selectionPage !== drawings[0]?.selectionPage)
  if (drawings.length < 2 || isMixed || isObjectProtected(controller)) return false
  if (!drawings.some(drawing => drawing instanceof Shape) || !drawings.every(canMerge)) return false
  if (operation === undefined) return true
  return isOperation(operation) && (operation !== 'intersect' || drawings.every(one => touchesAnother(one, drawings)))
}

function touchesAnother(one: GraphicObjectBase, drawings: readonly GraphicObjectBase[]): boolean {
  const { left, top, right, bottom } = one.bounds
  return drawings.some(({ bounds: other }, index) => {
    const isApart = other.left > right || other.right < left || other.top > bottom || other.bottom < top
    return drawings[index] !== one && !isApart
  })
}

/** Returns the area that a drawing fills on its page: the characters of text art, or otherwise its outline. */
export function figureOf(
  drawing: GraphicObjectBase,
): readonly { readonly path: ReplayedPath; readonly transform: Readonly<Matrix2D> }[] {
  const { warp } = (drawing instanceof Shape && drawing.shownText) || {}
  if (!warp) return filledPaths(drawing).map(path => ({ path, transform: drawing.transform }))
  const { outlines, transform } = warp
  return outlines.map(({ parts }) => ({
    transform,
    path: {
      replay(pen) {
        for (const part of parts) {
          part.forEach(({ x, y }, index) => (index === 0 ? pen.moveTo(x, y) : pen.lineTo(x, y)))
          pen.closePath()
        }
      },
    },
  }))
}

/** Creates the merged shapes without adding them to a page. Empty if nothing is left of the drawings. */
export async function buildMergedShapes(
  drawings: readonly GraphicObjectBase[],
  operation: MergeOperation,
): Promise<readonly Shape[]> {
  const { createMergedShapes } = await import('./merged-shapes')
  return createMergedShapes(drawings, operation)
}

/**
 * Merges the selected drawings. `place` must replace them with the new shapes, as one undo step. Returns false if the
 * drawings can't be merged this way, if nothing would be left, or if the selection has changed in the meantime.
 */
export async function mergeSelection(
  controller: GraphicObjectsController,
  operation: unknown,
  place: (sources: readonly GraphicObjectBase[], shapes: readonly Shape[]) => void,
): Promise<boolean> {
  if (!isOperation(operation) || !canMergeShapes(controller, operation)) return false
  const drawings = [...getSelectedDrawings(controller)]
  const shapes = await buildMergedShapes(drawings, operation)
  // The user may have changed the selection while the code was loaded over the network.
  const selected = getSelectedDrawings(controller)
  const isSame = hasSameItems(selected, drawings)
  if (shapes.length === 0 || !isSame || !canMergeShapes(controller, operation)) return false
  place(drawings, shapes)
  return true
}

/**
 * Merges the selected drawings of a sheet, slide or PDF page. The new shapes take the place of the frontmost old one.
 */
export function mergeShapes(controller: GraphicObjectsController, operation: unknown): Promise<boolean> {
  const { owner } = controller
  return mergeSelection(controller, operation, (drawings, shapes) => {
    const page = drawings[0]?.selectionPage ?? 0
    const merge = (): void => {
      clearSelection(controller)
      const positions = getOwnerDrawings(controller)
        .filter(drawing => drawings.includes(drawing))
        .map(drawing => owner.removeDrawing(drawing))
      const position = positions.at(-1)
      shapes.forEach((shape, index) => {
        owner.insertDrawing(shape, page, position === undefined ? undefined : position + index)
        selectDrawing(controller, shape, page)
      })
    }
    runObjectsCommand(controller, merge, drawings, { description: DrawingAction.Merge })
  })
}
