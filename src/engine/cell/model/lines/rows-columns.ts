import { bool, double, int32, record } from '../../../common/base/records/records'
import type { CellFormat } from '../../format/cell-format'
import type { FormatHolder } from '../../format/style-manager'

/** What a row is besides its format; undo keeps it as it was before and after a change. */
export class RowProps extends record(
  {
    /** In points. Without one the sheet's default height holds. */
    height: double,
    /** The height does not follow the row's contents. */
    customHeight: bool.default(false),
    hidden: bool.default(false),
    /** The outline group that ends at the row is closed. */
    collapsed: bool.default(false),
    /** 0 to 7. */
    outlineLevel: int32.default(0),
  },
  'flags',
) {}

/** The same for a column. */
export class ColumnProps extends record(
  {
    /** In characters of the default font. */
    width: double,
    customWidth: bool.default(false),
    /** The width was fitted to the contents. */
    bestFit: bool.default(false),
    hidden: bool.default(false),
    collapsed: bool.default(false),
    outlineLevel: int32.default(0),
  },
  'flags',
) {}

/** One row of a sheet, or what holds for all its rows. A `RowStore` has them packed: what was changed is put back there. */
export class SheetRow implements FormatHolder {
  index: number
  format: CellFormat | undefined
  height: number | undefined
  /** In points: the height that came with the file, unless it was custom. The row keeps it as long as its text fits. */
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

  /** Apart from the format. */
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

  /** Of what holds for all rows: the first record of one of them. The default height belongs to no row, a custom one to each. */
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

/** One column of a sheet, or what holds for all its columns. */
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

  /** Apart from the format. */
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

  /** Like a column without a record, except for its place. */
  isEmpty(): boolean {
    return this.format === undefined && this.getProps().isEqual(emptyColumn)
  }
}

const emptyColumn = new SheetColumn(0).getProps().share()
