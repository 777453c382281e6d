import { runSelectionCommand } from '../../../common/drawing/control/command-protocol'
import { removeSelectedDrawings } from '../../../common/drawing/control/remove-drawings'
import { getSelectedDrawings } from '../../../common/drawing/control/selection'
import { getEditedText, selectionLevel } from '../../../common/drawing/control/text-target'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import type { FillBox } from '../../../common/graphics/renderer-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { moveCursorToStart } from '../../../word/blocks/container-cursor'
import { getTableAtCursor } from '../../../word/blocks/property-queries'
import { Table } from '../../../word/tables/table'
import { CTableLook } from '../../../word/tables/table-look'
import { CTableProps, TableLayout } from '../../../word/text/props/table-props'
import { runAction } from '../actions'
import { defaultTableStyle } from '../default-table-style'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import type { PageSize } from '../slide-page'
import { createFrameOf } from '../table-frames'
import { findFreePlaceholder, placeObject, selectPlaced, takePlaceOf } from './place-objects'

/** Of a new table with empty cells, in mm. */
const rowHeight = 7.478_268_771_701_388

const newLook = new CTableLook({
  FirstRow: true,
  BandedRows: true,
  FirstColumn: false,
  LastColumn: false,
  LastRow: false,
  BandedColumns: false,
}).share()

/** A new table in its frame, which stands nowhere yet: in the upper part of the slide, or where and as wide as `box` says. */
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
    created.look = newLook
    created.styleId = styleId
    return created
  })
  return createFrameOf(table, { x, y, width, height: rowHeight * rows })
}

/** A table fills an empty placeholder, if there is one for it. The cursor stands in its first cell. */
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
    const held = findFreePlaceholder(page, 'table')
    const place = held && takePlaceOf(page, held)
    const style = styleOf() ?? defaultTableStyle(presentation)
    const frame = createTableFrame(columns, rows, page.size, style, place?.box)
    placeObject(page, frame, place ?? {})
    const drawings = drawingsOn(page)
    selectPlaced(drawings, [frame])
    moveCursorToStart(frame.content)
    drawings.controller.activeText = frame
  })
}

/** The text that holds the table which commands are about: the one with the cursor, or the only selected one. */
export function findTableText(presentation: CPresentation): CBlockContainer | undefined {
  const { currentDrawings } = presentation
  if (!currentDrawings) return undefined
  const { controller } = currentDrawings
  const edited = getEditedText(controller)
  if (edited) return getTableAtCursor(edited) instanceof Table ? edited : undefined
  const [drawing, ...others] = getSelectedDrawings(controller)
  return drawing instanceof CTableFrame && drawing.table && others.length === 0 ? drawing.content : undefined
}

/**
 * One step about the table with the cursor. Where only its frame is selected, it is about the first cell, or with `selectsAll` about
 * all. A step that answers false leaves nothing of the table: the frame goes.
 */
export function changeTable(
  presentation: CPresentation,
  step: (table: Table, text: CBlockContainer) => unknown,
  { selectsAll = false } = {},
): boolean {
  const text = findTableText(presentation)
  const { controller } = presentation.currentDrawings ?? {}
  if (!text || !controller) return false
  const change = (): void => {
    const level = selectionLevel(controller)
    if (!level.activeText) {
      const [frame] = level.selectedDrawings
      moveCursorToStart(text)
      level.activeText = frame
      if (selectsAll) text.content[0]?.selectAll(1)
    }
    const table = getTableAtCursor(text)
    if (!(table instanceof Table)) return
    if (step(table, text) !== false && table.rows.length > 0) return
    level.activeText = undefined
    removeSelectedDrawings(controller)
  }
  return runSelectionCommand(controller, change, { description: SlideAction.ChangeTable }) === true
}
