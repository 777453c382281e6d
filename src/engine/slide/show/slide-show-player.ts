import { platform } from '../../common/base/platform'
import { SlicedWork } from '../../common/base/sliced-work'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import type { Point } from '../../common/graphics/matrix-2d'
import { setCurrentSlide } from '../model/current-page'
import type { CPresentation } from '../model/presentation'
import type { Slide } from '../model/slide'
import { titleOf } from '../model/slide-titles'
import type { SlideCover } from '../view/slide-cover'
import type { SlideEditorPage } from '../view/slide-editor-page'
import { drawInk } from './ink-picture'
import { ShowCanvas } from './show-canvas'
import { ShowInk } from './show-ink'
import { ShowKeys } from './show-keys'
import type { ShowPartner } from './show-partner'
import type { ShowPlace } from './show-place'
import { ShowPointer } from './show-pointer'
import { ShowScreens } from './show-screens'
import { nextStep, slideAfter, slidesOfShow } from './show-steps'
import { moveMedia, playMedia } from './show-targets'
import { ShownSlide } from './slide-images'
import { SlideStay } from './slide-stay'
import { durationOf, TransitionPlayer } from './transitions/transition-player'

/**
 * Time without changes after which the next slide is drawn in advance, in ms. A tap then shows it in the next frame.
 */
const restBeforeNext = 200

interface ComingOptions {
  /** Whether the slide is shown without its transition. */
  readonly isAtOnce?: boolean
  /** Whether the show goes back to the slide. Its animations are then at their end. */
  readonly isBack?: boolean
}

/**
 * Shows the slides of a presentation one after the other. The functions that move the show forwards and backwards are
 * in `show-steps`.
 */
export class SlideShowPlayer implements SlideCover {
  readonly page: SlideEditorPage
  readonly place: ShowPlace
  readonly canvas: ShowCanvas
  readonly transition: TransitionPlayer
  readonly screens: ShowScreens
  readonly keys = new ShowKeys(this)
  /** The other window, if the show has two. */
  partner: ShowPartner | undefined = undefined
  /** Whether the speaker is pointing at something. Taps don't move the show on then. */
  isPointing = false
  /** Created when a pen is first used. */
  private ownInk: ShowInk | undefined = undefined
  /** Slide that is shown, or undefined for the black screen after the last slide. */
  current: ShownSlide | undefined = undefined
  isAtEnd = false
  /** Slide to which the show is going back. It becomes the current slide after the transition. */
  private returning: ShownSlide | undefined = undefined
  /** Next slide, drawn in advance. */
  private coming: ShownSlide | undefined = undefined
  /** Slides that were requested. The show doesn't skip them, even if they are hidden or outside its range. */
  private readonly requestedSlides = new Set<Slide>()
  private currentIndex = 0
  /** Slide with which the show began. */
  private startSlide: Slide | undefined = undefined
  private frame: number | undefined = undefined
  private readonly observer: ResizeObserver
  private readonly stay = new SlideStay(() => {
    this.isDue = true
    this.advanceIfDue()
  })
  private restTimer: ReturnType<typeof setTimeout> | undefined = undefined
  private readonly preparing = new SlicedWork()
  /** Whether the time of the slide is over, but not its animations. */
  private isDue = false

  constructor(page: SlideEditorPage, place: ShowPlace) {
    this.page = page
    this.place = place
    const { root, stage } = place
    this.canvas = new ShowCanvas(stage, () => this.presentation.size)
    this.transition = new TransitionPlayer(this.canvas)
    this.screens = new ShowScreens(stage, () => this.endShow())
    new ShowPointer(this)
    root.addEventListener('keydown', event => this.keyDown(event))
    this.observer = new ResizeObserver(() => this.resized())
    this.observer.observe(stage)
    this.resized()
  }

  get presentation(): CPresentation {
    return this.page.presentation
  }

  /** Slides that the show goes through. */
  get slides(): readonly Slide[] {
    return slidesOfShow(this.presentation, this.requestedSlides)
  }

  get ink(): ShowInk {
    return (this.ownInk ??= new ShowInk(this))
  }

  /** Whether a pen or the eraser is in use. Finger movements don't move the show on then. */
  get isDrawing(): boolean {
    return this.ownInk?.isActive === true
  }

  get drawings(): GraphicObjectsController {
    return this.ink.controller
  }

  // Changing slides

  /** Shows a slide that was requested, even if it is hidden. */
  showRequested(slide: Slide | undefined): void {
    if (!slide) return
    this.startSlide ??= slide
    this.requestedSlides.add(slide)
    this.showSlide(slide)
    this.partner?.stepped?.('go', slide.index)
  }

  /** Index of the slide that is shown, or the number of slides for the black screen after the last one. */
  get shownIndex(): number {
    return this.isAtEnd ? this.presentation.slides.length : this.currentIndex
  }

