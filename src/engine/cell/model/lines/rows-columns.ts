import { bool, double, int32, record } from '../../../common/base/records/records'
import type { CellFormat } from '../../format/cell-format'
import type { FormatHolder } from '../../format/style-manager'

/** Properties of a row except its format. Recorded before and after a change for undo. */
export class RowProps extends record(
  {
    /** Height in points. If it is undefined, the default height of the sheet applies. */
    height: double,
    /** Whether the height stays the same if the contents of the row change. */
    customHeight: bool.default(false),
    hidden: bool.default(false),
    /** Whether the outline group that has its button at this row is collapsed. */
    collapsed: bool.default(false),
    /** Depth of nested outline groups, from 0 to 7. */
    outlineLevel: int32.default(0),
  },
  'flags',
) {}

/** Properties of a column except its format. Recorded before and after a change for undo. */
export class ColumnProps extends record(
  {
    /** Width in characters of the default font. */
    width: double,
    customWidth: bool.default(false),
    /** Whether the width was fitted to the contents. */
    bestFit: bool.default(false),
    hidden: bool.default(false),
    collapsed: bool.default(false),
    outlineLevel: int32.default(0),
  },
  'flags',
) {}

/**
 * Row of a sheet, or the defaults for all rows. Rows are packed in a `RowStore`, so a changed object has to be stored
 * there again.
 */
export class SheetRow implements FormatHolder {
  index: number
  format: CellFormat | undefined
  height: number | undefined
  /**
   * Height from the file in points, unless it was a custom height. The row keeps this height as long as its text fits.
   */
  fileHeight: number | undefined
  customHeight = false
  hidden = false
  collapsed = false
  outlineLevel = 0

  constructor(index: number) {
    this.index = index
  }

  getProps(): RowProps {
    const { height, customHeight, hidden, collapsed, outlineLevel } = this
    return new RowProps({ height, customHeight, hidden, collapsed, outlineLevel })
  }

  /** Whether both rows have the same properties. The format is ignored. */
  isLike(other: SheetRow): boolean {
    return (
      this.height === other.height &&
      this.hidden === other.hidden &&
      this.customHeight === other.customHeight &&
      this.collapsed === other.collapsed &&
      this.outlineLevel === other.outlineLevel
    )
  }

  copyFor(index: number): SheetRow {
    return Object.assign(new SheetRow(index), this, { index })
  }

  /**
   * Creates a row from these defaults. It gets the height only if that is custom, because the default height isn't
   * stored in rows.
   */
  newRow(index: number): SheetRow {
    const row = this.copyFor(index)
    if (!this.customHeight) row.height = undefined
    return row
  }

  setProps(props: Readonly<RowProps>): void {
    this.height = props.height
    this.customHeight = props.customHeight ?? false
    this.hidden = props.hidden ?? false
    this.collapsed = props.collapsed ?? false
    this.outlineLevel = props.outlineLevel ?? 0
  }
}

/** Column of a sheet, or the defaults for all columns. */
export class SheetColumn implements FormatHolder {
  index: number
  format: CellFormat | undefined
  width: number | undefined
  customWidth = false
  bestFit = false
  hidden = false
  collapsed = false
  outlineLevel = 0

  constructor(index: number) {
    this.index = index
  }

  getProps(): ColumnProps {
    const { width, customWidth, bestFit, hidden, collapsed, outlineLevel } = this
    return new ColumnProps({ width, customWidth, bestFit, hidden, collapsed, outlineLevel })
  }

  /** Whether both columns have the same properties. The format is ignored. */
  isLike(other: SheetColumn): boolean {
    return this.getProps().isEqual(other.getProps())
  }

  setProps(props: Readonly<ColumnProps>): void {
    this.width = props.width
    this.customWidth = props.customWidth ?? false
    this.bestFit = props.bestFit ?? false
    this.hidden = props.hidden ?? false
    this.collapsed = props.collapsed ?? false
    this.outlineLevel = props.outlineLevel ?? 0
  }

  copyFor(index: number): SheetColumn {
    return Object.assign(new SheetColumn(index), this, { index })
  }

  /** Whether the column has no format and only default properties. */
  isEmpty(): boolean {
    return this.format === undefined && this.getProps().isEqual(emptyColumn)
  }
}

const emptyColumn = new SheetColumn(0).getProps().share()
