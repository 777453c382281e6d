/*
 * Compares the explanations of the worksheet functions with their declarations, and reports the
 * names of functions whose text is missing or lists a wrong number of arguments.
 */
import { expect, test } from 'vitest'
import { functionTexts } from '../../../../../../scripts/build-locales.ts'
import '../../../../../engine/cell/editor/commands/commands'
import { FunctionGroups } from '../../../../../engine/cell/formula/function-registry'

const declarations = [...FunctionGroups].flatMap(([group, functions]) => (group === 'Custom' ? [] : functions))

/** Functions that accept at least this many arguments don't have a name for each of them. */
const endless = 100

test.each(['en', 'zh'])('every function has an explanation in "%s" that lists its arguments', language => {
  const texts = functionTexts(language)
  expect(declarations.filter(({ name }) => !texts[name]?.d).map(({ name }) => name)).toEqual([])
  const wrong = declarations.filter(({ name, minArguments, maxArguments }) => {
    // The text '(a, [b], …)' gives three entries, of which only 'a' is needed, because brackets
    // and '…' mark the others. '()' gives none.
    const args = texts[name]!.a.slice(1, -1).split(', ').filter(Boolean)
    const needed = args.filter(argument => !/^\[|^…$/.test(argument)).length
    return (
      needed !== minArguments || (maxArguments < endless ? args.length !== maxArguments : args.length > maxArguments)
    )
  })
  expect(wrong.map(({ name }) => `${name}${texts[name]!.a}`)).toEqual([])
})
