/** Moves a show forwards and backwards. */
import type { CPresentation } from '../model/presentation'
import type { Slide } from '../model/slide'
import type { SlideShowPlayer } from './slide-show-player'

/**
 * Returns the slides of a show in order. Hidden slides and slides outside the chosen range are included only if they
 * are in `requestedSlides`.
 */
export function slidesOfShow({ slides, props }: CPresentation, requestedSlides: ReadonlySet<Slide>): readonly Slide[] {
  const { showAll, range } = props.showPr?.show ?? {}
  const { start = 1, end = slides.length } = (!showAll && range) || {}
  return slides.filter(
    slide => requestedSlides.has(slide) || (!slide.isHidden && slide.index >= start - 1 && slide.index < end),
  )
}

/** Returns the next slide. After the last one it is the first one if the show repeats, or else undefined. */
export function slideAfter({ current, slides, presentation }: SlideShowPlayer): Slide | undefined {
  const { loop, kiosk } = presentation.props.showPr ?? {}
  const next = current && slides.find(({ index }) => index > current.slide.index)
  return next ?? (loop || kiosk ? slides[0] : undefined)
}

/** Moves on after a tap, a key press or the end of the slide's time. */
export function nextStep(player: SlideShowPlayer): void {
  if (showAtOnce(player)) return
  goOn(player)
  player.partner?.stepped?.('next', player.shownIndex)
}

export function previousStep(player: SlideShowPlayer): void {
  if (showAtOnce(player)) return
  goBack(player)
  player.partner?.stepped?.('previous', player.shownIndex)
}

/**
 * Ends a running transition, instead of taking the next or previous step. Returns false if no transition is running.
 */
function showAtOnce(player: SlideShowPlayer): boolean {
  if (!player.transition.IsPlaying) return false
  player.transition.finish(true)
  player.partner?.stepped?.('go', player.shownIndex)
  return true
}

function goOn(player: SlideShowPlayer): void {
  const { current, isAtEnd } = player
  if (isAtEnd) return player.endShow()
  if (current?.isAnimated && current.playback?.next()) return
  const next = slideAfter(player)
  if (next) player.showSlide(next)
  else player.showEnd()
}

function goBack(player: SlideShowPlayer): void {
  const { current, slides } = player
  if (current?.isAnimated && current.playback?.back()) return
  const before = current ? slides.findLast(({ index }) => index < current.slide.index) : slides.at(-1)
  if (!before) return
  if (current) player.stepBack(before)
  else player.showSlide(before, { isAtOnce: true, isBack: true })
}
