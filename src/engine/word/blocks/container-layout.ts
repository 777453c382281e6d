import type { BlockElement } from '../text/block-element'
import { endsPart, RecalcResult } from '../text/layout/layout-records'
import { haveEdgesChanged, isParagraph } from '../text/layout/paragraph-spacing'
import type { ElementPlacement } from '../text/paragraph/doc-element-base'
import { isNear, positionTolerance } from '../text/props/text-constants'
import type { CBlockContainer } from './block-container'
import { depthOf } from './container-content'
import type { PageFrame } from './container-owner'
import { ContainerColumn, type AreaStart, type ClipGroup, type FrameArea } from './container-column'
import { frameOf, placeFrame } from './frame-groups'

/** Additional rules for filling an area, used by texts with sections, notes or rules about neighbouring elements. */
export interface AreaRules {
  /** Whether the area ends before the element, which would begin at `y`. */
  endsBefore?(element: BlockElement, y: number, area: ContainerColumn): boolean
  /**
   * Whether the element needs a new layout even if its place is the same, because its lines have to be accepted again.
   */
  laysOutAgain?(element: BlockElement): boolean
  /** Returns how far down the element can reach, in mm on the page. Undefined if only the area limits it. */
  limitOf?(element: BlockElement, area: ContainerColumn): number | undefined
  /**
   * Called when an element has been laid out. Returns where to start filling again if something has to move, otherwise
   * undefined.
   */
  fillsAgainFrom?(element: BlockElement, result: RecalcResult, area: ContainerColumn): AreaStart | undefined
}

const start: AreaStart = { index: 0, part: 0 }
/** Number of nested containers that are shown. Text in deeper ones, as in damaged files, takes no space. */
const mostShownContainers = 64
/** Smallest width of an element, in mm. */
const narrowest = 1

/**
 * Lays out elements in an area, one below the other, beginning with `from`, until the area is full or the text ends.
 * Stores the result in `area`, including where the text continues.
 */
export function fillArea(
  container: CBlockContainer,
  from: AreaStart,
  area: ContainerColumn,
  rules: AreaRules = {},
): void {
  // Elements that were beside a frame can't simply be moved.
  let isPlain = area.frames.length === 0 && !container.document?.floats?.isBesideText(area.page)
  area.frames = []
  // A frame can reach into the text above it, which then needs a new layout. If the frames still change after the last
  // attempt, the result stays as it is.
  for (let attempt = 0; attempt < mostAttempts; attempt++) {
    const before = area.frames
    placeElements(container, from, area, rules, { first: from.index, top: area.y, isPlain })
    isPlain = false
    if (area.frames.length === before.length && area.frames.every((frame, i) => isSameArea(frame, before[i]))) return
  }
}

const mostAttempts = 4

function isSameArea(a: FrameArea, b: FrameArea | undefined): boolean {
  return b !== undefined && (['left', 'top', 'right', 'bottom'] as const).every(side => isNear(a[side], b[side]))
}

interface FillingStart {
  /** Index of the first element to lay out. The ones before it stay as they are. */
  readonly first: number
  /** Upper edge of the first element, in mm. */
  readonly top: number
  /** Whether nothing floats beside the text, so that unchanged elements can be moved. */
  readonly isPlain: boolean
}

