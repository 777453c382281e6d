import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import { isParagraphItem, isTextRun, type CParagraphContentPos } from '../cursor/content-pos'
import { isItemParent } from '../paragraph/paragraph-content'
import { targetItems } from '../cursor/paragraph-selection'
import type { CTextRun } from '../run/text-run'
import { CInlineContainer } from './inline-container'

interface RunVisit {
  /** Position at which the visit begins. Its index at `level` refers to the items of the container. */
  readonly start?: CParagraphContentPos
  /** Position at which the visit ends. Its index at `level` refers to the items of the container. */
  readonly end?: CParagraphContentPos
  readonly level?: number
  /** Receives the position of each visited run. */
  readonly current?: CParagraphContentPos
  readonly isForward?: boolean
}

/**
 * Calls `visit` for the runs of a text, including those in containers, until a call returns true. Returns whether one
 * did.
 */
export function visitRuns(
  { content }: Pick<ItemParent, 'content'>,
  visit: (run: CTextRun) => boolean,
  options: RunVisit = {},
): boolean {
  const { start, end, level = 0, current, isForward = true } = options
  const first = start && level <= start.depth ? start.get(level) : 0
  const last = end && level <= end.depth ? end.get(level) : content.length - 1
  for (let step = 0; step <= last - first; step++) {
    const index = isForward ? first + step : last - step
    const item = content[index]
    if (!item) continue
    current?.update(index, level)
    if (isTextRun(item)) {
      if (visit(item)) return true
    } else if (isItemParent(item)) {
      const edges = { ...(index === first && start && { start }), ...(index === last && end && { end }) }
      if (visitRuns(item, visit, { ...edges, level: level + 1, ...(current && { current }), isForward })) return true
    }
  }
  return false
}

/** Checks the items next to a position, beginning with the nearest one. */
interface NeighbourChecker {
  add(item: ParagraphItem): void
  /** Whether no more items have to be checked. */
  readonly isFinished: boolean
  readonly isAllowed: boolean
}

/**
 * Returns whether the items next to `index` are allowed there, including those outside the container. Without a
 * direction, both sides are checked.
 */
export function checkAround(
  parent: ItemParent,
  index: number,
  createChecker: () => NeighbourChecker,
  direction?: Direction,
): boolean {
  if (!direction) return checkAround(parent, index, createChecker, -1) && checkAround(parent, index, createChecker, 1)
  const checker = createChecker()
  const { content } = parent
  for (let next = index + direction; content[next] && !checker.isFinished; next += direction)
    checker.add(content[next]!)
  if (!checker.isAllowed) return false
  if (checker.isFinished || !isParagraphItem(parent) || !parent.parent) return true
  return checkAround(parent.parent, parent.parent.content.indexOf(parent), createChecker, direction)
}

/** Collects information about the selected items for commands. */
export interface SelectedElementsInfo {
  /** Whether items are also added if several of them are selected. */
  readonly visitsAll: boolean
  add(item: ParagraphItem): void
}

/**
 * Adds the items that hold the cursor or the selection to `info`. With a position, adds the items that lead to it from
 * `level` on.
 */
export function getSelectedElementsInfo(
  container: CInlineContainer,
  info: SelectedElementsInfo,
  position?: CParagraphContentPos,
  level = 0,
): void {
  const [first, last] = position ? [position.get(level), position.get(level)] : targetItems(container)
  if (first !== last && !info.visitsAll) return
  for (const item of container.content.slice(first, last + 1)) {
    info.add(item)
    if (item instanceof CInlineContainer) getSelectedElementsInfo(item, info, position, level + 1)
  }
}
