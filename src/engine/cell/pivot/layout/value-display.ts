/** Calculates values that are shown as percentages, differences, running totals or ranks. */
import { errorValue, type FormulaErrorKind } from '../../formula/error-value'
import { CellValueType } from '../../model/cells/cell-access'
import { CellValue, emptyValue } from '../../model/cells/cell-value'
import { BaseItem, DataConsolidateFunction, ShowDataAs, valuesField } from '../table/pivot-codes'
import type { PivotDataField, PivotTable } from '../table/pivot-table'
import { numberValue } from './aggregate'
import type { AxisLine } from './axis-items'
import type { AxisNodes } from './axis-nodes'
import { linePaths } from './line-paths'
import { type LineValue, plainValue } from './plain-value'
import type { PivotLayout } from './update-layout'

type Value = CellValue | undefined
type Display = (row: number, column: number) => Value

const errorOf = (kind: FormulaErrorKind): CellValue => CellValue.error(errorValue(kind).value)
const isError = (value: Value): value is CellValue => value?.type === CellValueType.Error
const isMissing = (value: Value): boolean => !value || value.type === CellValueType.Empty
/** Returns the number of a value, or 0 for texts and other values. */
const numberOf = (value: Value): number => (value?.type === CellValueType.Number ? (value.number ?? 0) : 0)

function divide(value: Value, by: Value): CellValue {
  if (isError(value)) return value
  if (isError(by)) return by
  return numberOf(by) === 0 ? errorOf('div') : numberValue(numberOf(value) / numberOf(by))
}

function subtract(value: Value, other: Value): CellValue {
  if (isError(value)) return value
  return isError(other) ? other : numberValue(numberOf(value) - numberOf(other))
}

/** Compares a value with a base value by `ratio`. Errors and missing values are handled first. */
function compared(value: Value, base: Value, ratio: (value: number, base: number) => number): CellValue {
  const noBase = isMissing(base) || isError(base)
  if (isError(base) && base.text === errorValue('na').value) return base
  if (isMissing(value)) return errorOf('nil')
  if (isError(value)) return value
  if (noBase) return emptyValue
  return numberOf(base) === 0 ? errorOf('div') : numberValue(ratio(numberOf(value), numberOf(base)))
}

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

/** Calculates values that depend on other items of a base field, such as differences and ranks. */
class BaseFieldDisplay {
  private readonly layout: PivotLayout
  private readonly dataField: number
  private readonly field: Readonly<PivotDataField>
  private readonly plain: Display
  private readonly areRows: boolean
  /** Level of the base field on its axis, or -1 if it is on neither axis. */
  private readonly level: number
  /** The same level if the data fields aren't counted. */
  private readonly nodeLevel: number
  private readonly paths: readonly (readonly number[])[]
  private readonly baseShared: number | undefined
  /** For each line, all lines that differ only in the item of the base field, in display order. */
  private readonly siblings: readonly (readonly number[])[]
  /** Results for a whole group of siblings, by its first line and the index on the other axis. */
  private readonly known = new Map<string, ReadonlyMap<number, Value>>()

  constructor(
    table: Readonly<PivotTable>,
    layout: PivotLayout,
    dataField: number,
    field: Readonly<PivotDataField>,
    plain: Display,
  ) {
    const { rowFields = [], colFields = [] } = table
    const { baseField = -1, baseItem = 0 } = field
    this.layout = layout
    this.dataField = dataField
    this.field = field
    this.plain = plain
    this.areRows = rowFields.includes(baseField)
    const fields = this.areRows ? rowFields : colFields
    this.level = fields.indexOf(baseField)
    this.nodeLevel = fields.filter(each => each !== valuesField).indexOf(baseField)
    this.baseShared = table.pivotFields?.[baseField]?.items?.[baseItem]?.x
    const lines = this.areRows ? layout.rows : layout.columns
    this.paths = linePaths(lines)
    const groups = new Map<string, number[]>()
    this.siblings = lines.map(({ type, dataField: ofLine }, place) => {
      const path = this.paths[place]!
      const key = [type, ofLine, ...path.map((member, at) => (at === this.level ? '' : member))].join()
      let group = groups.get(key)
      if (!group) groups.set(key, (group = []))
      group.push(place)
      return group
    })
  }

