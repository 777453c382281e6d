import { isBlankCode, isSymbolCode } from './character-kinds'
import { hasNoSize, type PageCharacters } from './page-characters'

/** Cosine of the largest change of direction between two letters of a line: 25°. */
const largestBend = 0.906
/** Cosine of the largest change of direction between two words of a line: 3°. Each word of a round text is a line. */
const largestTurn = 0.9986
/** Largest distance of a letter from the baseline of the one before, as a share of the taller letter's height. */
const largestStep = 0.6
/** Largest sideways distance between two letters that stand below each other, as a share of the first one's height. */
const largestShift = 0.3

/**
 * Largest difference in size between two words of a line, as a factor. Selected text is marked in the full height of
 * its line, so the mark of a much smaller word would reach the text above it.
 */
const largestGrowth = 1.5
/**
 * Largest difference in size, as a factor, between a word and a raised or lowered one, such as the number of a note.
 */
const largestRaisedGrowth = 2
/** Smallest step between the baselines of a word and a raised or lowered one, as a share of the first one's height. */
const leastRaise = 0.05

/**
 * Smallest distance between the baselines of two words that belong to different cells of a table if there is a wide gap
 * between them, as a share of the first one's height.
 */
const leastCellStep = 0.15
/** Smallest distance between the last letter of a word and the first one after a wide gap, in heights of the word. */
const wideGap = 2

/**
 * Follows the letters of a line to its end. The WebAssembly module doesn't have a line feed after every line, for
 * example not between lines with different directions.
 */
export class LineFollower {
  private readonly characters: PageCharacters
  /** Index of the last letter or blank. */
  private last = 0
  private letterCount = 0
  private isAfterBlank = true
  /** Height of the last word, or 0 if there is none yet. */
  private wordHeight = 0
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
  begin(index: number, code: number): void {
    const { characters } = this
    const { x, y } = characters.originAt(index)
    this.letterCount = this.wordHeight = 0
    this.isVertical = false
    this.isAfterBlank = true
    this.add(index, code, x, y, characters.shapeAt(index).angle)
    this.firstAngle = this.angle
  }

  private add(index: number, code: number, x: number, y: number, angle: number): void {
    this.last = index
    this.x = x
    this.y = y
    if (angle !== this.angle) {
      this.angle = angle
      this.cosine = Math.cos(angle)
      this.sine = Math.sin(angle)
    }
    if (this.isAfterBlank && !isSymbolCode(code)) this.wordHeight = this.heightOf(index)
    this.isAfterBlank = isBlankCode(code)
    if (!this.isAfterBlank) this.letterCount++
  }

  /** Adds the character at `index`. Returns false if it doesn't belong to the line. */
  follow(index: number, code: number): boolean {
    const { characters } = this
    const isBlank = isBlankCode(code)
    if (isBlank && hasNoSize(characters, index)) return (this.isAfterBlank = true)
    const { angle } = characters.shapeAt(index)
    if (angle !== this.angle && Math.cos(angle - this.angle) < largestBend) return false
    const beginsWord = this.isAfterBlank && !isSymbolCode(code)
    if (beginsWord && angle !== this.firstAngle && Math.cos(angle - this.firstAngle) < largestTurn) return false
    const { x, y } = characters.originAt(index)
    const [right, down] = [x - this.x, y - this.y]
    const along = right * this.cosine + down * this.sine
    const below = down * this.cosine - right * this.sine
    const step = Math.abs(this.isVertical ? along : below)
    if (beginsWord && this.wordHeight > 0) {
      const isInOtherCell = step > this.wordHeight * leastCellStep && Math.abs(along) > this.wordHeight * wideGap
      if (isInOtherCell || !this.isSimilar(this.heightOf(index), step)) return false
    }
    if (!this.isNear(index, step)) {
      const isBelow = this.letterCount === 1 && below > 0 && Math.abs(along) < largestShift * this.heightOf(this.last)
      if (this.isVertical || isBlank || !isBelow) return false
      this.isVertical = true
    }
    this.add(index, code, x, y, angle)
    return true
  }

  /** Whether a word is about as large as the last one. `step` is the distance between their baselines. */
  private isSimilar(height: number, step: number): boolean {
    const { wordHeight } = this
    const growth = Math.max(wordHeight, height) / Math.min(wordHeight, height)
    return growth <= (step < wordHeight * leastRaise ? largestGrowth : largestRaisedGrowth)
  }

  /** Whether a letter at this distance from the baseline of the last one is still on the same line. */
  private isNear(index: number, step: number): boolean {
    return step < 0.01 || step <= largestStep * Math.max(this.heightOf(this.last), this.heightOf(index))
  }

  private heightOf(index: number): number {
    return this.characters.shapeAt(index).lineHeight
  }
}
