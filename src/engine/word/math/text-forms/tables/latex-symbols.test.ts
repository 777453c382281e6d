/*
 * Looks up names of different kinds in the symbol table, checks the form of every entry, and tries
 * the two lookup functions with hits and misses.
 */
import { expect, test } from 'vitest'
import { findControlWord, findTypedSign } from './autocorrect-list'
import { latexSymbolTable } from './latex-symbols'

test('finds the characters for LaTeX names, typed sequences and sample formulas', () => {
  const names =
    '\\alpha \\Omega \\epsilon \\scriptj \\scriptl \\doubleR \\supset \\frown \\vec \\int /\\in /= /\\supseteq'
  expect(names.split(' ').map(name => latexSymbolTable().get(name))).toEqual([
    'α',
    'Ω',
    'ϵ',
    '𝒿',
    'ℓ',
    'ℝ',
    '⊃',
    '⌢',
    '\u20d7',
    '∫',
    '∉',
    '≠',
    '⊉',
  ])
  // With the u flag, a character beyond U+FFFF such as 𝒿 counts as one, and the name tells which
  // entry failed.
  for (const [name, sign] of latexSymbolTable()) expect(sign, name).toMatch(/^[^\ufffd]$/u)
  expect([
    findTypedSign('->'),
    findTypedSign('=='),
    findControlWord('\\quadratic'),
    findControlWord('\\nothing'),
  ]).toEqual(['→', undefined, 'x=(-b±√(b^2-4ac))/2a', undefined])
})
