import type { Point } from '../../common/graphics/matrix-2d'
import { deepestLetter, highestLetter, letterHeight } from './letter-shape'
import type { LineFollower } from './line-follower'
import type { PageCharacters } from './page-characters'

/** Largest angle, in radians, by which horizontal or vertical text may be slanted. */
const levelAngle = 0.001

/** Measures the characters of a line, in relation to the origin and direction of the line. */
export class LineMeasure {
  /** Origin of the first character. */
  readonly origin: Point
  readonly cosine: number
  readonly sine: number
  readonly isLevel: boolean
  private readonly isUpright: boolean
  readonly isVertical: boolean
  private readonly characters: PageCharacters
  /** Start of the last measured character, as a distance from the origin along the line. */
  from = 0
  /** End of the last measured character, as a distance from the origin along the line. */
  to = 0
  /** Height of the last measured character above the baseline. */
  above = 0
  /** Depth of the last measured character below the baseline. */
  below = 0

  constructor(characters: PageCharacters, start: number, { direction: angle, isVertical }: LineFollower) {
    this.characters = characters
    this.isVertical = isVertical
    this.origin = characters.originAt(start)
    const quarters = Math.round(angle / (Math.PI / 2))
    this.isUpright = Math.abs(angle - (quarters * Math.PI) / 2) < levelAngle
    this.isLevel = this.isUpright && quarters % 4 === 0
    this.cosine = this.isUpright ? Math.round(Math.cos(angle)) : Math.cos(angle)
    this.sine = this.isUpright ? Math.round(Math.sin(angle)) : Math.sin(angle)
  }

  private along(x: number, y: number): number {
    return (x - this.origin.x) * this.cosine + (y - this.origin.y) * this.sine
  }

  private down(x: number, y: number): number {
    return (y - this.origin.y) * this.cosine - (x - this.origin.x) * this.sine
  }

  /** Returns the distance of a character's origin from that of the line, measured along the line. */
  originOf(index: number): number {
    const { x, y } = this.characters.originAt(index)
    return this.along(x, y)
  }

  /** Returns how far a character's origin is below the baseline. */
  depthOf(index: number): number {
    const { x, y } = this.characters.originAt(index)
    return this.down(x, y)
  }

  measure(index: number): void {
    const { lean, lineHeight } = this.characters.shapeAt(index)
    if (this.isUpright) this.measureUpright(index, lean)
    else this.measureSlanted(index, lean)
    const [highest, deepest] = [lineHeight * highestLetter, lineHeight * deepestLetter]
    if (this.isVertical || this.above + this.below <= highest + deepest) return
    const depth = this.depthOf(index)
    this.above = Math.min(this.above, highest - depth)
    this.below = Math.min(this.below, deepest + depth)
  }

  private measureUpright(index: number, lean: number): void {
    const { left, top, right, bottom } = this.characters.boxAt(index)
    const [distance, otherDistance] = [this.along(left, top), this.along(right, bottom)]
    const [depth, otherDepth] = [this.down(left, top), this.down(right, bottom)]
    this.from = Math.min(distance, otherDistance)
    this.to = Math.max(distance, otherDistance)
    this.above = -Math.min(depth, otherDepth)
    this.below = Math.max(depth, otherDepth)
    if (lean === 0 || this.isVertical) return
    // The box of a letter that leans is wider than its place in the line.
    const width = this.to - this.from - Math.abs(lean) * (this.above + this.below)
    this.from = this.originOf(index)
    this.to = this.from + Math.max(width, 0)
  }

  /**
   * Measures a character of a slanted line. Its upright box is larger than the letter on all sides, but has the same
   * centre.
   */
  private measureSlanted(index: number, lean: number): void {
    const { characters, cosine, sine } = this
    const box = characters.boxAt(index)
    const [middleX, middleY] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2]
    const middle = this.down(middleX, middleY)
    this.from = this.originOf(index)
    const width = Math.max(2 * (this.along(middleX, middleY) + middle * lean - this.from), 0)
    const sides = [box.right - box.left, box.bottom - box.top] as const
    const height = letterHeight(sides, width, [cosine, sine], lean)
    this.to = this.from + width
    this.above = height / 2 - middle
    this.below = height / 2 + middle
  }
}
