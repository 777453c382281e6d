import { platform } from '../platform'
import type { HistoryTarget } from './change'
import { ContentChange } from './content-change'
import type { History, ModelHistory } from './history'
import type { HistoryStep } from './history-point'
import { ActionDescription, ZylDFH } from './zyl-dfh'

const { TypeText, TypeSpace, TypeTab, InsertTypedText, ComposeText, CorrectTypedText, AutoCorrectText } =
  ActionDescription
const typing: ReadonlySet<number> = new Set([TypeText, TypeSpace, TypeTab, InsertTypedText, ComposeText])
const typingOrCorrecting: ReadonlySet<number> = new Set([...typing, CorrectTypedText, AutoCorrectText])

/**
 * Whether the character `code` was the last thing typed in an earlier step (see `getStep`), at most `maxAge` ms ago.
 * Automatic corrections since then are ignored.
 */
export function isLastTypedItem(
  history: Pick<ModelHistory, 'getStep'>,
  code: number | undefined,
  stepsBack: number,
  maxAge?: number,
): boolean {
  let back = stepsBack
  while (history.getStep(back)?.description === AutoCorrectText) back++
  const step = history.getStep(back)
  if (!step || !typing.has(step.description)) return false
  if (maxAge !== undefined && platform.now() - step.time > maxAge) return false
  const change = lastContentChange(step)
  return change?.isTypedText === true && change.list.codeOf?.(change.items.at(-1)) === code
}

/**
 * Returns the last content change of a step, or undefined if it has none. Provisional text of an input method is
 * ignored (see `InputGroupMark`).
 */
function lastContentChange({ changes }: HistoryStep): ContentChange | undefined {
  let depth = 0
  for (const change of changes.toReversed()) {
    if (change.type === ZylDFH.InputGroupEnd) depth++
    else if (change.type === ZylDFH.InputGroupStart) depth--
    else if (depth <= 0 && change instanceof ContentChange) return change
  }
  return undefined
}

/**
 * Whether the latest action typed or corrected text in `run`, and `position` is directly after the first character of
 * that text. If `code` is given, that character must also match.
 */
export function isTypingAt(history: History, run: HistoryTarget, position: number, code?: number): boolean {
  const point = history.points[history.index]
  if (!point || history.index !== history.points.length - 1 || !typingOrCorrecting.has(point.description)) return false
  const change = point.items.findLast(item => item.change instanceof ContentChange)?.change
  if (!(change instanceof ContentChange) || !change.isTypedText) return false
  if (change.target !== run || change.position !== position - 1 || change.items.length === 0) return false
  return code === undefined || change.list.codeOf?.(change.items[0]) === code
}
