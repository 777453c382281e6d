import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { getPasteOffset, moveBy } from '../../../common/drawing/control/commands/pasted-copies'
import { getBoundsOfList } from '../../../common/drawing/control/selection/selection-bounds'
import { ensureOwnFrame } from '../../../common/drawing/control/commands/written-frame'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { copyDrawings } from '../../../common/drawing/objects/shape/connector-ties'
import { WordStyle } from '../../../word/text/styles/word-style'
import { runAction } from '../actions'
import { getCurrentMaster } from '../current-page'
import { createDefaultNotesMaster } from '../default-master'
import { watchTextFit } from '../fitted-texts'
import { keepTextStyle } from '../kept-text-style'
import { findLikeLayout, findMoved, followLayout } from '../layout-choice'
import { pageFields } from '../page-props'
import { placeholdersAmong } from '../placeholders'
import { presentationLists, type CPresentation } from '../presentation'
import { copySlide } from '../slide-copy'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import { PastedLinks, type CopyOrigin } from '../slide-links'
import { addDrawing, type PageSize } from '../slide-page'
import { PastedMasters } from './pasted-masters'
import { selectPlaced } from './place-objects'
import { isSameSize, rememberFrames, scalePage } from './resize-slides'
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

/** Temporary presentation with the copied slides or drawings. */
interface Pasted {
  readonly presentation: CPresentation
  readonly origin: CopyOrigin
}

/**
 * Pastes copied slides after the current one. With `keepsLook`, they keep their appearance, and their masters are
 * copied if necessary. Otherwise they get layouts of the current master.
 */
export function pasteSlides(
  presentation: CPresentation,
  { presentation: source, origin }: Pasted,
  keepsLook: boolean,
): boolean {
  const master = getCurrentMaster(presentation)
  if (presentation.isMasterView || !master || source.slides.length === 0) return false
  return runAction(presentation, SlideAction.Paste, () => {
    const links = new PastedLinks(origin)
    const masters = new PastedMasters(presentation, links)
    if (presentation.notesMasters.length === 0)
      presentationLists.notesMasters.insert(presentation, 0, [createDefaultNotesMaster()])
    const [notesMaster] = presentation.notesMasters
    const slides = source.slides.map(slide => {
      const layout = (keepsLook ? masters.layoutFor(slide) : undefined) ?? findLikeLayout(master, slide)
      const copy = copySlide(slide)
      adoptTableStyles(presentation, source, copy.drawings)
      links.collectFrom([...copy.drawings, ...(copy.notes?.drawings ?? [])])
      return runWithoutHistory(() => {
        const fit = isSameSize(source.size, presentation.size) ? undefined : watchTextFit(copy)
        const moved = findMoved(copy)
        // The places from the old layout are scaled with the slide.
        if (!keepsLook) for (const { drawing } of placeholdersAmong(copy.drawings)) ensureOwnFrame(drawing)
        scalePage(copy, source.size, presentation.size)
        copy.presentation = presentation
        if (layout && keepsLook) {
          pageFields.layout.set(copy, layout)
          keepTextStyle(copy.drawings, slide.master?.getTextStyle('shape'), layout.master?.getTextStyle('shape'))
        }
        if (layout && !keepsLook) followLayout(copy, layout, { moved })
        fit?.()
        rememberFrames(copy, presentation.size)
        if (copy.notes) pageFields.notesMaster.set(copy.notes, notesMaster)
        return copy
      })
    })
    insertSlides(presentation, presentation.currentIndex + 1, slides)
    links.lead(presentation, slides)
  })
}

/**
 * Pastes copied drawings at their old positions and selects them. They are offset a little if their originals are
 * there. Those from larger slides are moved so that they don't lie beyond the edge.
 */
export function pasteDrawings(
  presentation: CPresentation,
  drawings: readonly GraphicObjectBase[],
  pasted?: Pasted,
): boolean {
  const { currentPage: page } = presentation
  if (!page || drawings.length === 0) return false
  return runAction(presentation, SlideAction.Paste, () => {
    presentation.focus = 'slide'
    const others = [...page.drawings]
    const copies = copyDrawings(drawings)
    if (pasted) {
      adoptTableStyles(presentation, pasted.presentation, copies)
      keepTextStyle(copies, pasted.presentation.props.defaultTextStyle, presentation.props.defaultTextStyle)
      const links = new PastedLinks(pasted.origin)
      links.collectFrom(copies)
      runWithoutHistory(() => links.lead(presentation, []))
    }
    for (const copy of copies) {
      addDrawing(page, copy)
      copy.recalculate()
    }
    if (pasted && !isSameSize(pasted.presentation.size, page.size)) moveOnto(page.size, copies)
    const aside = getPasteOffset(others, copies)
    if (aside > 0) for (const copy of copies) moveBy(copy, aside, aside)
    selectPlaced(drawingsOn(page), copies)
  })
}

/** Moves drawings to the left and up, as far as necessary for a slide of this size. */
function moveOnto({ width, height }: PageSize, drawings: readonly GraphicObjectBase[]): void {
  const bounds = getBoundsOfList(drawings)?.union
  if (!bounds) return
  const distance = (start: number, end: number, length: number): number => Math.min(Math.max(-start, length - end), 0)
  const across = distance(bounds.left, bounds.right, width)
  const down = distance(bounds.top, bounds.bottom, height)
  for (const drawing of drawings) moveBy(drawing, across, down)
}
