/** Builds the lines of row labels and the columns of column labels that a pivot table shows. */
import { CellValueType } from '../../model/cells/cell-access'
import type { PivotDraft } from '../pivot-draft'
import { subtotalFunctions } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import {
  DataConsolidateFunction,
  type DataFieldFunction,
  PivotAxis,
  PivotSortType,
  valuesField,
  valuesFieldOfAreas,
} from '../table/pivot-codes'
import type { PivotField, PivotItem } from '../table/pivot-field'
import { PivotRowItem, type PivotTable } from '../table/pivot-table'
import { isInnermost } from '../table/values-place'
import { functionOfLine } from './aggregate'
import type { AggregationTree } from './aggregation-tree'
import type { AxisNodes } from './axis-nodes'

const { data, blank, grand, default: defaultFunction } = DataConsolidateFunction

/** A line of row labels, or a column of column labels. */
export interface AxisLine {
  readonly type: DataConsolidateFunction
  /** Number of outer members that are the same as in the previous line. */
  readonly repeated: number
  readonly dataField: number
  /** Members from level `repeated` on, as positions of items in their field or of a data field. */
  readonly members: readonly number[]
  /** Node whose values the line shows, or undefined if no record has these members. */
  readonly node: number | undefined
  /** Whether the line is only a heading for the lines below it, without values. */
  readonly isHeading: boolean
  /** Function that replaces that of the data field, or undefined. */
  readonly code: DataFieldFunction | undefined
}

type OpenLine = { -readonly [Key in keyof AxisLine]: AxisLine[Key] } & { members: number[] }

export const dataFieldOf = (field: Readonly<PivotField>): number | undefined =>
  field.autoSortScope?.pivotArea?.references?.find(reference => reference.field === valuesFieldOfAreas)?.x?.[0]

/** Whether the field has outline form, in which each item has a line above the items inside it. */
export function isOutline({ pivotFields = [], outlineData }: Readonly<PivotTable>, field: number): boolean {
  return field === valuesField ? outlineData === true : pivotFields[field]?.outline !== false
}

/** Whether the subtotal of an item is shown in the item's own line. */
export function hasSubtotalOnTop(table: Readonly<PivotTable>, fieldIndex: number): boolean {
  const field = table.pivotFields?.[fieldIndex]
  if (!field || !isOutline(table, fieldIndex) || field.subtotalTop === false) return false
  return subtotalFunctions(field, true).length === 1
}

export function buildAxisLines(draft: PivotDraft, tree: AggregationTree, axis: PivotAxis): readonly AxisLine[] {
  const { rowFields = [], colFields = [], dataFields = [], rowGrandTotals, colGrandTotals } = draft.table
  const areRows = axis === PivotAxis.axisRow
  const fields = areRows ? rowFields : colFields
  const builder = new LineBuilder(draft, tree, fields, areRows)
  if (fields.length > 0) builder.walk(0, 0, 0, undefined)
  const { lines } = builder
  // `rowGrandTotals` adds a total to each row, so it controls the last column, not the last row.
  const hasTotals = (areRows ? colGrandTotals : rowGrandTotals) !== false
  if (hasTotals && fields.some(field => field !== valuesField) && lines.length > 0) {
    const count = fields.includes(valuesField) ? dataFields.length : 1
    const total = { type: grand, repeated: 0, members: [0], node: 0, isHeading: false, code: undefined }
    for (let dataField = 0; dataField < count; dataField++) lines.push({ ...total, dataField })
  }
  if (lines.length > 0 || rowFields.length + colFields.length + dataFields.length === 0) return lines
  return [{ type: data, repeated: 0, dataField: 0, members: [], node: 0, isHeading: false, code: undefined }]
}

export const rowItemOf = ({ type, repeated, dataField, members }: AxisLine): PivotRowItem =>
  withDefaults(PivotRowItem, {
    t: type,
    r: repeated,
    i: dataField,
    x: members.length > 0 ? members : undefined,
  })

interface Member {
  /** Index of the pivot item or, at the level of the values, of the data field. */
  readonly index: number
  readonly node: number | undefined
}

class LineBuilder {
  readonly lines: OpenLine[] = []
  private readonly table: Readonly<PivotTable>
  private readonly tree: AggregationTree
  private readonly nodes: AxisNodes
  private readonly fields: readonly number[]
  private readonly areRows: boolean
  private readonly valuesLevel: number
  /** For each level, the positions of the shared items in the pivot field. Hidden items have -1. */
  private readonly itemIndexes: readonly Int32Array[]

  constructor({ table, cache }: PivotDraft, tree: AggregationTree, fields: readonly number[], areRows: boolean) {
    this.table = table
    this.tree = tree
    this.nodes = areRows ? tree.rows : tree.columns
    this.fields = fields
    this.areRows = areRows
    this.valuesLevel = fields.indexOf(valuesField)
    this.itemIndexes = fields.map(field => {
      const itemIndexes = new Int32Array(cache.cacheFields?.[field]?.items?.size ?? 0).fill(-1)
      this.itemsOf(field).forEach(({ x, t, h }, index) => {
        if (x !== undefined && !h && (t === data || t === blank)) itemIndexes[x] = index
      })
      return itemIndexes
    })
  }

  private itemsOf(field: number): readonly Readonly<PivotItem>[] {
    return this.table.pivotFields?.[field]?.items ?? []
  }

