import { c_oZylFill, PlaceholderType } from '../../../common/base/constants/drawing-codes'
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

/** Whether two pages have the same background, and drawings in the same places. */
function isAlike(one: SlidePage, other: SlidePage): boolean {
  const [places, otherPlaces] = [placesOn(one), placesOn(other)]
  const moved = places.reduce((sum, place, index) => sum + Math.abs(place - (otherPlaces[index] ?? place)), 0)
  return moved < 0.01 && places.length === otherPlaces.length && hasSameBackground(one, other)
}

/**
 * Returns the middles of all drawings, as shares of the page size. Their sizes don't matter, because pictures and groups
 * keep their proportions on slides of another size.
 */
function placesOn({ drawings, size }: SlidePage): readonly number[] {
  return drawings.flatMap(({ props }) => {
    const { offX = 0, offY = 0, extX = 0, extY = 0 } = props.spPr.xfrm
    return [(offX + extX / 2) / size.width, (offY + extY / 2) / size.height]
  })
}

/** Two pictures count as the same, because a copied one has another name. */
function hasSameBackground({ props: { background } }: SlidePage, { props: { background: other } }: SlidePage): boolean {
  if (!background || !other) return background === other
  const isPicture = ({ bgPr }: typeof background): boolean => bgPr?.type === c_oZylFill.FILL_TYPE_PICTURE
  return background.isEqual(other) || (isPicture(background) && isPicture(other))
}

function twinOf({ layouts }: MasterSlide, layout: SlideLayout): SlideLayout | undefined {
  const { type, name } = layout.props
  return layouts.find(other => other.props.type === type && other.props.name === name && isAlike(other, layout))
}

/**
 * Whether two masters belong to the same design. Each may lack layouts of the other, because unused ones are removed.
 */
function isSameDesign(master: MasterSlide, other: MasterSlide): boolean {
  const { theme, colorMap } = master
  const hasSameTheme = theme !== undefined && other.theme?.props.isEqual(theme.props) === true
  return hasSameTheme && other.colorMap.isEqual(colorMap) && isAlike(master, other)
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
  return slides.some(({ master }) => master && current && !isSameDesign(master, current))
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
    const known = presentation.slideMasters.find(other => isSameDesign(master, other))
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
