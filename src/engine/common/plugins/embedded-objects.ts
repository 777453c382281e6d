import { CEmbeddedObjectShape } from '../drawing/objects/embedded-object'
import { CShapeGroup } from '../drawing/objects/shape/shape-group'

/** Returns a list with the drawing if it is an embedded object, or with all embedded objects in it if it is a group. */
export function embeddedObjectsIn(drawing: unknown): readonly CEmbeddedObjectShape[] {
  const drawings = drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]
  return drawings.filter(member => member instanceof CEmbeddedObjectShape)
}