  /** Shows the slide that the other window has moved to. */
  followTo(index: number): void {
    if (!this.place.isOpen || index === this.shownIndex) return
    const slide = this.presentation.slides[index]
    if (!slide) return this.showEnd()
    this.requestedSlides.add(slide)
    this.showSlide(slide, { isAtOnce: true })
  }

  /** Handles a click, which moves the show on if the slide allows it. */
  clicked(): void {
    const { transition, isAtEnd, current } = this
    if (transition.IsPlaying || isAtEnd || current?.slide.transition.advanceOnClick !== false) nextStep(this)
  }

  showSlide(slide: Slide, { isAtOnce = false, isBack = false }: ComingOptions = {}): void {
    this.transition.finish(true)
    const { current: before } = this
    if (slide === before?.slide && this.slides.length > 1) return
    const after = this.shownSlideFor(slide)
    if (isBack) after.playback?.toEnd({ withPresses: false })
    this.leave()
    this.current = after
    this.arriveAt(slide)
    const { transition } = slide
    if (isAtOnce || durationOf(transition) === 0) this.beginStay(before)
    else this.transition.start({ transition, before, after }, () => this.beginStay(before))
  }

  /** Goes back to `slide`, and plays the transition of the current slide backwards. */
  stepBack(slide: Slide): void {
    const { current: after } = this
    if (!after || durationOf(after.slide.transition) === 0)
      return this.showSlide(slide, { isAtOnce: true, isBack: true })
    const before = this.shownSlideFor(slide)
    before.playback?.toEnd({ withPresses: false })
    this.leave()
    this.returning = before
    this.transition.start({ transition: after.slide.transition, before, after, isReverse: true }, () => {
      this.returning = undefined
      this.current = before
      this.arriveAt(slide)
      this.beginStay(after)
    })
  }

  /** Shows the black screen after the last slide. */
  showEnd(): void {
    this.leave()
    this.current?.free()
    this.current = undefined
    this.isAtEnd = true
    this.screens.showEnd()
    this.tellIndex(this.presentation.slides.length)
  }

  private shownSlideFor(slide: Slide): ShownSlide {
    const { coming } = this
    this.coming = undefined
    if (coming?.slide === slide) return coming
    coming?.free()
    const shown = new ShownSlide(slide, {
      isAnimated: this.presentation.props.showPr?.showAnimation !== false,
      changed: () => slide === this.current?.slide && this.requestDraw(),
      failed: cause => this.page.editor.raise('zyl_onInternalFailure', cause),
      getInk: () => this.ownInk?.pageOf(slide),
    })
    if (shown.playback) shown.playback.playMedia = (media, isToggle) => playMedia(this, media, isToggle)
    return shown
  }

  /** Pauses the animations of the current slide, and stops its time. */
  private leave(): void {
    this.stay.stop()
    this.stopPreparing()
    this.isDue = false
    this.current?.playback?.pause()
  }

  private arriveAt(slide: Slide): void {
    this.isAtEnd = false
    this.screens.hideEnd()
    this.currentIndex = slide.index
    this.canvas.canvas.setAttribute('aria-label', titleOf(slide))
    this.tellIndex(slide.index)
    this.place.takeFocus()
  }

  private tellIndex(index: number): void {
    this.page.editor.raise('zyl_onDemonstrationSlideChanged', index)
  }

  /** Starts the animations and the time of the current slide, after its transition. The previous slide is freed. */
  private beginStay(previous: ShownSlide | undefined): void {
    previous?.free()
    const { current, place, presentation } = this
    if (!current || !place.isOpen) return
    this.drawCurrentSlide()
    if (current.isAnimated && !this.stay.isPaused) current.playback?.resume()
    const { advanceAfterTime, advanceTime = 0 } = current.slide.transition
    const hasTime = advanceAfterTime && presentation.props.showPr?.useTimings !== false && !this.partner?.leads
    if (hasTime) this.stay.start(advanceTime)
    this.prepareNext()
  }

  /** Pauses the animations and the time of the slide. */
  pause(): void {
    this.stay.pause()
    this.current?.playback?.pause()
  }

  play(): void {
    this.stay.play()
    if (this.current?.isAnimated && !this.transition.IsPlaying) this.current.playback?.resume()
  }

  /** Moves on if the time of the slide is over and its animations have ended. */
  private advanceIfDue(): void {
    const { current, isDue, partner } = this
    if (!isDue || partner?.leads || (current?.isAnimated && current.playback?.isFinished === false)) return
    this.isDue = false
    nextStep(this)
  }

