import { runWithoutHistory } from '../base/history/run-without-history'
import { objectRegistry } from '../base/object-registry'
import { shapeFields } from '../drawing/objects/drawing-props'
import { Shape } from '../drawing/objects/shape/shape'
import { placeholderFor } from '../../slide/model/new-slide'
import { CSlidePageProps, pageFields } from '../../slide/model/page-props'
import { placeholderOf } from '../../slide/model/placeholders'
import type { Slide } from '../../slide/model/slide'
import { copySlide } from '../../slide/model/slide-copy'
import { SlideLayout } from '../../slide/model/slide-layout'
import { addDrawing } from '../../slide/model/slide-page'

/**
 * Returns copies of slides that have no master. Their layouts have only a name, a type and places, so that a
 * presentation finds the layouts of its own that fit.
 */
export function slidesWithoutDesign(slides: readonly Slide[]): readonly Slide[] {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const layouts = new Map(
        [...new Set(slides.map(({ layout }) => layout))].map(layout => [layout, layout && outlineOf(layout)]),
      )
      return slides.map(slide => {
        const copy = copySlide(slide)
        pageFields.layout.set(copy, layouts.get(slide.layout))
        if (copy.notes) pageFields.notesMaster.set(copy.notes, undefined)
        return copy
      })
    }),
  )
}

/** Returns a layout with empty placeholders at the same places, and nothing else. */
function outlineOf({ drawings, props: { type, name, matchingName } }: SlideLayout): SlideLayout {
  const outline = new SlideLayout(new CSlidePageProps({ type, name, matchingName }))
  for (const drawing of drawings) {
    if (!placeholderOf(drawing) || !(drawing instanceof Shape)) continue
    drawing.recalculate()
    const placeholder = placeholderFor(drawing)
    shapeFields.xfrm.set(placeholder, drawing.getFrame().copy())
    addDrawing(outline, placeholder)
  }
  return outline
}
