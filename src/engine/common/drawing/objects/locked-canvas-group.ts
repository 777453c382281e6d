import type { DrawingCopyOptions } from './copy-options'
import { CShapeGroup } from './shape-group'

/** A group that was drawn on a canvas of its own. Files and screens take it for any other group. */
export class CLockedCanvasGroup extends CShapeGroup {
  override copy(options?: DrawingCopyOptions): CLockedCanvasGroup {
    return this.copyInto(new CLockedCanvasGroup(), options)
  }
}
