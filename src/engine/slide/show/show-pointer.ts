import type { Point } from '../../common/graphics/matrix-2d'
import { nextStep, previousStep } from './show-steps'
import { targetAt } from './show-targets'
import type { SlideShowPlayer } from './slide-show-player'

/** In layout pixels: fingers that tap don't keep still, and those that swipe go farther. */
const [tapDistance, swipeDistance] = [10, 20]

interface Press {
  readonly start: Point
  readonly pointerId: number
  /** What was pressed, besides the slide. */
  readonly target: (() => void) | undefined
}

/** Fingers and the mouse in a show. */
export class ShowPointer {
  private readonly player: SlideShowPlayer
  private press: Press | undefined = undefined

  constructor(player: SlideShowPlayer) {
    this.player = player
    const { root } = player.place
    root.addEventListener('pointerdown', event => this.down(event))
    root.addEventListener('pointermove', event => this.move(event))
    root.addEventListener('pointerup', event => this.up(event))
    root.addEventListener('pointercancel', () => (this.press = undefined))
    root.addEventListener('contextmenu', event => event.preventDefault())
  }

  private targetAt(event: PointerEvent): (() => void) | undefined {
    const place = this.player.toSlidePoint({ x: event.clientX, y: event.clientY })
    return place && targetAt(this.player, place)
  }

  private down(event: PointerEvent): void {
    const { player } = this
    if (player.screens.isButton(event.target)) return
    player.screens.showButton()
    if (!event.isPrimary || event.button !== 0) return
    const { clientX: x, clientY: y, pointerId } = event
    this.press = { start: { x, y }, pointerId, target: this.targetAt(event) }
    event.preventDefault()
  }

  private move(event: PointerEvent): void {
    if (event.pointerType !== 'mouse') return
    this.player.place.root.style.cursor = this.targetAt(event) ? 'pointer' : 'default'
  }

  private up(event: PointerEvent): void {
    const { press, player } = this
    if (press?.pointerId !== event.pointerId) return
    this.press = undefined
    event.preventDefault()
    const [right, down] = [event.clientX - press.start.x, event.clientY - press.start.y]
    if (press.target && Math.hypot(right, down) <= swipeDistance) return press.target()
    if (event.pointerType !== 'mouse') {
      if (right > swipeDistance) return previousStep(player)
      const isTap = Math.max(Math.abs(right), Math.abs(down)) <= tapDistance
      if (isTap || right < -swipeDistance) return nextStep(player)
    }
    const { transition, isAtEnd, current } = player
    if (transition.IsPlaying || isAtEnd || current?.slide.transition.advanceOnClick !== false) nextStep(player)
  }
}
