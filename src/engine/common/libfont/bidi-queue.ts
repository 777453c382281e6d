import createBidi, { type BidiCharTypeName } from 'bidi-js'
import type { TextDirection } from './font-types'

const bidi = createBidi()

/**
 * First and last code points of blocks with characters that are written from right to left or that control directions.
 */
const rightToLeftBlocks = [
  [0x590, 0x8ff],
  [0x200f, 0x200f],
  [0x202a, 0x202e],
  [0x2066, 0x2069],
  [0xfb1d, 0xfeff],
  [0x10800, 0x10fff],
  [0x1e800, 0x1efff],
] as const

function mayTurn(codePoint: number): boolean {
  return codePoint >= 0x590 && rightToLeftBlocks.some(([first, last]) => codePoint >= first && codePoint <= last)
}

const HighestBmpCodePoint = 0xffff

/**
 * One character for each class that occurs beyond the Basic Multilingual Plane, because the library reads only half of
 * such a character.
 */
const representatives: Readonly<Partial<Record<BidiCharTypeName, string>>> = {
  R: '\u05d0',
  AL: '\u0627',
  AN: '\u0660',
  EN: '1',
  ET: '%',
  NSM: '\u0300',
  ON: '!',
  BN: '\u00ad',
}

/** Writing directions of the characters of one line. */
interface BidiOrder {
  readonly direction: TextDirection
  /** Level of each character. Odd levels are written from right to left. */
  readonly levels: Uint8Array
}

/**
 * Determines the writing directions in a line. If `direction` is undefined, the first character with a direction
 * determines it.
 */
export function resolveBidi(codePoints: readonly number[], direction?: TextDirection): BidiOrder {
  if (direction !== 'rtl' && !codePoints.some(mayTurn))
    return { direction: 'ltr', levels: new Uint8Array(codePoints.length) }
  const text = codePoints.map(toBidiCharacter).join('')
  const { levels, paragraphs } = bidi.getEmbeddingLevels(text, direction)
  const base = paragraphs[0]?.level ?? 0
  // Blanks at the end of a line follow the base direction.
  for (let i = text.length - 1; i >= 0 && isTrailing(text[i]!); i--) levels[i] = base
  return { direction: base % 2 === 1 ? 'rtl' : 'ltr', levels }
}

/** Returns the direction of the first character that has one, or undefined. Digits and punctuation have none. */
export function firstDirection(codePoints: Iterable<number>): TextDirection | undefined {
  for (const codePoint of codePoints) {
    const type = bidi.getBidiCharTypeName(toBidiCharacter(codePoint))
    if (type === 'L') return 'ltr'
    if (type === 'R' || type === 'AL') return 'rtl'
  }
  return undefined
}

function toBidiCharacter(codePoint: number): string {
  const character = String.fromCodePoint(codePoint)
  return codePoint <= HighestBmpCodePoint ? character : (representatives[bidi.getBidiCharTypeName(character)] ?? 'a')
}

const trailingTypes: ReadonlySet<BidiCharTypeName> = new Set(
  'S WS B LRI RLI FSI PDI BN RLE LRE RLO LRO PDF'.split(' ') as BidiCharTypeName[],
)

function isTrailing(character: string): boolean {
  return trailingTypes.has(bidi.getBidiCharTypeName(character))
}

/** Returns the indexes of characters, or of runs, in the order in which they are shown from left to right. */
export function visualOrder(levels: ArrayLike<number>): number[] {
  const order = Uint32Array.from(levels, (_, index) => index)
  const highest = Array.from(levels).reduce((most, level) => Math.max(most, level), 0)
  for (let level = highest; level > 0; level--) {
    for (let start = 0; start < order.length; start++) {
      let end = start
      while (end < order.length && levels[end]! >= level) end++
      order.subarray(start, end).reverse()
      start = end
    }
  }
  return Array.from(order)
}

/**
 * Returns the character that replaces this one in text from right to left, such as ")" for "(". Returns the same code
 * point if there is none.
 */
export function getMirroredCodePoint(codePoint: number): number {
  return bidi.getMirroredCharacter(String.fromCodePoint(codePoint))?.codePointAt(0) ?? codePoint
}

/** Receives the items of a line in reading order and passes them on in the order in which they are drawn. */
export class BidiReorderQueue<Item> {
  private readonly draw: (item: Item, direction: TextDirection) => void
  private items: Item[] = []
  private codePoints: number[] = []

  constructor(draw: (item: Item, direction: TextDirection) => void) {
    this.draw = draw
  }

  /** Adds an item. For one that isn't a character, such as a picture, `codePoint` is U+FFFC. */
  add(item: Item, codePoint: number): void {
    this.items.push(item)
    this.codePoints.push(codePoint)
  }

  /** Ends the line: calls `draw` for every item from left to right, and empties the queue. */
  flush(direction?: TextDirection): void {
    const { items, codePoints } = this
    this.items = []
    this.codePoints = []
    const { levels } = resolveBidi(codePoints, direction)
    for (const index of visualOrder(levels)) this.draw(items[index]!, levels[index]! % 2 === 1 ? 'rtl' : 'ltr')
  }
}
