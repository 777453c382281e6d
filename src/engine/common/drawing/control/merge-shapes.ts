/** Selected shapes become one, or cut pieces out of each other. */
import type { CalculatedPath } from '../geometry/calculated-geometry'
import type { Matrix2D } from '../../graphics/matrix-2d'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { Shape } from '../objects/shape'
import type { MergeOperation, ReplayedPath } from './boolean-paths'
import { runObjectsCommand } from './command-protocol'
import type { GraphicObjectsController } from './controller'
import { DrawingAction } from './drawing-actions'
import { clearSelection, getOwnerDrawings, getSelectedDrawings, isObjectProtected, selectDrawing } from './selection'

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

/** Lines of callouts and their like are no part of the figure. */
function filledPaths(drawing: GraphicObjectBase): readonly CalculatedPath[] {
  return (drawing.calculatedGeometry?.paths ?? []).filter(({ list }) => list.isFilled)
}

function canMerge(drawing: GraphicObjectBase): boolean {
  const { kind, group, lock } = drawing
  if (group || lock === 'other' || !mergedKinds.has(kind)) return false
  const paths = filledPaths(drawing)
  return paths.length > 0 && paths.every(({ numbers }) => numbers.every(Number.isFinite))
}

/** Whether what is selected can be merged: at all, or in this way. */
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

/** What a drawing fills on its page: the letters of text art, or else its outline. */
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

/** The new shapes, which stand nowhere yet; none when nothing is left of the drawings. */
export async function buildMergedShapes(
  drawings: readonly GraphicObjectBase[],
  operation: MergeOperation,
): Promise<readonly Shape[]> {
  const { createMergedShapes } = await import('./merged-shapes')
  return createMergedShapes(drawings, operation)
}

/**
 * What `buildMergedShapes` gives takes the place of the selected drawings, once `place` puts it there: that is a part of a step. False
 * when they can't be merged in this way, or nothing would be left.
 */
export async function mergeSelection(
  controller: GraphicObjectsController,
  operation: unknown,
  place: (sources: readonly GraphicObjectBase[], shapes: readonly Shape[]) => void,
): Promise<boolean> {
  if (!isOperation(operation) || !canMergeShapes(controller, operation)) return false
  const drawings = [...getSelectedDrawings(controller)]
  const shapes = await buildMergedShapes(drawings, operation)
  // The code has come over the network, and the user may have gone on.
  const selected = getSelectedDrawings(controller)
  const isSame = selected.length === drawings.length && selected.every((drawing, index) => drawing === drawings[index])
  if (shapes.length === 0 || !isSame || !canMergeShapes(controller, operation)) return false
  place(drawings, shapes)
  return true
}

/** On sheets, slides and pages of PDF files, the new shapes come to where the frontmost of the old ones was. */
export function mergeShapes(controller: GraphicObjectsController, operation: unknown): Promise<boolean> {
  const { owner } = controller
  return mergeSelection(controller, operation, (drawings, shapes) => {
    const page = drawings[0]?.selectionPage ?? 0
    const merge = (): void => {
      clearSelection(controller)
      const places = getOwnerDrawings(controller)
        .filter(drawing => drawings.includes(drawing))
        .map(drawing => owner.removeDrawing(drawing))
      const position = places.at(-1)
      shapes.forEach((shape, index) => {
        owner.insertDrawing(shape, page, position === undefined ? undefined : position + index)
        selectDrawing(controller, shape, page)
      })
    }
    runObjectsCommand(controller, merge, drawings, { description: DrawingAction.Merge })
  })
}
