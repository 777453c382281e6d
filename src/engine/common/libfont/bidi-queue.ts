import createBidi, { type BidiCharTypeName } from 'bidi-js'
import type { TextDirection } from './font-types'

const bidi = createBidi()

/** Where characters stand that run from right to left, or that steer directions: first and last code points. */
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

/** One character of each class that occurs beyond the Basic Multilingual Plane; the library reads half of such a character. */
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

/** How the characters of one line stand to each other. */
interface BidiOrder {
  readonly direction: TextDirection
  /** One level a character; an odd one runs from right to left. */
  readonly levels: Uint8Array
}

/** Resolves the directions of a line; its first strong character gives the base direction when that is not given. */
export function resolveBidi(codePoints: readonly number[], direction?: TextDirection): BidiOrder {
  if (direction !== 'rtl' && !codePoints.some(mayTurn))
    return { direction: 'ltr', levels: new Uint8Array(codePoints.length) }
  const text = codePoints.map(toBidiCharacter).join('')
  const { levels, paragraphs } = bidi.getEmbeddingLevels(text, direction)
  const base = paragraphs[0]?.level ?? 0
  // Blanks at the end of a line stand at its end in the base direction.
  for (let i = text.length - 1; i >= 0 && isTrailing(text[i]!); i--) levels[i] = base
  return { direction: base % 2 === 1 ? 'rtl' : 'ltr', levels }
}

/** That of the first character that has one: digits and signs go with the letters around. */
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

/** The places of characters, or of runs, in the order in which they stand from left to right. */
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

/** The character that shows this one in text from right to left, such as ")" for "("; itself when there is no other. */
export function getMirroredCodePoint(codePoint: number): number {
  return bidi.getMirroredCharacter(String.fromCodePoint(codePoint))?.codePointAt(0) ?? codePoint
}

/** Takes the items of a line in reading order and hands them on in the order in which they are drawn. */
export class BidiReorderQueue<Item> {
  private readonly draw: (item: Item, direction: TextDirection) => void
  private items: Item[] = []
  private codePoints: number[] = []

  constructor(draw: (item: Item, direction: TextDirection) => void) {
    this.draw = draw
  }

  /** An item that is no character, such as a picture, goes by U+FFFC. */
  add(item: Item, codePoint: number): void {
    this.items.push(item)
    this.codePoints.push(codePoint)
  }

  /** Ends the line: calls back for every item from left to right, and starts anew. */
  flush(direction?: TextDirection): void {
    const { items, codePoints } = this
    this.items = []
    this.codePoints = []
    const { levels } = resolveBidi(codePoints, direction)
    for (const index of visualOrder(levels)) this.draw(items[index]!, levels[index]! % 2 === 1 ? 'rtl' : 'ltr')
  }
}
