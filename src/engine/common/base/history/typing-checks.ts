import { platform } from '../platform'
import type { HistoryTarget } from './change'
import { ContentChange } from './content-change'
import type { History } from './history'
import type { HistoryPoint } from './history-point'
import { ActionDescription, ZylDFH } from './zyl-dfh'

const { TypeText, TypeSpace, TypeTab, InsertTypedText, ComposeText, CorrectTypedText, AutoCorrectText } =
  ActionDescription
const typing: ReadonlySet<number> = new Set([TypeText, TypeSpace, TypeTab, InsertTypedText, ComposeText])
const typingOrCorrecting: ReadonlySet<number> = new Set([...typing, CorrectTypedText, AutoCorrectText])

/**
 * Whether a text element was the last thing typed in the action `pointsBack` before the current one, at most `maxAge`
 * milliseconds ago. Points without changes are passed over.
 */
export function isLastTypedItem(history: History, item: unknown, pointsBack: number, maxAge?: number): boolean {
  let index = history.index - pointsBack
  if (index < 0) return false
  while (index > 0 && history.points[index]?.items.length === 0) index--
  const point = history.points[index]
  if (!point || !typing.has(point.description)) return false
  if (maxAge !== undefined && platform.now() - point.time > maxAge) return false
  const change = point.description === ComposeText ? lastComposedChange(point) : point.items.at(-1)?.change
  return change instanceof ContentChange && change.isTypedText && change.items.at(-1) === item
}

/** The last change of content outside the groups of what the input method only tried. */
function lastComposedChange(point: HistoryPoint): ContentChange | undefined {
  let depth = 0
  for (let i = point.items.length - 1; i >= 0; i--) {
    const change = point.items[i]?.change
    if (change?.type === ZylDFH.InputGroupEnd) depth++
    else if (change?.type === ZylDFH.InputGroupStart) depth--
    else if (depth <= 0 && change instanceof ContentChange) return change
  }
  return undefined
}

/**
 * Whether the newest action typed or corrected text in `run` and the cursor at `position` still stands behind its first
 * character; with `code`, only if it is that character.
 */
export function isTypingAt(history: History, run: HistoryTarget, position: number, code?: number): boolean {
  const point = history.points[history.index]
  if (!point || history.index !== history.points.length - 1 || !typingOrCorrecting.has(point.description)) return false
  const change = point.items.findLast(item => item.change instanceof ContentChange)?.change
  if (!(change instanceof ContentChange) || !change.isTypedText) return false
  if (change.target !== run || change.position !== position - 1 || change.items.length === 0) return false
  return code === undefined || change.list.codeOf?.(change.items[0]) === code
}
