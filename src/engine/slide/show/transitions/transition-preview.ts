import type { SlideCover } from '../../view/slide-cover'
import type { SlideEditorPage } from '../../view/slide-editor-page'
import { ShownSlide } from '../slide-images'
import { durationOf, TransitionPlayer } from './transition-player'

/** Plays the transition from the previous slide to the current one, above the current slide. */
export function previewTransition(page: SlideEditorPage): void {
  const { slides, currentSlide } = page.presentation
  if (!currentSlide || durationOf(currentSlide.transition) === 0) return
  const preview = page.openPreview()
  const player = new TransitionPlayer(preview)
  const shown = [slides[currentSlide.index - 1], currentSlide].map(
    slide =>
      slide &&
      new ShownSlide(slide, {
        isAnimated: true,
        changed() {},
        failed: cause => page.editor.raise('zyl_onInternalFailure', cause),
      }),
  )
  const [before, after] = shown
  before?.playback?.toEnd({ withPresses: false })
  const cover: SlideCover = {
    stop() {
      player.finish(true)
      for (const slide of shown) slide?.free()
      preview.close()
    },
    // The preview ends, because its canvas still has the old size of the view.
    resized: () => void (page.cover = undefined),
  }
  page.cover = cover
  if (!after) return
  player.start({ transition: currentSlide.transition, before, after }, () => {
    if (page.cover === cover) page.cover = undefined
  })
}
