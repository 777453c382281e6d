import type { Document } from '../document/document'
import { fillColumn } from './column-filling'
import { planColumn } from './column-plan'
import type { ColumnRecord } from './page-records'

/** In mm. */
const precision = 0.1

/**
 * Where another section follows on the same page, the columns above it become equally high: as low as the text just fits.
 * `column` is the one that was filled last. Answers which one that is now.
 */
export function balanceColumns(document: Document, column: number, until: number): number {
  const { pages, sections } = document
  const last = pages[column]!
  const next = sections.entries[last.sectionIndex + 1]?.section
  const isFollowed = last.endsWith === 'section' && next?.settings.type === 'continuous'
  if (!isFollowed || last.section.getColumns(last.page).length === 1) return column
  const { width, height } = last.section.pageSize
  if (next.pageSize.width !== width || next.pageSize.height !== height) return column
  let first = column
  while (first > 0 && last.isBeside(pages[first - 1])) first--

  const columns = pages.slice(first, column + 1)
  const used = columns.reduce((sum, { bounds }) => sum + bounds.bottom - bounds.top, 0)
  let low = used / last.section.getColumns(last.page).length - precision
  let high = Math.max(...columns.map(({ bounds }) => bounds.bottom - bounds.top))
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
  if (!isCurrent) end = fillTo(document, first, high, until) ?? fillTo(document, first, Infinity, until) ?? end
  return end
}

/** Fills columns of that height. Answers the last one; undefined when the section doesn't fit into them. */
function fillTo(document: Document, first: number, height: number, until: number): number | undefined {
  const { pages } = document
  let top: ColumnRecord | undefined
  for (let column = first; ; column++) {
    const plan = planColumn(document, column)
    if (!plan || (top && !(plan.page === top.page && plan.part === top.part))) return undefined
    const limit = Math.min(plan.y + height, plan.yLimit)
    const earlier = fillColumn(document, column, plan, until, limit)
    if (earlier !== undefined) {
      if (earlier < first) {
        document.recalcInfo.request = undefined
        return undefined
      }
      column = earlier - 1
      continue
    }
    top = pages[column]!
    if (top.endsWith === 'section') return column
  }
}
