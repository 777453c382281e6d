import { EmojiSelector, getFallbackFamily } from './selection/fallback-fonts'
import { noteTextChars } from './font-loader'
import { fontsVersion, keepUntilFontsChange } from './fonts-version'
import { openStyle } from './open-face'
import type { StyledFace } from './styled-face'
import { getScript, InheritedScript } from './unicode/scripts'

/** The face that shows a character, and its glyph there; glyph 0 when no face has it. */
interface FoundGlyph {
  readonly face: StyledFace
  readonly glyph: number
}

const glyphFinders = new WeakMap<StyledFace, (codePoint: number) => FoundGlyph>()

/** Looks a character up in a face, then in the family that stands in for it in the same style. */
export function findGlyph(face: StyledFace, codePoint: number): FoundGlyph {
  let find = glyphFinders.get(face)
  if (!find) {
    find = keepUntilFontsChange(character => {
      const glyph = face.glyphIndex(character)
      return (glyph === 0 ? findFallbackGlyph(face, character) : undefined) ?? { face, glyph }
    })
    glyphFinders.set(face, find)
  }
  return find(codePoint)
}

function findFallbackGlyph(base: StyledFace, codePoint: number): FoundGlyph | undefined {
  const version = fontsVersion()
  const family = getFallbackFamily(codePoint)
  // Should this family lack it too, then the next is loaded before the view is refreshed.
  if (family) noteTextChars(String.fromCodePoint(codePoint))
  const face = family && openStyle(family, base.style)
  const glyph = face?.glyphIndex(codePoint) ?? 0
  if (face && glyph > 0) return { face, glyph }
  // The file has come at once and lacks the character: the next family is asked.
  return fontsVersion() === version ? undefined : findFallbackGlyph(base, codePoint)
}

/** Neighbouring characters that one face shows. */
interface FaceRun {
  readonly face: StyledFace
  readonly codePoints: number[]
}

/**
 * Parts a text by the faces that show its characters; a combining mark stays with the character before it. Signs that are meant
 * as emoji come from the font of emoji, which puts them together with the others around them.
 */
export function splitTextByFallback(codePoints: readonly number[], face: StyledFace): FaceRun[] {
  const runs: FaceRun[] = []
  for (const [index, codePoint] of codePoints.entries()) {
    const run = runs.at(-1)
    const joins = getScript(codePoint) === InheritedScript
    const asEmoji = codePoints[index + 1] === EmojiSelector ? findEmojiFace(face, codePoint) : undefined
    const wanted = joins ? (run?.face ?? face) : (asEmoji ?? findGlyph(face, codePoint).face)
    if (run?.face === wanted) run.codePoints.push(codePoint)
    else runs.push({ face: wanted, codePoints: [codePoint] })
  }
  return runs
}

function findEmojiFace({ style }: StyledFace, codePoint: number): StyledFace | undefined {
  const family = getFallbackFamily(EmojiSelector)
  const face = family && openStyle(family, style)
  return face && face.glyphIndex(codePoint) > 0 ? face : undefined
}

/** First and last code points of the East Asian scripts. */
const eastAsianRanges = [
  [0x1100, 0x11ff],
  [0x2e80, 0x9fff],
  [0xac00, 0xd7af],
  [0xf900, 0xfaff],
  [0xff00, 0xffef],
  [0x20000, 0x2a6df],
  [0x2f800, 0x2fa1f],
] as const

export function isEastAsianCodePoint(codePoint: number): boolean {
  return codePoint >= 0x1100 && eastAsianRanges.some(([first, last]) => codePoint >= first && codePoint <= last)
}
