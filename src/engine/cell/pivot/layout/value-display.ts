/** Calculates values that are shown as percentages, differences, running totals or ranks. */
import { CellValue, emptyValue } from '../../model/cells/cell-value'
import { BaseItem, DataConsolidateFunction, ShowDataAs, valuesField } from '../table/pivot-codes'
import type { PivotDataField, PivotTable } from '../table/pivot-table'
import type { AxisLine } from './axis-items'
import type { AxisNodes } from './axis-nodes'
import { linePaths } from './line-paths'
import { type LineValue, plainValue } from './plain-value'
import type { PivotLayout } from './update-layout'
import { compared, divide, errorOf, ranks, runningTotals, subtract, type Value } from './value-arithmetic'

type Display = (row: number, column: number) => Value

const total = { node: 0, code: undefined }

/** Returns a function that calculates the shown values of a data field whose `showDataAs` isn't `normal`. */
export function displayOf(table: Readonly<PivotTable>, layout: PivotLayout, dataField: number): Display {
  const field = table.dataFields![dataField]!
  const { rows, columns } = layout
  const plain = (row: number, column: number): Value => plainValue(layout, dataField, rows[row]!, columns[column]!)
  const rowTotal = (row: number): Value => plainValue(layout, dataField, rows[row]!, total)
  const columnTotal = (column: number): Value => plainValue(layout, dataField, total, columns[column]!)
  const grandTotal = (): Value => plainValue(layout, dataField, total, total)
  switch (field.showDataAs) {
    case ShowDataAs.percentOfRow:
      return (row, column) => divide(plain(row, column), rowTotal(row))
    case ShowDataAs.percentOfCol:
      return (row, column) => divide(plain(row, column), columnTotal(column))
    case ShowDataAs.percentOfTotal:
      return (row, column) => divide(plain(row, column), grandTotal())
    case ShowDataAs.index:
      return (row, column) =>
        divide(divide(plain(row, column), columnTotal(column)), divide(rowTotal(row), grandTotal()))
    case ShowDataAs.percentOfParentRow:
      return (row, column) =>
        divide(
          plain(row, column),
          plainValue(layout, dataField, parentOf(rows[row]!, layout.tree.rows), columns[column]!),
        )
    case ShowDataAs.percentOfParentCol:
      return (row, column) =>
        divide(
          plain(row, column),
          plainValue(layout, dataField, rows[row]!, parentOf(columns[column]!, layout.tree.columns)),
        )
    default:
      return new BaseFieldDisplay(table, layout, dataField, field, plain).display
  }
}

function parentOf({ node = 0, code }: AxisLine, nodes: AxisNodes): LineValue {
  return { node: Math.max(0, nodes.parents[node]!), code }
}

/** All items of the base field that a line is compared with, including its own, in display order. */
interface Siblings {
  /** Index among the siblings for each item of the base field. */
  readonly indexes: ReadonlyMap<number, number>
  readonly lines: readonly LineValue[]
  /** Running totals or ranks of all items, by the index on the other axis. */
  readonly results: Map<number, readonly Value[]>
}

/** Calculates values that depend on other items of a base field, such as differences and ranks. */
class BaseFieldDisplay {
  private readonly table: Readonly<PivotTable>
  private readonly layout: PivotLayout
  private readonly dataField: number
  private readonly field: Readonly<PivotDataField>
  private readonly plain: Display
  private readonly areRows: boolean
  /** Fields of the axis that has the base field. */
  private readonly fields: readonly number[]
  private readonly lines: readonly AxisLine[]
  private readonly nodes: AxisNodes
  /** Level of the base field among all fields of its axis. */
  private readonly level: number
  /** Level of the base field without the data fields. */
  private readonly nodeLevel: number
  private readonly paths: readonly (readonly number[])[]
  /** Items of the base field in display order, by the path of the items around them. */
  private readonly listed = new Map<string, Set<number>>()
  /** Siblings by function and path, without the item of the base field. */
  private readonly siblings = new Map<string, Siblings>()

  constructor(
    table: Readonly<PivotTable>,
    layout: PivotLayout,
    dataField: number,
    field: Readonly<PivotDataField>,
    plain: Display,
  ) {
    const { rowFields = [], colFields = [] } = table
    const { baseField = -1 } = field
    this.table = table
    this.layout = layout
    this.dataField = dataField
    this.field = field
    this.plain = plain
    this.areRows = rowFields.includes(baseField)
    this.fields = this.areRows ? rowFields : colFields
    this.lines = this.areRows ? layout.rows : layout.columns
    this.nodes = this.areRows ? layout.tree.rows : layout.tree.columns
    this.level = this.fields.indexOf(baseField)
    this.nodeLevel = this.nodes.fields.indexOf(baseField)
    this.paths = linePaths(this.lines)
    this.paths.forEach((path, index) => {
      const item = path[this.level]
      if (item === undefined || this.lines[index]!.type === DataConsolidateFunction.grand) return
      const around = path.slice(0, this.level).join()
      const items = this.listed.get(around) ?? new Set()
      this.listed.set(around, items.add(item))
    })
  }

