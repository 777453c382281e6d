import type { Point } from '../../../common/graphics/matrix-2d'
import { deepestLetter, highestLetter, letterHeight, LetterShapes, shapeSize, type LetterShape } from '../letter-shape'
import type { Box } from './mark-boxes'
import type { ModulePage } from './module-page'

/** A letter on a page, in the coordinates of the file. */
export interface PageLetter {
  /** Unicode number, or 0 if the font has none for this letter. */
  readonly code: number
  /**
   * The WebAssembly module's number of the text object that contains the letter. 0 for blanks that only the module
   * adds.
   */
  readonly object: number
  /** Whether nobody sees the letter, as in the recognised text of a scanned page. */
  readonly isInvisible: boolean
  /** The area where the WebAssembly module removes the letter. Without an embedded font, it can be only a line. */
  readonly box: Box
  /** Position on the baseline where the letter begins. */
  readonly origin: Point
  /** Clockwise rotation of the baseline, in radians. */
  readonly angle: number
  /** Points that are spread over the letter. If one of them is under a mark, the letter is covered. */
  readonly points: readonly Point[]
}

type MeasuredLetter = Omit<PageLetter, 'angle' | 'points'> & {
  /** Box around the letter with the full height of its font. */
  readonly line: Box
  readonly shape: LetterShape
}

/** Positions of `points` between the beginning and the end of a letter. */
const parts = [0.2, 0.5, 0.8]
/**
 * Distance of `points` from the upper and lower edge of a letter, as a part of the line height. Marks of a line can
 * touch the lines above and below.
 */
const margin = 1 / 6
/**
 * Largest distance of `points` from the middle of the line, as a part of its height, unless the middle of the letter is
 * further away. Marks of close lines cover accents and the ends of long letters in the lines above and below.
 */
const core = 1 / 6
const blank = /\s/
/** Number that the WebAssembly module uses for texts that aren't drawn. */
const invisibleText = 3

export const isBlank = ({ code, object }: PageLetter): boolean => object === 0 || blank.test(String.fromCharCode(code))

/** Whether the WebAssembly module doesn't know the height of a letter. */
export const isFlat = ({ left, right, bottom, top }: Box): boolean => top - bottom < (right - left) / 100

/** Largest number of times that a text may be drawn in the same place. */
const mostCopies = 100

/**
 * Returns the letters and blanks of all texts on a page that aren't switched off by `whileInactive`. Those of the text
 * objects `hidden` count as invisible, even though they are drawn.
 */
export function lettersOf(page: ModulePage, hidden: ReadonlySet<number> = new Set()): readonly PageLetter[] {
  const listed = new Set<number>()
  const letters: PageLetter[] = []
  // The module lists a text that is drawn several times, to look bold, only once. It lists a copy when the texts found
  // so far are inactive.
  for (let copy = 0; copy < mostCopies; copy++) {
    const found = page.whileInactive([...listed], () => listLetters(page))
    const more = found.filter(({ object }) => !listed.has(object))
    if (more.every(({ object }) => object === 0)) return letters
    letters.push(...more.map(letter => (hidden.has(letter.object) ? { ...letter, isInvisible: true } : letter)))
    for (const { object } of more) listed.add(object)
  }
  throw new Error('A text is drawn too many times')
}

function listLetters({ module, heap, page }: ModulePage): readonly PageLetter[] {
  const text = module.FPDFText_LoadPage(page)
  if (text === 0) throw new Error('The letters of a page could not be read')
  const measured = heap.using(64 + shapeSize, at => {
    const shapes = new LetterShapes(module, heap, text, at + 64)
    return Array.from({ length: Math.max(module.FPDFText_CountChars(text), 0) }, (_, index): MeasuredLetter => {
      module.FPDFText_GetCharBox(text, index, at, at + 8, at + 16, at + 24)
      module.FPDFText_GetCharOrigin(text, index, at + 32, at + 40)
      module.FPDFText_GetLooseCharBox(text, index, at + 48)
      const [left = 0, right = 0, bottom = 0, top = 0, x = 0, y = 0] = heap.doubles(at, 6)
      const [lineLeft = 0, lineTop = 0, lineRight = 0, lineBottom = 0] = heap.floats(at + 48, 4)
      const isAdded = module.FPDFText_IsGenerated(text, index) === 1
      const object = isAdded ? 0 : module.FPDFText_GetTextObject(text, index)
      return {
        code: module.FPDFText_GetUnicode(text, index),
        object,
        isInvisible: object !== 0 && module.FPDFTextObj_GetTextRenderMode(object) === invisibleText,
        box: { left, top, right, bottom },
        line: { left: lineLeft, top: lineTop, right: lineRight, bottom: lineBottom },
        origin: { x, y },
        shape: shapes.shapeAt(index),
      }
    })
  })
  module.FPDFText_ClosePage(text)
  return measured.map((letter, index) => {
    return { ...letter, angle: letter.shape.angle, points: pointsOf(letter, measured[index + 1]) }
  })
}

/**
 * Returns points between the origin of a letter and that of the next one, even if the letter is slanted and reaches
 * further.
 */
function pointsOf(
  { origin, box, line, shape: { angle, lean, lineHeight: usualHeight } }: MeasuredLetter,
  next: MeasuredLetter | undefined,
): readonly Point[] {
  const shownBox = isFlat(box) ? line : box
  const [cosine, sine] = [Math.cos(angle), -Math.sin(angle)]
  const middleOf = ({ left, right, bottom, top }: Box): Point => ({ x: (left + right) / 2, y: (bottom + top) / 2 })
  const middle = middleOf(shownBox)
  const distanceTo = ({ x, y }: Point): number => (x - origin.x) * cosine + (y - origin.y) * sine
  const [toMiddle, toNext] = [distanceTo(middle), next ? distanceTo(next.origin) : 0]
  const heightAbove = ({ x, y }: Point): number => (y - origin.y) * cosine - (x - origin.x) * sine
  const middleHeight = heightAbove(middle)
  const width = 2 * (toMiddle - middleHeight * lean)
  const end = toNext > toMiddle ? Math.min(width, toNext) : width
  const heightOf = ({ left, top, right, bottom }: Box): number =>
    letterHeight([right - left, top - bottom], Math.abs(width), [cosine, -sine], lean)
  const [fontHeight, fontMiddle] = [heightOf(line), heightAbove(middleOf(line))]
  const above = Math.min(fontMiddle + fontHeight / 2, usualHeight * highestLetter)
  const below = Math.min(fontHeight / 2 - fontMiddle, usualHeight * deepestLetter)
  const lineHeight = above + below
  const reach = Math.max(heightOf(shownBox) / 2 - lineHeight * margin, 0)
  const within = (distance: number): number => Math.min(Math.max(distance, 0), reach)
  const fromMiddle = middleHeight - (above - below) / 2
  return [0, -within(lineHeight * core + fromMiddle), within(lineHeight * core - fromMiddle)].flatMap(up =>
    parts.map(part => {
      const along = part * end - toMiddle
      return { x: middle.x + along * cosine - up * sine, y: middle.y + along * sine + up * cosine }
    }),
  )
}
