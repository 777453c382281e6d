import { linkItems } from '../../word/text/containers/add-hyperlink'
import { CHyperlinkContainer, hyperlinkFields } from '../../word/text/containers/hyperlink-container'
import { removeHyperlink } from '../../word/text/paragraph/hyperlink-range'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { slideAddress, slideIndexIn, slideJump } from '../../common/base/links'
import type { CHyperlinkSpec } from '../../common/drawing/format/hyperlink'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import type { CPresentation } from './presentation'
import type { Slide } from './slide'
import type { SlidePage } from './slide-page'

/** Returns the address of a link that leads to a slide. */
export function addressOfSlide({ index }: Pick<Slide, 'index'>): string {
  return `${slideAddress}${index}`
}

interface SlideList {
  readonly slides: readonly Slide[]
}

/** Returns the slide to which an address leads from the current one, or undefined if it leads to none. */
export function slideOfLink(
  { slides, currentIndex, isMasterView }: Pick<CPresentation, 'currentIndex' | 'isMasterView'> & SlideList,
  address: string,
): Slide | undefined {
  const index = slideIndexIn(address)
  if (index !== undefined) return slides[index]
  if (!address.startsWith(slideJump)) return undefined
  const here = isMasterView ? 0 : currentIndex
  switch (address.slice(slideJump.length)) {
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

/** A text link, or one of the two links that a drawing can have. */
type LinkHolder = CHyperlinkContainer | DrawingLink
type DrawingLink = readonly [drawing: GraphicObjectBase, name: 'hlinkClick' | 'hlinkHover']

/** Restores a removed link with a new address. */
type RestoreLink = (address: string) => void

/** The links that led to a slide when it was removed. */
interface LostLinks {
  readonly links: readonly RestoreLink[]
  /** Pasted copy of the slide that has got these links. Undefined until there is one. */
  heir?: Slide
}

/** Keeps track of the pages with links, which are usually few, so that not all pages have to be searched. */
export class SlideLinkIndex {
  /** Pages that have changed since the last search for links. */
  private readonly changed = new Set<SlidePage>()
  private readonly linked = new Map<SlidePage, readonly LinkHolder[]>()
  /** What each removed slide has lost, by the id of the slide. */
  private readonly lost = new Map<string, LostLinks>()

  noteChange(page: SlidePage): void {
    this.changed.add(page)
  }

  /**
   * Searches the pages that have changed, and returns the links of each page that has any. Only pages for which
   * `noteChange` has been called are included.
   */
  update(): ReadonlyMap<SlidePage, readonly LinkHolder[]> {
    for (const page of this.changed) {
      const holders = page.drawings.flatMap(linkHoldersIn)
      // A drawing reports only the first change before its next layout. It must report the next one too, because that
      // can add a link.
      for (const drawing of page.changedDrawings) drawing.isAnnounced = false
      if (holders.length > 0) this.linked.set(page, holders)
      else this.linked.delete(page)
    }
    this.changed.clear()
    return this.linked
  }

  noteLost({ id }: Slide, links: readonly RestoreLink[]): void {
    this.lost.set(id, { links })
  }

  /** Leads the links that were lost with a slide to its pasted copy, unless an earlier copy already has them. */
  regain(id: string, copy: Slide, slides: readonly Slide[]): void {
    const lost = this.lost.get(id)
    if (!lost || (lost.heir && slides.includes(lost.heir))) return
    lost.heir = copy
    for (const restore of lost.links) restore(addressOfSlide(copy))
  }
}

/** Whether a page is in the presentation. Removed pages keep their links, because undo can restore them. */
function isInPresentation(presentation: CPresentation, page: SlidePage): boolean {
  if (page.drawingParentKind === 'slide') return presentation.slides.includes(page as Slide)
  return presentation.allPages.includes(page)
}

function linkHoldersIn(drawing: GraphicObjectBase): readonly LinkHolder[] {
  const { cNvPr } = drawing.props.nonVisual
  const links = (['hlinkClick', 'hlinkHover'] as const).flatMap(name => (cNvPr[name] ? [[drawing, name] as const] : []))
  if (drawing instanceof CShapeGroup) return [...links, ...drawing.spTree.flatMap(linkHoldersIn)]
  const paragraphs = drawing.getParagraphs?.() ?? []
  return [...links, ...paragraphs.flatMap(({ content }) => content.filter(item => item instanceof CHyperlinkContainer))]
}

function addressOf(holder: LinkHolder): string {
  if (holder instanceof CHyperlinkContainer) return holder.address ?? ''
  const [{ props }, name] = holder
  const { action, id = '' } = props.nonVisual.cNvPr[name] ?? {}
  return action ?? id
}

function setDrawingLink([drawing, name]: DrawingLink, link: CHyperlinkSpec | undefined): void {
  const common = drawing.props.nonVisual.cNvPr.copy()
  common[name] = link
  nonVisualFields.cNvPr.set(drawing, common)
}

function setAddress(holder: LinkHolder, address: string): void {
  if (holder instanceof CHyperlinkContainer) {
    hyperlinkFields.address.set(holder, address)
    return
  }
  const [drawing, name] = holder
  const link = drawing.props.nonVisual.cNvPr[name]?.copy()
  setDrawingLink(holder, link && Object.assign(link, { id: address, action: address }))
}

/** Removes a link. The returned function restores it, unless the text has changed or there is another link. */
function removeLink(holder: LinkHolder): RestoreLink {
  if (holder instanceof CHyperlinkContainer) {
    const { parent, tooltip } = holder
    const items = [...holder.content]
    if (parent instanceof CParagraph) removeHyperlink(parent, holder)
    return address => linkItems(items, { address, tooltip })
  }
  const [drawing, name] = holder
  const link = drawing.props.nonVisual.cNvPr[name]
  setDrawingLink(holder, undefined)
  return address => {
    if (drawing.props.nonVisual.cNvPr[name]) return
    setDrawingLink(holder, link)
    setAddress(holder, address)
  }
}

/** Where slides or drawings were copied, so that their links to slides still work after pasting. */
export interface CopyOrigin {
  /** Index of each copied slide at that time. */
  readonly indexes: readonly number[]
  /** Ids of all slides at that time. Empty if the content was copied in another window or program. */
  readonly slideIds: readonly string[]
}

/**
 * Links to slides in pasted content. They contain indexes from the time of copying, which mean different slides now.
 */
export class PastedLinks {
  private readonly origin: CopyOrigin
  private readonly links: (readonly [holder: LinkHolder, index: number])[] = []

  constructor(origin: CopyOrigin) {
    this.origin = origin
  }

  /**
   * Collects the links of copied drawings, which must not be in the presentation yet. Until `lead` is called, they have
   * an address without an index, so that `keepingLinks` leaves them alone.
   */
  collectFrom(drawings: readonly GraphicObjectBase[]): void {
    runWithoutHistory(() => {
      for (const holder of drawings.flatMap(linkHoldersIn)) {
        const index = slideIndexIn(addressOf(holder))
        if (index === undefined) continue
        this.links.push([holder, index])
        setAddress(holder, `${slideJump}firstslide`)
      }
    })
  }

  /**
   * Leads each link to the pasted copy of its slide, or else to the slide itself. If there is neither, the link is
   * removed and its text stays. `copies` are the pasted slides, in the order of their originals. If an original was
   * cut, the links that led to it lead to its copy.
   */
  lead({ slides, links }: Pick<CPresentation, 'links'> & SlideList, copies: readonly Slide[]): void {
    const { indexes, slideIds } = this.origin
    for (const [holder, index] of this.links) {
      const target = copies[indexes.indexOf(index)] ?? slides.find(({ id }) => id === slideIds[index])
      if (target) setAddress(holder, addressOfSlide(target))
      else removeLink(holder)
    }
    for (const [position, copy] of copies.entries()) {
      const id = slideIds[indexes[position] ?? -1]
      if (id !== undefined && !slides.some(slide => slide.id === id)) links.regain(id, copy, slides)
    }
  }
}

/**
 * Runs `step`, which can add, remove or move slides. Links contain the index of their slide, so they are updated to
 * lead to the same slides as before. Links to removed slides are removed, until a cut slide is pasted.
 */
export function keepingLinks(presentation: CPresentation, step: () => void): void {
  const before = [...presentation.slides]
  step()
  const { slides } = presentation
  if (before.length === slides.length && before.every((slide, index) => slides[index] === slide)) return
  const here = new Set(slides)
  const lost = new Map(before.filter(slide => !here.has(slide)).map(slide => [slide, [] as RestoreLink[]]))
  for (const [page, holders] of presentation.links.update()) {
    if (!isInPresentation(presentation, page)) continue
    for (const holder of holders) {
      const index = slideIndexIn(addressOf(holder))
      if (index === undefined) continue
      const slide = before[index]
      if (slide && here.has(slide)) {
        if (slide.index !== index) setAddress(holder, addressOfSlide(slide))
        continue
      }
      const restore = removeLink(holder)
      if (slide) lost.get(slide)?.push(restore)
    }
  }
  for (const [slide, links] of lost) presentation.links.noteLost(slide, links)
}
