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

interface PreparedMorph {
  readonly before: ShownSlide
  readonly after: ShownSlide
  readonly pieces: MorphTransition
  /** Makes what is still missing for the first frame. */
  readonly pictures: Generator<undefined, void>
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
    this.morph = this.createMorph(played)
    yield
    yield* this.morph?.pictures ?? []
  }

  private createMorph({ transition, before, after }: PlayedTransition): PreparedMorph | undefined {
    if (transition.type !== types.Morph || !before) return undefined
    const pieces = new MorphTransition(before, after, transition.option)
    return { before, after, pieces, pictures: pieces.makePictures(this.place.slide) }
  }

  /** What was prepared is not true any more. */
  forget(): void {
    this.morph?.pieces.free()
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
    this.morph ??= this.createMorph(played)
    while (this.morph?.pictures.next().done === false);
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
    if (this.morph && part > 0 && part < 1) return this.morph.pieces.draw(context, rect, ease(part))
    const [from, to] = [before, after].map(shown => shown?.pictureFor(rect, { withInk: true }))
    const frame = { context, rect, before: from, after: to }
    drawFlatEffect(frame, type, option, part)
  }
}