  /** Adds the lines of all members below a node. `open` is the line that the first member continues. */
  walk(level: number, node: number | undefined, dataField: number, open: OpenLine | undefined): void {
    const { fields, table, valuesLevel } = this
    const field = fields[level]!
    const isLast = level === fields.length - 1
    const continues = !this.areRows || !isOutline(table, field)
    const canFold = !isInnermost(fields, level)
    let first = open
    for (const member of this.membersOf(level, node)) {
      const ofLine = level === valuesLevel ? member.index : dataField
      const line = this.addMember(first, level, member, ofLine)
      first = undefined
      const isExpanded = !canFold || level === valuesLevel || this.itemsOf(field)[member.index]?.sd !== false
      if (isLast) continue
      this.head(line, level, isExpanded)
      if (!isExpanded) {
        if (level < valuesLevel) this.addValues(line, level, member)
        continue
      }
      this.walk(level + 1, member.node, ofLine, continues ? line : undefined)
      if (level !== valuesLevel) this.addSubtotals(level, member, ofLine, continues)
    }
  }

  private addMember(open: OpenLine | undefined, level: number, { index, node }: Member, dataField: number): OpenLine {
    if (open) {
      open.members.push(index)
      return Object.assign(open, { node, dataField, isHeading: false, code: undefined })
    }
    const line = { type: data, repeated: level, dataField, members: [index], node, isHeading: false, code: undefined }
    this.lines.push(line)
    return line
  }

  /** Sets what the line of an outer item shows: only a heading, or also its subtotal. */
  private head(line: OpenLine, level: number, isExpanded: boolean): void {
    if (!this.areRows) return
    const field = this.fields[level]!
    const pivotField = this.table.pivotFields?.[field]
    const functions = pivotField ? subtotalFunctions(pivotField, true) : []
    const showsSubtotal = !isExpanded || hasSubtotalOnTop(this.table, field)
    line.isHeading = !showsSubtotal || level <= this.valuesLevel
    line.code = functions.length === 1 ? functionOfLine(functions[0]!) : undefined
  }

  /** Adds a total for each data field below a collapsed item, because a single line can't show several data fields. */
  private addValues(line: OpenLine, level: number, member: Member): void {
    line.isHeading = true
    const { dataFields = [], pivotFields = [] } = this.table
    const field = pivotFields[this.fields[level]!]
    const functions = field ? subtotalFunctions(field, true) : []
    this.addTotals(level, member, functions.length > 0 ? functions : [defaultFunction], [...dataFields.keys()])
  }

  private addTotals(
    repeated: number,
    { index, node }: Member,
    functions: readonly DataConsolidateFunction[],
    dataFields: readonly number[],
  ): void {
    for (const type of functions) {
      const code = functionOfLine(type)
      for (const dataField of dataFields) {
        this.lines.push({ repeated, node, isHeading: false, type, dataField, members: [index], code })
      }
    }
  }

  private addSubtotals(level: number, member: Member, dataField: number, continues: boolean): void {
    const { fields, table, valuesLevel, lines } = this
    const field = table.pivotFields?.[fields[level]!]
    if (!field) return
    const functions = subtotalFunctions(field, true)
    const hasValuesBelow = valuesLevel > level
    const dataFields = hasValuesBelow ? [...(table.dataFields ?? []).keys()] : [dataField]
    const needsLines = functions.length * dataFields.length > 1 || continues || field.subtotalTop === false
    if (!isInnermost(fields, level) && needsLines) this.addTotals(level, member, functions, dataFields)
    if (this.areRows && field.insertBlankRow) {
      const { index, node } = member
      const empty = { repeated: level, node, isHeading: true, type: blank }
      lines.push({ ...empty, dataField, members: [index], code: undefined })
    }
  }

  private membersOf(level: number, node: number | undefined): readonly Member[] {
    const { table, nodes } = this
    if (level === this.valuesLevel) return (table.dataFields ?? []).map((_, index) => ({ index, node }))
    const field = table.pivotFields?.[this.fields[level]!]
    const children = node === undefined ? undefined : nodes.childrenOf(node)
    const itemIndexes = this.itemIndexes[level]!
    const members: Member[] = []
    if (field?.showAll) {
      itemIndexes.forEach((index, item) => {
        if (index >= 0) members.push({ index, node: children?.get(item) })
      })
    } else {
      for (const [item, child] of children ?? []) {
        if (itemIndexes[item]! >= 0) members.push({ index: itemIndexes[item]!, node: child })
      }
    }
    members.sort((a, b) => a.index - b.index)
    const sortedBy = field && field.sortType !== PivotSortType.manual ? dataFieldOf(field) : undefined
    return sortedBy === undefined ? members : this.byValue(members, sortedBy, field?.sortType)
  }

  /** Sorts members by value. Equal values keep their order, and members without a number are last. */
  private byValue(members: readonly Member[], dataField: number, sortType?: PivotSortType): readonly Member[] {
    const sign = sortType === PivotSortType.descending ? -1 : 1
    const keyed = members.map(member => {
      const { node } = member
      const [row, column] = this.areRows ? [node, 0] : [0, node]
      const value = row === undefined || column === undefined ? undefined : this.tree.valueAt(dataField, row, column)
      return { member, key: value?.type === CellValueType.Number ? value.number! * sign : Infinity }
    })
    return keyed.sort((a, b) => (a.key === b.key ? 0 : a.key - b.key)).map(({ member }) => member)
  }
}
