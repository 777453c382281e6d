import { platform } from '../../../common/base/platform'
import { AnimationTimer } from '../../../common/input/animation-timer'
import type { PixelRect } from '../../../common/page/page-pictures'
import { c_oZylSlideTransitionTypes as types, type CZylSlideTransition } from '../../model/slide-transition'
import type { ShownSlide } from '../slide-images'
import { MorphTransition } from '../morph/morph-transition'
import { drawFlatEffect, ease } from './flat-effects'

/** Where a transition is seen. Both can change while it is played: phones turn. */
export interface TransitionPlace {
  readonly canvas: HTMLCanvasElement
  /** Of the slides on it, in device pixels. */
  readonly slide: PixelRect
}

export interface PlayedTransition {
  readonly transition: Readonly<CZylSlideTransition>
  /** The slide from which it leads, also when it is played backwards. A missing one is black. */
  readonly before: ShownSlide | undefined
  readonly after: ShownSlide
  readonly isReverse?: boolean
}

/** In ms. */
const longestTransition = 60_000

/** How long a slide takes to come, in ms. 0 for one that is there at once. */
export function durationOf({ type = 0, duration = 0 }: Readonly<CZylSlideTransition>): number {
  const isKnown = type > types.None && type <= types.Morph
  return isKnown ? Math.min(Math.max(duration, 0), longestTransition) : 0
}

/** A morph between two slides, which is made in steps before its first frame. */
interface PreparedMorph {
  readonly before: ShownSlide
  readonly after: ShownSlide
  readonly steps: Generator<undefined, void>
  pieces: MorphTransition | undefined
}

/** Plays a transition between two slides. Its frames follow the clock: late ones are left out, and it lasts no longer. */
export class TransitionPlayer {
  private readonly place: TransitionPlace
  private readonly frames = new AnimationTimer()
  private onEnd: ((isAborted: boolean) => void) | undefined = undefined
  /** Of the transition that is played, or will be played next. */
  private morph: PreparedMorph | undefined = undefined

  constructor(place: TransitionPlace) {
    this.place = place
  }

  get IsPlaying(): boolean {
    return this.onEnd !== undefined
  }

  /**
   * Makes what a morph needs for its first frame, and hands over between the steps. Whatever is missing when it is played is made
   * then. Until that, both slides have to stay as they are.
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
      // One slide fades into the other then.
      this.forget()
      after.failed(cause)
    }
  }

  /** What was prepared is not true any more. */
  forget(): void {
    this.morph?.pieces?.free()
    this.morph = undefined
  }

  /** `onEnd` is called once, at the end of its time or when somebody finishes it before. */
  start(played: PlayedTransition, onEnd: (isAborted: boolean) => void): void {
    this.finish(true)
    this.onEnd = onEnd
    const { morph } = this
    if (morph?.before !== played.before || morph?.after !== played.after) this.forget()
    const duration = durationOf(played.transition)
    // Drawing the slides takes no time from it.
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

  /** What it shows stays until somebody draws over it. */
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
