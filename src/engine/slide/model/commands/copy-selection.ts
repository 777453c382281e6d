import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { copyMembers } from '../../../common/drawing/control/commands/grouping'
import { fromBackToFront, getSelectedDrawings } from '../../../common/drawing/control/selection/selection'
import {
  getEditedText,
  getTextTargetContent,
  getTextTargetDrawing,
} from '../../../common/drawing/control/text/text-target'
import { tieCopies } from '../../../common/drawing/objects/shape/connector-ties'
import { nonVisualFields } from '../../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { copySelected } from '../../../word/blocks/container-copy'
import type { CSelectedFragment } from '../../../word/blocks/selected-fragment'
import { targetsWholeCells } from '../../../word/tables/selected-cells'
import { copyTable } from '../../../word/tables/table-content'
import { getTargetPages } from '../current-page'
import { placeholderOf } from '../placeholders'
import type { CPresentation } from '../presentation'
import { Slide } from '../slide'
import type { PageSize } from '../slide-page'
import { createFrameOf } from '../table-frames'

/** Copied content: either text, drawings or slides. */
export interface PresentationSelectedContent {
  /** Size of the slides, in mm. */
  readonly size: PageSize
  readonly text?: CSelectedFragment | undefined
  /**
   * Copies of the drawings. They are on no page, and have the colours and fonts of the page on which they are pasted.
   */
  readonly drawings: readonly GraphicObjectBase[]
  /**
   * The drawings on the page that were copied. Only they can be drawn as on the page, because their copies find neither
   * theme nor table styles.
   */
  readonly originals: readonly GraphicObjectBase[]
  /** Whether only the selected cells of a table were copied. */
  readonly isOfCells?: boolean
  /** The slides themselves, not copies of them. */
  readonly slides: readonly Slide[]
}

/** Copies the selected slides if their list has the focus, else the selected text, cells or drawings. */
export function copySelection(presentation: CPresentation): PresentationSelectedContent {
  const { size, focus, isMasterView, currentDrawings } = presentation
  if (focus === 'thumbnails') {
    const slides = isMasterView ? [] : getTargetPages(presentation).filter(page => page instanceof Slide)
    return { size, drawings: [], originals: [], slides }
  }
  if (!currentDrawings) return { size, drawings: [], originals: [], slides: [] }
  const { controller } = currentDrawings
  return runWithoutHistory(() => {
    const target = getTextTargetDrawing(controller)
    const cells = target instanceof CTableFrame ? copyCells(target) : undefined
    if (target && cells) return { size, drawings: [cells], originals: [target], isOfCells: true, slides: [] }
    const edited = getEditedText(controller) && getTextTargetContent(controller)
    if (edited) {
      const text = copySelected(edited)
      // The copies find their styles and theme through their parent.
      for (const { element } of text.elements) element.parent ??= edited
      return { size, text, drawings: [], originals: [], slides: [] }
    }
    const { activeGroup } = controller
    const originals = fromBackToFront(controller, getSelectedDrawings(controller))
    const drawings = activeGroup ? copyMembers(originals) : copyDrawingsFor(originals)
    return { size, drawings, originals: [...originals], slides: [] }
  })
}

/** Copies the selected cells as a table. Returns undefined if text within a cell is selected instead. */
function copyCells({ table, x, y, extX: width, extY: height }: CTableFrame): CTableFrame | undefined {
  if (!table || !targetsWholeCells(table)) return undefined
  const part = copyTable(table, { isSelectedOnly: true })
  return part && createFrameOf(part, { x, y, width, height })
}

/**
 * Copies drawings for use on other pages. Copied placeholders become ordinary drawings with the formatting from their
 * layout.
 */
function copyDrawingsFor(drawings: readonly GraphicObjectBase[]): readonly GraphicObjectBase[] {
  const idMap = new Map<string, GraphicObjectBase>()
  const copies = drawings.map(drawing => {
    drawing.recalculate()
    if (!placeholderOf(drawing)) return drawing.copy({ idMap })
    const copy = drawing.copy({ idMap, bakeFormatting: true, followsTheme: true })
    const nvPr = Object.assign(copy.props.nonVisual.nvPr.copy(), { ph: undefined })
    nonVisualFields.nvPr.put(copy, nvPr.share())
    return copy
  })
  tieCopies(idMap)
  return copies
}
