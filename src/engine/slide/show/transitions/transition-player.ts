import { platform } from '../../../common/base/platform'
import { AnimationTimer } from '../../../common/input/animation-timer'
import type { PixelRect } from '../../../common/page/page-pictures'
import { c_oZylSlideTransitionTypes as types, type CZylSlideTransition } from '../../model/slide-transition'
import type { ShownSlide } from '../slide-images'
import { MorphTransition } from '../morph/morph-transition'
import { drawFlatEffect, ease } from './flat-effects'

/** Canvas on which a transition is shown. Both fields can change during the transition, because phones are turned. */
export interface TransitionPlace {
  readonly canvas: HTMLCanvasElement
  /** Area of the slides on the canvas, in device pixels. */
  readonly slide: PixelRect
}

export interface PlayedTransition {
  readonly transition: Readonly<CZylSlideTransition>
  /** Slide that is left, or that is reached if the transition is played backwards. A missing one is black. */
  readonly before: ShownSlide | undefined
  readonly after: ShownSlide
  readonly isReverse?: boolean
}

/** Longest duration of a transition, in ms. */
const longestTransition = 60_000

/** Returns the duration of a transition, in ms. It is 0 if the slide appears at once. */
export function durationOf({ type = 0, duration = 0 }: Readonly<CZylSlideTransition>): number {
  const isKnown = type > types.None && type <= types.Morph
  return isKnown ? Math.min(Math.max(duration, 0), longestTransition) : 0
}

/** Morph between two slides, which is prepared in steps before its first frame. */
interface PreparedMorph {
  readonly before: ShownSlide
  readonly after: ShownSlide
  readonly steps: Generator<undefined, void>
  pieces: MorphTransition | undefined
}

/** Plays a transition between two slides. Late frames are skipped, so that the duration stays the same. */
export class TransitionPlayer {
  private readonly place: TransitionPlace
  private readonly frames = new AnimationTimer()
  private onEnd: ((isAborted: boolean) => void) | undefined = undefined
  /** Morph of the transition that is played now or next. */
  private morph: PreparedMorph | undefined = undefined

  constructor(place: TransitionPlace) {
    this.place = place
  }

  get IsPlaying(): boolean {
    return this.onEnd !== undefined
  }

  /**
   * Prepares a morph before it is played. Yields between the steps. start() does the steps that are missing.
   * Both slides must stay the same until then.
   */
  *prepare(played: PlayedTransition): Generator<undefined, void> {
    this.forget()
    this.morph = this.morphFor(played)
    yield* this.morph?.steps ?? []
  }

  private morphFor({ transition, before, after }: PlayedTransition): PreparedMorph | undefined {
    if (transition.type !== types.Morph || !before) return undefined
    return { before, after, pieces: undefined, steps: this.makeMorph(before, after, transition.option) }
  }

  private *makeMorph(before: ShownSlide, after: ShownSlide, option?: number): Generator<undefined, void> {
    try {
      const pieces = new MorphTransition(before, after, option)
      if (this.morph) this.morph.pieces = pieces
      yield
      yield* pieces.makePictures(this.place.slide)
    } catch (cause) {
      // The slides fade into each other instead.
      this.forget()
      after.failed(cause)
    }
  }

  /** Discards the prepared morph. Must be called when one of its slides has changed. */
  forget(): void {
    this.morph?.pieces?.free()
    this.morph = undefined
  }

  /** Starts a transition. `onEnd` is called once: after the duration, or earlier if finish() ends the transition. */
  start(played: PlayedTransition, onEnd: (isAborted: boolean) => void): void {
    this.finish(true)
    this.onEnd = onEnd
    const { morph } = this
    if (morph?.before !== played.before || morph?.after !== played.after) this.forget()
    const duration = durationOf(played.transition)
    // The duration begins after the slides have been drawn.
    this.draw(played, 0)
    this.morph ??= this.morphFor(played)
    while (this.morph?.steps.next().done === false);
    const start = platform.elapsed()
    this.frames.start(() => {
      const time = (platform.elapsed() - start) / duration
      if (time < 1) this.draw(played, time)
      else this.finish(false)
    })
  }

  /** Ends the transition. The canvas keeps its content until something else is drawn. */
  finish(isAborted: boolean): void {
    const { onEnd } = this
    if (!onEnd) return
    this.onEnd = undefined
    this.frames.stop()
    this.forget()
    onEnd(isAborted)
  }

  private draw({ transition, before, after, isReverse = false }: PlayedTransition, time: number): void {
    const { canvas, slide: rect } = this.place
    const context = canvas.getContext('2d')
    if (!context) return
    const part = isReverse ? 1 - time : time
    const { type = types.None, option } = transition
    const pieces = this.morph?.pieces
    if (pieces && part > 0 && part < 1) return pieces.draw(context, rect, ease(part))
    const [from, to] = [before, after].map(shown => shown?.pictureFor(rect, { withInk: true }))
    const frame = { context, rect, before: from, after: to }
    drawFlatEffect(frame, type, option, part)
  }
}