function placeElements(
  container: CBlockContainer,
  from: AreaStart,
  area: ContainerColumn,
  rules: AreaRules,
  { first, top, isPlain }: FillingStart,
): void {
  const { content } = container
  const frames: FrameArea[] = []
  const clipGroups: ClipGroup[] = []
  const floatingTables: BlockElement[] = []
  const known = isPlain && area.contentLength > 0 ? knownEnd(area, content.length) : undefined
  // The distance between the last changed element and the one after it can have changed.
  const settled = Math.max(content.length - container.unchangedAtEnd, first)
  let y = top
  let index = first
  let next: AreaStart | undefined
  /** Index of the element from which the area was filled again. */
  let repeated = -1
  area.start = from
  area.first = from.index
  while (index < content.length) {
    const element = content[index]!
    const part = index === from.index ? from.part : 0
    if (rules.endsBefore?.(element, y, area)) {
      next = { index, part }
      break
    }
    const frame = part === 0 && frameOf(element) ? placeFrame(container, index, area, y) : undefined
    if (frame) {
      frames.push(frame.area)
      area.frames = [...frames, ...area.frames.slice(frames.length)]
      if (frame.clip) clipGroups.push(frame.clip)
      ;({ y } = frame)
      index += frame.count
      continue
    }
    const isBehindChanges = known !== undefined && index > settled && index <= known.last && index !== repeated
    if (isBehindChanges && isNear(element.placement.y, y)) {
      index = known.last + 1
      ;({ next } = known)
      y = area.bounds.bottom
      break
    }
    // The last element may have been split between columns.
    const isUnchanged = isBehindChanges && index < known.last
    const isMovable = isPlain && !rules.laysOutAgain?.(element)
    const yLimit = rules.limitOf?.(element, area) ?? area.yLimit
    const result = placeElement(container, element, part, { index, area, y, yLimit, isPlain: isMovable, isUnchanged })
    const again = rules.fillsAgainFrom?.(element, result, area)
    if (again) {
      index = repeated = again.index
      y = content[index]?.placement.y ?? y
      continue
    }
    if (element.isFloating) floatingTables.push(element)
    else y = element.getPartBounds(part).bottom
    index++
    const isFinished = (result & RecalcResult.Finished) !== 0
    if (isFinished && (!(result & RecalcResult.NextColumn) || index >= content.length)) continue
    next = isFinished ? { index, part: 0 } : { index: index - 1, part: part + 1 }
    break
  }
  const bounds = { left: area.x, top: area.y, right: area.xLimit, bottom: y }
  Object.assign(area, {
    last: index - 1,
    next,
    bounds,
    frames,
    clipGroups,
    floatingTables,
    contentLength: content.length,
  })
}

/**
 * Returns how the area ended before, with indexes for the current number of elements. Only valid for elements after all
 * changes.
 */
function knownEnd(
  { last, next, contentLength }: ContainerColumn,
  length: number,
): Pick<ContainerColumn, 'last' | 'next'> {
  const moved = length - contentLength
  return { last: last + moved, next: next && { index: next.index + moved, part: next.part } }
}

interface ElementPlace {
  readonly index: number
  readonly area: ContainerColumn
  readonly y: number
  readonly yLimit: number
  readonly isPlain: boolean
  /** Whether the whole element and its neighbours were in this area before. */
  readonly isUnchanged: boolean
}

/** Lays out an element. If only its position has changed, the element is just moved. */
function placeElement(
  container: CBlockContainer,
  element: BlockElement,
  part: number,
  place: ElementPlace,
): RecalcResult {
  const { index, area, y, yLimit } = place
  const { x, xLimit, column } = area
  const { placement: old } = element
  const [dx, dy] = [x - old.x, y - old.y]
  // The distance above an element is different at the top of a column.
  const mayMove = part === 0 && index > area.first && element.getPartCount() === 1
  const fits = mayMove && place.isPlain && element.getPartBounds(0).bottom + dy <= yLimit
  if (fits && (place.isUnchanged || isPlacedAsBefore(container, element, place))) {
    if (dx !== 0 || dy !== 0) element.shiftPart(0, dx, dy)
    return RecalcResult.Finished
  }
  const right = Math.max(xLimit, x + narrowest)
  return element.recalculatePart(part, { x, y, xLimit: right, yLimit, page: area.page, column })
}

function isPlacedAsBefore(
  container: CBlockContainer,
  element: BlockElement,
  { index, area, isPlain }: ElementPlace,
): boolean {
  const { x, xLimit, y, page, column } = element.placement
  const isWhole = isParagraph(element)
    ? element.lines.at(-1)?.isLast === true && !endsPart(element.lines.at(-1)) && !haveEdgesChanged(element)
    : area.next?.index !== index || area.next.part === 0
  return (
    isPlain &&
    isWhole &&
    page === area.page &&
    column === area.column &&
    y > area.y + positionTolerance &&
    isNear(xLimit - x, Math.max(area.xLimit - area.x, narrowest)) &&
    container.changedElements?.has(element) !== true
  )
}

/**
 * Lays out a column of the container: the first one, then the next ones as long as the result asks for it. Unchanged
 * elements are not laid out again. `placement` is the area of that column.
 */
