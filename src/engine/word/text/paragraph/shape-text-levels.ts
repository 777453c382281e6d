import { isLevel } from '../props/levels'
import type { CRunProps } from '../props/run-props'
import type { FontSizes } from '../run/run-formatting'
import { surroundingsOf, unscaledRunProps } from './compiled-props'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'
import { applyMarkProps } from './paragraph-mark'
import { setDefaultRunPr, setLvl, setParagraphIndent } from './paragraph-setters'

/** Indent that each level adds, in mm. */
const indentOfLevel = 11.1125
/** Smallest font size that a change of level may result in, in points. */
const smallestSize = 1

function levelBeside({ pr }: CParagraph, up: boolean): number {
  return (pr.Lvl ?? 0) + (up ? 1 : -1)
}

/** Returns by how many points text at `level` is larger than text at the paragraph's level. */
function sizeDifference(paragraph: CParagraph, level: number): number {
  return sizeOfLevel(paragraph, level) - sizeOfLevel(paragraph, paragraph.pr.Lvl ?? 0)
}

/**
 * Returns the font size of a level, in points. The paragraph's own default formatting is ignored, because it is the
 * same at every level.
 */
function sizeOfLevel(paragraph: CParagraph, level: number): number {
  const props = paragraph.pr.copy()
  props.Lvl = level
  props.DefaultRunPr = undefined
  return surroundingsOf(paragraph).unscaled.paragraph(props).TextPr.FontSize ?? 0
}

/**
 * Whether the level of a paragraph in a shape can change by one, towards 8 (`up`) or towards 0. It can't if the level
 * doesn't exist or if the text would become too small.
 */
export function canChangeShapeTextLevel(paragraph: CParagraph, up: boolean): boolean {
  const level = levelBeside(paragraph, up)
  if (!isLevel(level)) return false
  const difference = sizeDifference(paragraph, level)
  const sizes = [
    paragraph.pr.DefaultRunPr?.FontSize,
    paragraph.markPr.FontSize,
    ...[...runsOf(paragraph)].map(run => unscaledRunProps(run).FontSize),
  ]
  return sizes.every(size => size === undefined || size + difference >= smallestSize)
}

/**
 * Changes the level of a paragraph in a shape by one. Text with a font size of its own keeps its difference to the size
 * of the level.
 */
export function changeShapeTextLevel(paragraph: CParagraph, up: boolean): void {
  const level = levelBeside(paragraph, up)
  const difference = sizeDifference(paragraph, level)
  const { Left } = paragraph.pr.Ind
  if (Left !== undefined) setParagraphIndent(paragraph, { Left: Left + (up ? indentOfLevel : -indentOfLevel) })
  setLvl(paragraph, level)
  if (difference === 0) return

  const { DefaultRunPr } = paragraph.pr
  const ofParagraph = DefaultRunPr && largerSizes(DefaultRunPr, difference)
  if (ofParagraph) setDefaultRunPr(paragraph, Object.assign(DefaultRunPr.copy(), ofParagraph))
  const ofMark = largerSizes(paragraph.markPr, difference)
  if (ofMark) applyMarkProps(paragraph, ofMark)
  for (const run of runsOf(paragraph)) {
    const ofRun = largerSizes(run.pr, difference)
    if (ofRun) run.applyRunProps(ofRun, true)
  }
}

/** Returns the font sizes of some text plus a number of points. Undefined if the text has no sizes of its own. */
function largerSizes({ FontSize, FontSizeCS }: Readonly<CRunProps>, difference: number): FontSizes | undefined {
  if (FontSize === undefined && FontSizeCS === undefined) return undefined
  const larger = (size: number | undefined): number | undefined =>
    size === undefined ? undefined : Math.max(size + difference, smallestSize)
  return { FontSize: larger(FontSize), FontSizeCS: larger(FontSizeCS) }
}
