import { registerObjectClass } from '../../../base/history/zyl-dfh'
import type { CConnectionProps } from '../../format/non-visual-properties'
import { remapConnections, remappedTies } from './connector-ties'
import type { DrawingCopyOptions } from '../copy-options'
import { DrawingObjectDFH } from '../drawing-object-dfh'
import { nonVisualFields } from '../drawing-props'
import type { DrawingKind, GraphicObjectBase } from '../graphic-object-base'
import { Shape } from './shape'

/** Line whose ends can be tied to other drawings, so that it follows them. */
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

  /**
   * Ties both ends to the copies of the drawings they were tied to. `copies` contains the copies by the ids of the
   * originals.
   */
  remapConnections(copies: ReadonlyMap<string, GraphicObjectBase>): void {
    remapConnections(this, copies)
  }

  /**
   * Returns a copy that isn't tied to the original drawings. Ends stay tied only if the drawings around the connector
   * are copied too (see `idMap`).
   */
  override copy(options?: DrawingCopyOptions): Shape {
    const copy = super.copy(options)
    if (!options?.idMap) {
      nonVisualFields.cNvCxnSpPr.put(copy, remappedTies(copy.props.nonVisual.cNvCxnSpPr, new Map()))
    }
    return copy
  }

  override createAlike(): CConnectorShape {
    return new CConnectorShape()
  }
}

registerObjectClass(DrawingObjectDFH.Connector, id => new CConnectorShape(id))
