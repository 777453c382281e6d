/*
 * Plays the timing tree of one slide: `TimingRun` holds the state of the steps,
 * `AnimationSheetStore` the values of one moment, and `SlideLayers` draws them. Queries and steps
 * first call `update`, which advances the run to the clock and replaces the store once the time
 * has moved. Time only flows while `start` is set, so `pause` and `resume` work by clearing and
 * recomputing it. While it flows, a frame timer reports changes through the `changed` callback,
 * which is given at construction. Nothing is drawn until `draw` or `prepare` is called.
 */
import type { CreatePlayback, AnimatedState, SlidePlayback } from '../show/slide-playback'
import { registerSlidePlayback } from '../show/slide-playback'
import { platform } from '../../common/base/platform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { withMembers } from '../../common/drawing/control/commands/grouping'
import { AnimationTimer } from '../../common/input/animation-timer'
import { CanvasGraphics, type DrawingSize } from '../../common/graphics/canvas-graphics'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import type { Slide } from '../model/slide'
import { CSlideTiming } from '../model/timing/timing-tree'
import { triggerOf } from '../model/timing/sequences'
import { PresetClass } from '../model/timing/timing-codes'
import { AnimationSheetStore, type AnimationTarget } from './attribute-sheets'
import { runMediaCommand } from './media-commands'
import { opacityOf, SlideLayers } from './slide-layers'
import { paragraphKey, splitAnimatedDrawings, type AnimatedDrawing, type BehavioursByTarget } from './split-text'
import type { RunningNode } from './running-node'
import { TimingRun } from './timing-run'

/** Time between the moments of a step that are drawn in advance, in ms. */
const betweenLooks = 100
/** Time after which the moments of a step are no longer drawn in advance, in ms. */
const farthestLook = 3000

/** Plays the animations of a slide. Its time begins to run when `resume` is called. */
export class AnimationPlayer implements SlidePlayback {
  readonly triggers: ReadonlySet<GraphicObjectBase>
  /** State of all parts of the timing tree. */
  readonly run: TimingRun
  /**
   * Read each time a timing node begins, so it may be assigned after construction.
   */
  playMedia: SlidePlayback['playMedia'] = undefined
  private readonly slide: Slide
  private readonly changed: () => void
  private animated: readonly AnimatedDrawing[] = []
  /**
   * One map for the whole life of the player: `split` clears and refills it, and the stores look
   * behaviours up in it.
   */
  private readonly behaviours: BehavioursByTarget = new Map()
  private layers: SlideLayers
  private readonly frames = new AnimationTimer()
  /** Value of `platform.elapsed()` at which the player's time was 0. Undefined while the time is stopped. */
  private start: number | undefined = undefined
  /**
   * Valid for a single moment. It is replaced, not modified, when the time or the step changes.
   */
  private store: AnimationSheetStore
  /** Size in which the slide was last drawn. */
  private size: DrawingSize | undefined = undefined
  /** Whether the next step was prepared after the slide was last drawn. */
  private isPrepared = false

  constructor(slide: Slide, timing: CSlideTiming, changed: () => void) {
    const { root } = timing
    if (!root) throw new Error('There is nothing to play')
    this.slide = slide
    this.changed = changed
    const { transition, presentation } = slide
    this.run = new TimingRun(root, {
      isAutomatic: transition.advanceAfterTime === true && presentation?.props.showPr?.useTimings !== false,
      prepare: tree => this.split(tree),
      onBegin: (node, isPassedOver) =>
        !isPassedOver && this.start !== undefined && runMediaCommand(slide, node.node, this.playMedia),
    })
    this.layers = new SlideLayers(slide, this.animated)
    const triggerIds = new Set(this.run.root.children.flatMap(({ node }) => triggerOf(node) ?? []))
    // Members of groups are included, because a trigger can be a shape inside a group.
    const all = slide.drawings.flatMap(withMembers)
    this.triggers = new Set(all.filter(({ id }) => triggerIds.has(id)))
    this.store = this.createStore()
  }

  private split(tree: RunningNode): void {
    const { slide, behaviours } = this
    slide.layOut()
    behaviours.clear()
    this.animated = splitAnimatedDrawings(tree, slide.drawings, behaviours)
  }

