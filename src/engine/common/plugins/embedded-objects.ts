import { CEmbeddedObjectShape } from '../drawing/objects/embedded-object'
import { CShapeGroup } from '../drawing/objects/shape/shape-group'

/** Returns the embedded objects in a group, or the drawing itself if it is one. */
export function embeddedObjectsIn(drawing: unknown): readonly CEmbeddedObjectShape[] {
  const drawings = drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]
  return drawings.filter(member => member instanceof CEmbeddedObjectShape)
}
