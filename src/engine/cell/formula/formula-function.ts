import type { CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import type { MatrixOptions, Operand } from './operand-types'
import type { Spread } from './several-values'

/** The place where a formula is calculated. */
export interface FormulaPlace {
  /** Cell of the formula. */
  readonly cell: CellRectangle
  readonly sheet: Worksheet
  /** Whether functions process arrays element by element, as in an array formula. */
  readonly isArrayFormula: boolean
  /** Range of the array formula, if there is one. */
  readonly arrayRange?: CellRectangle | undefined
}

/**
 * Type of value that a function expects. A "reference" is passed unread, even if the cell is empty. An "array" argument
 * is calculated as in an array formula.
 */
export type ArgumentKind = 'any' | 'number' | 'text' | 'bool' | 'array' | 'reference'

/** A worksheet function. It keeps no data between two calls. */
export interface FunctionDeclaration {
  /** Name in the formula language, in capitals, such as "PERCENTILE.EXC". */
  readonly name: string
  readonly minArguments: number
  readonly maxArguments: number
  /**
   * Types of the arguments by position. The last one applies to all further arguments. Without a list all are "any".
   */
  readonly argumentKinds?: readonly ArgumentKind[]
  /**
   * Positions of arguments that accept a whole array. For other arguments, an array formula calls the function once for
   * each element. The value is "always", or the position of another argument that must also be an area or array.
   */
  readonly arrayArguments?: ReadonlyMap<number, 'always' | number>
  /** Whether the function was added to the language later. Files write such names with a prefix. */
  readonly isNewer?: boolean
  /** Name in files, unless it is `name` or, for a newer function, "_xlfn." followed by `name`. */
  readonly fileName?: string
  /** Id of the number format that the result gives to a cell without one. */
  readonly resultFormat?: number
  /**
   * Special handling of ranges and arrays. "ownRange": without arguments, the function gets the range of its array
   * formula. "array": the function processes arrays itself.
   */
  readonly returnKind?: 'ownRange' | 'array'
  /**
   * Whether a call can return several values, so that its formula fills several cells: always, never, if any of its
   * arguments can ("chosen"), or as the given function decides. By default it can if it is called for each element of
   * an argument.
   */
  readonly givesSeveral?: 'always' | 'never' | 'chosen' | ((args: readonly (Spread | undefined)[]) => Spread)
  /**
   * Cells that the function skips when it reads areas. The function must read this from `this`, because subtotals call
   * other functions with their own options.
   */
  readonly leavesOut?: MatrixOptions
  /**
   * Whether the next argument is needed, given the values of those before it. For functions that choose among their
   * arguments. An argument that isn't needed is passed as an empty operand without calculating it, so it may refer back
   * to the formula's own cell.
   */
  needsNextArgument?(args: readonly Operand[], place: FormulaPlace): boolean
  evaluate(args: readonly Operand[], place: FormulaPlace): Operand
}

export function argumentKind({ argumentKinds: kinds }: FunctionDeclaration, index: number): ArgumentKind {
  return kinds?.[Math.min(index, kinds.length - 1)] ?? 'any'
}