  /**
   * Splits the drawings again and rebuilds what depends on them. `run` is kept, so the current
   * step and time survive. The old layers are freed first, as nothing refers to them afterwards.
   */
  renew(): void {
    this.layers.free()
    this.split(this.run.root)
    this.layers = new SlideLayers(this.slide, this.animated)
    this.store = this.createStore()
  }

  private createStore(): AnimationSheetStore {
    const { size, colorContext } = this.slide
    const behavioursOf = (key: string) => this.behaviours.get(key) ?? []
    return new AnimationSheetStore(this.run.now, { size, colorContext, behavioursOf })
  }

  /** Advances the animations to the current time. */
  private update(): void {
    // With `start` at 3800 and the clock at 5000, the run advances to 1200 ms.
    if (this.start !== undefined) this.run.advance(platform.elapsed() - this.start)
    if (this.store.elapsedTime !== this.run.now) this.store = this.createStore()
  }

  draw(graphics: CanvasGraphics): void {
    this.update()
    this.size = graphics.size
    this.isPrepared = false
    this.drawMoment(graphics, this.run.isMoving)
  }

  private drawMoment(graphics: CanvasGraphics, isMoving: boolean): void {
    this.layers.draw(graphics, { store: this.store, isMoving, isShown: target => this.isShown(target) })
  }

  /**
   * Draws one future moment per iteration, so that the caller can spread the work. At most 29
   * moments are drawn, from 100 to 2900 ms ahead, and fewer if no further change is to come. Does
   * nothing before the first `draw`, which supplies the size.
   */
  *prepare(): Generator<undefined, void> {
    // Pictures for effects are created when they are first drawn, on any canvas.
    const context = platform.createCanvas(1, 1).getContext('2d')
    if (!this.size || !context || this.isPrepared) return
    // The canvas can be tiny because its content is never shown. The real size is passed on so
    // that pictures are created in the scale they will need.
    const graphics = new CanvasGraphics(context, this.size, { isThumbnail: true })
    this.layers.freeCopies()
    let isOver = false
    for (let time = betweenLooks; time < farthestLook && !isOver; time += betweenLooks) {
      const { store, run } = this
      run.lookAhead(time, () => {
        this.store = this.createStore()
        this.drawMoment(graphics, true)
        isOver = run.nextChange === Infinity
      })
      // The store of the present is put back before yielding, so that a `draw` between two
      // iterations doesn't show values from the future.
      this.store = store
      yield
    }
    this.isPrepared = true
  }

  /** Whether a target is visible now. A drawing with an entrance effect is hidden until the effect begins. */
  private isShown(target: AnimationTarget): boolean {
    // A visibility set by an animation decides alone. The rest applies only while there is none.
    const value = this.store.sheetOf(target).get('style.visibility')
    if (value !== undefined) return value !== 'hidden'
    const coming = (this.behaviours.get(target.key) ?? []).filter(({ node }) => {
      const presetClass = node.effect?.props.presetClass
      return presetClass === PresetClass.entr || presetClass === PresetClass.exit
    })
    // Effects of the main sequence take precedence over those started by triggers. If the first
    // effect is an exit, the drawing is visible from the start, even if an entrance follows.
    const inMain = coming.find(({ node }) => node.sequence?.isMainSequence)
    const first = (inMain ?? coming[0])?.node.effect
    // With a begin of 2000 and an offset of 300, an entrance keeps its target hidden until 2300
    // ms.
    const hasBegun = coming.some(({ node, offset }) => node.begin + offset <= this.run.now)
    return hasBegun || first?.props.presetClass !== PresetClass.entr
  }

  /**
   * Describes a drawing that is animated as a whole, for callers that paint it themselves. Returns
   * undefined if there is no such target.
   */
  stateOf(drawing: GraphicObjectBase): AnimatedState | undefined {
    const whole = this.animated.find(animated => animated.drawing === drawing)?.whole
    if (!whole) return undefined
    this.update()
    const { store } = this
    const sheet = store.sheetOf(whole)
    const opacity = sheet.get('opacity')
    const transform = store.getTransform(whole)
    const { left, top } = whole.bounds
    const paint = store.fillAndLine(whole)
    // The opacity of the effect and that of the sheet multiply: 0.5 and 0.4 give 0.2. A missing
    // sheet value counts as 1.
    const shown = opacityOf(sheet.get('effect')) * (typeof opacity === 'number' ? opacity : 1)
    // The store's transform works in slide coordinates, so the drawing's own origin is first moved
    // to its place on the slide.
    return {
      ...(transform && { transform: new Matrix2D().translate(left, top).multiply(transform) }),
      ...(paint?.brush && { fill: paint.brush }),
      ...(paint?.pen && { line: paint.pen }),
      opacity: shown,
      isVisible: shown > 0 && this.isShown(whole),
    }
  }