  readonly display: Display = (row, column) => {
    const { areRows, level, field, layout } = this
    if (level < 0) return errorOf('na')
    const along = areRows ? row : column
    const line = (areRows ? layout.rows : layout.columns)[along]!
    if (line.type === DataConsolidateFunction.grand || this.paths[along]!.length <= level) return emptyValue
    if (field.showDataAs === ShowDataAs.percentOfParent) return divide(this.plain(row, column), this.above(row, column))
    const { baseItem } = field
    const isNeighbour = baseItem === BaseItem.previous || baseItem === BaseItem.next
    switch (field.showDataAs) {
      case ShowDataAs.difference:
      case ShowDataAs.percent:
      case ShowDataAs.percentDiff:
        return isNeighbour ? this.besideNeighbour(row, column) : this.besideBaseItem(row, column)
      default:
        return this.ofSiblings(row, column).get(along)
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
    if (showDataAs === ShowDataAs.percent) return compared(value, base, (own, other) => own / other)
    return compared(value, base, (own, other) => (own - other) / other)
  }

  /** Result for the base item itself, and for a line without the neighbour that it would be compared with. */
  private get ofItself(): CellValue {
    return this.field.showDataAs === ShowDataAs.percent ? CellValue.number(1) : emptyValue
  }

  private besideNeighbour(row: number, column: number): Value {
    const along = this.areRows ? row : column
    const siblings = this.siblings[along]!
    const step = this.field.baseItem === BaseItem.previous ? -1 : 1
    const other = siblings[siblings.indexOf(along) + step]
    if (other === undefined) return this.ofItself
    return this.compare(this.plain(row, column), this.areRows ? this.plain(other, column) : this.plain(row, other))
  }

  private besideBaseItem(row: number, column: number): Value {
    const { layout, areRows, baseShared, nodeLevel } = this
    const nodes = areRows ? layout.tree.rows : layout.tree.columns
    const line = (areRows ? layout.rows : layout.columns)[areRows ? row : column]!
    const path = nodes.path(line.node ?? 0)
    if (baseShared === undefined || path[nodeLevel] === baseShared) return this.ofItself
    const base = { node: nodes.find(path.with(nodeLevel, baseShared)), code: line.code }
    const value = areRows
      ? plainValue(layout, this.dataField, base, layout.columns[column]!)
      : plainValue(layout, this.dataField, layout.rows[row]!, base)
    return this.compare(this.plain(row, column), value)
  }

  /** Returns the total of all items of the base field, or null for lines with members inside these items. */
  private whole(along: number, across: number): CellValue | null {
    const { layout, areRows, dataField } = this
    if (this.paths[along]!.length > this.level + 1) return null
    const value = areRows
      ? plainValue(layout, dataField, parentOf(layout.rows[along]!, layout.tree.rows), layout.columns[across]!)
      : plainValue(layout, dataField, layout.rows[across]!, parentOf(layout.columns[along]!, layout.tree.columns))
    return value ?? emptyValue
  }

  private ofSiblings(row: number, column: number): ReadonlyMap<number, Value> {
    const { areRows, field } = this
    const [along, across] = areRows ? [row, column] : [column, row]
    const siblings = this.siblings[along]!
    const key = `${siblings[0]} ${across}`
    let values = this.known.get(key)
    if (!values) {
      const plain = siblings.map(each => (areRows ? this.plain(each, across) : this.plain(across, each)))
      const shown =
        field.showDataAs === ShowDataAs.rankAscending || field.showDataAs === ShowDataAs.rankDescending
          ? ranks(plain, field.showDataAs === ShowDataAs.rankAscending)
          : runningTotals(
              plain,
              field.showDataAs === ShowDataAs.percentOfRunningTotal ? this.whole(along, across) : undefined,
            )
      values = new Map(siblings.map((each, place) => [each, shown[place]]))
      this.known.set(key, values)
    }
    return values
  }
}

/**
 * Returns running totals, or percentages if `whole` is given. If `whole` is null, they are percentages of the last
 * running total.
 */
function runningTotals(values: readonly Value[], whole: CellValue | null | undefined): readonly Value[] {
  let sum: CellValue = CellValue.number(0)
  const sums = values.map(value => {
    if (isError(value)) sum = value
    else if (!isError(sum)) sum = numberValue(numberOf(sum) + numberOf(value))
    return sum
  })
  if (whole === undefined) return sums
  const by = whole ?? sum
  return sums.map(each => (!isError(by) && numberOf(by) === 0 ? emptyValue : divide(each, by)))
}

/** Returns the rank of each value. Equal numbers have the same rank, and no rank is skipped after them. */
function ranks(values: readonly Value[], isAscending: boolean): readonly Value[] {
  const counted = values.filter(value => !isMissing(value) && !isError(value)).map(numberOf)
  const order = [...new Set(counted)].sort((a, b) => (isAscending ? a - b : b - a))
  const places = new Map(order.map((number, place) => [number, place + 1]))
  return values.map(value =>
    isMissing(value) || isError(value) ? emptyValue : CellValue.number(places.get(numberOf(value))!),
  )
}
