import { EmojiSelector, getFallbackFamily, getSerifFallbackFamily } from './selection/fallback-fonts'
import { findInstalledFont } from './selection/installed-fonts'
import { noteTextChars } from './font-loader'
import { fontsVersion, keepUntilFontsChange } from './fonts-version'
import { openStyle } from './open-face'
import type { StyledFace } from './styled-face'
import { getScript, InheritedScript } from './unicode/scripts'

const faceFinders = new WeakMap<StyledFace, (codePoint: number) => StyledFace>()

/** Looks a character up in a face, then in the family that stands in for it in the same style. The face itself when none has it. */
export function findFace(face: StyledFace, codePoint: number): StyledFace {
  let find = faceFinders.get(face)
  if (!find) {
    find = keepUntilFontsChange(character => (face.has(character) ? face : (findFallbackFace(face, character) ?? face)))
    faceFinders.set(face, find)
  }
  return find(codePoint)
}

function findFallbackFace(base: StyledFace, codePoint: number): StyledFace | undefined {
  const version = fontsVersion()
  const family = hasSerifs(base.family) ? getSerifFallbackFamily(codePoint) : getFallbackFamily(codePoint)
  // Should this family lack it too, then the next is loaded before the view is refreshed.
  if (family) noteTextChars(String.fromCodePoint(codePoint))
  const face = family && openStyle(family, base.style)
  if (face?.has(codePoint)) return face
  // The file has come at once and lacks the character: the next family is asked.
  return fontsVersion() === version ? undefined : findFallbackFace(base, codePoint)
}

/** In IBM's classes of fonts: from old styles to slabs. */
function hasSerifs(family: string): boolean {
  const { familyClass = 0 } = findInstalledFont(family) ?? {}
  return familyClass >= 0x100 && familyClass < 0x600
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
    const wanted = joins ? (run?.face ?? face) : (asEmoji ?? findFace(face, codePoint))
    if (run?.face === wanted) run.codePoints.push(codePoint)
    else runs.push({ face: wanted, codePoints: [codePoint] })
  }
  return runs
}

function findEmojiFace({ style }: StyledFace, codePoint: number): StyledFace | undefined {
  const family = getFallbackFamily(EmojiSelector)
  const face = family && openStyle(family, style)
  return face?.has(codePoint) ? face : undefined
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
