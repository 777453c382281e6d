import type { CellRectangle } from '../cell-rectangle'
import { CellValueType, type TextRun } from './cell-access'

/** Largest number of characters in one cell. */
export const MaxCellTextLength = 32_767

/** Value of a cell, without its formula and format. Immutable. */
export class CellValue {
  readonly type: CellValueType
  /** Value of a number, or 0 or 1 for a boolean. */
  readonly number: number | undefined
  /** Text of a string without runs, or of an error. */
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

  /** Creates an error value. `text` is the untranslated name of the error, as in files: "#N/A". */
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

/** Contents of a cell: its value and, if it has one, its formula. Immutable. */
export class CellValueData {
  readonly value: CellValue
  /** Text of the formula without "=", or undefined. */
  readonly formula: string | undefined
  /** Range of an array formula, or undefined. */
  readonly arrayRange: CellRectangle | undefined
  readonly isCalculatedAlways: boolean
  /** Whether the result of the formula fills as many cells as it needs. */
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

  /** Returns the same contents with another formula text. */
  withFormula(formula: string): CellValueData {
    return new CellValueData(this.value, formula, this.arrayRange, this.isCalculatedAlways, this.isSpilling)
  }

  /** Whether the contents are equal. The current results of formulas are ignored. */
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
