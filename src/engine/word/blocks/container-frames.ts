import type { Bounds } from '../text/layout/layout-records'
import type { CBlockContainer } from './block-container'
import { pageOfA4, type PageFrame } from './container-owner'

/** The page on which a page of the container stands; for a cell, the cell with its margins. */
export function getPageOuterFrame(container: CBlockContainer, page: number): PageFrame {
  const { owner, document } = container
  if (owner?.containerKind === 'cell') {
    const frame = owner.getCellFrame?.(page) ?? container.pages[page] ?? container
    const { left, top, right, bottom } = owner.getCellMargins?.() ?? noMargins
    return { x: frame.x - left, y: frame.y - top, xLimit: frame.xLimit + right, yLimit: frame.yLimit + bottom }
  }
  return document ? document.getPageFrame(container.absolutePage(page)) : pageOfA4
}

const noMargins: Bounds = { left: 0, top: 0, right: 0, bottom: 0 }

/** Where text stands on that page, between the margins. `section` is that of the document, if it is known. */
export function getPageContentFrame(container: CBlockContainer, page: number, section?: number): PageFrame {
  const { owner, document, pages } = container
  const isBox = owner?.containerKind === 'cell' || owner?.containerKind === 'shape'
  const filled = isBox ? pages[page] : undefined
  if (filled) return { x: filled.x, y: filled.y, xLimit: filled.xLimit, yLimit: filled.yLimit }
  if (!document) return pageOfA4
  const absolute = container.absolutePage(page)
  return isBox ? document.getPageFrame(absolute) : document.getContentFrame(absolute, section)
}
