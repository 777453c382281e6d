/*
 * Connects the rulers to a slide view in both directions. The state is read from the current page,
 * its table and the text being edited, and changes made on the rulers go back through the target
 * to the editor or the table. Guides and redraws are only marked here, for the slide's overlay and
 * the host's frames to pick up.
 */
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { PageRulers } from '../../common/page/page-rulers'
import { applyIndents, applyTab, readTextRuler, shiftedTable } from '../../common/page/text-ruler'
import { RULER_OBJECT_TYPE_PARAGRAPH } from '../../common/rulers/ruler-kinds'
import type { IndentChange, RulerState, RulerTab, RulerTarget } from '../../common/rulers/ruler-target'
import type { TableMarkup } from '../../word/tables/table-markup'
import { drawingsOn } from '../model/slide-drawings'
import type { SlideView } from './slide-view'

/** Applies changes on the rulers to the text with the cursor. A slide has no margins, columns or headers. */
class SlideRulerTarget implements RulerTarget {
  private readonly slide: SlideView

  constructor(slide: SlideView) {
    this.slide = slide
  }

  setIndents(indents: IndentChange): void {
    this.slide.host.editor.formatTexts(text => applyIndents(text, indents))
  }

  changeTab(before: RulerTab | undefined, after: RulerTab | undefined): void {
    this.slide.host.editor.formatTexts(text => applyTab(text, before, after))
  }

  setTable(table: TableMarkup): void {
    // Takes back the shift by 1 with which `findState` passes the table to the rulers. Both shifts
    // must stay opposite.
    this.slide.table.changeTable(shiftedTable(table, -1))
  }

  setEdges(): void {}
  setColumns(): void {}
  setHeaderFooter(): void {}
  openSettings(): void {}
}

/** Rulers above and beside the slide. They are only shown if the screen has room for them. */
export class SlideRulers extends PageRulers {
  readonly target: RulerTarget
  private readonly slide: SlideView

  constructor(slide: SlideView, main: HTMLElement) {
    super(main, slide.view)
    this.slide = slide
    this.target = new SlideRulerTarget(slide)
  }

  get zoom(): number {
    // The view has its zoom in percent, so 150 becomes 1.5.
    return this.slide.zoom / 100
  }

  protected findState(): RulerState | undefined {
    const { page, table, host } = this.slide
    if (!page) return undefined
    const { width, height } = page.size
    const { controller } = drawingsOn(page)
    // While the notes, thumbnails or animations have the focus, no text is read. The rulers then
    // get the full slide width, without indents or tabs.
    const text = host.editor.presentation.focus === 'slide' ? getTextTargetContent(controller) : undefined
    const { ruler } = table
    return {
      page: 0,
      width,
      height,
      isWithoutMargins: true,
      edges: { left: 0, top: 0, right: width, bottom: height },
      context: ruler
        ? { ...ruler, table: shiftedTable(ruler.table, 1) }
        : { kind: RULER_OBJECT_TYPE_PARAGRAPH, paragraph: undefined },
      ...(text
        ? readTextRuler(text, { x: 0, xLimit: width })
        : { text: { left: 0, right: width }, indents: undefined, tabs: [] }),
    }
  }

  cornerOfPage(): { readonly x: number; readonly y: number } {
    // The scroll offset is already subtracted here: a corner at 40 with a scroll of 15 gives 25.
    return this.slide.pageBox
  }

  showGuide(direction: 'horizontal' | 'vertical', position: number | undefined): void {
    // Without a position, the guide is removed. The overlay must be marked in both cases, or the
    // old line would stay visible.
    this.slide.guide = position === undefined ? undefined : { direction, position }
    this.slide.mark('overlay')
  }

  dragStarted(): void {
    this.slide.host.editor.input.acceptComposed()
  }

  protected redraw(): void {
    // The slide keeps its own set of marked steps, but 'rulers' isn't one of them, so it is marked
    // on the host's frames directly.
    this.slide.mark('overlay')
    this.slide.host.frames.mark('rulers')
  }
}
