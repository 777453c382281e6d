import { runAction } from '../actions'
import { getCurrentMaster, getTargetPages, setCurrentSlide } from '../current-page'
import { createLayout } from '../default-master'
import { masterLayouts, MasterSlide } from '../master-slide'
import { pageFields } from '../page-props'
import type { CPresentation } from '../presentation'
import { SlideLayoutType } from '../slide-codes'
import { SlideAction } from '../slide-dfh'
import { SlideLayout } from '../slide-layout'
import { removePage } from './slide-list'

/**
 * Adds a layout with a title after the selected layout, or as the first one of the selected master. Returns false
 * outside of the master view.
 */
export function insertLayout(presentation: CPresentation): boolean {
  const master = presentation.isMasterView ? getCurrentMaster(presentation) : undefined
  if (!master) return false
  const { layouts } = master
  const selected = getTargetPages(presentation).findLast(
    page => page === master || layouts.includes(page as SlideLayout),
  )
  const index = selected ? layouts.indexOf(selected as SlideLayout) + 1 : layouts.length
  const insert = (): void => {
    const layout = createLayout(presentation.size, 'Custom Layout', SlideLayoutType.titleOnly)
    masterLayouts.insert(master, index, [layout])
    setCurrentSlide(presentation, presentation.pages.indexOf(layout))
  }
  return runAction(presentation, SlideAction.AddLayout, insert)
}

/** Asks whether unused masters can be removed. `answer` is called later, or never. */
export type AskForRemoval = (answer: (mayRemove: boolean) => void) => void

/**
 * Sets whether the selected masters are kept when no slide uses them. If unused ones need not be kept any more, `ask`
 * is called first. Nothing happens outside of the master view, or if layouts are selected too.
 */
export function setMastersPreserve(presentation: CPresentation, isPreserved: boolean, ask: AskForRemoval): void {
  const selected = getTargetPages(presentation)
  const masters = selected.filter(page => page instanceof MasterSlide)
  if (!presentation.isMasterView || masters.length === 0 || masters.length < selected.length) return
  const used = new Set(presentation.slides.map(({ master }) => master))
  const unused = isPreserved ? [] : masters.filter(master => !used.has(master))
  const shown = masters.findLast(master => !unused.includes(master))
  const set = (mayRemove: boolean): void => {
    const { pages } = presentation
    const removed = mayRemove ? unused.filter(master => pages.includes(master)) : []
    const before = Math.max(removed[0] ? pages.indexOf(removed[0]) - 1 : 0, 0)
    const preserve = (): void => {
      for (const master of masters) pageFields.preserve.set(master, isPreserved)
      for (const master of removed.toReversed()) removePage(presentation, master)
      if (removed.length > 0) setCurrentSlide(presentation, shown ? presentation.pages.indexOf(shown) : before)
    }
    runAction(presentation, SlideAction.Masters, preserve, { pages: removed })
  }
  if (unused.length > 0) ask(set)
  else set(false)
}
