import type { CFillSpec } from '../../common/drawing/format/fills'
import type { CLineSpec } from '../../common/drawing/format/lines'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CMediaPlayback } from '../../common/drawing/objects/media-playback'
import type { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { Slide } from '../model/slide'

/** How a drawing looks in the middle of its animations. What is missing is as the drawing itself has it. */
export interface AnimatedState {
  /** From the corner of the drawing's own bounds to the slide, in mm. */
  readonly transform?: Readonly<Matrix2D>
  readonly opacity: number
  readonly fill?: Readonly<CFillSpec>
  readonly line?: Readonly<CLineSpec>
  readonly isVisible: boolean
}

/** The animations of one slide while they are played. It begins before the first of them, and at rest. */
export interface SlidePlayback {
  /** The whole slide as it looks now, in mm from its corner. */
  draw(graphics: CanvasGraphics): void
  /** One step on or back. False when there is none left: then another slide comes. */
  next(): boolean
  back(): boolean
  /** A drawing was pressed. True when that has begun something. */
  press(drawing: GraphicObjectBase): boolean
  /** Pressing these begins something. */
  readonly triggers: ReadonlySet<GraphicObjectBase>
  /** No step is left, and nothing runs but what has no end. */
  readonly isFinished: boolean
  toStart(): void
  /** Makes what the next step needs for its first frames, and hands over between. Before, it was drawn in the right size. */
  prepare(): Generator<undefined, void>
  /** Without presses, what only they start is still to come. */
  toEnd(options?: { readonly withPresses?: boolean }): void
  /** Something on the slide has changed: what was drawn of it is of no use any more. */
  renew(): void
  /** Its time stands still, and goes on. */
  pause(): void
  resume(): void
  /** It is not needed any more. */
  stop(): void
  /** Whoever shows the slide plays its sounds and films, when the animations ask for that. */
  playMedia?: ((media: CMediaPlayback) => void) | undefined
  /** Undefined for a drawing that no animation touches. */
  stateOf(drawing: GraphicObjectBase): AnimatedState | undefined
}

/**
 * `changed` asks for a new frame: the slide looks different, or has finished. While something moves, `draw` calls it each time.
 * Undefined for a slide without animations.
 */
export type CreatePlayback = (slide: Slide, changed: () => void) => SlidePlayback | undefined

/** Of a slide that is played from now on. Until somebody registers, slides have no animations. */
export let createSlidePlayback: CreatePlayback = () => undefined

export function registerSlidePlayback(create: CreatePlayback): void {
  createSlidePlayback = create
}
