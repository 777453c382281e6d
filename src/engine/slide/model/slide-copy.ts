import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CDrawingTheme } from '../../common/drawing/format/theme'
import { copyDrawings, tieCopies } from '../../common/drawing/objects/shape/connector-ties'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { commentList, CSlideComment } from './comments/slide-comment'
import { masterLayouts, MasterSlide } from './master-slide'
import { NotesPage } from './notes-page'
import { CSlidePageProps, pageFields } from './page-props'
import type { CPresentation } from './presentation'
import { Slide } from './slide'
import { SlideLayout } from './slide-layout'
import { addDrawing, type SlidePage } from './slide-page'

/** Copied drawings, by the IDs of their originals. */
export type CopiedDrawings = Map<string, GraphicObjectBase>

/** Copies the properties of a page except its notes and animations. */
function copyProps({ props }: SlidePage): CSlidePageProps {
  const copy = props.copy()
  copy.notes = undefined
  copy.timing = undefined
  return copy
}

/**
 * Copies drawings and animations to another page. Connectors and animations of the copies refer to each other instead
 * of the originals.
 */
function copyContent<Page extends SlidePage>(source: SlidePage, copy: Page, copied: CopiedDrawings): Page {
  const idMap: CopiedDrawings = new Map()
  for (const drawing of copyDrawings(source.drawings, { idMap })) addDrawing(copy, drawing)
  tieCopies(idMap)
  for (const [id, drawing] of idMap) copied.set(id, drawing)
  pageFields.timing.set(copy, source.props.timing?.copy(idMap))
  return copy
}

// Copies are not part of the presentation yet, so the history and other users don't know them.

/** Copies a slide with its notes and comments. The copy has the same layout. */
export function copySlide(slide: Slide, copied: CopiedDrawings = new Map()): Slide {
  return runWithoutHistory(() => {
    const copy = copyContent(slide, new Slide(slide.presentation, copyProps(slide)), copied)
    pageFields.notes.set(copy, slide.notes && copyNotes(slide.notes))
    copy.thumbnail = slide.thumbnail
    commentList.insert(
      copy,
      0,
      slide.slideComments.map(({ data, x, y }) => new CSlideComment(data, x, y)),
    )
    return copy
  })
}

export function copyNotes(notes: NotesPage, copied: CopiedDrawings = new Map()): NotesPage {
  return runWithoutHistory(() => copyContent(notes, new NotesPage(copyProps(notes)), copied))
}

/** Copies a layout. The copy has the default footer flags, transition and user-drawn flag. */
export function copyLayout(layout: SlideLayout, copied: CopiedDrawings = new Map()): SlideLayout {
  const { hf, transition, userDrawn } = new CSlidePageProps()
  const props = Object.assign(copyProps(layout), { hf, transition, userDrawn })
  return runWithoutHistory(() => copyContent(layout, new SlideLayout(props), copied))
}

/** Copies a master with all of its layouts and its theme, for use in `presentation`. */
export function copyMaster(
  master: MasterSlide,
  presentation: CPresentation | undefined = master.presentation,
): MasterSlide {
  return runWithoutHistory(() => {
    const props = copyProps(master)
    props.theme = master.theme && new CDrawingTheme(master.theme.props)
    const copy = copyContent(master, new MasterSlide(presentation, props), new Map())
    const layouts = master.layouts.map(layout => copyLayout(layout))
    masterLayouts.insert(copy, 0, layouts)
    return copy
  })
}