export function recalculateColumn(
  container: CBlockContainer,
  columnIndex: number,
  placement: ElementPlacement,
): RecalcResult {
  if (columnIndex === 0) {
    container.updateListNumbers()
    Object.assign(container, boxOf(placement))
    container.startPage = placement.page
    if (container.columns.length === 0) container.columns = []
  }
  const { columns } = container
  const from = columnIndex === 0 ? start : columns[columnIndex - 1]?.next
  const known = columns[columnIndex]
  const isSameBox = known !== undefined && isSameFrame(known, placement) && known.page === placement.page
  const { frames = [], next } = known ?? {}
  // `next` is kept, because it shows whether a table was cut at the end of the column. Such a table can't simply be
  // moved.
  const area = isSameBox
    ? known
    : Object.assign(new ContainerColumn(), boxOf(placement), { page: placement.page, frames, next })
  area.column = placement.column
  columns[columnIndex] = area
  if (!from || depthOf(container) > mostShownContainers) {
    area.last = -1
    area.next = undefined
    area.bounds = { left: area.x, top: area.y, right: area.xLimit, bottom: area.y }
  } else if (
    isSameBox &&
    area.frames.length + area.floatingTables.length === 0 &&
    !container.document?.floats?.isBesideText(area.page) &&
    startsAsBefore(container, area, from)
  ) {
    updateArea(container, from, area)
    // There is a new frame, and elements that were only moved may have to make room for it.
    if (area.frames.length > 0) fillArea(container, from, area)
  } else {
    // The earlier layout of the column can't be used any more.
    area.contentLength = 0
    fillArea(container, from, area)
  }
  if (area.next) {
    invalidateOvertakenColumns(columns, columnIndex, area.next)
    return RecalcResult.NextColumn
  }
  columns.length = columnIndex + 1
  container.isRecalculated = true
  container.firstChanged = Infinity
  container.unchangedAtEnd = Infinity
  container.changedElements = undefined
  return RecalcResult.Finished
}

/** Invalidates the layout of later columns if their first elements are now in this one, even if only as an attempt. */
export function invalidateOvertakenColumns(columns: readonly ContainerColumn[], filled: number, next: AreaStart): void {
  for (let index = filled + 1; index < columns.length; index++) {
    const { start } = columns[index]!
    const isTaken = start.index < next.index || (start.index === next.index && start.part < next.part)
    if (!isTaken) return
    columns[index]!.contentLength = 0
  }
}

/**
 * Updates the layout of a column. Begins with the element before the first changed one, because the distance between
 * them can change.
 */
function updateArea(container: CBlockContainer, from: AreaStart, area: ContainerColumn): void {
  const { content, firstChanged } = container
  // An element that continues from the previous column may have been laid out again there. A paragraph then has fewer
  // parts, but a table keeps its parts, so it is always laid out again here.
  const element = content[from.index]
  const continues = from.part === 0 || (isParagraph(element) && element.getPartCount() > from.part)
  // If the next element has changed, there may be room for it in this column now.
  if (continues && firstChanged > area.last + 1 && area.start.index === from.index) {
    area.contentLength = content.length
    return
  }
  const changed = continues ? Math.min(firstChanged - 1, area.last, content.length - 1) : 0
  const first = Math.max(changed, from.index)
  const top = first === from.index ? area.y : (content[first]?.placement.y ?? area.y)
  placeElements(container, from, area, {}, { first, top, isPlain: true })
}

/** Marks everything in the container for a new layout. This doesn't count as a change of the document. */
export function forgetLayout(container: CBlockContainer): void {
  container.isRecalculated = false
  container.firstChanged = container.unchangedAtEnd = 0
  container.changedElements = new Set(container.content)
}

function boxOf({ x, y, xLimit, yLimit }: PageFrame): PageFrame {
  return { x, y, xLimit, yLimit }
}

function isSameFrame(a: PageFrame, b: PageFrame): boolean {
  return a.x === b.x && a.y === b.y && a.xLimit === b.xLimit && a.yLimit === b.yLimit
}

/** Whether the column begins with the same part of the text as before. The index of that part can have changed. */
function startsAsBefore({ content, firstChanged }: CBlockContainer, area: ContainerColumn, from: AreaStart): boolean {
  if (area.contentLength === 0) return false
  const moved = firstChanged <= area.start.index ? content.length - area.contentLength : 0
  return area.start.index + moved === from.index && area.start.part === from.part
}

/**
 * Updates the layout of a whole container. `frameOfColumn` returns the area of each column; without it, every column
 * has the container's own area. Not for texts that are laid out page by page, such as those in tables or in the main
 * text.
 */
export function recalculateContainer(container: CBlockContainer, frameOfColumn?: (column: number) => PageFrame): void {
  if (container.isRecalculated) return
  for (let columnIndex = 0; ; columnIndex++) {
    const frame = frameOfColumn?.(columnIndex) ?? container
    const result = recalculateColumn(container, columnIndex, {
      ...boxOf(frame),
      page: container.pageOfColumn(columnIndex),
      column: 0,
    })
    if (result & RecalcResult.Finished) return
  }
}
