import type { CBlockContainer } from '../blocks/block-container'
import type { BlockElement } from '../text/block-element'
import { endsPart } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledProps } from '../text/paragraph/compiled-props'
import { positionTolerance } from '../text/props/text-constants'
import type { ColumnEnd, ColumnRecord } from './page-records'

/** Whether a paragraph has to be on the same page as the first lines of the next element. */
export function keepsNext(element: BlockElement | undefined): boolean {
  return isParagraph(element) && compiledProps(element).ParaPr.KeepNext === true && !element.sectPr
}

export function startsPage(element: BlockElement | undefined): boolean {
  return isParagraph(element) && compiledProps(element).ParaPr.PageBreakBefore === true
}

export function endsSection(element: BlockElement | undefined): boolean {
  return isParagraph(element) && element.sectPr !== undefined
}

/** Returns why a column ends. */
export function findEnd({ content }: CBlockContainer, { next, start }: ColumnRecord): ColumnEnd {
  if (!next) return 'text'
  // The column is empty, so the end of the previous column doesn't count.
  const isEmpty = next.index === start.index && next.part === start.part
  if (isEmpty) return startsPage(content[next.index]) ? 'page' : 'full'
  const continues = next.part > 0
  const last = content[continues ? next.index : next.index - 1]
  if (!continues && endsSection(last)) return 'section'
  if (isParagraph(last)) {
    const part = continues ? last.parts[next.part - 1] : last.parts.at(-1)
    const line = part && part.lastLine >= part.firstLine ? last.lines[part.lastLine] : undefined
    if (endsPart(line)) return line?.endsWith === 'page' ? 'page' : 'column'
  }
  return !continues && startsPage(content[next.index]) ? 'page' : 'full'
}

/**
 * Moves an element without any line in a full column to the next column, together with the previous paragraphs that
 * must be kept with it. These paragraphs stay if moving them would gain nothing: if they begin a column from the top of
 * the page, if they don't fit into a single one, or if their first one is in `divided`.
 */
export function keepTogether(
  { content }: CBlockContainer,
  column: ColumnRecord,
  divided: ReadonlySet<BlockElement | undefined>,
): void {
  const { next, start, part } = column
  if (!next || column.endsWith !== 'full') return
  const element = content[next.index]
  // At the top of a page, the first element never moves on.
  if (!element || (next.index === start.index && part === 0) || hasLines(element, next.part)) return
  let first = next.index
  while (first > start.index && keepsNext(content[first - 1]) && !endsColumn(content[first - 1])) first--
  const height = column.bounds.bottom - (content[first]?.placement.y ?? 0)
  const isAtTop = part === 0 && first === start.index
  const isDivided = isAtTop || height > column.fullLimit - column.y || divided.has(content[first])
  const cut = isDivided ? next.index : first
  if (cut === next.index && next.part === 0) return
  if (cut < next.index) column.refused = element
  column.last = cut - 1
  column.next = { index: cut, part: 0 }
  const above = content[cut - 1]
  const bottom = above?.isFloating ? undefined : above?.getPartBounds(above.getPartCount() - 1).bottom
  if (bottom !== undefined) column.bounds = { ...column.bounds, bottom }
}

/**
 * Returns the column from which paragraphs were moved to this one in vain, because the element that they are kept with
 * has no room below them here either. Returns undefined if there is none.
 */
export function columnBeforeMove(
  { content, columns }: { readonly content: readonly BlockElement[]; readonly columns: readonly ColumnRecord[] },
  index: number,
): number | undefined {
  const { next, endsWith, isEmpty } = columns[index]!
  const refused = next?.part === 0 && endsWith === 'full' && !isEmpty ? content[next.index] : undefined
  const hasRefused = (column: ColumnRecord | undefined): boolean => refused !== undefined && column?.refused === refused
  let earlier = index - 1
  while (columns[earlier]?.isEmpty && hasRefused(columns[earlier - 1])) earlier--
  return hasRefused(columns[earlier]) ? earlier : undefined
}

function endsColumn(element: BlockElement | undefined): boolean {
  return isParagraph(element) && endsPart(element.lines.at(-1))
}

/** Whether the element has any lines or rows in its first `count` parts. */
function hasLines(element: BlockElement, count: number): boolean {
  if (isParagraph(element))
    return element.parts.slice(0, count).some(({ firstLine, lastLine }) => firstLine <= lastLine)
  for (let i = 0; i < count; i++) {
    const { top, bottom } = element.getPartBounds(i)
    if (bottom - top > positionTolerance) return true
  }
  return false
}
