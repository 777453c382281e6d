import type { PageCharacters } from './page-text-writer'

/** Largest change of direction between two letters of a line, in radians. */
const largestBend = (25 * Math.PI) / 180
/** Largest distance of a letter from the baseline of the one before, as a share of the taller letter's height. */
const largestStep = 0.6
/** Largest sideways distance between two letters that stand below each other, as a share of the first one's height. */
const largestShift = 0.3

/**
 * Largest difference in size between two words of a line, as a factor. Selected text is marked in the full height of its
 * line, so the mark of a much smaller word would reach the text above it.
 */
const largestGrowth = 1.5

/**
 * Follows the letters of a line to its end. The WebAssembly module doesn't have a line feed after every line, for
 * example not between lines with different directions.
 */
export class LineFollower {
  private readonly characters: PageCharacters
  /** Index of the last letter or blank. */
  private last = 0
  private letterCount = 0
  /** Index of the last letter that isn't a blank. */
  private lastVisible = 0
  private isAfterBlank = false
  /** Whether the letters stand below each other, as in vertical Chinese. */
  isVertical = false
  private firstAngle = 0
  /** Direction of the last letter, with its cosine and sine. */
  private angle = 0
  private cosine = 1
  private sine = 0
  /** Origin of the last letter. */
  private x = 0
  private y = 0

  constructor(characters: PageCharacters) {
    this.characters = characters
  }

  /** Clockwise rotation of the line, in radians. */
  get direction(): number {
    return this.firstAngle + (this.isVertical ? Math.PI / 2 : 0)
  }

  /** Begins a line with the character at `index`. */
  begin(index: number, isBlank: boolean): void {
    const { characters } = this
    const { x, y } = characters.originAt(index)
    this.letterCount = 0
    this.isVertical = false
    this.add(index, isBlank, x, y, characters.angleAt(index))
    this.firstAngle = this.angle
  }

  private add(index: number, isBlank: boolean, x: number, y: number, angle: number): void {
    this.last = index
    this.isAfterBlank = isBlank
    if (!isBlank) {
      this.letterCount++
      this.lastVisible = index
    }
    this.x = x
    this.y = y
    if (angle === this.angle) return
    this.angle = angle
    this.cosine = Math.cos(angle)
    this.sine = Math.sin(angle)
  }

  /** Adds the character at `index`. Returns false if it doesn't belong to the line. */
  follow(index: number, isBlank: boolean): boolean {
    const { characters } = this
    if (isBlank && isAddedBlank(characters, index)) return (this.isAfterBlank = true)
    if (this.isAfterBlank && !isBlank && this.letterCount > 0 && this.growthTo(index) > largestGrowth) return false
    const angle = characters.angleAt(index)
    if (angle !== this.angle && Math.cos(angle - this.angle) < Math.cos(largestBend)) return false
    const { x, y } = characters.originAt(index)
    const [right, down] = [x - this.x, y - this.y]
    const along = right * this.cosine + down * this.sine
    const below = down * this.cosine - right * this.sine
    if (!this.isNear(index, this.isVertical ? along : below)) {
      const isBelow = this.letterCount === 1 && below > 0 && Math.abs(along) < largestShift * this.heightOf(this.last)
      if (this.isVertical || isBlank || !isBelow) return false
      this.isVertical = true
    }
    this.add(index, isBlank, x, y, angle)
    return true
  }

  /** Returns by which factor a letter is larger or smaller than the last visible one. */
  private growthTo(index: number): number {
    const [before, height] = [this.heightOf(this.lastVisible), this.heightOf(index)]
    return Math.max(before, height) / Math.min(before, height)
  }

  /** Whether a letter at this distance from the baseline of the last one is still on the same line. */
  private isNear(index: number, distance: number): boolean {
    const step = Math.abs(distance)
    return step < 0.01 || step <= largestStep * Math.max(this.heightOf(this.last), this.heightOf(index))
  }

  /** Returns the height of a letter, which is the width of its box if the letter lies on its side. */
  private heightOf(index: number): number {
    const { left, top, right, bottom } = this.characters.boxAt(index)
    return Math.abs(this.sine) > Math.abs(this.cosine) ? right - left : bottom - top
  }
}

/**
 * Whether the WebAssembly module has added a blank that isn't in the file. Such a blank has no size, and its position and
 * direction are unreliable.
 */
export function isAddedBlank(characters: PageCharacters, index: number): boolean {
  const { left, top, right, bottom } = characters.boxAt(index)
  return left === right && top === bottom
}
