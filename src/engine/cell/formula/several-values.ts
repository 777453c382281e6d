/** Determines whether a formula can ever return several values, regardless of its current result. */
import { takesArray } from './array-helpers'
import type { DefinedName } from './defined-names'
import type { FunctionDeclaration } from './formula-function'
import { OperandType, type StackEntry, type StructuredReference } from './operand-types'
import type { NameOperand } from './named-references'
import { type OperandEntry, reduceStack } from './reduce-stack'

/** Whether a value can have several rows or several columns. An omitted argument is undefined. */
export interface Spread {
  readonly rows: boolean
  readonly columns: boolean
}

/** Largest number of names that are examined, because names can refer to other names. */
const mostNames = 500

const single: Spread = { rows: false, columns: false }
const block: Spread = { rows: true, columns: true }

export function isSeveral(spread: Spread | undefined): boolean {
  return spread !== undefined && (spread.rows || spread.columns)
}

/** Returns the spread of a combination of values. Single values are repeated to the size of the others. */
export function joinSpreads(spreads: readonly (Spread | undefined)[]): Spread {
  return { rows: spreads.some(each => each?.rows), columns: spreads.some(each => each?.columns) }
}

/** Whether a parsed formula can return several values. Nothing is calculated. */
export function canGiveSeveral(stack: readonly StackEntry[]): boolean {
  return isSeveral(spreadOfStack(stack, new Map()))
}

/**
 * Returns the spread of a parsed formula. `names` contains the results for names so far, because a name can refer to
 * itself.
 */
function spreadOfStack(stack: readonly StackEntry[], names: Map<DefinedName, Spread>): Spread {
  const spreadOf = (entry: OperandEntry): Spread | undefined => {
    switch (entry.type) {
      case OperandType.Name:
      case OperandType.Name3D:
        return spreadOfName(entry, names)
      case OperandType.Table:
        return spreadOfTable(entry)
      case OperandType.Unbound:
        return typeof entry.target === 'string' ? single : spreadOfSize(entry.target.height, entry.target.width)
      case OperandType.Area:
      case OperandType.Area3D:
        return spreadOfSize(entry.range.height, entry.range.width)
      case OperandType.Array:
        return spreadOfSize(entry.rowCount, entry.columnCount)
      case OperandType.Empty:
        return undefined
      default:
        return single
    }
  }
  const spread = reduceStack(stack, spreadOf, (entry, spreads) => {
    if (entry.type === OperandType.Function) return spreadOfCall(entry.declaration, spreads)
    return entry.name === ':' ? block : joinSpreads(spreads)
  })
  return spread ?? single
}

function spreadOfSize(rowCount: number, columnCount: number): Spread {
  return { rows: rowCount > 1, columns: columnCount > 1 }
}

function spreadOfName({ value, sheet }: NameOperand, names: Map<DefinedName, Spread>): Spread {
  const name = sheet.workbook.dependencyGraph.findName(value, sheet.id)
  if (!name) return single
  const known = names.get(name)
  if (known || names.size === mostNames) return known ?? single
  names.set(name, single)
  const spread = spreadOfStack(name.formula.stack, names)
  names.set(name, spread)
  return spread
}

/** Returns the spread of a table reference. A table with one data row counts as several rows, because it can grow. */
function spreadOfTable({ selection: { items, columns } }: StructuredReference): Spread {
  const hasData = items.length === 0 || items.includes('data') || items.includes('all')
  return { rows: hasData || items.length > 1, columns: columns.length !== 1 }
}

function spreadOfCall(declaration: FunctionDeclaration, args: readonly (Spread | undefined)[]): Spread {
  const { givesSeveral } = declaration
  if (typeof givesSeveral === 'function') return givesSeveral(args)
  switch (givesSeveral) {
    case 'always':
      return block
    case 'never':
      return single
    case 'chosen':
      return joinSpreads(args)
    case undefined:
      return joinSpreads(args.filter((_spread, i) => !takesArray(declaration, i, other => isSeveral(args[other]))))
  }
}
