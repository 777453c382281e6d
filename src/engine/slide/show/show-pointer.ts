import type { Point } from '../../common/graphics/matrix-2d'
import { ShowKey } from './show-keys'
import { targetAt } from './show-targets'
import type { SlideShowPlayer } from './slide-show-player'

/** Largest movement of a tap, in layout pixels. */
const tapDistance = 10
/** Smallest movement of a swipe, in layout pixels. */
const swipeDistance = 20

/** Largest height of the controls at the bottom of a video, in layout pixels. */
const videoControls = 80

/** Pause after which turning the wheel counts as a new step, in ms. */
const wheelPause = 200

interface Press {
  readonly start: Point
  readonly pointerId: number
  /** Action of the pressed link, sound, video or trigger. Undefined if only the slide was pressed. */
  readonly target: (() => void) | undefined
}

/** Handles touches and the mouse in a show. */
export class ShowPointer {
  private readonly player: SlideShowPlayer
  private press: Press | undefined = undefined
  /** Last event of the pen, finger or mouse that is drawing. */
  private inking: PointerEvent | undefined = undefined
  private lastWheel = 0

  constructor(player: SlideShowPlayer) {
    this.player = player
    const { root, stage } = player.place
    // The root element also receives touches on videos.
    root.addEventListener('pointerdown', event => {
      if (!player.screens.isButton(event.target)) player.screens.showButton()
    })
    this.followVideos(root)
    stage.addEventListener('pointerdown', event => this.onPointerDown(event))
    stage.addEventListener('pointermove', event => this.onPointerMove(event))
    stage.addEventListener('pointerup', event => this.onPointerUp(event))
    stage.addEventListener('pointercancel', event => {
      this.press = undefined
      if (event.pointerId === this.inking?.pointerId) this.draw('up', event)
    })
    stage.addEventListener('wheel', event => this.onWheel(event), { passive: true })
    stage.addEventListener('contextmenu', event => event.preventDefault())
  }

  /** Handles swipes on videos. A video handles taps itself, and it can fill the screen. */
  private followVideos(root: HTMLElement): void {
    let start: PointerEvent | undefined
    root.addEventListener('pointerdown', event => {
      start = undefined
      const { target, isPrimary, pointerType, clientY } = event
      if (!(target instanceof HTMLVideoElement) || !isPrimary || pointerType === 'mouse') return
      const { bottom, height } = target.getBoundingClientRect()
      if (clientY < bottom - Math.min(videoControls, height / 2)) start = event
    })
    root.addEventListener('pointerup', event => {
      if (start?.pointerId === event.pointerId) this.swipe(event.clientX - start.clientX)
      start = undefined
    })
  }

  private targetAt(event: PointerEvent): (() => void) | undefined {
    const { player } = this
    const point = player.canvas.toSlidePoint({ x: event.clientX, y: event.clientY })
    const { width, height } = player.presentation.size
    const isOnSlide = point.x >= 0 && point.y >= 0 && point.x <= width && point.y <= height
    return isOnSlide && !player.transition.IsPlaying ? targetAt(player, point) : undefined
  }

  private onPointerDown(event: PointerEvent): void {
    const { player } = this
    if (player.screens.isButton(event.target)) return
    player.place.takeFocus()
    // A second finger cancels the step.
    if (!event.isPrimary) this.press = undefined
    if (!event.isPrimary || event.button !== 0) return
    if (player.isDrawing) {
      // A hand that rests on the screen doesn't disturb the pen, whichever comes first.
      if (this.inking?.pointerType === 'pen' && event.pointerType === 'touch') return
      if (this.inking) player.ink.cancelStroke()
      player.place.stage.setPointerCapture(event.pointerId)
      this.draw('down', event)
      return
    }
    const { clientX: x, clientY: y, pointerId } = event
    this.press = { start: { x, y }, pointerId, target: this.targetAt(event) }
    event.preventDefault()
  }

  private draw(kind: 'down' | 'move' | 'up', event: PointerEvent): void {
    const { ink, canvas } = this.player
    this.inking = kind === 'up' ? undefined : event
    ink.press(kind, canvas.toSlidePoint({ x: event.clientX, y: event.clientY }), event.pointerType === 'touch')
    event.preventDefault()
  }

  private onPointerMove(event: PointerEvent): void {
    if (event.pointerId === this.inking?.pointerId) return this.draw('move', event)
    if (this.player.isPointing) return this.point(event)
    if (event.pointerType !== 'mouse') return
    this.player.place.stage.style.cursor = this.targetAt(event) ? 'pointer' : 'default'
  }

  /** Moves by one step, however far the wheel is turned in one go. */
  private onWheel({ deltaY, timeStamp }: WheelEvent): void {
    const isNew = timeStamp - this.lastWheel > wheelPause
    this.lastWheel = timeStamp
    if (isNew && deltaY !== 0) this.player.keys.onKey(deltaY > 0 ? ShowKey.PageDown : ShowKey.PageUp)
  }

  /** Shows the speaker's pointer, and reports its position as a fraction of the slide size. */
  private point(event: PointerEvent): void {
    const { player } = this
    const { width, height } = player.presentation.size
    const { x, y } = player.canvas.toSlidePoint({ x: event.clientX, y: event.clientY })
    const share = { x: x / width, y: y / height }
    const isOnSlide = Math.min(share.x, share.y) >= 0 && Math.max(share.x, share.y) <= 1
    player.showPointer(isOnSlide ? share : undefined)
    player.partner?.pointed?.(isOnSlide ? share : undefined)
  }

  private onPointerUp(event: PointerEvent): void {
    const { press, player } = this
    if (event.pointerId === this.inking?.pointerId) return this.draw('up', event)
    if (press?.pointerId !== event.pointerId) return
    this.press = undefined
    event.preventDefault()
    if (player.isPointing) return
    const { partner } = player
    const [right, down] = [event.clientX - press.start.x, event.clientY - press.start.y]
    if (press.target && Math.hypot(right, down) <= swipeDistance) {
      // The other window must be told while it still shows the same slide.
      partner?.pressed(player.canvas.toSlidePoint(press.start), player.shownIndex)
      return press.target()
    }
    if (event.pointerType !== 'mouse') {
      const isTap = Math.max(Math.abs(right), Math.abs(down)) <= tapDistance
      if (this.swipe(right)) return
      if (isTap) return void player.keys.onKey(ShowKey.PageDown)
    }
    if (partner?.leads) partner.clicked?.()
    else player.clicked()
  }

  /**
   * Moves by one step if the finger has moved far enough. `right` is in layout pixels, negative to the left.
   * Returns whether it was a swipe.
   */
  private swipe(right: number): boolean {
    if (Math.abs(right) <= swipeDistance) return false
    this.player.keys.onKey(right > 0 ? ShowKey.PageUp : ShowKey.PageDown)
    return true
  }
}
