/*
 * Looks up a shape inside the diagrams of a sheet by its id, and returns an object whose methods
 * act on that shape through the selection of the sheet's drawings.
 */
import { clearSelection, selectMember } from '../../../common/drawing/control/selection/selection'
import { CShapeGroup } from '../../../common/drawing/objects/shape/shape-group'
import type { SmartArtShape } from '../../model/book/workbook-drawings'
import { fillWithPicture } from './picture-properties'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** Finds a shape of a diagram on the sheet, for commands of the workbook. Returns undefined for all other drawings. */
export function findSmartArtShape(objects: SheetDrawingObjects, shapeId: string): SmartArtShape | undefined {
  for (const diagram of objects.getDrawings()) {
    if (!(diagram instanceof CShapeGroup) || diagram.kind !== 'smartArt') continue
    const shape = diagram.allDrawings.find(({ id }) => id === shapeId)
    if (!shape) continue
    // The id returned is that of the diagram, not the one searched for.
    return {
      id: diagram.id,
      sheetId: objects.sheet.id,
      refresh: () => objects.recalculate(),
      insertImage(image) {
        // The picture command gets no shape as an argument, so the shape must be the only selected
        // one before it runs.
        clearSelection(objects.controller)
        selectMember(objects.controller, diagram, shape, 0)
        fillWithPicture(objects, image)
      },
    }
  }
  return undefined
}
