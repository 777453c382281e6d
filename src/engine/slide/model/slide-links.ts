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

/** A link to a particular slide, in text or on a drawing. */
interface SlideLink {
  /** Index of the slide when the link was found. */
  readonly index: number
  setAddress(address: string): void
  /** Removes the link. The returned function restores it, unless the text has changed or there is another link. */
  remove(): RestoreLink
}

/** Restores a removed link with a new address. */
type RestoreLink = (address: string) => void

/** The links that led to a slide when it was removed. */
export interface LostLinks {
  readonly links: RestoreLink[]
  /** Pasted copy of the slide that has got these links. Undefined until there is one. */
  heir?: Slide
}

function slideLinksIn(drawing: GraphicObjectBase): readonly SlideLink[] {
  const own = (['hlinkClick', 'hlinkHover'] as const).flatMap(name => linkOfDrawing(drawing, name) ?? [])
  if (drawing instanceof CShapeGroup) return [...own, ...drawing.spTree.flatMap(slideLinksIn)]
  const paragraphs = drawing.getParagraphs?.() ?? []
  const links = paragraphs.flatMap(({ content }) => content.filter(item => item instanceof CHyperlinkContainer))
  return [...own, ...links.flatMap(link => linkOfText(link) ?? [])]
}

function linkOfText(link: CHyperlinkContainer): SlideLink | undefined {
  const index = slideIndexIn(link.address ?? '')
  if (index === undefined) return undefined
  return {
    index,
    setAddress: address => hyperlinkFields.address.set(link, address),
    remove() {
      const { parent, tooltip } = link
      const items = [...link.content]
      if (parent instanceof CParagraph) removeHyperlink(parent, link)
      return address => linkItems(items, { address, tooltip })
    },
  }
}

function linkOfDrawing(drawing: GraphicObjectBase, name: 'hlinkClick' | 'hlinkHover'): SlideLink | undefined {
  const link = drawing.props.nonVisual.cNvPr[name]
  const index = slideIndexIn(link?.action ?? link?.id ?? '')
  if (!link || index === undefined) return undefined
  const replace = (next: CHyperlinkSpec | undefined): void => {
    const common = drawing.props.nonVisual.cNvPr.copy()
    common[name] = next
    nonVisualFields.cNvPr.set(drawing, common)
  }
  const setAddress = (address: string): void => replace(Object.assign(link.copy(), { id: address, action: address }))
  return {
    index,
    setAddress,
    remove() {
      replace(undefined)
      return address => {
        if (!drawing.props.nonVisual.cNvPr[name]) setAddress(address)
      }
    },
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
  private readonly links: SlideLink[] = []

  constructor(origin: CopyOrigin) {
    this.origin = origin
  }

  /**
   * Collects the links of copied drawings, which must not be in the presentation yet. Until `lead` is called, they have
   * no address, so that `keepingLinks` leaves them alone.
   */
  collectFrom(drawings: readonly GraphicObjectBase[]): void {
    const links = drawings.flatMap(slideLinksIn)
    runWithoutHistory(() => links.forEach(link => link.setAddress('')))
    this.links.push(...links)
  }

  /**
   * Leads each link to the pasted copy of its slide, or else to the slide itself. If there is neither, the link is
   * removed and its text stays. `copies` are the pasted slides, in the order of their originals. If an original was
   * cut, the links that led to it lead to its copy.
   */
  lead({ slides, lostLinks }: CPresentation, copies: readonly Slide[]): void {
    const { indexes, slideIds } = this.origin
    for (const link of this.links) {
      const target = copies[indexes.indexOf(link.index)] ?? slides.find(({ id }) => id === slideIds[link.index])
      if (target) link.setAddress(addressOfSlide(target))
      else link.remove()
    }
    for (const [position, copy] of copies.entries()) {
      const id = slideIds[indexes[position] ?? -1] ?? ''
      const lost = lostLinks.get(id)
      if (!lost || slides.some(slide => slide.id === id || slide === lost.heir)) continue
      lost.heir = copy
      for (const restore of lost.links) restore(addressOfSlide(copy))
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
  const { slides, allPages, lostLinks } = presentation
  if (before.length === slides.length && before.every((slide, index) => slides[index] === slide)) return
  const here = new Set(slides)
  for (const slide of before) if (!here.has(slide)) lostLinks.set(slide.id, { links: [] })
  for (const link of allPages.flatMap(({ drawings }) => drawings.flatMap(slideLinksIn))) {
    const slide = before[link.index]
    if (slide && here.has(slide)) {
      if (slide.index !== link.index) link.setAddress(addressOfSlide(slide))
      continue
    }
    const restore = link.remove()
    if (slide) lostLinks.get(slide.id)?.links.push(restore)
  }
}
