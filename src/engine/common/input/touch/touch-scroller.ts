import { platform } from '../../base/platform'
import type { Point } from '../../graphics/matrix-2d'
import {
  type Motion,
  type Sample,
  fingerForOffset,
  limited,
  offsetAfter,
  offsetUnderFinger,
  releaseSpeed,
} from './scroll-motion'
import { type ScrollBarOptions, TouchScrollBars } from './touch-scroll-bars'

/** Distance that the finger moves before the scroll direction is decided, in pixels. */
const DECISION_DISTANCE = 10
/** Ratio of the distances along both axes from which the content scrolls along only one. */
const AXIS_RATIO = 2

/** Speed in pixels per ms above which even a short move counts as scrolling. */
const FLICK_SPEED = 0.3

/** Shortest distance in pixels by which content visibly moves. */
const VISIBLE_DISTANCE = 0.5

/** Largest number of stored samples. More than enough for the period over which the speed is measured. */
const MAX_SAMPLES = 64

export interface Size {
  readonly width: number
  readonly height: number
}

export interface ScrollerOptions extends ScrollBarOptions {
  readonly scrollBars?: boolean
  readonly horizontal?: boolean
  /** Whether content that fits into the view can be pulled to all sides, and glides back. */
  readonly pullsAside?: boolean
  /** Called when the finger has released the content, which then glides on unless the callback moves it. */
  released?(release: ScrollerRelease): void
}

/** State of released content, in pixels and pixels per ms. */
export interface ScrollerRelease {
  readonly offset: Point
  /** Offsets at the far ends of the content. They are negative; the near ends are at 0. */
  readonly end: Point
  readonly speed: Point
}

/** Scroll direction: vertical, horizontal, or both. */
type ScrollDirection = 'v' | 'h' | 'n'

/**
 * Scroll position in fractional pixels. Offsets are 0 at the start and negative after it. They are outside this range
 * while the content is pulled or thrown past an end.
 */
export interface ScrollerState extends Point {
  /** Direction of the move since the last report. */
  readonly direction: ScrollDirection
  readonly endX: number
  readonly endY: number
}

interface Drag {
  readonly samples: Sample[]
  /** Undefined until the finger has moved far enough. */
  direction?: ScrollDirection
  /** Offset of the content when the finger began to move it. */
  start?: Point
  /** Offset from the finger to the content, ignoring the content's ends. */
  origin: Point
}

/** A motion of the content without a finger. */
interface Glide {
  readonly startTime: number
  /** Returns the offset `time` ms after the start. */
  at(time: number): { x: number; y: number; isOver: boolean }
}

/** Scrolls content under a finger, lets it glide on after the release, and returns it from past its ends. */
export class TouchScroller {
  private readonly options: ScrollerOptions
  private readonly onScroll: (state: ScrollerState) => void
  private readonly bars: TouchScrollBars | undefined

  private current: Point = { x: 0, y: 0 }
  private farEnd: Point = { x: 0, y: 0 }
  private drag: Drag | undefined
  private glide: Glide | undefined
  private isFrameRequested = false
  private reported: Point = this.current

  /** Scrolls content in `element`, which must be positioned because it contains the scroll bars. */
  constructor(element: HTMLElement, options: ScrollerOptions, onScroll: (state: ScrollerState) => void) {
    this.options = options
    this.onScroll = onScroll
    if (options.scrollBars) this.bars = new TouchScrollBars(element, options)
  }

  /** Current offset of the content, in the form of `ScrollerState`. */
  get offset(): Point {
    return this.current
  }

  /** Whether the content moves without a finger. */
  isMoving(): boolean {
    return this.glide !== undefined
  }

  /** Sets the sizes of the visible area and of the content, in pixels. */
  setSizes(view: Size, content: Size): void {
    this.farEnd = {
      x: this.options.horizontal ? Math.min(0, view.width - content.width) : 0,
      y: Math.min(0, view.height - content.height),
    }
    this.bars?.setSizes(view, content)
    if (this.drag || this.glide) return
    this.current = this.within(this.current)
    this.requestFrame()
  }

  /** Must be called when the content has been scrolled by other means. Doesn't call the scroll handler. */
  setOffset(x: number, y: number): void {
    this.glide = undefined
    this.current = this.reported = { x, y }
  }

  /** Stops content that glides or follows a finger. That finger doesn't move it any more. */
  stop(): void {
    this.glide = this.drag = undefined
  }

  /** Scrolls to an offset, at once or within `duration` ms. */
  scrollTo(x: number, y: number, duration = 0): void {
    const from = this.current
    const to = this.within({ x, y })
    if (duration <= 0) {
      this.glide = undefined
      this.current = to
      return this.report()
    }
    this.startGlide(platform.elapsed(), time => {
      const rest = Math.max(0, 1 - time / duration) ** 3
      return { x: to.x + (from.x - to.x) * rest, y: to.y + (from.y - to.y) * rest, isOver: rest === 0 }
    })
  }

  /** Starts a touch and stops gliding content. `time` is that of the pointer event, also in move() and end(). */
  begin(finger: Point, time: number): void {
    this.glide = undefined
    this.drag = { samples: [{ time, ...finger }], origin: { x: 0, y: 0 } }
  }

