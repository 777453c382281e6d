import { runAction } from '../actions'
import { getCurrentMaster, getMeantPages, selectPages, setCurrentSlide } from '../current-page'
import { findLikeLayout, followLayout } from '../layout-choice'
import { masterLayouts, MasterSlide } from '../master-slide'
import { createSlide } from '../new-slide'
import { presentationLists, type CPresentation } from '../presentation'
import { Slide } from '../slide'
import { copySlide } from '../slide-copy'
import { SlideAction } from '../slide-dfh'
import { SlideLayout } from '../slide-layout'
import { keepingLinks } from '../slide-links'
import type { SlidePage } from '../slide-page'

/** Those that a slide can take, in the order in which they are shown to the user. */
export function getOfferedLayouts(presentation: CPresentation): readonly SlideLayout[] {
  return getCurrentMaster(presentation)?.layouts ?? []
}

/** Behind a title slide comes one for content, behind all others one like them. */
function layoutForNewSlide(presentation: CPresentation, index: number | undefined): SlideLayout | undefined {
  const { currentSlide, slideMasters } = presentation
  const [first, second] = getOfferedLayouts(presentation)
  const chosen = index === undefined ? undefined : getOfferedLayouts(presentation)[index]
  const next = currentSlide ? (currentSlide.layout === first && second ? second : currentSlide.layout) : first
  return chosen ?? next ?? slideMasters.flatMap(({ layouts }) => layouts)[0]
}

/** Puts a slide behind the current one and shows it. `index` chooses among the offered layouts. */
export function addNewSlide(presentation: CPresentation, index?: number): boolean {
  const layout = presentation.isMasterView ? undefined : layoutForNewSlide(presentation, index)
  if (!layout) return false
  return runAction(presentation, SlideAction.AddSlide, () =>
    insertSlides(presentation, presentation.currentIndex + 1, [createSlide(presentation, layout)]),
  )
}

/** Slides come into the list, selected, and the first of them is shown. Part of a step. */
export function insertSlides(presentation: CPresentation, index: number, slides: readonly Slide[]): void {
  if (slides.length === 0) return
  keepingLinks(presentation, () => presentationLists.slides.insert(presentation, index, slides))
  setCurrentSlide(presentation, index)
  selectPages(presentation, slides)
}

const isSlide = (page: SlidePage): page is Slide => page instanceof Slide

/** Copies of the selected slides come behind the last of them. */
export function duplicateSlides(presentation: CPresentation): boolean {
  const slides = getMeantPages(presentation).filter(isSlide)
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

/** Layouts and masters that no slide follows any more once these slides are gone, but for those that are preserved. */
function unusedWithout({ slides, slideMasters }: CPresentation, given: readonly SlidePage[]): readonly SlidePage[] {
  const gone = new Set(given)
  const isGone = (slide: Slide): boolean => gone.has(slide)
  const masters = new Set(slides.map(({ master }) => master))
  const mayLoseMasters = masters.size !== 1 || !masters.has(slideMasters[0])
  const candidates = new Set<SlidePage>()
  for (const { layout, master } of slides.filter(isGone)) {
    if (layout && !layout.props.preserve) candidates.add(layout)
    if (master && mayLoseMasters && !master.props.preserve) candidates.add(master)
  }
  for (const { layout, master } of slides.filter(slide => !isGone(slide))) {
    if (layout) candidates.delete(layout)
    if (master) candidates.delete(master)
  }
  const ofCandidate = (page: SlidePage): boolean => page instanceof SlideLayout && candidates.has(page.master!)
  return [...candidates].filter(page => !gone.has(page) && !ofCandidate(page))
}

/** Removes pages of the list, the selected ones if none are given, and shows what comes in their place. */
export function deleteSlides(presentation: CPresentation, given = getMeantPages(presentation)): boolean {
  if (given.length === 0) return false
  const removed = new Set([...unusedWithout(presentation, given), ...given])
  const index = presentation.pages.findIndex(page => removed.has(page))
  const remove = (): void => {
    keepingLinks(presentation, () => {
      // Slides go first, so that nobody follows the layouts and masters before them.
      for (const page of [...removed].toReversed()) removePage(presentation, page)
    })
    setCurrentSlide(presentation, Math.min(Math.max(index, 0), presentation.pages.length - 1))
  }
  return runAction(presentation, SlideAction.RemoveSlides, remove, { pages: removed })
}

/** Layouts that a slide follows stay, and so do the last layout and the last master. Part of a step. */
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
      if (layout) followLayout(slide, layout)
    }
    presentationLists.slideMasters.remove(presentation, index)
  }
}

/** Moves the selected slides by one place. Those that are packed against that end stay. */
export function moveSlides(presentation: CPresentation, direction: 'up' | 'down'): boolean {
  const { slides } = presentation
  const selected = getMeantPages(presentation).filter(isSlide)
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

/** Moves slides into a gap of the list: 0 is the one before the first slide. */
export function dropSlides(presentation: CPresentation, dropped: readonly Slide[], gap: number): boolean {
  if (dropped.length === 0) return false
  const move = (): void => {
    keepingLinks(presentation, () => shiftSlides(presentation, dropped, gap))
    showMoved(presentation, dropped)
  }
  return runAction(presentation, SlideAction.MoveSlides, move, { pages: dropped })
}

/** The same with copies: the slides stay. */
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

function shiftSlides(presentation: CPresentation, shifted: readonly Slide[], gap: number): void {
  const index = gap - shifted.filter(slide => slide.index < gap).length
  for (const { index: place } of shifted.toSorted((a, b) => b.index - a.index))
    presentationLists.slides.remove(presentation, place)
  presentationLists.slides.insert(presentation, index, shifted)
}

function showMoved(presentation: CPresentation, moved: readonly Slide[]): void {
  setCurrentSlide(presentation, Math.min(...moved.map(({ index }) => index)))
  selectPages(presentation, moved)
}

/** Gives the selected slides one of the offered layouts. */
export function setSlideLayout(presentation: CPresentation, index: number): boolean {
  const layout = getOfferedLayouts(presentation)[index]
  const slides = getMeantPages(presentation).filter(isSlide)
  if (!layout || slides.length === 0) return false
  const follow = (): void => {
    for (const slide of slides) followLayout(slide, layout)
  }
  return runAction(presentation, SlideAction.ChangeLayout, follow, { pages: slides, part: 'layout' })
}
