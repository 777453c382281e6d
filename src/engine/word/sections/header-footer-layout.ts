import { recalculateColumn } from '../blocks/container-layout'
import type { PageFrame } from '../blocks/container-owner'
import { paragraphsOf } from '../blocks/container-selection'
import { CompatibilityMode, isNear } from '../text/props/text-constants'
import type { CHeaderFooterPart } from './header-footer-part'
import { CPageMargins } from './section-settings'
import type { HeaderFooterSide, HeaderFooterSlot } from './section-props'
import type { SectionsDocument } from './sections-document'

/** Header and footer of a page, and the room that they leave for the body. Lengths are in mm. */
export interface PageHeaderFooter {
  readonly header: CHeaderFooterPart | undefined
  readonly footer: CHeaderFooterPart | undefined
  /** Box in which the header is laid out. */
  readonly headerBox: PageFrame
  /** Box in which the footer is laid out. */
  readonly footerBox: PageFrame
  /** Top of the room for the body. */
  readonly top: number
  /** Bottom of the room for the body. */
  readonly bottom: number
  /** Position below which a header that is too high is cut off. Undefined if the header fits. */
  readonly cutHeaderAt: number | undefined
  /** Position above which a footer that is too high is cut off. Undefined if the footer fits. */
  readonly cutFooterAt: number | undefined
}

/** Smallest part of the page height that is left for the body, however high header and footer are. */
const leastBody = 1 / 10

const defaultMargins = new CPageMargins().setDefaults().share()

/** Returns which of the section's three headers and footers a page shows. */
export function slotOfPage(document: SectionsDocument, page: number, sectionIndex: number): HeaderFooterSlot {
  const entry = document.sections.entries[sectionIndex]
  const isFirst = (sectionIndex === 0 ? 0 : entry?.firstPage) === page
  if (isFirst && entry?.section.settings.titlePg) return 'first'
  const isEven = document.isEvenPage(page)
  return document.evenAndOddHeaders && isEven ? 'even' : 'default'
}

/**
 * Finds the header and footer of a page, lays them out, and returns them with the room that they leave for the body.
 */
export function layOutHeaderAndFooter(
  document: SectionsDocument,
  page: number,
  sectionIndex: number,
): PageHeaderFooter {
  const { sections } = document
  const { section } = sections.entries[sectionIndex]!
  const slot = slotOfPage(document, page, sectionIndex)
  const partOf = (side: HeaderFooterSide): CHeaderFooterPart | undefined => sections.findPart(sectionIndex, side, slot)
  const [header, footer] = [partOf('headerReference'), partOf('footerReference')]
  const { height } = section.pageSize
  const margins = defaultMargins.copy().merge(section.settings.pgMar)
  const frame = section.getContentFrame(page)
  const isNew = (document.compatibilityMode ?? CompatibilityMode.Newest) >= CompatibilityMode.Newest
  const boxFrom = (y: number): PageFrame => ({
    x: frame.x,
    xLimit: frame.xLimit,
    y,
    yLimit: y + (isNew ? height : height / 2),
  })

  let { y: top, yLimit: bottom } = frame
  const headerBox = boxFrom(Math.max(margins.header ?? 0, 0))
  // A negative margin is exact: the header may overlap the text.
  if (header) {
    const reached = layOutPart(header, page, headerBox)
    if ((margins.top ?? 0) >= 0) top = Math.max(top, reached)
  }
  let footerBox = boxFrom(0)
  if (footer) {
    footerBox = placeFooter(footer, page, height - Math.max(margins.footer ?? 0, 0), boxFrom)
    if ((margins.bottom ?? 0) >= 0) bottom = Math.min(bottom, footerBox.y)
  }
  const least = height * leastBody
  let cutHeaderAt: number | undefined
  let cutFooterAt: number | undefined
  if (bottom - top < least && top > frame.y) top = cutHeaderAt = Math.max(frame.y, bottom - least)
  if (bottom - top < least && bottom < frame.yLimit) bottom = cutFooterAt = Math.min(frame.yLimit, top + least)
  return { header, footer, headerBox, footerBox, top, bottom, cutHeaderAt, cutFooterAt }
}

/** Largest number of attempts to place a footer next to drawings, where its height depends on its position. */
const mostAttempts = 12
/** Number of attempts that move the footer up by exactly the missing height. Later ones move it further. */
const exactAttempts = 3

/** Returns the box in which a footer ends at `lowest` or above. The box is the same on all pages with the same room. */
function placeFooter(
  footer: CHeaderFooterPart,
  page: number,
  lowest: number,
  boxFrom: (y: number) => PageFrame,
): PageFrame {
  const { laidOutIn: known } = footer
  const isKnown = known !== undefined && footer.lowest === lowest && isSameBox(known, boxFrom(known.y))
  let box = boxFrom(isKnown ? known.y : 0)
  let highest = isKnown && !footer.isBoundToPage ? known.y : Infinity
  footer.lowest = lowest
  for (let attempt = 0; attempt < mostAttempts; attempt++) {
    const needed = layOutPart(footer, page, box) - box.y
    const y = Math.min(Math.max(0, lowest - needed), highest)
    if (isNear(y, box.y)) return box
    highest = attempt < exactAttempts ? y : Math.max(0, Math.min(y, box.y - attempt * attempt))
    box = boxFrom(highest)
  }
  layOutPart(footer, page, box)
  return box
}

/**
 * Lays out a header or footer for a page and returns where it ends, in mm. If its content is the same on every page,
 * one layout is used for all pages with the same box. With `isExact`, it is laid out for this page in any case, for
 * example because the cursor is in it.
 */
export function layOutPart(part: CHeaderFooterPart, page: number, box: PageFrame, isExact = false): number {
  const { content, laidOutIn } = part
  const isSamePage = part.currentPage === page || !(part.isBoundToPage || isExact)
  if (!laidOutIn || !isSamePage || !isSameBox(laidOutIn, box)) {
    part.currentPage = page
    const layOut = (): void => void recalculateColumn(content, 0, { ...box, page, column: 0 })
    const { floats } = part.document ?? {}
    if (floats) floats.texts.layOutPart(content, page, layOut)
    else layOut()
    part.laidOutIn = box
    part.isBoundToPage = paragraphsOf(content).some(({ lines }) => lines.some(line => line.isBoundToPage))
  }
  return content.columns[0]?.bounds.bottom ?? box.y
}

function isSameBox(a: PageFrame, b: PageFrame): boolean {
  return (['x', 'y', 'xLimit', 'yLimit'] as const).every(side => isNear(a[side], b[side]))
}
