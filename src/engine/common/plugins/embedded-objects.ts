import { CEmbeddedObjectShape } from '../drawing/objects/embedded-object'
import { CShapeGroup } from '../drawing/objects/shape-group'

/** The drawing, or those in the group. */
export function embeddedObjectsIn(drawing: unknown): readonly CEmbeddedObjectShape[] {
  const drawings = drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]
  return drawings.filter(member => member instanceof CEmbeddedObjectShape)
}
