import { runAction } from '../actions'
import { getCurrentMaster, getTargetPages, selectPages, setCurrentSlide } from '../current-page'
import { findLikeLayout, findMoved, followLayout } from '../layout-choice'
import { masterLayouts, MasterSlide } from '../master-slide'
import { createSlide } from '../new-slide'
import { presentationLists, type CPresentation } from '../presentation'
import { Slide } from '../slide'
import { copySlide } from '../slide-copy'
import { SlideAction } from '../slide-dfh'
import { SlideLayout } from '../slide-layout'
import { keepingLinks } from '../slide-links'
import type { SlidePage } from '../slide-page'

/** Returns the layouts that a slide can have, in the order in which they are offered to the user. */
export function getOfferedLayouts(presentation: CPresentation): readonly SlideLayout[] {
  return getCurrentMaster(presentation)?.layouts ?? []
}

/**
 * Returns the chosen layout. If none is chosen, a slide after one with the first layout, usually a title slide, gets
 * the second layout. Other slides get the layout of the current slide, or the first layout if there is no slide yet.
 */
function layoutForNewSlide(presentation: CPresentation, index: number | undefined): SlideLayout | undefined {
  const { currentSlide, slideMasters } = presentation
  const [first, second] = getOfferedLayouts(presentation)
  const chosen = index === undefined ? undefined : getOfferedLayouts(presentation)[index]
  const next = currentSlide ? (currentSlide.layout === first && second ? second : currentSlide.layout) : first
  return chosen ?? next ?? slideMasters.flatMap(({ layouts }) => layouts)[0]
}

/** Adds a slide after the current one and shows it. `index` refers to the offered layouts. */
export function addNewSlide(presentation: CPresentation, index?: number): boolean {
  const layout = presentation.isMasterView ? undefined : layoutForNewSlide(presentation, index)
  if (!layout) return false
  return runAction(presentation, SlideAction.AddSlide, () =>
    insertSlides(presentation, presentation.currentIndex + 1, [createSlide(presentation, layout)]),
  )
}

/** Adds slides to the list, selects them and shows the first one. Must be called within an undo step. */
export function insertSlides(presentation: CPresentation, index: number, slides: readonly Slide[]): void {
  if (slides.length === 0) return
  keepingLinks(presentation, () => presentationLists.slides.insert(presentation, index, slides))
  setCurrentSlide(presentation, index)
  selectPages(presentation, slides)
}

const isSlide = (page: SlidePage): page is Slide => page instanceof Slide

/** Copies the selected slides and inserts the copies after the last of them. */
export function duplicateSlides(presentation: CPresentation): boolean {
  const slides = getTargetPages(presentation).filter(isSlide)
  const last = slides.at(-1)
  if (!last) return false
  return runAction(presentation, SlideAction.DuplicateSlides, () =>
    insertSlides(
      presentation,
      last.index + 1,
      slides.map(slide => copySlide(slide)),
    ),
  )
}

/** Returns the layouts and masters that will be unused without the given pages. Preserved ones are left out. */
function unusedWithout({ slides, slideMasters }: CPresentation, removed: readonly SlidePage[]): readonly SlidePage[] {
  const gone = new Set(removed)
  const isRemoved = (slide: Slide): boolean => gone.has(slide)
  const masters = new Set(slides.map(({ master }) => master))
  const mayLoseMasters = masters.size !== 1 || !masters.has(slideMasters[0])
  const candidates = new Set<SlidePage>()
  for (const { layout, master } of slides.filter(isRemoved)) {
    if (layout && !layout.props.preserve) candidates.add(layout)
    if (master && mayLoseMasters && !master.props.preserve) candidates.add(master)
  }
  for (const { layout, master } of slides.filter(slide => !isRemoved(slide))) {
    if (layout) candidates.delete(layout)
    if (master) candidates.delete(master)
  }
  const ofCandidate = (page: SlidePage): boolean => page instanceof SlideLayout && candidates.has(page.master!)
  return [...candidates].filter(page => !gone.has(page) && !ofCandidate(page))
}

/**
 * Removes pages from the list, by default the selected ones, and shows the page that takes their place. Layouts and
 * masters that are no longer used are removed too, unless they are marked to be kept.
 */
export function deleteSlides(presentation: CPresentation, pages = getTargetPages(presentation)): boolean {
  if (pages.length === 0) return false
  const removed = new Set([...unusedWithout(presentation, pages), ...pages])
  const index = presentation.pages.findIndex(page => removed.has(page))
  const remove = (): void => {
    keepingLinks(presentation, () => {
      // Slides are removed first, so that their layouts and masters are no longer used.
      for (const page of [...removed].toReversed()) removePage(presentation, page)
    })
    setCurrentSlide(presentation, Math.min(Math.max(index, 0), presentation.pages.length - 1))
  }
  return runAction(presentation, SlideAction.RemoveSlides, remove, { pages: removed })
}

