import { getTableAtCursor } from '../blocks/property-queries'
import type { CBlockContainer } from '../blocks/block-container'
import { colorValueOf, type ColorValue } from '../blocks/text-properties'
import { borderColor, shadingColor } from '../text/drawing/text-colors'
import type { Jc } from '../text/props/paragraph-props'
import type { CBorder } from '../text/props/shading-border-measure'
import type { CTableProps } from '../text/props/table-props'
import type { CStyleCollection } from '../text/styles/style-collection'
import { borderWidth } from './cell-edges'
import { getCellLines, type CellLine } from './cell-lines'
import { canMergeCells, canSplitCells } from './merge-and-split'
import { targetCells } from './selected-cells'
import { Table } from './table'
import { getCellProps, getRowProps, getTableProps } from './table-formatting'
import type { CTableLook } from './table-look'
import { floatingAlignments } from './table-properties'

/** Properties of the innermost table around the cursor. */
export interface TableFormat {
  readonly styleName: string | undefined
  readonly look: Readonly<CTableLook>
  readonly props: Readonly<CTableProps>
  readonly canMerge: boolean
  readonly canSplit: boolean
  /** Whether at least the first row is repeated at the top of each page. */
  readonly repeatsHeading: boolean
  /** Background colour of the first selected cell. */
  readonly background: ColorValue
  readonly hasTextAround: boolean
  /** Horizontal alignment. Undefined for a floating table that has a position instead. */
  readonly alignment: Jc | undefined
}

/** Lines of the selected cells. */
export interface TableLinesFormat {
  /**
   * For each kind of line that the selected cells have, whether all of its lines are visible. Undefined if only some
   * are.
   */
  readonly drawn: ReadonlyMap<CellLine, boolean | undefined>
  /** Colour and width, in mm, of the first visible line. */
  readonly first: { readonly color: ColorValue; readonly width: number } | undefined
}

function alignmentOf(table: Table): Jc | undefined {
  if (table.isInline) return getTableProps(table).Jc
  const { Align: isAligned, Value: alignment } = table.positionH
  return isAligned ? floatingAlignments.find(([, at]) => at === alignment)?.[0] : undefined
}

/** Returns the properties of the table around the cursor, or undefined if the cursor isn't in a table. */
export function getTableFormat(text: CBlockContainer, styles: CStyleCollection): TableFormat | undefined {
  const table = getTableAtCursor(text)
  if (!(table instanceof Table)) return undefined
  const [cell] = targetCells(table)
  return {
    styleName: styles.get(table.styleId)?.props.Name,
    look: table.look,
    props: getTableProps(table),
    canMerge: canMergeCells(table),
    canSplit: canSplitCells(table),
    repeatsHeading: table.rows[0] !== undefined && getRowProps(table.rows[0]).TableHeader === true,
    background: cell
      ? colorValueOf(shadingColor(getCellProps(cell).Shd, table.parent?.surroundings?.colorContext ?? {}))
      : null,
    hasTextAround: !table.isInline,
    alignment: alignmentOf(table),
  }
}

/** Returns the lines of the selected cells, or undefined if the cursor isn't in a table. */
export function getTableLines(text: CBlockContainer): TableLinesFormat | undefined {
  const table = getTableAtCursor(text)
  if (!(table instanceof Table)) return undefined
  const lines = getCellLines(table)
  const first = [...lines.values()].flat().find(({ hasLine }) => hasLine)
  const isDrawn = (borders: readonly Readonly<CBorder>[]): boolean | undefined => {
    const isAny = borders.some(({ hasLine }) => hasLine)
    return isAny === borders.every(({ hasLine }) => hasLine) ? isAny : undefined
  }
  return {
    drawn: new Map(Array.from(lines, ([line, borders]) => [line, isDrawn(borders)])),
    first: first && {
      color: colorValueOf(borderColor(first, table.parent?.surroundings?.colorContext ?? {})),
      width: borderWidth(first),
    },
  }
}
