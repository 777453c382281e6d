import { elementIndexAt, elementPageFor, getDropPlace } from '../blocks/container-hit-tests'
import { columnsOnPage, firstColumnOf } from '../layout/page-records'
import type { DropPlace } from '../text/cursor/pointer-places'
import type { Document } from './document'

/** A place in the gap between two columns belongs to the nearer one; an empty last column is never chosen. */
export function columnAt({ pages }: Document, x: number, y: number, page: number): number {
  const onPage = columnsOnPage(pages, page)
  const first = firstColumnOf(pages, page)
  const top = onPage.findLast(column => column.y <= y) ?? onPage[0]
  const part = onPage.filter(column => column.part === top?.part)
  while (part.length > 1 && part.at(-1)!.isEmpty) part.pop()
  const found = part.findIndex((column, i) => {
    const next = part[i + 1]
    return !next || x < (column.xLimit + next.x) / 2
  })
  const [leftmost] = part
  const index = leftmost ? onPage.indexOf(leftmost) + found : 0
  return Math.min(first + index, Math.max(pages.length - 1, 0))
}

/** Which of its own pages an element of the body shows at a point; 0 when it stands nowhere there. */
export function getElementPageAtXY(document: Document, element: number, x: number, y: number, page: number): number {
  if (!document.content[element] || !document.pageRecords[page]) return 0
  const column = columnAt(document, x, y, page)
  const { first, last } = document.pages[column]!
  return first <= element && element <= last ? elementPageFor(document, element, column) : 0
}

/** Where something that is dropped at a point of the body would come into the text. */
export function getContentPositionAtXY(document: Document, page: number, x: number, y: number): DropPlace | undefined {
  if (document.pages.length === 0) return undefined
  return getDropPlace(document, columnAt(document, x, y, page), x, y)
}

/** The element of the body at a point of a page, by its index. */
export function elementAt(document: Document, x: number, y: number, page: number): number {
  return elementIndexAt(document, x, y, columnAt(document, x, y, page))
}
