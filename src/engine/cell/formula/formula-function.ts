import type { CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import type { MatrixOptions, Operand } from './operand-types'
import type { Spread } from './several-values'

/** Where a formula is calculated. */
export interface FormulaPlace {
  /** The formula's cell. */
  readonly cell: CellRectangle
  readonly sheet: Worksheet
  /** The formula is an array formula: arrays are worked through element by element. */
  readonly isArrayFormula: boolean
  /** The cells of an array formula. */
  readonly arrayRange?: CellRectangle | undefined
}

/**
 * What an argument is meant to be. A reference is handed over as it is, even to an empty cell. The expression of an "array"
 * argument is calculated as in an array formula.
 */
export type ArgumentKind = 'any' | 'number' | 'text' | 'bool' | 'array' | 'reference'

/** A worksheet function. It keeps nothing between two calls. */
export interface FunctionDeclaration {
  /** As the formula language writes it, in capitals: "PERCENTILE.EXC". */
  readonly name: string
  readonly minArguments: number
  readonly maxArguments: number
  /** By position; the last one counts for all further arguments. Without any it is "any". */
  readonly argumentKinds?: readonly ArgumentKind[]
  /**
   * Arguments, by position, that take an array whole where others make an array formula call the function for each
   * element: always, or only when the argument with the given position is an area or an array too.
   */
  readonly arrayArguments?: ReadonlyMap<number, 'always' | number>
  /** The function belongs to the later additions of the language, which files write with a prefix. */
  readonly isNewer?: boolean
  /** The name in files, where it is neither `name` nor, for a newer function, "_xlfn." and `name`. */
  readonly fileName?: string
  /** Id of the number format that a cell without one takes from the result. */
  readonly resultFormat?: number
  /**
   * "ownRange": without arguments, an array formula gives the function its own range. "array": the function works
   * through arrays itself.
   */
  readonly returnKind?: 'ownRange' | 'array'
  /**
   * Whether a call can give several values, so that a formula fills as many cells: always, never, when any of its arguments can
   * ("chosen"), or as the function says. Without it, when an argument can for whose elements the function is called one by one.
   */
  readonly givesSeveral?: 'always' | 'never' | 'chosen' | ((args: readonly (Spread | undefined)[]) => Spread)
  /**
   * What the function leaves out when it reads areas. It asks `this` when it is called: subtotals call functions with other
   * options than their own.
   */
  readonly leavesOut?: MatrixOptions
  /**
   * For functions that choose among their arguments: whether the next one matters at all, after those that were calculated.
   * What does not matter is not calculated and comes as an empty operand, so that it can lead back to the formula's own cell.
   */
  needsNextArgument?(args: readonly Operand[], place: FormulaPlace): boolean
  evaluate(args: readonly Operand[], place: FormulaPlace): Operand
}

export function argumentKind({ argumentKinds: kinds }: FunctionDeclaration, index: number): ArgumentKind {
  return kinds?.[Math.min(index, kinds.length - 1)] ?? 'any'
}
