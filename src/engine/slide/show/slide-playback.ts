import type { CFillSpec } from '../../common/drawing/format/fills'
import type { CLineSpec } from '../../common/drawing/format/lines'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CMediaPlayback } from '../../common/drawing/objects/media-playback'
import type { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import type { Slide } from '../model/slide'

/** Appearance of a drawing in the middle of its animations. A missing field means the value of the drawing itself. */
export interface AnimatedState {
  /** Transform from the upper left corner of the drawing's bounds to the slide, in mm. */
  readonly transform?: Readonly<Matrix2D>
  readonly opacity: number
  readonly fill?: Readonly<CFillSpec>
  readonly line?: Readonly<CLineSpec>
  readonly isVisible: boolean
}

/**
 * Plays a sound or video from its start time. With `isToggle`, one that is playing pauses instead, and a paused one
 * goes on.
 */
export type PlayMedia = (media: CMediaPlayback, isToggle: boolean) => void

/** Animations of one slide while they are played. At first they are paused before the first one. */
export interface SlidePlayback {
  /** Draws the whole slide in its current state, in mm from its upper left corner. */
  draw(graphics: CanvasGraphics): void
  /** Moves one step on. Returns false if no step is left, which means that the next slide is due. */
  next(): boolean
  /** Moves one step back. Returns false if no step is left, which means that the previous slide is due. */
  back(): boolean
  /** Handles a press on a drawing. Returns whether it has started an animation. */
  press(drawing: GraphicObjectBase): boolean
  /** Drawings that start an animation when they are pressed. */
  readonly triggers: ReadonlySet<GraphicObjectBase>
  /** Whether no step is left and nothing is running, except for endless animations. */
  readonly isFinished: boolean
  toStart(): void
  /**
   * Prepares the first frames of the next step. Yields between the parts of this work.
   * The slide must have been drawn in the right size before.
   */
  prepare(): Generator<undefined, void>
  /**
   * Moves to the end of the animations. If `withPresses` is false, those that only a press on a drawing starts are left
   * out.
   */
  toEnd(options?: { readonly withPresses?: boolean }): void
  /** Discards everything that was drawn, because something on the slide has changed. */
  renew(): void
  /** Stops the time of the animations until resume() is called. */
  pause(): void
  resume(): void
  /** Ends the playback and frees its pictures. */
  stop(): void
  /** Plays a sound or video when an animation starts it. Set by the code that shows the slide. */
  playMedia?: PlayMedia | undefined
  /** Returns the current appearance of a drawing, or undefined if no animation changes it. */
  stateOf(drawing: GraphicObjectBase): AnimatedState | undefined
  /** Whether a paragraph of a drawing has appeared and not disappeared yet. */
  showsParagraph(drawing: GraphicObjectBase, paragraph: CParagraph): boolean
}

/**
 * Creates the playback of a slide, or returns undefined for a slide without animations. `changed` is called when a new
 * frame is needed or the animations have finished, and for every frame while something moves.
 */
export type CreatePlayback = (slide: Slide, changed: () => void) => SlidePlayback | undefined

/** Creates the playback of a slide. Slides have no animations until a function is registered. */
export let createSlidePlayback: CreatePlayback = () => undefined

export function registerSlidePlayback(create: CreatePlayback): void {
  createSlidePlayback = create
}
