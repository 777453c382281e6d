import { CHyperlinkContainer, hyperlinkFields } from '../../word/text/containers/hyperlink-container'
import { replaceItem } from '../../word/text/containers/item-rows'
import type { ItemParent } from '../../word/text/item-contract'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../common/drawing/objects/shape-group'
import type { CPresentation } from './presentation'
import type { Slide } from './slide'
import type { SlidePage } from './slide-page'

const jump = 'ppaction://hlinkshowjump?jump='
const toSlide = 'ppaction://hlinksldjumpslide'

/** What a link has as its address that leads to a slide. */
export function addressOfSlide({ index }: Pick<Slide, 'index'>): string {
  return `${toSlide}${index}`
}

function indexIn(address: string): number | undefined {
  const index = address.startsWith(toSlide) ? Number.parseInt(address.slice(toSlide.length), 10) : Number.NaN
  return Number.isNaN(index) ? undefined : index
}

/** The slide to which such an address leads from the current one. Undefined where there is none, and for all other addresses. */
export function slideOfLink({ slides, currentIndex, isMasterView }: CPresentation, address: string): Slide | undefined {
  const index = indexIn(address)
  if (index !== undefined) return slides[index]
  if (!address.startsWith(jump)) return undefined
  const here = isMasterView ? 0 : currentIndex
  switch (address.slice(jump.length)) {
    case 'firstslide':
      return slides[0]
    case 'lastslide':
      return slides.at(-1)
    case 'nextslide':
      return slides[here + 1]
    case 'previousslide':
      return slides[here - 1]
    default:
      return undefined
  }
}

/** A link of a drawing or of text that names a slide by its index. */
interface SlideLink {
  readonly index: number
  /** Leads the link elsewhere; undefined takes it away. */
  change(address: string | undefined): void
}

const known = new WeakMap<SlidePage, { readonly changeCount: number; readonly links: readonly SlideLink[] }>()

/** Those of a page. They are looked for again only where it has changed: most presentations have hundreds of pages without any. */
function linksOn(page: SlidePage): readonly SlideLink[] {
  const found = known.get(page)
  if (found?.changeCount === page.changeCount) return found.links
  const links = page.drawings.flatMap(linksOf)
  // Those that wait for their layout tell of the next change too.
  for (const drawing of page.changedDrawings) drawing.isAnnounced = false
  known.set(page, { changeCount: page.changeCount, links })
  return links
}

function linksOf(drawing: GraphicObjectBase): readonly SlideLink[] {
  if (drawing instanceof CShapeGroup) return drawing.allDrawings.flatMap(linksOf)
  const links: SlideLink[] = []
  for (const name of ['hlinkClick', 'hlinkHover'] as const) {
    const link = drawing.props.nonVisual.cNvPr[name]
    const index = indexIn(link?.action ?? link?.id ?? '')
    if (index === undefined) continue
    links.push({
      index,
      change(address) {
        const common = drawing.props.nonVisual.cNvPr.copy()
        common[name] =
          address === undefined ? undefined : Object.assign(common[name]!.copy(), { id: address, action: address })
        nonVisualFields.cNvPr.set(drawing, common)
      },
    })
  }
  for (const paragraph of drawing.getParagraphs?.() ?? []) addTextLinks(paragraph, links)
  return links
}

function addTextLinks({ content }: Pick<ItemParent, 'content'>, links: SlideLink[]): void {
  for (const item of content) {
    const index = item instanceof CHyperlinkContainer ? indexIn(item.address ?? '') : undefined
    if (index !== undefined) links.push({ index, change: address => changeText(item as CHyperlinkContainer, address) })
  }
}

/** Text whose slide has gone stays, without the link. */
function changeText(link: CHyperlinkContainer, address: string | undefined): void {
  if (address === undefined) replaceItem(link, link.releaseContent())
  else hyperlinkFields.address.set(link, address)
}

/**
 * Runs a step in which slides come, go or move. Links name slides by their place: afterwards they lead to the same ones as before,
 * and those whose slide has gone are no links any more.
 */
export function keepingLinks(presentation: CPresentation, step: () => void): void {
  const before = [...presentation.slides]
  step()
  const { slides } = presentation
  if (before.length === slides.length && before.every((slide, index) => slides[index] === slide)) return
  const here = new Set(slides)
  for (const page of presentation.allPages) {
    for (const { index, change } of linksOn(page)) {
      const slide = before[index]
      const target = slide && here.has(slide) ? slide : undefined
      if (target?.index !== index) change(target && addressOfSlide(target))
    }
  }
}
