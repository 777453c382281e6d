import { lazy } from '../../../common/base/lazy'

/** Class of a character that has gaps beside it, and beside which lines can break. */
export const OperatorClass = { Binary: 1, Relation: 2 } as const
export type OperatorClass = (typeof OperatorClass)[keyof typeof OperatorClass]

const binaryOperators =
  '2A-2B 2D 2F 5C B1 D7 F7 2212-2219 2227-222A 2238 223A 2240 228C-228E 2293-22A1 22BA-22BD 22C4-22C7 22C9-22CC ' +
  '22CE-22CF 22D2-22D3 2305-2306 233D 25B3 25CA-25CB 27D1 27E0-27E5 2A52-2A65 2A71-2A72'
const relations =
  '3C-3E 2190-21B3 21B6-21B7 21BA-21E9 21F4-21FF 2208-220D 221D 2223-2226 2234-2237 2239 223B-223E 2241-228B ' +
  '228F-2292 22A2-22A3 22A5-22B9 22C8 22CD 22D0-22D1 22D4-22FF 2322-2323 233F 23B0-23B1 27D2-27D4 27DA-27DF ' +
  '27F0-27FF 2900-297B 2A66-2A70 2A73-2ADD'
const operatorRanges =
  '3C-3E 2190-21B3 21B6-21B7 21BA-21E9 21F4-21FF 2223-222A 2234-22BD 22C4-22FF 27DA-27E5 27EC-297F 29CE-29D7 29DF ' +
  '29E1-29E7 29F4-29F8 2A22-2AF0 2AF2-2AFB 2AFD-2AFE'

function codesOf(ranges: string): readonly number[] {
  return ranges.split(' ').flatMap(range => {
    const [first = 0, last = first] = range.split('-').map(code => parseInt(code, 16))
    return Array.from({ length: last - first + 1 }, (_, i) => first + i)
  })
}

/** Classes of operators and relations by code point. All other characters are ordinary. */
export const mathOperatorClasses = lazy(
  (): ReadonlyMap<number, OperatorClass> =>
    new Map([
      ...codesOf(binaryOperators).map(code => [code, OperatorClass.Binary] as const),
      ...codesOf(relations).map(code => [code, OperatorClass.Relation] as const),
    ]),
)

/** Whether a character is an operator or a relation. */
export function isOperator(codePoint: number | undefined): boolean {
  return codePoint !== undefined && mathOperatorClasses().has(codePoint)
}

const operatorRangeCodes = lazy((): ReadonlySet<number> => new Set(codesOf(operatorRanges)))

/** Whether a character is in one of the ranges that contain operators and arrows. */
export function isMathOperatorRangeChar(codePoint: number): boolean {
  return operatorRangeCodes().has(codePoint)
}
