/** Functions that count, average or compare the cells that meet criteria. */
import { ErrorValue, errorValue } from '../../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../../formula-function'
import { isArea, isCell, type Reference, singleValue } from '../../function-arguments'
import { registerFunctions } from '../../function-registry'
import { type Operand, OperandType } from '../../operand-types'
import { NumberOperand, StringOperand, type ValueOperand } from '../../value-operands'
import { AreaOperand } from '../../reference-operands'
import { CellRectangle } from '../../../model/cell-rectangle'
import { sheetsBetween } from '../../formula-sheets'
import {
  countSelected,
  isOneSheetReference,
  pairKinds,
  readCriteriaPairs,
  selectByCriteria,
  visitSelectedNumbers,
} from '../criteria-selection'
import { numberOrError } from '../scalar-function'

/**
 * Counts the cells that meet a criterion. An empty text matches cells without content, but not formulas that return an
 * empty text.
 */
function countIn(range: Reference, criterionValue: ValueOperand): number {
  // The text "=" is the criterion that tells cells without content from formulas with an empty
  // result, so an empty text is replaced by it before the selection.
  const criterion = criterionValue.value === '' ? new StringOperand('=') : criterionValue
  return countSelected(selectByCriteria([{ range, criterion }]), range)
}

function countIf([range, criterion]: readonly Operand[]): Operand {
  if (range!.type === OperandType.Error) return range!
  if (!isArea(range!) && !isCell(range!)) return errorValue('value')
  // The reference may span several sheets. If none are found between its two ends, the result is
  // #REF!.
  const sheets = sheetsBetween(range.sheet, range.lastSheet)
  if (sheets.length === 0) return errorValue('ref')
  // Makes one area per sheet, since the selection works on a single sheet. A single cell becomes
  // an area in the same way.
  const parts = sheets.map(sheet => new AreaOperand(range.range, sheet))
  const count = (value: ValueOperand) =>
    new NumberOperand(parts.reduce((total, part) => total + countIn(part, value), 0))
  // A criterion with several values gives one count for each, in the same arrangement. Three
  // criterion cells and a range over two sheets give three counts, each the sum of two.
  if (isArea(criterion!)) return criterion.toArrayValue().map(count)
  if (criterion!.type === OperandType.Array) return criterion!.map(count)
  return count(isCell(criterion!) ? criterion.getValue() : criterion!)
}

function countIfs(args: readonly Operand[], place: FormulaPlace): Operand {
  // Ranges and criteria come in pairs, so an odd number of arguments can't be matched up.
  if (args.length % 2 > 0) return errorValue('value')
  const pairs = readCriteriaPairs(args, place)
  if (pairs instanceof ErrorValue) return pairs
  // The first pair exists because the declaration asks for at least two arguments and the number
  // is even here.
  return new NumberOperand(countSelected(selectByCriteria(pairs), pairs[0]!.range))
}

/**
 * What one pass over the selected numbers collects. AVERAGEIF and the functions made by
 * `overSelected` each use only a part of it.
 */
interface Selected {
  readonly count: number
  readonly sum: number
  readonly smallest: number
  readonly largest: number
}

function summarize(area: Reference, selection: ReturnType<typeof selectByCriteria>): Selected | ErrorValue {
  // The infinite start values give way to the first number. They remain if nothing is selected, so
  // callers must look at `count` before using the extremes.
  let [count, sum, smallest, largest] = [0, 0, Infinity, -Infinity]
  const error = visitSelectedNumbers(area, selection, value => {
    count++
    sum += value
    smallest = Math.min(smallest, value)
    largest = Math.max(largest, value)
  })
  // An error met during the visit takes precedence over the totals gathered so far.
  return error ?? { count, sum, smallest, largest }
}

/**
 * Calculates AVERAGEIF. The averaged range begins at the first cell of the third argument and has the size of the first
 * one.
 */
function averageIf([range, criterion, averaged = range]: readonly Operand[], { cell }: FormulaPlace): Operand {
  if (range!.type === OperandType.Error) return range!
  if (!isOneSheetReference(range) || !isOneSheetReference(averaged)) return errorValue('value')
  const criterionValue = singleValue(criterion!, cell)
  // An error as the criterion gives #VALUE!, unlike an error as the range, which is returned
  // unchanged above.
  if (criterionValue.type === OperandType.Error) return errorValue('value')
  const { c1, r1 } = averaged.range
  const { width, height } = range.range
  // Only the first cell of the averaged range matters. With A1:A5 as the range and C3:D4 as the
  // third argument, the numbers come from C3:C7.
  const area = new AreaOperand(new CellRectangle(c1, r1, c1 + width - 1, r1 + height - 1), averaged.sheet)
  const found = summarize(area, selectByCriteria([{ range, criterion: criterionValue }]))
  // `type` tells an error operand from the totals, so `Selected` must not get a field of that
  // name.
  if ('type' in found) return found
  return numberOrError(found.count === 0 ? 'div' : found.sum / found.count)
}

function overSelected(
  name: string,
  finish: (selected: Selected) => number | 'div',
  options: Partial<FunctionDeclaration> = {},
): FunctionDeclaration {
  // The options follow the defaults and can replace them, but `evaluate` comes last and can't be
  // replaced.
  return {
    name,
    minArguments: 3,
    maxArguments: 255,
    argumentKinds: ['reference', ...pairKinds],
    ...options,
    evaluate([area, ...criteria], place) {
      if (area!.type === OperandType.Error) return area!
      // The area has been split off already, so the remaining arguments must be even in number,
      // which makes the whole count odd.
      if (!isOneSheetReference(area) || criteria.length % 2 > 0) return errorValue('value')
      const pairs = readCriteriaPairs(criteria, place, area)
      if (pairs instanceof ErrorValue) return pairs
      const found = summarize(area, selectByCriteria(pairs))
      // `finish` sees only complete totals and has to deal with a count of 0 itself: AVERAGEIFS
      // reports a division by zero, MAXIFS and MINIFS return 0 in place of the infinite start
      // values.
      return 'type' in found ? found : numberOrError(finish(found))
    },
  }
}

const newer = { isNewer: true } as const

// COUNTIF alone declares an array as its return kind, because `countIf` may return several counts.
registerFunctions('Statistical', [
  {
    name: 'COUNTIF',
    minArguments: 2,
    maxArguments: 2,
    argumentKinds: ['reference', 'any'],
    returnKind: 'array',
    evaluate: countIf,
  },
  { name: 'COUNTIFS', minArguments: 2, maxArguments: 254, argumentKinds: pairKinds, evaluate: countIfs },
  {
    name: 'AVERAGEIF',
    minArguments: 2,
    maxArguments: 3,
    argumentKinds: ['reference', 'any', 'reference'],
    evaluate: averageIf,
  },
  overSelected('AVERAGEIFS', ({ count, sum }) => (count === 0 ? 'div' : sum / count)),
  overSelected('MAXIFS', ({ count, largest }) => (count === 0 ? 0 : largest), newer),
  overSelected('MINIFS', ({ count, smallest }) => (count === 0 ? 0 : smallest), newer),
])
