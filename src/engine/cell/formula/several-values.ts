/** Determines whether a formula can ever return several values, regardless of its current result. */
import { takesArray } from './array-helpers'
import type { DefinedName } from './defined-names'
import type { FunctionDeclaration } from './formula-function'
import { OperandType, type StackEntry, type StructuredReference } from './operand-types'
import type { NameOperand } from './named-references'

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
  const spreads: (Spread | undefined)[] = []
  let argumentCount = 0
  for (const entry of stack) {
    if (typeof entry === 'number') {
      argumentCount = entry
      continue
    }
    switch (entry.type) {
      case OperandType.Function: {
        const args = spreads.splice(spreads.length - argumentCount, argumentCount)
        spreads.push(spreadOfCall(entry.declaration, args))
        break
      }
      case OperandType.Operator: {
        const operands = spreads.splice(spreads.length - entry.argumentCount, entry.argumentCount)
        spreads.push(entry.name === ':' ? block : joinSpreads(operands))
        break
      }
      case OperandType.Name:
      case OperandType.Name3D:
        spreads.push(spreadOfName(entry, names))
        break
      case OperandType.Table:
        spreads.push(spreadOfTable(entry))
        break
      case OperandType.Unbound:
        spreads.push(typeof entry.target === 'string' ? single : spreadOfSize(entry.target.height, entry.target.width))
        break
      case OperandType.Area:
      case OperandType.Area3D:
        spreads.push(spreadOfSize(entry.range.height, entry.range.width))
        break
      case OperandType.Array:
        spreads.push(spreadOfSize(entry.rowCount, entry.columnCount))
        break
      case OperandType.Empty:
        spreads.push(undefined)
        break
      case OperandType.ArrayArgumentStart:
      case OperandType.ArrayArgumentEnd:
      case OperandType.ArgumentGate:
      case OperandType.Parentheses:
        break
      default:
        spreads.push(single)
    }
  }
  return spreads[0] ?? single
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
