import type { DrawingCopyOptions } from '../copy-options'
import { CShapeGroup } from './shape-group'

/** Group that was drawn on a canvas of its own. It is saved and shown like any other group. */
export class CLockedCanvasGroup extends CShapeGroup {
  override copy(options?: DrawingCopyOptions): CLockedCanvasGroup {
    return this.copyInto(new CLockedCanvasGroup(), options)
  }
}
