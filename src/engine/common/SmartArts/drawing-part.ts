import { registerObjectClass } from '../base/history/zyl-dfh'
import type { DrawingCopyOptions } from '../drawing/objects/copy-options'
import { CShapeGroup } from '../drawing/objects/shape/shape-group'
import { SmartArtDFH } from './model/smartart-dfh'

/**
 * Shapes of a diagram as of the last layout. The `modelId` of a shape is the id of the presentation point that it
 * represents.
 */
export class CSmartArtDrawingGroup extends CShapeGroup {
  override get classNumber(): number {
    return SmartArtDFH.DrawingPart
  }

  override get keepsFrame(): boolean {
    return true
  }

  override copy(options?: DrawingCopyOptions): CSmartArtDrawingGroup {
    return this.copyInto(new CSmartArtDrawingGroup(), options)
  }
}

registerObjectClass(SmartArtDFH.DrawingPart, id => new CSmartArtDrawingGroup(id))
