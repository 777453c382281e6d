import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { getPasteOffset } from '../../../common/drawing/control/pasted-copies'
import { copyFrame } from '../../../common/drawing/control/tracks/box-track'
import { writeFrame } from '../../../common/drawing/control/written-frame'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { copyDrawings } from '../../../common/drawing/objects/connector-ties'
import { WordStyle } from '../../../word/text/styles/word-style'
import { runAction } from '../actions'
import { getCurrentMaster } from '../current-page'
import { createDefaultNotesMaster } from '../default-master'
import { findLikeLayout, followLayout } from '../layout-choice'
import type { MasterSlide } from '../master-slide'
import { pageFields } from '../page-props'
import { presentationLists, type CPresentation } from '../presentation'
import type { Slide } from '../slide'
import { copyMaster, copySlide } from '../slide-copy'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import type { SlideLayout } from '../slide-layout'
import { addDrawing } from '../slide-page'
import { selectPlaced } from './place-objects'
import { scalePage } from './resize-slides'
import { insertSlides } from './slide-list'

/** Adds the table styles of copied tables to the presentation. The drawings must not be on a page yet. */
function adoptTableStyles(
  { tableStyles }: CPresentation,
  source: CPresentation,
  drawings: readonly GraphicObjectBase[],
): void {
  for (const drawing of drawings) {
    const { table } = drawing instanceof CTableFrame ? drawing : {}
    const style = table && source.tableStyles.get(table.styleId)
    if (!style) continue
    const known = tableStyles.items.find(({ props }) => props.isEqual(style.props))
    const adopted = known ?? new WordStyle(style.props)
    if (!known) tableStyles.add(adopted)
    table.styleId = adopted.id
  }
}

const twinOf = ({ layouts }: MasterSlide, { props: { type, name } }: SlideLayout): SlideLayout | undefined =>
  layouts.find(({ props }) => props.type === type && props.name === name)

/** Whether slides look the same with both masters. */
function isAlike(master: MasterSlide, other: MasterSlide): boolean {
  const { theme, colorMap } = master
  return (
    theme !== undefined &&
    other.theme?.props.isEqual(theme.props) === true &&
    other.colorMap.isEqual(colorMap) &&
    master.layouts.every(layout => twinOf(other, layout))
  )
}

/** Whether some of the copied slides look different from slides of the current master. */
export function bringsOtherLook(presentation: CPresentation, { slides }: CPresentation): boolean {
  const current = getCurrentMaster(presentation)
  return slides.some(({ master }) => master && current && !isAlike(master, current))
}

/**
 * Provides masters for pasted slides, which are copied if the presentation has none that look the same. Must be used
 * within an undo step.
 */
class PastedMasters {
  private readonly presentation: CPresentation
  private readonly known = new Map<MasterSlide, MasterSlide>()

  constructor(presentation: CPresentation) {
    this.presentation = presentation
  }

  layoutFor({ layout, master }: Slide): SlideLayout | undefined {
    if (!layout || !master) return undefined
    let here = this.known.get(master)
    if (!here) this.known.set(master, (here = this.take(master)))
    return twinOf(here, layout) ?? here.layouts[master.layouts.indexOf(layout)]
  }

  private take(master: MasterSlide): MasterSlide {
    const { presentation } = this
    const equal = presentation.slideMasters.find(other => isAlike(master, other))
    if (equal) return equal
    const copy = copyMaster(master, presentation)
    runWithoutHistory(() => {
      for (const page of [copy, ...copy.layouts]) scalePage(page, master.size, presentation.size)
    })
    presentationLists.slideMasters.insert(presentation, presentation.slideMasters.length, [copy])
    return copy
  }
}

/**
 * Pastes copied slides after the current one. With `keepsLook`, they keep their appearance, and their masters are
 * copied if necessary. Otherwise they get layouts of the current master.
 */
export function pasteSlides(presentation: CPresentation, source: CPresentation, keepsLook: boolean): boolean {
  const master = getCurrentMaster(presentation)
  if (presentation.isMasterView || !master || source.slides.length === 0) return false
  return runAction(presentation, SlideAction.Paste, () => {
    const masters = new PastedMasters(presentation)
    if (presentation.notesMasters.length === 0)
      presentationLists.notesMasters.insert(presentation, 0, [createDefaultNotesMaster()])
    const [notesMaster] = presentation.notesMasters
    const slides = source.slides.map(slide => {
      const layout = (keepsLook ? masters.layoutFor(slide) : undefined) ?? findLikeLayout(master, slide)
      const copy = copySlide(slide)
      adoptTableStyles(presentation, source, copy.drawings)
      return runWithoutHistory(() => {
        scalePage(copy, source.size, presentation.size)
        copy.presentation = presentation
        if (layout && keepsLook) pageFields.layout.set(copy, layout)
        else if (layout) followLayout(copy, layout)
        if (copy.notes) pageFields.notesMaster.set(copy.notes, notesMaster)
        return copy
      })
    })
    insertSlides(presentation, presentation.currentIndex + 1, slides)
  })
}

/**
 * Pastes copied drawings at their old positions and selects them. They are offset a little if their originals are
 * there.
 */
export function pasteDrawings(
  presentation: CPresentation,
  drawings: readonly GraphicObjectBase[],
  source?: CPresentation,
): boolean {
  const { currentPage: page } = presentation
  if (!page || drawings.length === 0) return false
  return runAction(presentation, SlideAction.Paste, () => {
    presentation.focus = 'slide'
    const others = [...page.drawings]
    const copies = copyDrawings(drawings)
    if (source) adoptTableStyles(presentation, source, copies)
    for (const copy of copies) {
      addDrawing(page, copy)
      copy.recalculate()
    }
    const aside = getPasteOffset(others, copies)
    if (aside > 0)
      for (const copy of copies) writeFrame(copy, { ...copyFrame(copy), x: copy.x + aside, y: copy.y + aside })
    selectPlaced(drawingsOn(page), copies)
  })
}
