import { PlaceholderType } from '../../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { getCurrentMaster } from '../current-page'
import { masterLayouts, type MasterSlide } from '../master-slide'
import { CTextStyles, pageFields } from '../page-props'
import { presentationLists, type CPresentation } from '../presentation'
import type { Slide } from '../slide'
import { copyLayout, copyMaster } from '../slide-copy'
import type { SlideLayout } from '../slide-layout'
import type { PastedLinks } from '../slide-links'
import type { SlidePage } from '../slide-page'
import { scalePage } from './resize-slides'

/** Returns the page that looks most like `model`. Undefined if there are no pages. */
function mostAlike<Page extends SlidePage>(pages: readonly Page[], model: SlidePage): Page | undefined {
  const differences = pages.map(page => differenceBetween(page, model))
  return pages[differences.indexOf(Math.min(...differences))]
}

/**
 * Returns how much two pages differ in their backgrounds and the places of their drawings, or 0 if these are the same.
 */
function differenceBetween(one: SlidePage, other: SlidePage): number {
  const [shares, otherShares] = [sharesOn(one), sharesOn(other)]
  const [background, otherBackground] = [one.props.background, other.props.background]
  const isSameBackground =
    background && otherBackground ? background.isEqual(otherBackground) : !background === !otherBackground
  const moved = shares.reduce((sum, share, index) => sum + Math.abs(share - (otherShares[index] ?? share)), 0)
  return moved + Math.abs(shares.length - otherShares.length) + Number(!isSameBackground)
}

/** Returns the places and sizes of all drawings, as shares of the page size. */
function sharesOn({ drawings, size }: SlidePage): readonly number[] {
  return drawings.flatMap(({ props }) => {
    const { offX = 0, offY = 0, extX = 0, extY = 0 } = props.spPr.xfrm
    return [offX / size.width, offY / size.height, extX / size.width, extY / size.height]
  })
}

function twinOf({ layouts }: MasterSlide, layout: SlideLayout): SlideLayout | undefined {
  const { type, name } = layout.props
  return mostAlike(
    layouts.filter(({ props }) => props.type === type && props.name === name),
    layout,
  )
}

/**
 * Whether two masters belong to the same design. Each may lack layouts of the other, because unused ones are removed.
 */
function isAlike({ theme, colorMap }: MasterSlide, other: MasterSlide): boolean {
  return theme !== undefined && other.theme?.props.isEqual(theme.props) === true && other.colorMap.isEqual(colorMap)
}

/** Returns the text styles of a master, with what placeholders have from the default style of its presentation. */
function textStylesOf(master: MasterSlide): Readonly<CTextStyles> {
  return new CTextStyles({
    titleStyle: master.getTextStyle(PlaceholderType.title),
    bodyStyle: master.getTextStyle(PlaceholderType.body),
    otherStyle: master.props.txStyles?.otherStyle,
  }).share()
}

/** Whether some of the copied slides look different from slides of the current master. */
export function hasOtherDesign(presentation: CPresentation, { slides }: CPresentation): boolean {
  const current = getCurrentMaster(presentation)
  return slides.some(({ master }) => master && current && !isAlike(master, current))
}

/**
 * Provides masters and layouts for pasted slides. They are copied if the presentation has none that look the same. Must
 * be used within an undo step.
 */
export class PastedMasters {
  private readonly presentation: CPresentation
  private readonly links: PastedLinks
  private readonly known = new Map<MasterSlide, MasterSlide>()

  constructor(presentation: CPresentation, links: PastedLinks) {
    this.presentation = presentation
    this.links = links
  }

  layoutFor({ layout, master }: Slide): SlideLayout | undefined {
    if (!layout || !master) return undefined
    let here = this.known.get(master)
    if (!here) this.known.set(master, (here = this.findOrCopy(master)))
    const twin = twinOf(here, layout)
    if (twin) return twin
    const copy = copyLayout(layout)
    this.prepare([copy], master)
    masterLayouts.insert(here, here.layouts.length, [copy])
    return copy
  }

  private findOrCopy(master: MasterSlide): MasterSlide {
    const { presentation } = this
    const known = mostAlike(
      presentation.slideMasters.filter(other => isAlike(master, other)),
      master,
    )
    if (known) return known
    const copy = copyMaster(master, presentation)
    runWithoutHistory(() => pageFields.txStyles.set(copy, textStylesOf(master)))
    this.prepare([copy, ...copy.layouts], master)
    presentationLists.slideMasters.insert(presentation, presentation.slideMasters.length, [copy])
    return copy
  }

  /** Adapts copied pages to the presentation, before they are added to it. */
  private prepare(pages: readonly SlidePage[], source: MasterSlide): void {
    for (const page of pages) {
      runWithoutHistory(() => scalePage(page, source.size, this.presentation.size))
      this.links.collectFrom(page.drawings)
    }
  }
}
