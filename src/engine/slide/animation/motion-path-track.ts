/*
 * Converts the path text of a motion effect to an outline in mm on the slide, which is painted,
 * hit-tested and measured, and converts a dragged path back to text. The parsed commands stay as
 * they are during a drag: `track` replaces one transform, and outline, bounds and saved path are
 * worked out from both when they are read. A gesture calls `track` for its movements and then
 * `end`, which writes to the timing.
 */
import { drawPreviews, type Preview } from '../../common/drawing/control/tracks/preview'
import type { DrawingTrack, TrackBounds } from '../../common/drawing/control/tracks/track'
import { boundsOfPaths } from '../../common/drawing/geometry/calculated-geometry'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { hitDistances } from '../../common/drawing/geometry/hit-distances'
import { PathCommandId } from '../../common/drawing/geometry/path-commands'
import { hitInStroke } from '../../common/drawing/geometry/path-hit-test'
import { replayNumbers } from '../../common/drawing/geometry/path-numbers'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { TrackDrawer } from '../../common/graphics/track-drawer'
import { changeTiming, currentTiming } from '../model/commands/selected-effects'
import type { CPresentation } from '../model/presentation'
import { CMotionAnimation } from '../model/timing/behaviours'
import { changeEffects } from '../model/timing/effect-edits'
import { ownPath } from '../model/timing/presets/motion-paths'
import { PathEditMode } from '../model/timing/timing-codes'
import { changeProps } from '../model/timing/tree-walks'
import { parsePath, type MotionCommand } from './motion-path'

const commandIds = {
  M: PathCommandId.moveTo,
  L: PathCommandId.lnTo,
  C: PathCommandId.cubicBezTo,
  Z: PathCommandId.close,
} as const
const lineColor = 64
const digits = 5
/**
 * Identity, shared by all tracks as the transform before a drag, so it is frozen.
 */
const onPage: Readonly<Matrix2D> = Object.freeze(new Matrix2D())

/** The path along which an effect moves its drawing, as it is shown and dragged on the slide. */
export class MotionPathTrack implements DrawingTrack, Preview {
  readonly drawing = undefined
  readonly page = 0
  readonly pen = undefined
  /** Number of the effect in the timing of the slide. */
  readonly effect: number
  /**
   * Its path text finds the motion to change in `end`.
   */
  private readonly node: CMotionAnimation
  private readonly presentation: CPresentation
  private readonly commands: readonly MotionCommand[]
  /** Origin of the path's coordinates, in mm on the slide. */
  private readonly start: Point
  /** Transform of the current drag, in mm on the slide. */
  private change: Readonly<Matrix2D> = onPage

  constructor(presentation: CPresentation, effect: number, node: CMotionAnimation, { bounds }: GraphicObjectBase) {
    const { left, top, right, bottom } = bounds
    const isRelative = node.pathEditMode === PathEditMode.relative
    this.effect = effect
    this.node = node
    this.presentation = presentation
    this.commands = parsePath(node.path ?? '')
    // A drawing from x 20 to 60 gives an origin at its centre, 40. Absolute paths start from the
    // slide's corner.
    this.start = isRelative ? { x: (left + right) / 2, y: (top + bottom) / 2 } : { x: 0, y: 0 }
  }

  /** Converts coordinates from fractions of the slide to mm on the slide, including the current drag. */
  private toMillimetres(shares: readonly number[]): number[] {
    const { start, change, presentation } = this
    const { width, height } = presentation.size
    const points: number[] = []
    for (let i = 0; i < shares.length; i += 2) {
      // On a slide 200 mm wide with the origin at x 50, a share of 0.25 becomes 50 + 0.25 * 200 =
      // 100 mm. The drag comes after this, as its transform is in mm.
      const [x, y] = [start.x + shares[i]! * width, start.y + shares[i + 1]! * height]
      points.push(change.mapX(x, y), change.mapY(x, y))
    }
    return points
  }

  private get outline(): number[] {
    return this.commands.flatMap(({ letter, numbers }) => [commandIds[letter], ...this.toMillimetres(numbers)])
  }

  isHit({ x, y }: Point): boolean {
    return hitInStroke(this.outline, x, y, hitDistances.outline) !== undefined
  }

  /**
   * `change` covers the whole drag since the press and replaces the previous one. Passing just the
   * latest step would lose the steps before it.
   */
  track(change: Readonly<Matrix2D>): void {
    this.change = change
  }

  /** Saves the dragged path in the effect, which is no longer a preset then. */
  end(): void {
    const { node, effect, presentation } = this
    const timing = currentTiming(presentation)
    if (!timing) return
    const path = this.movedPath()
    // Motions are matched by their path text, so two motions of this effect with equal paths both
    // get the new one. A match is copied before its path is set, which leaves the existing node
    // unchanged.
    changeTiming(presentation, () =>
      changeEffects(timing, new Set([effect]), before =>
        changeProps(before, props => {
          Object.assign(props, { presetID: ownPath, presetSubtype: 0 })
          props.childTnLst = props.childTnLst?.map(child => {
            if (!(child instanceof CMotionAnimation) || child.path !== node.path) return child
            const moved = child.copy()
            moved.path = path
            return moved
          })
        }),
      ),
    )
  }

  private movedPath(): string {
    const { start, presentation } = this
    const { width, height } = presentation.size
    // Reverses `toMillimetres` except for the drag, which thus becomes part of the fractions: 100
    // mm with the origin at 50 on a slide 200 mm wide is 0.25. `Number` removes the trailing zeros
    // of `toFixed`.
    const shareOf = (value: number, index: number): number =>
      Number((index % 2 === 0 ? (value - start.x) / width : (value - start.y) / height).toFixed(digits))
    // `parsePath` has made relative points absolute, so upper-case letters are right here even if
    // the old text had lower-case ones.
    const steps = this.commands.map(({ letter, numbers }) =>
      [letter, ...this.toMillimetres(numbers).map(shareOf)].join(' '),
    )
    return [...steps, 'E'].join(' ')
  }

  // Painting

  paint(renderer: RendererBase): void {
    renderer.setTransformMatrix(onPage)
    renderer.setPenColor(lineColor, lineColor, lineColor, 255)
    renderer.setPenWidth(0)
    renderer.beginPath()
    // `commandIds` has no quadratic curve, so `quadTo` has nothing to do.
    replayNumbers(this.outline, {
      moveTo: (x, y) => renderer.moveTo(x, y),
      lineTo: (x, y) => renderer.lineTo(x, y),
      quadTo: () => {},
      curveTo: (x1, y1, x2, y2, x, y) => renderer.curveTo(x1, y1, x2, y2, x, y),
      closePath: () => renderer.closePath(),
    })
    renderer.stroke()
    renderer.endPath()
  }

  draw(drawer: TrackDrawer): void {
    drawPreviews(drawer, this.page, [this])
  }

  /**
   * Follows the current drag. A gesture must therefore keep the bounds of the press, as `turn` and
   * `resize` do, or each movement would build on the one before.
   */
  get bounds(): DrawingBounds {
    const { outline } = this
    return boundsOfPaths([{ replay: pen => replayNumbers(outline, pen) }]) ?? new DrawingBounds()
  }

  getBounds(): TrackBounds {
    const { left: minX, top: minY, right: maxX, bottom: maxY, w: extX, h: extY } = this.bounds
    return { minX, minY, maxX, maxY, posX: minX, posY: minY, extX, extY }
  }
}