  showsParagraph(drawing: GraphicObjectBase, paragraph: CParagraph): boolean {
    const index = drawing.getParagraphs?.().indexOf(paragraph) ?? -1
    const key = paragraphKey(drawing.id, index)
    const part = this.animated.flatMap(({ parts }) => parts).find(part => part.drawing.id === key)
    if (!part) return true
    this.update()
    // A paragraph split into pieces shows as soon as one piece has all its targets visible.
    // Otherwise the part itself is checked.
    const pieces = part.pieces?.length ? part.pieces : [part]
    return pieces.some(({ targets }) => targets.every(target => this.isShown(target)))
  }

  // Steps

  /** Calls `change`, which changes the current step, and then updates the time and the display. */
  private step<Result>(change: () => Result): Result {
    // Brings the run up to date first, so that `change` starts from the present state.
    this.update()
    const result = change()
    // Replaced even if the time is the same, because a step can change which behaviours have
    // begun.
    this.store = this.createStore()
    if (this.start !== undefined) {
      // The step may have moved the run's time. If it is now 4000 and the clock shows 9000,
      // `start` becomes 5000, and the next update continues from 4000. While paused, `start` stays
      // undefined.
      this.start = platform.elapsed() - this.run.now
      this.watch()
    }
    this.changed()
    return result
  }

  next(): boolean {
    return this.step(() => this.run.next())
  }

  back(): boolean {
    return this.step(() => this.run.back())
  }

  press(drawing: GraphicObjectBase): boolean {
    return this.step(() => this.run.press(drawing.id))
  }

  toStart(): void {
    this.step(() => this.run.toStart())
  }

  toEnd(options?: { readonly withPresses?: boolean }): void {
    this.step(() => this.run.toEnd(options))
  }

  get isFinished(): boolean {
    this.update()
    return this.run.isFinished
  }

  // Time

  pause(): void {
    // Must come before `start` is cleared, or the time since the last update would be lost.
    this.update()
    this.start = undefined
    this.frames.stop()
  }

  resume(): void {
    if (this.start !== undefined) return
    // After a pause at 1500 ms, resuming at a clock value of 10000 sets `start` to 8500, so the
    // pause itself doesn't count.
    this.start = platform.elapsed() - this.run.now
    this.watch()
  }

  stop(): void {
    this.pause()
    this.layers.free()
  }

  /** Requests frames as long as something moves or is still to come. */
  private watch(): void {
    if (this.frames.isRunning) return
    this.frames.start(() => {
      const { store: before } = this
      // Remembered from before the update, so that the frame in which a movement ends is still
      // drawn in its final position.
      const wasMoving = this.run.isMoving
      this.update()
      // A new store only contains targets that were requested, so `looksLike` requests all of them.
      if (wasMoving || this.run.isMoving || !this.looksLike(before)) this.changed()
      // Nothing can change by itself any more. `step` starts the timer again through `watch`.
      if (!this.run.isMoving && this.run.nextChange === Infinity) this.frames.stop()
    })
  }

  /**
   * If the time hasn't moved, both are the same store and no values need comparing.
   */
  private looksLike(before: AnimationSheetStore): boolean {
    for (const { parts } of this.animated) {
      for (const part of parts) {
        for (const { targets } of [part, ...(part.pieces ?? [])]) {
          for (const target of targets) this.store.sheetOf(target)
        }
      }
    }
    return before === this.store || this.store.sameAs(before)
  }
}

const create: CreatePlayback = (slide, changed) => {
  const { timing } = slide.props
  return timing instanceof CSlideTiming && timing.hasEffects ? new AnimationPlayer(slide, timing, changed) : undefined
}

// Importing this module is enough to make the player available.
registerSlidePlayback(create)
