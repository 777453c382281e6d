import type { zyl_CShapeFill } from '../../../../../engine/common/drawing/control/commands/interface-records'
import type { PresentationEditor } from '../../../../../engine/slide/editor/presentation-editor'
import type { CZylSlideTransition } from '../../../../../engine/slide/model/slide-transition'
import { FollowedSelection } from '../../../common/mobile/view/text/selection-format'

interface SlideFormat {
  /** Index in the list of offered layouts. */
  readonly layout: number | undefined
  readonly transition: Readonly<CZylSlideTransition>
  readonly background: zyl_CShapeFill | undefined
}

/** Format of the current slide, which is undefined if there is no slide. */
export const storeSlideFormat = new FollowedSelection<PresentationEditor, SlideFormat>(editor => {
  const transition = editor.zyl_getSlideTransition()
  return transition && { layout: editor.zyl_getSlideLayout(), transition, background: editor.zyl_getSlideBackground() }
})
