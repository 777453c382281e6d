import {
  changeDrawnTable,
  findTextWithTable,
  type TableStep,
} from '../../../common/drawing/control/commands/table-changes'
import type { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import type { FillBox } from '../../../common/graphics/renderer-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { moveCursorToStart } from '../../../word/blocks/container-cursor'
import { Table } from '../../../word/tables/table'
import { pageLook } from '../../../word/tables/table-look'
import { CTableProps, TableLayout } from '../../../word/text/props/table-props'
import { runAction } from '../actions'
import { defaultTableStyle } from '../default-table-style'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import type { PageSize } from '../slide-page'
import { createFrameOf, fitHeight } from '../table-frames'
import { findFreePlaceholder, moveBesideEarlier, placeObject, selectPlaced, vacatePlaceholder } from './place-objects'

/** Row height of a new, empty table, in mm. */
const rowHeight = 7.478_268_771_701_388

/**
 * Creates a table in a frame that is not on a page yet. It has the position and width of `box`, or else is in the upper
 * part of the slide.
 */
export function createTableFrame(
  columns: number,
  rows: number,
  slide: PageSize,
  styleId?: string,
  box?: FillBox,
): CTableFrame {
  const width = box?.width ?? (slide.width * 2) / 3
  const { x, y } = box ?? { x: (slide.width - width) / 2, y: slide.height / 5 }
  const table = runWithoutHistory(() => {
    const grid = Array.from({ length: columns }, () => width / columns)
    const created = new Table(undefined, { columns, rows, grid, presentation: true })
    created.pr = new CTableProps({ TableLayout: TableLayout.Fixed }).share()
    created.look = pageLook
    created.styleId = styleId
    return created
  })
  return createFrameOf(table, { x, y, width, height: rowHeight * rows })
}

/**
 * Inserts a table, which fills an empty placeholder if there is a suitable one, and is beside earlier tables otherwise.
 * The cursor is placed in its first cell.
 */
export function insertTable(
  presentation: CPresentation,
  columns: number,
  rows: number,
  styleOf: () => string | undefined = () => undefined,
): boolean {
  const { currentPage: page } = presentation
  if (!page) return false
  return runAction(presentation, SlideAction.InsertTable, () => {
    presentation.focus = 'slide'
    const placeholder = findFreePlaceholder(page, 'table')
    const place = placeholder && vacatePlaceholder(page, placeholder)
    const style = styleOf() ?? defaultTableStyle(presentation)
    const frame = createTableFrame(columns, rows, page.size, style, place?.box)
    placeObject(page, frame, place ?? {})
    moveBesideEarlier(page, [frame])
    fitHeight(frame, page.size.height)
    const drawings = drawingsOn(page)
    selectPlaced(drawings, [frame])
    moveCursorToStart(frame.content)
    drawings.controller.activeText = frame
  })
}

/** Returns the text that contains the table to which commands apply, or undefined if there is none. */
export function findTableText({ currentDrawings }: CPresentation): CBlockContainer | undefined {
  return currentDrawings && findTextWithTable(currentDrawings.controller)
}

/** Changes the table to which commands apply, in one undo step. See `changeDrawnTable`. */
export function changeTable({ currentDrawings }: CPresentation, step: TableStep, { selectsAll = false } = {}): boolean {
  if (!currentDrawings) return false
  return changeDrawnTable(currentDrawings.controller, step, { selectsAll, description: SlideAction.ChangeTable })
}
