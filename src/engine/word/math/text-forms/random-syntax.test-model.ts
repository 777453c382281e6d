/*
 * Builds random rows by recursion, with one level less for each nested argument, until only text
 * is left at depth 0. All choices come from the given `Random`, so the order of its calls is part
 * of the result: adding a choice or an object changes the formulas that existing seeds give.
 */
import type { Random } from '../../../../../test/random'
import { LimitLocation } from '../math-kinds'
import { FractionKind, LimitKind, MathSide, SubSupKind } from '../objects/object-props'
import { boxOf, phantomOf } from './box-forms'
import {
  accent,
  bar,
  delimiter,
  equationArray,
  fraction,
  functionOf,
  groupCharacter,
  matrix,
  naryOperator,
  radical,
  withLimit,
  withScripts,
  type MathRow,
  type MathSyntaxNode,
} from './syntax-nodes'

/** Returns a random formula of nested objects, as far as they can be written as text. */
export function randomRow(random: Random, texts: readonly string[], depth = 3): MathRow {
  const text = (): MathRow => {
    // The empty string is one more option beside the given texts, and it leaves the row without a
    // node.
    const picked = random.pick('', ...texts)
    if (picked === '') return []
    return [random.below(8) === 0 ? { text: picked, isOrdinary: true } : { text: picked }]
  }
  const row = (): MathRow => randomRow(random, texts, depth - 1)
  // The row is built before the choice, so it uses up random numbers even if undefined is picked.
  const script = (): MathRow | undefined => random.pick(undefined, row())
  // The entries are functions so that only the picked object is built. Building them all here
  // would never end, because this list is created at depth 0 and below too.
  const objects: readonly (() => MathSyntaxNode)[] = [
    () => fraction(row(), row(), random.pick(...Object.values(FractionKind))),
    () => withScripts(row(), random.pick({ lower: row() }, { upper: row() }, { lower: row(), upper: row() })),
    () => withScripts(row(), { lower: row(), upper: row() }, SubSupKind.Pre),
    () =>
      matrix(
        [
          [row(), row()],
          [row(), row()],
        ].slice(random.below(2)),
      ),
    () => equationArray([row(), row()].slice(random.below(2))),
    () => withLimit(row(), row(), random.pick(...Object.values(LimitKind))),
    () => functionOf(random.pick([{ text: 'sin' }], [withScripts([{ text: 'log' }], { lower: row() })], row()), row()),
    () => naryOperator(random.pick('∑', '∫', '⋃'), { lower: script(), upper: script() }, row()),
    () => naryOperator('∑', random.pick({ lower: row() }, { upper: row() }), row(), LimitLocation.Beside),
    () => radical(row(), script()),
    () => delimiter(random.pick(...brackets), ...[row(), row(), row()].slice(random.below(3))),
    () => groupCharacter(row(), random.pick('⏞', '⏟', '⏜', '→'), random.pick(...Object.values(MathSide))),
    () => accent(row(), random.pick('\u0302', '\u20d7')),
    () => bar(row(), random.pick(...Object.values(MathSide))),
    () => boxOf(random.pick('▭', '□'), row(), random.below(16)),
    () => phantomOf(row(), random.below(32)),
  ]
  const nodes: MathSyntaxNode[] = [...text()]
  // Text may follow each object, so objects can touch or have text between them. With `below(3)`
  // giving 2, the row is text, object, text, object, text.
  for (let count = depth > 0 ? random.below(3) : 0; count > 0; count--) nodes.push(random.pick(...objects)(), ...text())
  return nodes
}

/**
 * Unequal, reversed and one-sided pairs are included because a writer can't rely on a closing
 * bracket matching its opening one.
 */
const brackets = [
  { begin: '(', end: ')' },
  { begin: '[', end: ')' },
  { begin: '|', end: '|' },
  { begin: '{', end: '' },
  { begin: '', end: ')' },
  { begin: '', end: '' },
  { begin: ']', end: '[' },
  { begin: '(', end: ')', separator: ';' },
  { begin: '<', end: '>' },
  { begin: '', end: '/' },
  { begin: '↑', end: '↑' },
] as const
