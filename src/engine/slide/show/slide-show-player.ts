import { platform } from '../../common/base/platform'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PixelRect } from '../../common/page/page-pictures'
import { setCurrentSlide } from '../model/current-page'
import type { CPresentation } from '../model/presentation'
import type { Slide } from '../model/slide'
import { titleOf } from '../model/slide-titles'
import type { SlideCover } from '../view/slide-cover'
import type { SlideEditorPage } from '../view/slide-editor-page'
import { ShowKeys } from './show-keys'
import type { ShowPlace } from './show-place'
import { ShowPointer } from './show-pointer'
import { ShowScreens } from './show-screens'
import { nextStep, slideAfter, slidesOfShow } from './show-steps'
import { ShownSlide } from './slide-images'
import { fitSlide } from './transitions/slide-rect'
import { durationOf, TransitionPlayer } from './transitions/transition-player'

/** A slide stays at least so long, in ms, or nobody could end a show that runs by itself. */
const shortestStay = 100
/** The next slide is drawn when nothing has moved for so long, in ms: then a tap is answered in the next frame. */
const restBeforeNext = 200

interface ComingOptions {
  /** Without its transition. */
  readonly isAtOnce?: boolean
  /** From behind: its animations have been seen. */
  readonly isBack?: boolean
}

/** Shows the slides of a presentation, one after the other. What leads on and back stands in `show-steps`. */
export class SlideShowPlayer implements SlideCover {
  readonly page: SlideEditorPage
  readonly place: ShowPlace
  readonly canvas: HTMLCanvasElement
  /** Of the slide on the canvas, in device pixels. */
  slide: PixelRect = { x: 0, y: 0, width: 1, height: 1 }
  readonly transition = new TransitionPlayer(this)
  readonly screens: ShowScreens
  readonly keys = new ShowKeys(this)
  /** Undefined while the black screen behind the last slide is shown. */
  current: ShownSlide | undefined = undefined
  isAtEnd = false
  /** Drawn already, for the next step. */
  private coming: ShownSlide | undefined = undefined
  /** Slides that somebody has asked for, though the show passes over them. */
  private readonly wanted = new Set<Slide>()
  private currentIndex = 0
  private frame: number | undefined = undefined
  private readonly observer: ResizeObserver
  private stayTimer: ReturnType<typeof setTimeout> | undefined = undefined
  private restTimer: ReturnType<typeof setTimeout> | undefined = undefined
  /** The time of the slide is over, but its animations are not. */
  private isDue = false

  constructor(page: SlideEditorPage, place: ShowPlace) {
    this.page = page
    this.place = place
    const { root } = place
    this.canvas = platform.createCanvas(1, 1)
    this.canvas.style.cssText = 'position:absolute;left:0;top:0;width:100%;height:100%'
    this.canvas.setAttribute('role', 'img')
    root.append(this.canvas)
    this.screens = new ShowScreens(root, () => this.end())
    new ShowPointer(this)
    root.addEventListener('keydown', event => this.keyDown(event))
    this.observer = new ResizeObserver(() => this.resized())
    this.observer.observe(root)
    this.resized()
  }

  get presentation(): CPresentation {
    return this.page.presentation
  }

  /** Those that the show goes through. */
  get slides(): readonly Slide[] {
    return slidesOfShow(this.presentation, this.wanted)
  }

  // Slides come and go

  /** Shows a slide that somebody has named, also a hidden one. */
  showWanted(slide: Slide | undefined): void {
    if (!slide) return
    this.wanted.add(slide)
    this.comeTo(slide)
  }

  comeTo(slide: Slide, { isAtOnce = false, isBack = false }: ComingOptions = {}): void {
    this.transition.finish(true)
    const { current: before } = this
    if (slide === before?.slide && this.slides.length > 1) return
    const after = this.take(slide)
    if (isBack) after.playback?.toEnd()
    this.leave()
    this.current = after
    this.arriveAt(slide)
    const { transition } = slide
    if (isAtOnce || durationOf(transition) === 0) this.stand(before)
    else this.transition.start({ transition, before, after }, () => this.stand(before))
  }

  /** The transition of the slide that is left is played backwards. */
  goBackTo(slide: Slide): void {
    const { current: after } = this
    if (!after || durationOf(after.slide.transition) === 0) return this.comeTo(slide, { isAtOnce: true, isBack: true })
    const before = this.take(slide)
    before.playback?.toEnd()
    this.leave()
    this.transition.start({ transition: after.slide.transition, before, after, isReverse: true }, () => {
      this.current = before
      this.arriveAt(slide)
      this.stand(after)
    })
  }

  /** The black screen behind the last slide. */
  showEnd(): void {
    this.leave()
    this.current?.free()
    this.current = undefined
    this.isAtEnd = true
    this.screens.showEnd()
    this.tellIndex(this.presentation.slides.length)
  }

  private take(slide: Slide): ShownSlide {
    const { coming } = this
    this.coming = undefined
    if (coming?.slide === slide) return coming
    coming?.free()
    return new ShownSlide(slide, {
      isAnimated: this.presentation.props.showPr?.showAnimation !== false,
      changed: () => this.requestDraw(),
      failed: cause => this.page.editor.raise('zyl_onInternalFailure', cause),
    })
  }

  /** The slide that is shown stands still from now on, and its time does not count any more. */
  private leave(): void {
    clearTimeout(this.stayTimer)
    clearTimeout(this.restTimer)
    this.isDue = false
    this.current?.playback?.pause()
  }

