/** Commands for moving through a file: pages, zoom and outline. */
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { CoveredEdges } from '../../common/page/covered-edges'
import { HandTool } from '../../common/page/hand-tool'
import { setFixedZoom, zoomToFit } from '../../common/page/page-zoom'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import type { OutlineEntry } from '../../word/editor/selection-commands'
import { selectAll } from '../../common/drawing/control/selection/selection'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { selectAllInActive } from '../document/active-object'
import type { PdfOutlineEntry } from '../module/rendering-module'
import { PdfEditor } from './pdf-editor'

/**
 * Returns the headings that saving keeps: those of deleted pages only if there are remaining headings below them.
 * `pageIndexes` has the origin indexes of the remaining pages.
 */
function remainingHeadings(
  outline: readonly PdfOutlineEntry[],
  pageIndexes: ReadonlyMap<number, number>,
): ReadonlySet<PdfOutlineEntry> {
  const remaining = new Set<PdfOutlineEntry>()
  let nextLevel = 0
  for (const heading of outline.toReversed()) {
    const { destination, level } = heading
    if (destination && !pageIndexes.has(destination.page) && nextLevel <= level) continue
    remaining.add(heading)
    nextLevel = level
  }
  return remaining
}

const viewCommands = {
  /** Sets the zoom. A factor of 1 is 100 %. */
  zyl_setZoom(editor: PdfEditor, factor: number): void {
    if (editor.page && Number.isFinite(factor)) setFixedZoom(editor.page, factor)
  },

  zyl_zoomToFitWidth(editor: PdfEditor): void {
    const { page } = editor
    if (page) zoomToFit(page, ZoomFitMode.Width)
  },

  zyl_zoomToFitPage(editor: PdfEditor): void {
    const { page } = editor
    if (page) zoomToFit(page, ZoomFitMode.Page)
  },

  /** Shows the top of a page. The first page has the index 0. */
  zyl_goToPage(editor: PdfEditor, index: number): void {
    const { viewer } = editor
    viewer.goTo({ page: index })
  },

  /** Sets which parts of the view a panel covers. The selection is scrolled into the rest. */
  zyl_setCoveredEdges(editor: PdfEditor, edges: CoveredEdges): void {
    editor.page?.coverEdges(edges)
  },

  /** Sets whether dragging with a mouse moves the pages instead of selecting text. */
  zyl_setHandTool(editor: PdfEditor, isOn: boolean): void {
    const { page } = editor
    if (page) page.handTool = isOn ? new HandTool(page) : undefined
  },

  /** Returns the outline of the file without the headings of deleted pages, and with the current heading marked. */
  zyl_getOutline(editor: PdfEditor): readonly OutlineEntry[] {
    const { viewer } = editor
    const { outline, currentPage, file } = viewer
    const pageIndexes = file?.placesOfPages
    const remaining = pageIndexes ? remainingHeadings(outline, pageIndexes) : new Set(outline)
    const pages = outline.map(({ destination }) => (destination && pageIndexes?.get(destination.page)) ?? -1)
    // If pages were moved, they can be in a different order than their headings.
    const nearest = pages.reduce((best, page) => (page <= currentPage ? Math.max(best, page) : best), -1)
    const current = nearest < 0 ? -1 : pages.lastIndexOf(nearest)
    return outline.flatMap((heading, index) => {
      const { title, level } = heading
      return remaining.has(heading) ? { id: String(index), text: title, level, isCurrent: index === current } : []
    })
  },

  zyl_goToHeading(editor: PdfEditor, id: string): void {
    const { viewer } = editor
    const destination = viewer.outline[Number(id)]?.destination
    if (destination) viewer.followDestination(destination)
  },

  /** Opens a protected file with a password. If the password is wrong, it is requested again. */
  zyl_openWithPassword(editor: PdfEditor, password: string): void {
    const { viewer } = editor
    viewer.openWithPassword(password)
  },

  /** Whether the cursor is in a text on a page. */
  isWriting: (editor: PdfEditor): boolean =>
    (getEditedText(editor.drawings) ?? editor.document.active.current?.input) !== undefined,

  /** Selects everything in the active object, or the text of all pages as soon as it is read. */
  zyl_selectAll(editor: PdfEditor): void {
    const { document, viewer, page } = editor
    const showMenu = (): void => page?.touch?.showNextMenu()
    if (getEditedText(editor.drawings)) {
      selectAll(editor.drawings)
      return showMenu()
    }
    if (selectAllInActive(document)) return editor.isWriting() ? showMenu() : undefined
    viewer.whenAllRead(() => {
      viewer.file?.selectAll()
      if (viewer.file?.hasSelection) showMenu()
    })
  },
}

registerCommands(PdfEditor, 'none', viewCommands)
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof viewCommands> {}
}