  readonly display: Display = (row, column) => {
    const { areRows, level, field } = this
    if (level < 0) return errorOf('na')
    const along = areRows ? row : column
    if (this.lines[along]!.type === DataConsolidateFunction.grand || this.paths[along]!.length <= level)
      return emptyValue
    if (field.showDataAs === ShowDataAs.percentOfParent) return divide(this.plain(row, column), this.above(row, column))
    const { baseItem } = field
    const isNeighbour = baseItem === BaseItem.previous || baseItem === BaseItem.next
    switch (field.showDataAs) {
      case ShowDataAs.difference:
      case ShowDataAs.percent:
      case ShowDataAs.percentDiff:
        return isNeighbour ? this.besideNeighbour(row, column) : this.besideBaseItem(row, column)
      default:
        return this.ofSiblings(row, column)
    }
  }

  /** Returns the total of the base field's item that contains the cell. */
  private above(row: number, column: number): Value {
    const { rows, columns, tree } = this.layout
    const cut = (line: AxisLine, nodes: AxisNodes): LineValue => {
      let { node = 0 } = line
      while (nodes.levels[node]! > this.nodeLevel + 1) node = nodes.parents[node]!
      return { node, code: line.code }
    }
    return this.areRows
      ? plainValue(this.layout, this.dataField, cut(rows[row]!, tree.rows), columns[column]!)
      : plainValue(this.layout, this.dataField, rows[row]!, cut(columns[column]!, tree.columns))
  }

  private compare(value: Value, base: Value): CellValue {
    const { showDataAs } = this.field
    if (showDataAs === ShowDataAs.difference) return subtract(value, base)
    if (showDataAs === ShowDataAs.percent) return compared(value, base, (number, other) => number / other)
    return compared(value, base, (number, other) => (number - other) / other)
  }

  /** Result for the base item itself, and for a line without the neighbour that it would be compared with. */
  private get ofItself(): CellValue {
    return this.field.showDataAs === ShowDataAs.percent ? CellValue.number(1) : emptyValue
  }

  private besideNeighbour(row: number, column: number): Value {
    const [along, across] = this.areRows ? [row, column] : [column, row]
    const { indexes, lines } = this.siblingsOf(along)
    const step = this.field.baseItem === BaseItem.previous ? -1 : 1
    const other = lines[indexes.get(this.paths[along]![this.level]!)! + step]
    return other ? this.compare(this.plain(row, column), this.valueOf(other, across)) : this.ofItself
  }

  private besideBaseItem(row: number, column: number): Value {
    const { level, field, table } = this
    const { baseField = -1, baseItem = 0 } = field
    const [along, across] = this.areRows ? [row, column] : [column, row]
    const path = this.paths[along]!
    const isKnown = table.pivotFields?.[baseField]?.items?.[baseItem]?.x !== undefined
    if (!isKnown || path[level] === baseItem) return this.ofItself
    const base = { node: this.nodeOf(path.with(level, baseItem)), code: this.lines[along]!.code }
    return this.compare(this.plain(row, column), this.valueOf(base, across))
  }

  /** Returns the node of a path of items, or undefined if no record has all of them. */
  private nodeOf(path: readonly number[]): number | undefined {
    const { fields, table, nodes } = this
    return nodes.find(
      path.flatMap((item, level) => {
        const field = fields[level]!
        return field === valuesField ? [] : (table.pivotFields?.[field]?.items?.[item]?.x ?? -1)
      }),
    )
  }

  /** Returns the value of a line on the axis of the base field. `across` is the index on the other axis. */
  private valueOf(line: LineValue, across: number): Value {
    const { layout, dataField } = this
    return this.areRows
      ? plainValue(layout, dataField, line, layout.columns[across]!)
      : plainValue(layout, dataField, layout.rows[across]!, line)
  }

  /**
   * Returns the siblings of a line. They don't depend on which items are collapsed, because a collapsed item hides
   * lines or has a line of another type.
   */
  private siblingsOf(along: number): Siblings {
    const { level, fields, table, lines, paths } = this
    const { code } = lines[along]!
    const path = paths[along]!
    const key = [code, ...path.with(level, -1)].join()
    let siblings = this.siblings.get(key)
    if (!siblings) {
      const inner = fields.slice(level + 1, path.length).filter(field => field !== valuesField)
      const showsAll = inner.every(field => table.pivotFields?.[field]?.showAll)
      const found = Array.from(this.listed.get(path.slice(0, level).join()) ?? [], item => {
        return { item, node: this.nodeOf(path.with(level, item)) }
      }).filter(({ node }) => node !== undefined || showsAll)
      siblings = {
        indexes: new Map(found.map(({ item }, index) => [item, index])),
        lines: found.map(({ node }) => ({ node, code })),
        results: new Map(),
      }
      this.siblings.set(key, siblings)
    }
    return siblings
  }

  /** Returns the total of all items of the base field, or null for lines with members inside these items. */
  private whole(along: number, across: number): CellValue | null {
    if (this.paths[along]!.length > this.level + 1) return null
    return this.valueOf(parentOf(this.lines[along]!, this.nodes), across) ?? emptyValue
  }

  private ofSiblings(row: number, column: number): Value {
    const { showDataAs } = this.field
    const [along, across] = this.areRows ? [row, column] : [column, row]
    const { indexes, lines, results } = this.siblingsOf(along)
    let values = results.get(across)
    if (!values) {
      const plain = lines.map(line => this.valueOf(line, across))
      const isAscending = showDataAs === ShowDataAs.rankAscending
      const whole = showDataAs === ShowDataAs.percentOfRunningTotal ? this.whole(along, across) : undefined
      values =
        isAscending || showDataAs === ShowDataAs.rankDescending
          ? ranks(plain, isAscending)
          : runningTotals(plain, whole)
      results.set(across, values)
    }
    return values[indexes.get(this.paths[along]![this.level]!)!]
  }
}
