import { expect, test } from 'vitest'
import { formulaOf, sheetOf } from '../formula.test-model'
import { argumentKind } from '../formula-function'
import { toMatrix, valueOrArray } from '../function-arguments'
import { FunctionGroups } from '../function-registry'
import '../../model/registrations'

const sheet = sheetOf([
  [1, 'a', true],
  [2, undefined, '#N/A'],
  [44_000, '7', 4],
])
const unusual = ['', '#N/A', 'F1', '"x"', '1E+300', '-1E+300', '{1,2;3,4}', 'A:A', 'A1:C3', '""', '0']
/** Longest time for one formula, in ms. On an idle machine, each formula takes only a fraction of it. */
const longest = 1000

/**
 * Returns the CPU time of this thread in ms, because the machine may be busy with something else. If it is unknown,
 * returns the elapsed time.
 */
function now(): number {
  const used = process.threadCpuUsage?.()
  return used ? (used.user + used.system) / 1000 : performance.now()
}

/** Returns the time for calculating the formula in ms, or Infinity if it throws an error. */
function timeOf(text: string): number {
  const { formula, result } = formulaOf(text, sheet)
  if (!result.isFormula) return 0
  const start = now()
  try {
    const value = formula.calculate()
    toMatrix(valueOrArray(value, { cell: formula.cell, sheet, isArrayFormula: false }))
    return now() - start
  } catch {
    return Infinity
  }
}

test('Every function returns a result for unusual arguments within a second', { timeout: 120_000 }, () => {
  const slow: string[] = []
  for (const functions of FunctionGroups.values()) {
    for (const declaration of functions) {
      const { name, minArguments, maxArguments } = declaration
      const count = Math.min(maxArguments, minArguments + 3, 7)
      const usual = Array.from({ length: count }, (_argument, i): string =>
        ['array', 'reference'].includes(argumentKind(declaration, i)) ? 'A1:A3' : '2',
      )
      for (let position = 0; position < count; position++) {
        for (const argument of unusual) {
          const text = `${name}(${usual.with(position, argument).join(',')})`
          if (timeOf(text) > longest && timeOf(text) > longest) slow.push(text)
        }
      }
    }
  }
  expect(slow).toEqual([])
})
