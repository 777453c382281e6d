import { targetCells } from '../../../../word/tables/selected-cells'
import { setTableProperty, type TableProperty, type TablePropertyValue } from '../../../../word/tables/table-properties'
import { setRowHeight } from '../../../../word/tables/table-sizes'
import { nonVisualFields } from '../../objects/drawing-props'
import { CTableFrame } from '../../objects/table-frame'
import type { FillBox } from '../../../graphics/renderer-base'
import { runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { sortDrawingsByKind } from '../selection/drawings-by-kind'
import { getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { getTextTargetDrawing } from '../text/text-target'
import { copyFrame } from '../tracks/box-track'
import { writeFrame } from './written-frame'

/** Changes to a table and its frame. Missing properties stay as they are. */
interface TableFrameProps {
  readonly caption?: string
  readonly description?: string
  readonly name?: string
  /** Height of the selected rows, or of all rows, in mm. */
  readonly rowHeight?: number
  /** Position and width in mm. The height results from the rows. */
  readonly box?: Partial<Omit<FillBox, 'height'>>
  /** Properties of the selected cells, or of the whole table. */
  readonly properties?: { readonly [Name in TableProperty]?: TablePropertyValue }
}

/** Smallest row height, in mm. */
const leastHeight = 1

/**
 * Changes the only selected table, as one undo step. While its text is edited, only the selected cells are changed.
 * Returns false if there is no such table, if it is protected, or if its lock isn't granted immediately.
 */
export function setTableFrameProps(controller: GraphicObjectsController, props: TableFrameProps): boolean {
  const [frame, ...others] = sortDrawingsByKind(getSelectedDrawings(controller)).tableFrames
  if (!(frame instanceof CTableFrame) || others.length > 0 || isObjectProtected(controller)) return false
  const isWrittenIn = getTextTargetDrawing(controller) === frame
  const change = (): void => applyProps(frame, props, isWrittenIn)
  return runSelectionCommand(controller, change, { description: DrawingAction.ChangeProperties }) === true
}

function applyProps(frame: CTableFrame, props: TableFrameProps, isWrittenIn: boolean): void {
  const { caption, description, name, rowHeight, box, properties = {} } = props
  const common = frame.props.nonVisual.cNvPr.copy()
  common.title = caption ?? common.title
  common.descr = description ?? common.descr
  common.name = name ?? common.name
  nonVisualFields.cNvPr.set(frame, common)

  const { table } = frame
  if (table) {
    const { applyToAll } = table
    table.applyToAll ||= !isWrittenIn
    try {
      for (const [property, value] of Object.entries(properties)) {
        setTableProperty(table, property as TableProperty, value)
      }
      if (rowHeight !== undefined) {
        for (const row of new Set(targetCells(table).map(cell => cell.row))) {
          if (row) setRowHeight(row, Math.max(rowHeight, leastHeight))
        }
      }
    } finally {
      table.applyToAll = applyToAll
    }
  }
  if (!box) return
  const { x = frame.x, y = frame.y, width = frame.extX } = box
  writeFrame(frame, { ...copyFrame(frame), x, y, extX: width })
}