  private arriveAt(slide: Slide): void {
    this.isAtEnd = false
    this.screens.hideEnd()
    this.currentIndex = slide.index
    this.canvas.setAttribute('aria-label', titleOf(slide))
    this.tellIndex(slide.index)
  }

  private tellIndex(index: number): void {
    this.page.editor.raise('zyl_onDemonstrationSlideChanged', index)
  }

  /** The slide is there: its animations and its time begin. */
  private stand(left: ShownSlide | undefined): void {
    left?.free()
    const { current, place, presentation } = this
    if (!current || !place.isOpen) return
    this.draw()
    if (current.isAnimated) current.playback?.resume()
    const { advanceAfterTime, advanceTime = 0 } = current.slide.transition
    if (advanceAfterTime && presentation.props.showPr?.useTimings !== false) {
      this.stayTimer = setTimeout(
        () => {
          this.isDue = true
          this.leadOn()
        },
        Math.max(advanceTime, shortestStay),
      )
    }
    this.prepareNext()
  }

  /** The time of the slide is over: it goes as soon as its animations have ended. */
  private leadOn(): void {
    const { current, isDue } = this
    if (!isDue || (current?.isAnimated && current.playback?.isFinished === false)) return
    this.isDue = false
    nextStep(this)
  }

  private prepareNext(): void {
    this.restTimer = setTimeout(() => {
      // While something moves, there is no time for it.
      if (this.frame !== undefined) return this.prepareNext()
      const next = slideAfter(this)
      if (!next || next === this.current?.slide) return
      this.coming = this.take(next)
      this.coming.pictureFor(this.slide)
    }, restBeforeNext)
  }

  // Drawing

  private requestDraw(): void {
    this.frame ??= platform.requestFrame(() => {
      this.frame = undefined
      if (!this.place.isOpen) return
      this.draw()
      this.leadOn()
    })
  }

  private draw(): void {
    const { current, slide, canvas, transition } = this
    if (!current || transition.IsPlaying) return
    const picture = current.pictureFor(slide)
    canvas.getContext('2d')?.drawImage(picture, slide.x, slide.y)
  }

  // What the page tells

  /** A transition goes on where it was, in the new size. */
  resized(): void {
    const { root } = this.place
    const { pixelRatio } = platform.screen
    const width = Math.max(Math.round(root.clientWidth * pixelRatio), 1)
    const height = Math.max(Math.round(root.clientHeight * pixelRatio), 1)
    if (width === this.canvas.width && height === this.canvas.height) return
    Object.assign(this.canvas, { width, height })
    this.slide = fitSlide({ width, height }, this.presentation.size)
    this.draw()
  }

  slideChanged(index: number): void {
    for (const shown of [this.current, this.coming]) if (shown?.slide.index === index) shown.renew()
    if (index === this.currentIndex) this.requestDraw()
  }

  pictureCame(): void {
    for (const shown of [this.current, this.coming]) if (shown?.isIncomplete) shown.renew()
    this.requestDraw()
  }

  /** In the place of one that has been removed, the next is shown. */
  pageListChanged(): void {
    const { slides } = this.presentation
    const { current } = this
    if (!current || slides.includes(current.slide)) return
    const next = slides[Math.min(this.currentIndex, slides.length - 1)]
    if (next) this.comeTo(next, { isAtOnce: true })
    else this.end()
  }

  keyDown(event: KeyboardEvent): boolean {
    // Those of the program around the page, such as copying.
    if (event.ctrlKey || event.metaKey || event.altKey) return false
    const isTaken = this.keys.press(event.keyCode)
    if (isTaken) event.preventDefault()
    event.stopPropagation()
    return isTaken
  }

  escape(): void {
    this.end()
  }

  end(): void {
    this.place.close()
  }

  /** The slide that was shown last is the current one. */
  stop(): void {
    this.leave()
    this.transition.finish(true)
    this.observer.disconnect()
    this.screens.stop()
    if (this.frame !== undefined) platform.cancelFrame(this.frame)
    for (const shown of [this.current, this.coming]) shown?.free()
    Object.assign(this.canvas, { width: 0, height: 0 })
    if (!this.presentation.isMasterView) setCurrentSlide(this.presentation, this.currentIndex)
    this.place.close()
  }

  // Places

  /** From layout pixels of the window to mm on the slide. Undefined beside it, and where no slide stands still. */
  readonly toSlidePoint = ({ x, y }: Point): Point | undefined => {
    if (!this.current || this.transition.IsPlaying) return undefined
    const { size } = this.presentation
    const { left, top, width, height } = this.boxOnScreen()
    const point = { x: ((x - left) * size.width) / width, y: ((y - top) * size.height) / height }
    const isOnSlide = point.x >= 0 && point.y >= 0 && point.x <= size.width && point.y <= size.height
    return isOnSlide ? point : undefined
  }

  readonly toScreen = ({ x, y }: Point): Point => {
    const { size } = this.presentation
    const { left, top, width, height } = this.boxOnScreen()
    return { x: left + (x * width) / size.width, y: top + (y * height) / size.height }
  }

  private boxOnScreen() {
    const { x, y, width, height } = this.slide
    const { left, top } = this.canvas.getBoundingClientRect()
    const { pixelRatio } = platform.screen
    return {
      left: left + x / pixelRatio,
      top: top + y / pixelRatio,
      width: width / pixelRatio,
      height: height / pixelRatio,
    }
  }
}
