/*
 * Checks what happens to a form event when text is typed or entered. Each case marks the cursor or
 * selection in a string, which becomes an event. A check function then stores its verdict in the
 * event's rc, and can also replace the change. The last test covers the reader that decides which
 * scripts need no interpreter.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { CPdfTextField } from '../text-field'
import { checkDate, checkMask, checkNumber, checkPercent, checkSpecial } from './keystroke-functions'
import { readPlainCalls } from './plain-calls'
import { FormEvent } from './script-event'

beforeEach(resetEngine)

/**
 * Returns the event for a text with a marked cursor or selection. In "12|3" the cursor is after the 2, and in "1[2]3"
 * the 2 is selected. A text without a mark is the final entry.
 */
function typed(text: string, change = ''): FormEvent {
  const value = text.replaceAll(/[[\]|]/g, '')
  const willCommit = value === text
  // No mark comes before the first one, so its index is also valid in the text without marks.
  const selStart = willCommit ? value.length : text.search(/[[|]/)
  // The opening bracket is gone from the value, hence the minus 1: in "1[2]3" the selection runs
  // from 1 to 2.
  const selEnd = text.includes(']') ? text.indexOf(']') - 1 : selStart
  return new FormEvent('Keystroke', new CPdfTextField(), { value, change, selStart, selEnd, willCommit })
}

// A lone "-" passes while typing but not as the final entry. In "[12]x" the remaining "x" is no
// number, and passes because deletions are always allowed.
test.each([
  ['|', '-', 0, true],
  ['|', '1e5', 0, true],
  ['|', '0x1F', 0, true],
  ['12|', ',', 0, false],
  ['12|', ',', 2, true],
  ['12|', '.', 3, true],
  ['1,2|', '.', 3, false],
  ['[12]x', '', 0, true],
  ['1 2', '', 0, false],
  ['-', '', 0, false],
  ['', '', 0, true],
] as const)(
  'in a number field with %j, typing %j is allowed (separator style %i): %s',
  (text, change, style, isAccepted) => {
    const event = typed(text, change)
    checkNumber(event, style)
    expect(event.rc).toBe(isAccepted)
  },
)

test('percentages can have spaces around them, and dates are checked when they are complete', () => {
  const results = [typed(' 12 '), typed('1 2')].map(event => {
    checkPercent(event, 0)
    return event.rc
  })
  // "soon" is refused because it is a final entry; with a cursor mark it would pass.
  const dates = [typed('9.|', '3'), typed('9.3.2024'), typed('soon'), typed('')].map(event => {
    checkDate(event, 'dd.mm.yyyy')
    return event.rc
  })
  expect([results, dates]).toEqual([
    [true, false],
    [true, true, false, true],
  ])
})

test('only complete phone numbers and postal codes are accepted', () => {
  const check = (text: string, kind: number): boolean => {
    const event = typed(text)
    checkSpecial(event, kind)
    return event.rc
  }
  expect(['(555) 123-4567', '555.123.4567', '555-12', ''].map(text => check(text, 2))).toEqual([
    true,
    true,
    false,
    true,
  ])
  // Kind 9 has no patterns, so any text that isn't empty is refused.
  expect([check('12345-6789', 1), check('1234', 0), check('1', 9)]).toEqual([true, false, false])
})

test('a mask adds its fixed characters to the typed text', () => {
  const check = (text: string, change = ''): string | boolean => {
    const event = typed(text, change)
    checkMask(event, '(999) 99')
    return event.rc && event.change
  }
  expect([check('|', '1'), check('(123|', '4'), check('(123|', 'x'), check('(123) 45'), check('(123)')]).toEqual([
    '(1',
    ') 4',
    false,
    '',
    false,
  ])
  // The proposed "(1256" is completed to "(125) 6". The new change is its part from 3 to 7, which
  // replaces the four selected characters.
  expect(check('(12[3) 4]', '56')).toBe('5) 6')
})

test('plain function calls are read directly, and all other scripts are left to the interpreter', () => {
  const read = (script: string) => readPlainCalls(script, name => name.startsWith('AF'))
  expect(
    read('AFSimple_Calculate("SUM", new Array ("a.b", \'c"d\')) ; // all\nAFx(-1.5, true, null, ["\\n"]);'),
  ).toEqual([
    { name: 'AFSimple_Calculate', args: ['SUM', ['a.b', 'c"d']] },
    { name: 'AFx', args: [-1.5, true, null, ['\n']] },
  ])
  // An array with a single number would set a length, not an element, so it is no plain list.
  const others = ['AFx(1 + 2)', 'x()', 'AFx', 'if (a) AFx()', 'AFx("\\u0041")', 'AFx(a)', 'AFx(', 'AFx(new Array(5))']
  expect(others.map(read)).toEqual(others.map(() => undefined))
  // An empty script is a list without calls, not undefined, so it needs no interpreter.
  expect(read('')).toEqual([])
})
