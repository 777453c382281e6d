/** Insets, list indents and spaces between paragraphs of a diagram's text. They follow its font size. */
import { compiledProps } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { setParagraphIndent, setSpacing } from '../../word/text/paragraph/paragraph-setters'
import { CParagraphSpacing } from '../../word/text/props/indent-spacing'
import type { CTextRun } from '../../word/text/run/text-run'
import { millimetresPerPoint } from '../base/constants/units'
import type { CTextBodyProps } from '../drawing/format/text-body-properties'
import type { Shape } from '../drawing/objects/shape/shape'
import { getBodyProps } from '../drawing/shape-text/body-props'
import type { CSmartArtPresNode } from './layout/presentation-tree'
import { ConstraintType, ParameterId } from './model/codes'
import { CSmartArtParam } from './model/layout-definition'
import { getTypedValue } from './model/parameters'

/** Returns the font size of the first characters of a paragraph, in points. */
export function sizeOfParagraph(paragraph: CParagraph): number | undefined {
  const [run] = runsOf(paragraph)
  return run?.pr.FontSize ?? paragraph.markPr.FontSize ?? compiledProps(paragraph).TextPr.FontSize
}

/** Returns the runs that have characters. The cursor can be in one without any. */
export function writtenRunsOf(paragraph: CParagraph): readonly CTextRun[] {
  return [...runsOf(paragraph)].filter(({ elements }) => elements.some(({ codePoint }) => codePoint !== undefined))
}

/** Returns the font size of the first characters of a text, in points. */
export function textSizeOf(shape: Shape): number | undefined {
  const [paragraph] = shape.getParagraphs()
  return paragraph && sizeOfParagraph(paragraph)
}

// Insets

const sides = [
  ['lIns', ConstraintType.lMarg],
  ['tIns', ConstraintType.tMarg],
  ['rIns', ConstraintType.rMarg],
  ['bIns', ConstraintType.bMarg],
] as const

/** Space on each side of the text as a share of its font size, if the layout gives none. */
const insetPerPoint = 0.3

/** Whether the text has no insets yet. They are set together with its first font size. */
export function isWithoutInsets(shape: Shape): boolean {
  const bodyPr = getBodyProps(shape)
  return sides.every(([inset]) => bodyPr[inset] === undefined)
}

/**
 * Returns the text box properties for a font size. Insets that are already set grow with the text, unless the layout
 * gives them as fixed lengths.
 */
export function bodyPropsFor(shape: Shape, size: number, node?: CSmartArtPresNode): Readonly<CTextBodyProps> {
  const bodyPr = getBodyProps(shape).copy()
  const current = textSizeOf(shape) ?? size
  for (const [side, margin] of sides) {
    const inset = bodyPr[side]
    const fixed = node?.values.get(margin)
    if (inset !== undefined) bodyPr[side] = fixed === undefined ? (inset * size) / current : inset
    else bodyPr[side] = (fixed ?? (node?.perFontSize.get(margin) ?? insetPerPoint) * size) * millimetresPerPoint
  }
  return bodyPr
}

// Indents of lists

/** Steps by which lists are indented, in mm, each with the smallest font size in points that has it. */
const indentSteps = [
  [30, 7.9],
  [20, 6.4],
  [16, 4.8],
  [12, 3.2],
  [0, 1.6],
] as const

/** Returns the width of one level of a list, in mm, for a font size in points. */
export function indentStepFor(size: number): number {
  return indentSteps.find(([least]) => size >= least)?.[1] ?? 0
}

/**
 * Returns the factor by which the indents of a text change if its font size is multiplied by `scale`. It is that of the
 * first list item.
 */
export function indentFactor(paragraphs: readonly CParagraph[], scale: number): number {
  const item = paragraphs.find(({ pr }) => isListItem(pr))
  return item ? indentStepFor(Math.round((sizeOfParagraph(item) ?? 0) * scale)) / -(item.pr.Ind.FirstLine ?? 0) : 1
}

const isListItem = ({ Ind: { FirstLine = 0 } }: CParagraph['pr']): boolean => FirstLine < 0

/** Indents lists as their font sizes require. Paragraphs without a bullet stay aligned with the item before them. */
export function adaptIndents(sizes: readonly (readonly [paragraph: CParagraph, size: number])[]): void {
  let factor = 1
  for (const [paragraph, size] of sizes) {
    const { FirstLine = 0, Left = 0 } = paragraph.pr.Ind
    const isItem = isListItem(paragraph.pr)
    if (isItem) factor = indentStepFor(size) / -FirstLine
    if (factor !== 1 && Left > 0) {
      setParagraphIndent(paragraph, { Left: Left * factor, FirstLine: isItem ? FirstLine * factor : undefined })
    }
  }
}

// Spaces between paragraphs

/** Returns the space after a paragraph, in mm per point of its font size. Items of lists have less. */
function spaceAfter(node: CSmartArtPresNode, isItem: boolean): number {
  const [type, val] = isItem ? ([ParameterId.lnSpAfChP, '15'] as const) : ([ParameterId.lnSpAfParP, '35'] as const)
  return Number(node.parameter(type) ?? getTypedValue(new CSmartArtParam({ type, val })))
}

/** Gives paragraphs that have no space after them the one from the layout. */
export function addSpacing(shape: Shape, node: CSmartArtPresNode): void {
  for (const paragraph of shape.getParagraphs()) {
    const { Spacing, Ind } = paragraph.pr
    if (Spacing.After !== undefined) continue
    const After = spaceAfter(node, (Ind.Left ?? 0) > 0) * (sizeOfParagraph(paragraph) ?? 0)
    setSpacing(paragraph, new CParagraphSpacing({ After }))
  }
}

/** Makes the spaces after paragraphs as much larger or smaller as their text. */
export function adaptSpacing(sizes: readonly (readonly [paragraph: CParagraph, size: number])[]): void {
  for (const [paragraph, size] of sizes) {
    const { After = 0 } = paragraph.pr.Spacing
    const factor = size / (sizeOfParagraph(paragraph) ?? size)
    if (After > 0 && factor !== 1) setSpacing(paragraph, new CParagraphSpacing({ After: After * factor }))
  }
}
