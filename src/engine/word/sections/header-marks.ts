/*
 * Takes the height of both lines from the body limits that the manager stored when it laid out the
 * page, and their labels from the page's section and slot.
 */
import { drawHeaderSeparator } from '../../common/graphics/page-marks/header-separators'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { slotOfPage } from './header-footer-layout'
import type { CHeaderFooterManager } from './header-footer-manager'

/**
 * Draws labelled lines between the body of a page and its header and footer, while headers and footers are being
 * edited.
 */
export function drawHeaderMarks(manager: CHeaderFooterManager, page: number, renderer: RendererBase): void {
  const { document, lock } = manager
  const limits = manager.getBodyLimits(page)
  const index = document.getPageSection(page)
  const { entries } = document.sections
  const entry = index === undefined ? undefined : entries[index]
  // The index is compared with undefined because 0 is the valid index of the first section.
  if (renderer.purpose.isThumbnail || !limits || index === undefined || !entry) return
  const slot = slotOfPage(document, page, index)
  // A default slot is labelled odd only if even pages differ; with a single section, no section
  // index is passed.
  const common = {
    lock: lock.isHeldByOther() ? 'other' : 'none',
    section: entries.length > 1 ? index : undefined,
    page: slot === 'default' ? (document.evenAndOddHeaders ? 'odd' : undefined) : slot,
  } as const
  for (const side of ['header', 'footer'] as const) {
    const reference = entry.section[side === 'header' ? 'headerReference' : 'footerReference'][slot]
    const y = side === 'header' ? limits.top : limits.bottom
    // An empty slot in section 0 isn't marked as same as previous, since no section precedes it;
    // in section 1 it is.
    drawHeaderSeparator(renderer, y, { ...common, side, isSameAsPrevious: index > 0 && reference === undefined })
  }
}
