import { CHyperlinkContainer, hyperlinkFields } from '../../word/text/containers/hyperlink-container'
import { replaceItem } from '../../word/text/containers/item-rows'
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

interface SlideList {
  readonly slides: readonly Slide[]
}

/** The slide to which such an address leads from the current one. Undefined where there is none, and for all other addresses. */
export function slideOfLink(
  { slides, currentIndex, isMasterView }: Pick<CPresentation, 'currentIndex' | 'isMasterView'> & SlideList,
  address: string,
): Slide | undefined {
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

/** What can lead to a slide: text, or a drawing with one of its two links. */
type LinkHolder = CHyperlinkContainer | readonly [drawing: GraphicObjectBase, name: 'hlinkClick' | 'hlinkHover']

/** Knows on which pages something leads to a slide: of hundreds, hardly any. */
export class SlideLinkIndex {
  /** They have changed since links were looked for. */
  private readonly changed = new Set<SlidePage>()
  private readonly linked = new Map<SlidePage, readonly LinkHolder[]>()

  noteChange(page: SlidePage): void {
    this.changed.add(page)
  }

  /** Those of all pages that were ever noted. */
  find(): ReadonlyMap<SlidePage, readonly LinkHolder[]> {
    for (const page of this.changed) {
      const holders = page.drawings.flatMap(linkHoldersIn)
      // Those that wait for their layout tell of the next change too.
      for (const drawing of page.changedDrawings) drawing.isAnnounced = false
      if (holders.length > 0) this.linked.set(page, holders)
      else this.linked.delete(page)
    }
    this.changed.clear()
    return this.linked
  }
}

/** Removed pages keep the links that they had: they come back when their removal is undone. */
function standsIn(presentation: CPresentation, page: SlidePage): boolean {
  if (page.drawingParentKind === 'slide') return presentation.slides.includes(page as Slide)
  return presentation.allPages.includes(page)
}

function linkHoldersIn(drawing: GraphicObjectBase): readonly LinkHolder[] {
  if (drawing instanceof CShapeGroup) return drawing.allDrawings.flatMap(linkHoldersIn)
  const { cNvPr } = drawing.props.nonVisual
  const holders: LinkHolder[] = (['hlinkClick', 'hlinkHover'] as const).flatMap(name =>
    cNvPr[name] ? [[drawing, name] as const] : [],
  )
  for (const { content } of drawing.getParagraphs?.() ?? []) {
    for (const item of content) if (item instanceof CHyperlinkContainer) holders.push(item)
  }
  return holders
}

function addressOf(holder: LinkHolder): string {
  if (holder instanceof CHyperlinkContainer) return holder.address ?? ''
  const [{ props }, name] = holder
  const { action, id = '' } = props.nonVisual.cNvPr[name] ?? {}
  return action ?? id
}

/** Without an address it is no link any more. */
function setAddress(holder: LinkHolder, address: string | undefined): void {
  if (holder instanceof CHyperlinkContainer) {
    if (address === undefined) replaceItem(holder, holder.releaseContent())
    else hyperlinkFields.address.set(holder, address)
    return
  }
  const [drawing, name] = holder
  const common = drawing.props.nonVisual.cNvPr.copy()
  const link = common[name]?.copy()
  common[name] = link && address !== undefined ? Object.assign(link, { id: address, action: address }) : undefined
  nonVisualFields.cNvPr.set(drawing, common)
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
  for (const [page, holders] of presentation.links.find()) {
    if (!standsIn(presentation, page)) continue
    for (const holder of holders) {
      const index = indexIn(addressOf(holder))
      if (index === undefined) continue
      const slide = before[index]
      const target = slide && here.has(slide) ? slide : undefined
      if (target?.index !== index) setAddress(holder, target && addressOfSlide(target))
    }
  }
}