  move(finger: Point, time: number): void {
    if (!this.drag) return
    const { samples } = this.drag
    samples.push({ time, ...finger })
    if (!this.drag.direction) this.decideDirection(this.drag, finger)
    if (!this.drag.direction) return
    if (samples.length > MAX_SAMPLES) samples.splice(0, MAX_SAMPLES / 2)
    this.requestFrame()
  }

  /**
   * Whether the finger has moved the content. Content that is only pulled beyond its ends doesn't count, because it moves
   * back. Neither does content that has moved by other means, such as a text that follows its cursor.
   */
  isScrolled(): boolean {
    if (!this.drag?.start) return false
    const [start, now] = [this.within(this.drag.start), this.within(this.offsetUnderFinger(this.drag))]
    return Math.max(Math.abs(now.x - start.x), Math.abs(now.y - start.y)) >= VISIBLE_DISTANCE
  }

  /** Whether the finger is so fast that the touch counts as scrolling, even if it moved only a short distance. */
  isFlicked(): boolean {
    const speed = this.releaseSpeed()
    return Math.max(Math.abs(speed.x), Math.abs(speed.y)) > FLICK_SPEED
  }

  /** Ends a touch. With `isStill` the content doesn't glide on. */
  end(time: number, isStill = false): void {
    if (!this.drag) return
    this.current = this.offsetUnderFinger(this.drag)
    const speed = isStill ? { x: 0, y: 0 } : this.releaseSpeed()
    this.drag = undefined
    const motionX: Motion = { offset: this.current.x, speed: speed.x }
    const motionY: Motion = { offset: this.current.y, speed: speed.y }
    this.startGlide(time, elapsed => {
      const x = offsetAfter(motionX, this.farEnd.x, elapsed)
      const y = offsetAfter(motionY, this.farEnd.y, elapsed)
      return { x: x.offset, y: y.offset, isOver: x.isOver && y.isOver }
    })
    // Before the next frame, the scroller could receive the position of a view that hasn't followed the last moves.
    this.report()
    if (!isStill) this.options.released?.({ offset: this.current, end: this.farEnd, speed })
  }

  /** Whether a finger can move the content along an axis. */
  private follows(axis: 'x' | 'y'): boolean {
    return this.farEnd[axis] !== 0 || this.options.pullsAside === true
  }

  private decideDirection(drag: Drag, finger: Point): void {
    const start = drag.samples[0] ?? finger
    const [dx, dy] = [finger.x - start.x, finger.y - start.y]
    const distance = Math.hypot(dx, dy)
    if (distance < DECISION_DISTANCE) return
    if (!this.follows('x') || Math.abs(dy) > AXIS_RATIO * Math.abs(dx)) drag.direction = 'v'
    else if (!this.follows('y') || Math.abs(dx) > AXIS_RATIO * Math.abs(dy)) drag.direction = 'h'
    else drag.direction = 'n'
    drag.start = this.current
    // The distance moved before the decision is left out, so that the content doesn't jump.
    const skippedPart = DECISION_DISTANCE / distance
    drag.origin = {
      x: fingerForOffset(this.current.x, this.farEnd.x) - start.x - dx * skippedPart,
      y: fingerForOffset(this.current.y, this.farEnd.y) - start.y - dy * skippedPart,
    }
  }

  private offsetUnderFinger({ direction, origin, samples }: Drag): Point {
    const finger = samples.at(-1)
    if (!direction || !finger) return this.current
    return {
      x:
        direction === 'v' || !this.follows('x')
          ? this.current.x
          : offsetUnderFinger(origin.x + finger.x, this.farEnd.x),
      y:
        direction === 'h' || !this.follows('y')
          ? this.current.y
          : offsetUnderFinger(origin.y + finger.y, this.farEnd.y),
    }
  }

  private releaseSpeed(): Point {
    if (!this.drag?.direction) return { x: 0, y: 0 }
    const { x, y } = releaseSpeed(this.drag.samples)
    return {
      x: this.drag.direction === 'v' || !this.follows('x') ? 0 : x,
      y: this.drag.direction === 'h' || !this.follows('y') ? 0 : y,
    }
  }

  private within({ x, y }: Point): Point {
    return { x: limited(x, this.farEnd.x), y: limited(y, this.farEnd.y) }
  }

  private startGlide(startTime: number, at: Glide['at']): void {
    this.glide = at(0).isOver ? undefined : { startTime, at }
    this.requestFrame()
  }

  private requestFrame(): void {
    if (this.isFrameRequested) return
    this.isFrameRequested = true
    platform.requestFrame(time => {
      this.isFrameRequested = false
      if (this.drag) this.current = this.offsetUnderFinger(this.drag)
      if (this.glide) {
        const { x, y, isOver } = this.glide.at(Math.max(0, time - this.glide.startTime))
        this.current = { x, y }
        if (isOver) this.glide = undefined
        else this.requestFrame()
      }
      this.report()
    })
  }

  private report(): void {
    const { x, y } = this.current
    this.bars?.show(this.current, this.farEnd, this.drag !== undefined || this.isMoving())
    const last = this.reported
    if (x === last.x && y === last.y) return
    this.reported = this.current
    const direction = x === last.x ? 'v' : y === last.y ? 'h' : 'n'
    this.onScroll({ direction, x, y, endX: this.farEnd.x, endY: this.farEnd.y })
  }
}
