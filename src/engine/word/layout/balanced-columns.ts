import type { Document } from '../document/document'
import type { ColumnEndRequest } from '../text/layout/layout-records'
import { fillColumn } from './column-filling'
import { planColumn } from './column-plan'
import type { ColumnRecord } from './page-records'

/** Largest difference from the ideal height of the columns, in mm. */
const precision = 0.1

/**
 * Gives the columns of a section the same height if another section follows on the same page. This is the smallest
 * height in which the text fits. `column` is the column that was filled last, and `until` the index of the last element
 * that has changed. Returns the new last column.
 */
export function balanceColumns(document: Document, column: number, until: number): number {
  const { columns, sections } = document
  const last = columns[column]!
  const next = sections.entries[last.sectionIndex + 1]?.section
  const isFollowed = last.endsWith === 'section' && next?.settings.type === 'continuous'
  if (!isFollowed || last.section.getColumns(last.page).length === 1) return column
  const { width, height } = last.section.pageSize
  if (next.pageSize.width !== width || next.pageSize.height !== height) return column
  // Another section can stand in the columns before.
  let first = column
  while (last.isBeside(columns[first - 1]) && columns[first - 1]!.sectionIndex === last.sectionIndex) first--

  const sectionColumns = columns.slice(first, column + 1)
  const used = sectionColumns.reduce((sum, { bounds }) => sum + bounds.bottom - bounds.top, 0)
  let low = used / last.section.getColumns(last.page).length - precision
  let high = Math.max(...sectionColumns.map(({ bounds }) => bounds.bottom - bounds.top))
  let end = column
  let isCurrent = false
  while (high - low > precision) {
    const middle = (low + high) / 2
    const reached = fillTo(document, first, middle, until)
    isCurrent = reached !== undefined
    if (reached === undefined) low = middle
    else {
      high = middle
      end = reached
    }
  }
  if (isCurrent) return end
  return fillTo(document, first, high, until) ?? fillTo(document, first, Infinity, until, { isLastTry: true }) ?? end
}

/** Request that is always in force, so that no paragraph can request another page end. */
const refusal: ColumnEndRequest = { paragraph: {}, line: Infinity, isDone: true }

/**
 * Fills columns up to this height and returns the last one. Returns undefined if the section doesn't fit, or if a
 * paragraph that began before these columns would have to be divided differently. With `isLastTry` that paragraph is
 * left as it is, and the section can continue on the next page.
 */
function fillTo(
  document: Document,
  first: number,
  height: number,
  until: number,
  { isLastTry = false } = {},
): number | undefined {
  const { columns, recalcInfo } = document
  let mayRefuse = isLastTry
  let top: ColumnRecord | undefined
  for (let column = first; ; column++) {
    const plan = planColumn(document, column)
    if (!plan || (top && !(plan.page === top.page && plan.part === top.part))) {
      return isLastTry && top ? column - 1 : undefined
    }
    const limit = Math.min(plan.y + height, plan.yLimit)
    const earlier = fillColumn(document, column, plan, until, limit)
    if (earlier !== undefined) {
      if (earlier < first) {
        recalcInfo.request = mayRefuse ? refusal : undefined
        if (!mayRefuse) return undefined
        mayRefuse = false
      }
      column = Math.max(earlier, first) - 1
      continue
    }
    top = columns[column]!
    if (top.endsWith === 'section') return column
  }
}