  /**
   * Prepares the next step as soon as nothing changes for a while. Does nothing during a transition. Must be called
   * again after each change, because what was prepared is then outdated.
   */
  private prepareNext(): void {
    if (this.transition.IsPlaying) return
    this.stopPreparing()
    this.transition.forget()
    this.restTimer = setTimeout(() => this.preparing.start(this.prepare(), () => undefined), restBeforeNext)
  }

  private *prepare(): Generator<undefined, void> {
    yield* this.current?.prepare() ?? []
    const next = slideAfter(this)
    if (!next || next === this.current?.slide) return
    this.coming = this.shownSlideFor(next)
    this.coming.pictureFor(this.canvas.slide)
    yield
    yield* this.coming.prepare()
    const { coming: after, current: before } = this
    // If the slide has more animation steps, it will look different when the transition begins.
    const isSettled = !before?.isAnimated || before.playback?.isFinished !== false
    if (after && isSettled) yield* this.transition.prepare({ transition: next.transition, before, after })
  }

  private stopPreparing(): void {
    clearTimeout(this.restTimer)
    this.preparing.stop()
  }

  // Drawing

  requestDraw(): void {
    this.prepareNext()
    this.frame ??= platform.requestFrame(() => {
      this.frame = undefined
      if (!this.place.isOpen) return
      this.drawCurrentSlide()
      this.advanceIfDue()
    })
  }

  private drawCurrentSlide(): void {
    const { current, transition } = this
    const { canvas, slide } = this.canvas
    const context = canvas.getContext('2d')
    if (!current || transition.IsPlaying || !context) return
    context.drawImage(current.pictureFor(slide), slide.x, slide.y)
    if (current.ink) drawInk(context, slide, current.ink, this.presentation.size)
  }

  // Notifications from the page

  /** Slides whose pictures must be kept up to date. */
  private get pictured(): readonly (ShownSlide | undefined)[] {
    return [this.current, this.returning, this.coming]
  }

  /** Adapts the show to the size of its area. A running transition continues in the new size. */
  resized(): void {
    if (!this.canvas.fit()) return
    this.drawCurrentSlide()
    moveMedia(this)
    this.prepareNext()
    this.partner?.resized()
  }

  slideChanged(index: number): void {
    for (const shown of this.pictured) if (shown?.slide.index === index) shown.renew()
    this.prepareNext()
    if (index === this.currentIndex) this.requestDraw()
  }

  pictureCame(): void {
    for (const shown of this.pictured) if (shown?.isIncomplete) shown.renew()
    this.requestDraw()
  }

  redrawAll(): void {
    for (const shown of this.pictured) shown?.renew()
    this.requestDraw()
  }

  /** Called when slides have been added, moved or removed. If the current slide was removed, the next one is shown. */
  pageListChanged(): void {
    // The slide to which the show is going back may have been removed too.
    if (this.returning) this.transition.finish(true)
    const { slides } = this.presentation
    const { current } = this
    if (!current) return
    if (slides.includes(current.slide)) {
      this.currentIndex = current.slide.index
      return
    }
    const next = slides[Math.min(this.currentIndex, slides.length - 1)]
    if (next) this.showSlide(next, { isAtOnce: true })
    else this.endShow()
  }

  keyDown(event: KeyboardEvent): boolean {
    // Shortcuts such as copying are left to the program around the page.
    if (event.ctrlKey || event.metaKey || event.altKey) return false
    const isTaken = this.keys.onKey(event.keyCode)
    if (isTaken) event.preventDefault()
    event.stopPropagation()
    return isTaken
  }

  escape(): void {
    if (this.isDrawing) this.ink.end()
    else this.endShow()
  }

  endShow(): void {
    this.place.close()
  }

  /** Shows the speaker's pointer at `position`, in fractions of the slide size, or hides it if undefined. */
  showPointer(position: Point | undefined): void {
    const { width, height } = this.presentation.size
    const { left, top } = this.place.stage.getBoundingClientRect()
    const point = position && this.canvas.toScreen({ x: position.x * width, y: position.y * height })
    this.screens.showPointer(point && { x: point.x - left, y: point.y - top })
  }

  /**
   * Ends the show. The editor then shows the slide that was shown last. After the end of the presentation, it returns to
   * the slide with which the show began, so that the show can be repeated.
   */
  stop(): void {
    this.partner?.ended()
    this.partner = undefined
    this.leave()
    this.transition.finish(true)
    this.transition.forget()
    this.observer.disconnect()
    this.screens.stop()
    if (this.frame !== undefined) platform.cancelFrame(this.frame)
    for (const shown of [this.current, this.coming]) shown?.free()
    this.canvas.free()
    const { presentation, startSlide, isAtEnd } = this
    const index = isAtEnd && startSlide ? presentation.slides.indexOf(startSlide) : this.currentIndex
    if (!presentation.isMasterView) setCurrentSlide(presentation, Math.max(index, 0))
    this.place.close()
  }
}
