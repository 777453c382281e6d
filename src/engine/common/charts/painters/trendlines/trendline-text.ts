import { createTextRun } from '../../../../word/text/fields/field-result'
import { CRunProps, VertAlign } from '../../../../word/text/props/run-props'
import type { CTextRun } from '../../../../word/text/run/text-run'
import { TrendlineType } from '../../model/chart-codes'
import type { CDataLabelProps } from '../../model/parts/data-labels'
import { formatNumber } from '../../model/labels/point-texts'

const significantDigits = 5
const raisedDigits = '⁰¹²³⁴⁵⁶⁷⁸⁹'
const minus = '−'

type Format = (value: number) => string

/** Rounds to five digits, but keeps all digits before the decimal point: constants are large if x is a date. */
const rounded = (value: number): number =>
  Math.abs(value) < 10 ** significantDigits ? Number(value.toPrecision(significantDigits)) : Math.round(value)

/**
 * Returns a function that writes numbers in the format of the label. Without a format, they have five significant
 * digits, or all digits before the decimal point if there are more.
 */
export function numbersOf({ numFmt }: Readonly<Pick<CDataLabelProps, 'numFmt'>>): Format {
  const { formatCode } = numFmt ?? {}
  const isGeneral = formatCode === undefined || formatCode === 'General'
  return value => (isGeneral ? formatNumber(rounded(value)) : formatNumber(value, formatCode))
}

/** Returns a term such as "2x", or "x" if the factor is 1. */
function term(factor: number, unit: string, format: Format): string {
  const text = format(Math.abs(factor))
  return unit && text === format(1) ? unit : `${text}${unit}`
}

/** Joins terms by their signs. Terms of 0 are left out. */
function sum(terms: readonly (readonly [factor: number, unit: string])[], format: Format): string {
  const shown = terms.filter(([factor]) => format(Math.abs(factor)) !== format(0))
  if (shown.length === 0) return format(0)
  return shown
    .map(([factor, unit], index) => {
      const sign = factor < 0 ? minus : index > 0 ? '+' : ''
      return `${sign}${index > 0 ? ' ' : ''}${term(factor, unit, format)}`
    })
    .join(' ')
}

/** Returns an equation such as "y = 2x + 1". The exponents of exponential and power curves are written in "^( )". */
export function equationText(type: TrendlineType, coefficients: readonly number[], format: Format): string {
  const [factor = 0, constant = 0] = coefficients
  const sign = constant < 0 ? minus : ''
  switch (type) {
    case TrendlineType.exp:
      return `y = ${sign}${term(constant, `e^(${sum([[factor, 'x']], format)})`, format)}`
    case TrendlineType.power:
      return `y = ${sign}${term(constant, `x^(${sum([[factor, '']], format)})`, format)}`
    case TrendlineType.log:
      return `y = ${sum(
        [
          [factor, 'ln(x)'],
          [constant, ''],
        ],
        format,
      )}`
    default: {
      const degree = coefficients.length - 1
      const unitOf = (power: number): string => (power === 0 ? '' : power === 1 ? 'x' : `x${raisedDigits[power] ?? ''}`)
      return `y = ${sum(
        coefficients.map((value, index) => [value, unitOf(degree - index)]),
        format,
      )}`
    }
  }
}

const raised = new CRunProps({ VertAlign: VertAlign.SuperScript }).share()

/** Creates the runs of a line from `equationText`. Exponents are raised. */
export function createEquationRuns(line: string): readonly CTextRun[] {
  return line
    .split(/\^\(([^)]*)\)/)
    .flatMap((part, index) => (part ? [createTextRun(part, index % 2 === 1 ? raised : undefined)] : []))
}
