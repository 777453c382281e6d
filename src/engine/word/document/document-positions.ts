import { elementPartFor, getDropPlace } from '../blocks/container-hit-tests'
import { columnsOnPage, firstColumnOf } from '../layout/page-records'
import type { DropPlace } from '../text/cursor/pointer-places'
import type { Document } from './document'

/**
 * Returns the index of the column at a point. A point between two columns belongs to the nearer one. Empty columns at
 * the end are only returned if there are no others.
 */
export function columnAt({ columns }: Document, x: number, y: number, page: number): number {
  const onPage = columnsOnPage(columns, page)
  const first = firstColumnOf(columns, page)
  const top = onPage.findLast(column => column.y <= y) ?? onPage[0]
  const part = onPage.filter(column => column.part === top?.part)
  while (part.length > 1 && part.at(-1)!.isEmpty) part.pop()
  const found = part.findIndex((column, i) => {
    const next = part[i + 1]
    return !next || x < (column.xLimit + next.x) / 2
  })
  const [leftmost] = part
  const index = leftmost ? onPage.indexOf(leftmost) + found : 0
  return Math.min(first + index, Math.max(columns.length - 1, 0))
}

/** Returns the index of the part that a body element shows at a point, or 0 if it isn't there. */
export function getElementPageAtXY(document: Document, element: number, x: number, y: number, page: number): number {
  if (!document.content[element] || !document.pages[page]) return 0
  const column = columnAt(document, x, y, page)
  const { first, last } = document.columns[column]!
  return first <= element && element <= last ? elementPartFor(document, element, column) : 0
}

/** Returns the place in the text for something that is dropped at a point of the body. */
export function getContentPositionAtXY(document: Document, page: number, x: number, y: number): DropPlace | undefined {
  if (document.columns.length === 0) return undefined
  return getDropPlace(document, columnAt(document, x, y, page), x, y)
}
