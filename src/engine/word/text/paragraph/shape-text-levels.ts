import { isLevel } from '../props/levels'
import { surroundingsOf, unscaledRunProps } from './compiled-props'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'
import { applyMarkProps } from './paragraph-mark'
import { setDefaultRunPr, setLvl, setParagraphIndent } from './paragraph-setters'

/** In mm. */
const indentOfLevel = 11.1125
const smallestSize = 1

function levelBeside({ pr }: CParagraph, up: boolean): number {
  return (pr.Lvl ?? 0) + (up ? 1 : -1)
}

/** By how many points text of that level is larger than text of the paragraph's level. */
function sizeDifference(paragraph: CParagraph, level: number): number {
  return sizeOfLevel(paragraph, level) - sizeOfLevel(paragraph, paragraph.pr.Lvl ?? 0)
}

/** What the paragraph gives its text itself would be the same at every level. */
function sizeOfLevel(paragraph: CParagraph, level: number): number {
  const props = paragraph.pr.copy()
  props.Lvl = level
  props.DefaultRunPr = undefined
  return surroundingsOf(paragraph).unscaled.paragraph(props).TextPr.FontSize ?? 0
}

/** Whether a paragraph in a shape can go one level down (`up` is towards 8) or back: there is one, and its text is not too small. */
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

/** Text that has a size of its own stays as much larger or smaller than the rest as it was. */
export function changeShapeTextLevel(paragraph: CParagraph, up: boolean): void {
  const level = levelBeside(paragraph, up)
  const difference = sizeDifference(paragraph, level)
  const { Left } = paragraph.pr.Ind
  if (Left !== undefined) setParagraphIndent(paragraph, { Left: Left + (up ? indentOfLevel : -indentOfLevel) })
  setLvl(paragraph, level)
  if (difference === 0) return

  const { DefaultRunPr } = paragraph.pr
  if (DefaultRunPr?.FontSize !== undefined) {
    const props = DefaultRunPr.copy()
    props.FontSize = DefaultRunPr.FontSize + difference
    setDefaultRunPr(paragraph, props)
  }
  const { FontSize: markSize } = paragraph.markPr
  if (markSize !== undefined) applyMarkProps(paragraph, { FontSize: markSize + difference })
  for (const run of runsOf(paragraph)) {
    if (run.pr.FontSize !== undefined) run.applyRunProps({ FontSize: run.pr.FontSize + difference }, true)
  }
}
