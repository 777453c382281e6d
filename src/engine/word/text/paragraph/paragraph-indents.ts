import type { CListInstance } from '../numbering/list-instance'
import { setListLevel } from '../numbering/numbering-changes'
import { clampLevel } from '../props/levels'
import { positionTolerance } from '../props/text-constants'
import { compiledProps, surroundingsOf } from './compiled-props'
import type { CParagraph } from './paragraph'
import { presentationLevel } from './paragraph-changes'
import { setNumPr, setParagraphIndent } from './paragraph-setters'

/** Distance between two indent steps, in mm. */
const indentStep = 12.5
/** Distance by which a step moves a whole list, in mm. */
const listIndentStep = 6.35
/** Indent on both sides that `toggleSideIndents` adds, in mm. */
const sideIndent = 2
/** Largest difference, in mm, at which an indent still counts as `sideIndent`. */
const sideTolerance = 0.01

/** Adds a small indent on the left and right if there is none, or removes it again. */
export function toggleSideIndents(paragraph: CParagraph, on: boolean): void {
  const { Left, Right, FirstLine } = paragraph.pr.Ind
  if (on) {
    const atLeast = (indent = 0): number => (indent < positionTolerance ? sideIndent : indent)
    setParagraphIndent(paragraph, { Left: atLeast(Left), Right: atLeast(Right) })
    return
  }
  const without = (indent = sideIndent): number | null =>
    Math.abs(indent - sideIndent) < sideTolerance ? null : indent
  setParagraphIndent(paragraph, { Left: without(Left), Right: without(Right), FirstLine: FirstLine ?? null }, true)
}

export type IndentStep = 'increase' | 'decrease'

function levelsOf(step: IndentStep): number {
  return step === 'increase' ? 1 : -1
}

/** Whether the paragraph has the first number of its list. */
export function startsList(paragraph: CParagraph): boolean {
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  if (!reference || reference.isNone || (reference.Lvl ?? 0) > 0) return false
  return (paragraph.parent?.getNumbers?.(paragraph)?.[0] ?? Infinity) <= 1
}

/**
 * Moves the text to the next indent step on the right or left. A paragraph in a list is changed by `stepListIndent`
 * instead. In both cases, `presentationLevel` changes by one. A negative indent is only set to 0. A caller that changes
 * several paragraphs has to determine `isFirst` for all of them beforehand, because each change renumbers the lists.
 */
export function stepIndent(paragraph: CParagraph, step: IndentStep, isFirst = startsList(paragraph)): void {
  const { Ind, NumPr: list } = compiledProps(paragraph).ParaPr
  const { Left = 0 } = Ind
  if (list && !list.isNone) {
    stepListIndent(paragraph, step, isFirst)
  } else if (Left < 0) {
    setParagraphIndent(paragraph, { Left: 0 })
    return
  } else {
    const steps = Left / indentStep
    const next =
      step === 'increase' ? Math.floor(steps + positionTolerance) + 1 : Math.ceil(steps - positionTolerance) - 1
    setParagraphIndent(paragraph, { Left: Math.max(next, 0) * indentStep })
  }
  presentationLevel.set(paragraph, clampLevel(paragraph.presentationLevel + levelsOf(step)))
}

/**
 * Moves a paragraph one level down or up in its list. The first paragraph of a list moves the whole list sideways
 * instead, unless its marker is selected.
 */
export function stepListIndent(paragraph: CParagraph, step: IndentStep, isFirst = startsList(paragraph)): void {
  const { Ind, NumPr: reference } = compiledProps(paragraph).ParaPr
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  if (!list) return
  const { Lvl: level = 0 } = reference ?? {}
  if (isFirst && !paragraph.selection.isListMarker) {
    if (list.getLevel(0).ParaPr.Ind.Left === undefined) return
    const { Left = 0, FirstLine = 0 } = Ind
    const least = Math.max(0, -FirstLine)
    setListIndent(list, step === 'increase' ? Left + listIndentStep : Math.max(Left - listIndentStep, least))
    const { Right = null } = paragraph.pr.Ind
    setParagraphIndent(paragraph, { Right }, true)
  } else {
    setNumPr(paragraph, list.id, clampLevel(level + levelsOf(step)))
  }
}

function setListIndent(list: CListInstance, left: number): void {
  const level = list.getLevel(0).copy()
  const props = level.ParaPr.copy()
  const indent = props.Ind.copy()
  indent.Left = left
  props.Ind = indent
  level.ParaPr = props
  setListLevel(list, 0, level)
}
