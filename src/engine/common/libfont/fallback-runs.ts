import { codePointsOf } from '../base/code-points'
import { EmojiSelector, getFallbackFamily, getSerifFallbackFamily } from './selection/fallback-fonts'
import { findInstalledFont } from './selection/installed-fonts'
import { noteTextChars } from './font-loader'
import { fontsVersion, keepUntilFontsChange } from './fonts-version'
import { openStyle } from './open-face'
import type { StyledFace } from './styled-face'
import { getScript, InheritedScript } from './unicode/scripts'

const faceFinders = new WeakMap<StyledFace, (codePoint: number) => StyledFace>()

/**
 * Returns the face that shows a character: the given one, or that of a fallback family in the same style. Returns the
 * given face if no other has the character, or if the fallback font isn't loaded yet.
 */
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
  // If this family also lacks the character, the next one is loaded before the view is refreshed.
  if (family) noteTextChars(String.fromCodePoint(codePoint))
  const face = family && openStyle(family, base.style)
  if (face?.has(codePoint)) return face
  // If the file was loaded immediately and lacks the character, the next family is tried.
  return fontsVersion() === version ? undefined : findFallbackFace(base, codePoint)
}

/**
 * Whether the class of the family, as given in its font file, is one of those with serifs: from old styles to slab
 * serifs.
 */
function hasSerifs(family: string): boolean {
  const { familyClass = 0 } = findInstalledFont(family) ?? {}
  return familyClass >= 0x100 && familyClass < 0x600
}

/** Successive characters that are shown with the same face. */
interface FaceRun {
  readonly face: StyledFace
  readonly codePoints: number[]
}

/**
 * Splits a text into parts that are each shown with one face. A combining mark stays with the character before it. If
 * the face lacks the mark, both move to one that can combine them. Characters that are meant as emoji use the emoji
 * font, which can combine them with the emoji around them.
 */
export function splitTextByFallback(codePoints: readonly number[], face: StyledFace): FaceRun[] {
  const runs: FaceRun[] = []
  for (const [index, codePoint] of codePoints.entries()) {
    const run = runs.at(-1)
    const joins = getScript(codePoint) === InheritedScript
    const asEmoji = codePoints[index + 1] === EmojiSelector ? findEmojiFace(face, codePoint) : undefined
    const shownFace = joins ? (run?.face ?? face) : (asEmoji ?? findFace(face, codePoint))
    if (run?.face === shownFace) run.codePoints.push(codePoint)
    else runs.push({ face: shownFace, codePoints: [codePoint] })
    if (joins) moveMarked(runs)
  }
  return runs
}

/** Moves the last letter and its marks to another face if theirs lacks the last mark. */
function moveMarked(runs: FaceRun[]): void {
  const { face, codePoints } = runs.at(-1)!
  const mark = codePoints.at(-1)!
  if (face.has(mark) || invisible.test(String.fromCodePoint(mark))) return
  const last = codePoints.slice(-longestMarked)
  const start = last.findLastIndex(codePoint => getScript(codePoint) !== InheritedScript)
  if (start < 0) return
  const marked = last.slice(start)
  // Many fonts have "é" but not its accent alone.
  const composed = codePointsOf(String.fromCodePoint(...marked).normalize())
  const other = findFace(face, mark)
  if (composed.every(codePoint => face.has(codePoint)) || !marked.every(codePoint => other.has(codePoint))) return
  codePoints.length -= marked.length
  if (codePoints.length === 0) runs.pop()
  runs.push({ face: other, codePoints: marked })
}

/** Most characters that a letter and its marks can have together. In longer ones, the marks keep the letter's face. */
const longestMarked = 8
/** Characters that only change how others are joined or shown. */
const invisible = /^\p{Default_Ignorable_Code_Point}$/u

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
