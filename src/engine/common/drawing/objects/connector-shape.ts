import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { CConnectionProps } from '../format/non-visual-properties'
import { remapConnections } from './connector-ties'
import { DrawingObjectDFH } from './drawing-dfh'
import { nonVisualFields } from './drawing-props'
import type { DrawingKind, GraphicObjectBase } from './graphic-object-base'
import { Shape } from './shape'

/** A line whose ends can be tied to other drawings, which it follows. */
export class CConnectorShape extends Shape {
  override get kind(): DrawingKind {
    return 'connector'
  }

  override get classNumber(): number {
    return DrawingObjectDFH.Connector
  }

  setCNvCxnSpPr(ties: Readonly<CConnectionProps>): void {
    nonVisualFields.cNvCxnSpPr.set(this, ties)
  }

  /** Ties both ends to the copies of what they were tied to, which stand under the ids of the originals. */
  remapConnections(copies: ReadonlyMap<string, GraphicObjectBase>): void {
    remapConnections(this, copies)
  }

  override createAlike(): CConnectorShape {
    return new CConnectorShape()
  }
}

registerObjectClass(DrawingObjectDFH.Connector, id => new CConnectorShape(id))
