/*
 * Runs the project's lint rules on short pieces of code, with the reports and, for spread
 * literals, the corrected text that they must give.
 */
import { RuleTester } from 'oxlint/plugins-dev'
import { describe, test } from 'vitest'
import { noPairedConstants, noSpreadLiterals } from './lint-rules.ts'

// The tester registers its cases through these two hooks, which makes them tests of Vitest.
RuleTester.describe = describe
RuleTester.it = test as typeof RuleTester.it
const tester = new RuleTester({ languageOptions: { parserOptions: { lang: 'ts' } } })

const fixed = (code: string, output: string) => ({ code, output, errors: 1 })

// The last invalid case shows that a comment behind the final inner comma survives, while that
// comma goes because the outer literal has its own.
tester.run('literals that are spread into literals', noSpreadLiterals, {
  valid: ['x = { ...a, ...(b && { c }) }', 'x = [...{ length: 2 }, ...[...a].sort()]', 'f(...[a, b])'],
  invalid: [
    fixed('x = { ...{a, b: 1}, c }', 'x = { a, b: 1, c }'),
    fixed('x = [a, ...[b, c,],]', 'x = [a, b, c,]'),
    fixed('x = { ...{a, // why\n}, b }', 'x = { a // why\n, b }'),
  ],
})

tester.run('constants that are declared together', noPairedConstants, {
  valid: ['const [a, b] = f()', 'const { a, b } = c', 'function f() { const [a, b] = [1, 2] }'],
  invalid: [
    { code: 'const [a, b] = [1, 2]', errors: 1 },
    { code: 'export const [a, b] = [1, 2] as const', errors: 1 },
  ],
})
