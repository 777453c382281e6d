import { LockCheckKind, type LockCheck } from '../../common/base/co-editing/object-lock'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { SearchStep } from '../text/block-element'
import { isTextRun } from '../text/cursor/content-pos'
import type { ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { replacingKinds } from '../text/paragraph/locked-items'
import { readableItemsOf } from '../text/paragraph/paragraph-content'
import { getSelectedElementsInfo, type SelectedElementsInfo } from '../text/paragraph/paragraph-queries'
import { isCursorAtEnd } from '../text/cursor/paragraph-selection'
import { getText, textOfItem } from '../text/paragraph/paragraph-text'
import { getSelectedText as getSelectedRunText, type TextOptions } from '../text/run/run-text'
import type { CBlockContainer } from './block-container'
import { targetElements, applyingToAll, selectedDrawings, selectedRange, visitTargets } from './container-selection'
import { SelectionFlag } from './cursor-records'

interface SelectedTextOptions extends TextOptions {
  /** Whether to return undefined if more than one paragraph is selected. */
  readonly isOneParagraph?: boolean
}

/**
 * Returns the selected text. It is "" without a selection, and the whole text with `applyToAll`. Undefined if list
 * markers are selected.
 */
export function getSelectedText(container: CBlockContainer, options: SelectedTextOptions = {}): string | undefined {
  if (container.selection.markers && !container.applyToAll) return undefined
  let [text, count] = ['', 0]
  visitTargets(container, paragraph => {
    count++
    if (count === 1 || !options.isOneParagraph) text += getTargetText(paragraph, options)
  })
  return options.isOneParagraph && count > 1 ? undefined : text
}

/** Returns the selected text of one paragraph that `visitTargets` has visited. */
export function getTargetText(paragraph: CParagraph, options: TextOptions = {}): string {
  if (paragraph.applyToAll) return getText(paragraph, { includeNumbering: false, ...options })
  if (!paragraph.selection.isUsed) return ''
  let text = ''
  for (const item of readableItemsOf(paragraph)) {
    text += isTextRun(item) ? (getSelectedRunText(item, options) ?? '') : getSelectedFormula(item, options)
  }
  return text
}

function getSelectedFormula(item: ParagraphItem, options: TextOptions): string {
  const selected = item.isSelectionEmpty()
    ? undefined
    : runWithoutHistory(() => item.copy({ isSelectedOnly: true, withoutRemoved: true }))
  return selected ? textOfItem(selected, options) : ''
}

/** Whether the container holds nothing but one empty paragraph. */
export function isTextEmpty({ content }: CBlockContainer): boolean {
  return content.length === 1 && content[0]!.isEmpty()
}

/** Information about the cursor or the selection of a container. */
export interface TextSelectionInfo extends SelectedElementsInfo {
  /** Whether more than one element is selected. */
  isMixed?: boolean
}

export function collectSelectionInfo(
  container: CBlockContainer,
  info: TextSelectionInfo = { items: [], fields: [] },
): TextSelectionInfo {
  const { markers } = container.selection
  if (markers && !container.applyToAll) return Object.assign(info, getSelectedElementsInfo(markers.current, info))
  if (!selectedDrawings(container) && targetElements(container).length > 1) {
    info.isMixed = true
    if (!info.visitsAll) return info
  }
  visitTargets(container, paragraph => {
    getSelectedElementsInfo(paragraph, info)
  })
  return info
}

/** Passes everything that a command of this kind would change to `check`. */
export function checkLock(container: CBlockContainer, check: LockCheck, kind: LockCheckKind): void {
  const { applyToAll, selection, content, cursor, document } = container
  const drawings = selectedDrawings(container)
  if (drawings && !applyToAll) {
    drawings.checkLock(check, kind)
    return
  }
  if (applyToAll) {
    for (const element of content) applyingToAll(element, target => target.checkLock(check, kind))
    return
  }
  if (selection.flag === SelectionFlag.Numbering && selection.markers) {
    for (const paragraph of selection.markers.paragraphs) paragraph.checkLock(check, kind)
    return
  }
  const current = content[cursor.index]
  const isPassed = kind === LockCheckKind.CheckCurrentParagraph && !selection.isUsed && isParagraph(current)
  // A new paragraph can be started at the end of a paragraph that another user is editing.
  if (isPassed && isCursorAtEnd(current) && current.lock.isHeldByOther() && document) return
  const [first, last] = selectedRange(container)
  const isSeveral = selection.isUsed && first !== last
  const removes = kind === LockCheckKind.CheckDelete || replacingKinds.has(kind)
  const elementCheck = isSeveral && removes ? LockCheckKind.CheckRemove : kind
  for (const element of targetElements(container)) element.checkLock(check, elementCheck)
}

/** Returns the id of the next search result, or undefined if there is none further on in the container. */
export function nextSearchResult(container: CBlockContainer, { forward, fromCursor }: SearchStep): string | undefined {
  const { content, cursor, selection } = container
  if (fromCursor) {
    const found = selectedDrawings(container)?.nextSearchResult({ forward, fromCursor })
    if (found !== undefined) return found
  }
  const [first, last] = selectedRange(container)
  const current = selection.isUsed ? (forward ? last : first) : cursor.index
  const start = fromCursor ? current : forward ? 0 : content.length - 1
  for (let i = start; i >= 0 && i < content.length; i += forward ? 1 : -1) {
    const found = content[i]?.nextSearchResult({ forward, fromCursor: fromCursor && i === start })
    if (found !== undefined) return found
  }
  return undefined
}
