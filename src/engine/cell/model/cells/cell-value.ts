import type { CellRectangle } from '../cell-rectangle'
import { CellValueType, type TextRun } from './cell-access'

/** The most characters that one cell may hold. */
export const MaxCellTextLength = 32_767

/** The value of a cell without its formula and format. It never changes. */
export class CellValue {
  readonly type: CellValueType
  /** Of a number; 0 or 1 for a truth value. */
  readonly number: number | undefined
  /** Of a text or an error, unless it has runs. */
  readonly text: string | undefined
  readonly runs: readonly TextRun[] | undefined

  constructor(type: CellValueType, number?: number, text?: string, runs?: readonly TextRun[]) {
    this.type = type
    this.number = number
    this.text = text
    this.runs = runs
  }

  static number(value: number): CellValue {
    return new CellValue(CellValueType.Number, value)
  }

  static bool(value: boolean): CellValue {
    return value ? trueValue : falseValue
  }

  static text(text: string): CellValue {
    return new CellValue(CellValueType.String, undefined, text)
  }

  /** `text` is that of the error in the language of formulas in files, such as "#N/A". */
  static error(text: string): CellValue {
    return new CellValue(CellValueType.Error, undefined, text)
  }

  static runs(runs: readonly TextRun[]): CellValue {
    return new CellValue(CellValueType.String, undefined, undefined, runs)
  }

  isEqual(other: CellValue): boolean {
    return (
      this === other ||
      (this.type === other.type &&
        Object.is(this.number, other.number) &&
        this.text === other.text &&
        areRunsEqual(this.runs, other.runs))
    )
  }
}

const trueValue = new CellValue(CellValueType.Bool, 1)
const falseValue = new CellValue(CellValueType.Bool, 0)
export const emptyValue = new CellValue(CellValueType.Empty)

/** What stands in a cell: its value and, where one gives it, the formula. It never changes. */
export class CellValueData {
  readonly value: CellValue
  /** Without "=". */
  readonly formula: string | undefined
  /** The cells of an array formula. */
  readonly arrayRange: CellRectangle | undefined
  readonly isCalculatedAlways: boolean
  /** The formula's result takes as many cells as it needs. */
  readonly isSpilling: boolean

  constructor(
    value: CellValue,
    formula?: string,
    arrayRange?: CellRectangle,
    isCalculatedAlways = false,
    isSpilling = false,
  ) {
    this.value = value
    this.formula = formula
    this.arrayRange = arrayRange
    this.isCalculatedAlways = isCalculatedAlways
    this.isSpilling = isSpilling
  }

  /** The same with another text of the formula. */
  withFormula(formula: string): CellValueData {
    return new CellValueData(this.value, formula, this.arrayRange, this.isCalculatedAlways, this.isSpilling)
  }

  /** What a formula has given so far does not count. */
  isEqual(other: CellValueData): boolean {
    return (
      this.formula === other.formula &&
      (this.formula !== undefined || this.value.isEqual(other.value)) &&
      this.isCalculatedAlways === other.isCalculatedAlways &&
      this.isSpilling === other.isSpilling &&
      (this.arrayRange === other.arrayRange ||
        (this.arrayRange !== undefined && other.arrayRange !== undefined && this.arrayRange.isEqual(other.arrayRange)))
    )
  }
}

export function areRunsEqual(a: readonly TextRun[] | undefined, b: readonly TextRun[] | undefined): boolean {
  if (a === b) return true
  if (a === undefined || b === undefined || a.length !== b.length) return false
  return a.every(({ text, font }, i) => {
    const other = b[i]!
    return text === other.text && font?.getKey() === other.font?.getKey()
  })
}

export function textOfRuns(runs: readonly TextRun[]): string {
  return runs.map(({ text }) => text).join('')
}