/**
 * Removes a page. Layouts that are in use, the last layout and the last master are not removed. Slides of a removed
 * master get layouts of another one. Must be called within an undo step.
 */
export function removePage(presentation: CPresentation, page: SlidePage): void {
  const { slides, slideMasters } = presentation
  if (page instanceof Slide) {
    if (slides[page.index] === page) presentationLists.slides.remove(presentation, page.index)
  } else if (page instanceof SlideLayout) {
    const index = page.master?.layouts.indexOf(page) ?? -1
    const isLast = slideMasters.every(({ layouts }) => layouts.every(layout => layout === page))
    if (page.master && index >= 0 && !isLast && !slides.some(({ layout }) => layout === page))
      masterLayouts.remove(page.master, index)
  } else if (page instanceof MasterSlide) {
    const heir = slideMasters.find(master => master !== page && master.layouts.length > 0)
    const index = slideMasters.indexOf(page)
    if (!heir || index < 0) return
    for (const slide of slides) {
      const layout = slide.master === page ? findLikeLayout(heir, slide) : undefined
      if (layout) followLayout(slide, layout, { moved: findMoved(slide) })
    }
    presentationLists.slideMasters.remove(presentation, index)
  }
}

/** Moves the selected slides by one place. Slides that are already at that end of the list stay there. */
export function moveSlides(presentation: CPresentation, direction: 'up' | 'down'): boolean {
  const { slides } = presentation
  const selected = getTargetPages(presentation).filter(isSlide)
  const step = direction === 'up' ? -1 : 1
  const fromEnd = direction === 'up' ? selected : selected.toReversed()
  let end = direction === 'up' ? 0 : slides.length - 1
  const first = fromEnd.findIndex(({ index }) => {
    const canMove = index !== end
    end = index - step
    return canMove
  })
  if (first < 0) return false
  const moved = fromEnd.slice(first)
  const move = (): void => {
    keepingLinks(presentation, () => {
      for (const slide of moved) shiftSlides(presentation, [slide], slide.index + step + Number(step > 0))
    })
    showMoved(presentation, moved)
  }
  return runAction(presentation, SlideAction.MoveSlides, move, { pages: moved })
}

/** Moves slides into a gap of the list. 0 is the gap before the first slide. */
export function dropSlides(presentation: CPresentation, dropped: readonly Slide[], gap: number): boolean {
  const index = indexAfterDrop(dropped, gap)
  if (dropped.every((slide, offset) => slide.index === index + offset)) return false
  const move = (): void => {
    keepingLinks(presentation, () => shiftSlides(presentation, dropped, gap))
    showMoved(presentation, dropped)
  }
  return runAction(presentation, SlideAction.MoveSlides, move, { pages: dropped })
}

/** Inserts copies of slides into a gap of the list. 0 is the gap before the first slide. */
export function copySlidesTo(presentation: CPresentation, copied: readonly Slide[], gap: number): boolean {
  if (copied.length === 0) return false
  return runAction(presentation, SlideAction.DuplicateSlides, () =>
    insertSlides(
      presentation,
      gap,
      copied.map(slide => copySlide(slide)),
    ),
  )
}

/** Returns the index that the first of some slides gets when they are moved into a gap of the list. */
const indexAfterDrop = (slides: readonly Slide[], gap: number): number =>
  gap - slides.filter(slide => slide.index < gap).length

function shiftSlides(presentation: CPresentation, shifted: readonly Slide[], gap: number): void {
  const index = indexAfterDrop(shifted, gap)
  for (const { index: position } of shifted.toSorted((a, b) => b.index - a.index))
    presentationLists.slides.remove(presentation, position)
  presentationLists.slides.insert(presentation, index, shifted)
}

function showMoved(presentation: CPresentation, moved: readonly Slide[]): void {
  setCurrentSlide(presentation, Math.min(...moved.map(({ index }) => index)))
  selectPages(presentation, moved)
}

/** Gives the selected slides one of the offered layouts. */
export function setSlideLayout(presentation: CPresentation, index: number): boolean {
  const layout = getOfferedLayouts(presentation)[index]
  const slides = getTargetPages(presentation).filter(isSlide)
  if (!layout || slides.length === 0) return false
  const follow = (): void => {
    for (const slide of slides) followLayout(slide, layout)
  }
  return runAction(presentation, SlideAction.ChangeLayout, follow, { pages: slides, part: 'layout' })
}
