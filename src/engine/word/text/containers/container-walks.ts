import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import { isParagraphItem, isTextRun, type CParagraphContentPos } from '../cursor/content-pos'
import { isItemParent } from '../paragraph/paragraph-content'
import { meantItems } from '../cursor/paragraph-selection'
import type { CTextRun } from '../run/text-run'
import { CInlineContainer } from './inline-container'

interface RunVisit {
  /** Items before the one and behind the other are left out; the positions lead to them from `level` on. */
  readonly start?: CParagraphContentPos
  readonly end?: CParagraphContentPos
  readonly level?: number
  /** Takes the place of each run. */
  readonly current?: CParagraphContentPos
  readonly isForward?: boolean
}

/** Visits the runs of a text, those in containers included, until one answers true. Answers whether one did. */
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

/** Looks at the items beside a place, the nearest first. */
interface NeighbourChecker {
  add(item: ParagraphItem): void
  /** It has seen enough. */
  readonly isFinished: boolean
  readonly isAllowed: boolean
}

/** Whether what stands beside an item is allowed there, also beyond the container; on both sides without a direction. */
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

/** Gathers what commands have to know of the selection. */
export interface SelectedElementsInfo {
  /** Also when several items are selected. */
  readonly visitsAll: boolean
  add(item: ParagraphItem): void
}

/** Tells which items hold the cursor, or what is selected; with a position, those that lead there from `level` on. */
export function getSelectedElementsInfo(
  container: CInlineContainer,
  info: SelectedElementsInfo,
  position?: CParagraphContentPos,
  level = 0,
): void {
  const [first, last] = position ? [position.get(level), position.get(level)] : meantItems(container)
  if (first !== last && !info.visitsAll) return
  for (const item of container.content.slice(first, last + 1)) {
    info.add(item)
    if (item instanceof CInlineContainer) getSelectedElementsInfo(item, info, position, level + 1)
  }
}
