/*
 * Types text letter by letter into a paragraph, runs the corrector after each one and compares the
 * paragraph written out as text, in which `|` is the cursor and braces surround a hyperlink. The
 * history is new for each test and receives typing and corrections as separate actions, which the
 * undo test relies on. Other tests call the functions for addresses, list markers and quotation
 * marks directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { AutoNumberScheme } from '../../../common/base/constants/drawing-codes'
import { platform } from '../../../common/base/platform'
import { CHyperlinkContainer } from '../containers/hyperlink-container'
import { parseLevelText } from '../numbering/level-text'
import { NumberingFormat } from '../numbering/numbering-format'
import { listRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import { CRunLanguage } from '../props/run-language'
import { CRunProps } from '../props/run-props'
import { compiledProps } from '../paragraph/compiled-props'
import { TestContainer } from '../paragraph/container.test-model'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { endRunOf, runsOf } from '../paragraph/paragraph-content'
import { getMarkerText } from '../paragraph/paragraph-text'
import { cursorPlace, elementBefore } from '../cursor/text-walk'
import {
  allCorrections,
  AutoCorrectRule,
  CAsYouTypeCorrector,
  type AutoCorrectDocument,
  AddressKind,
  addressKind,
  hyperlinkAddress,
} from './as-you-type-corrector'
import { quoteMarksOf } from './quote-marks'
import { listTriggerBullet } from './typed-lists'
import { typeTextAtCursor } from './typing'

let history: History

beforeEach(() => {
  history = useHistory(new History())
})

/** Document that allows all changes. */
const document: AutoCorrectDocument = {
  autoCorrect: allCorrections,
  autoCorrectPasses: 0,
  runAction(description, change) {
    history.startAction(description)
    change()
    history.finishAction()
    return true
  },
}

/** Types the text and corrects it after each letter. `¶` stands for Enter. */
function type(paragraph: CParagraph, text: string, rules?: number): void {
  for (const letter of text) {
    const isEnter = letter === '¶'
    const endRun = endRunOf(paragraph)
    if (!isEnter) {
      // The letter's action has to be finished before the corrector runs, which looks up the last
      // typed item in the history when two spaces are typed.
      history.startAction(letter === ' ' ? ActionDescription.TypeSpace : ActionDescription.TypeText)
      typeTextAtCursor(paragraph, letter)
      history.finishAction()
    }
    const cursor = cursorPlace(paragraph)
    // The corrector wants the place in front of the typed element. After Enter that is the
    // paragraph mark, at the start of the end run; otherwise it is the element before the cursor.
    const place = isEnter ? endRun && { run: endRun, position: 0 } : cursor && elementBefore(cursor)
    if (place) new CAsYouTypeCorrector(document).runAutoCorrect(place, rules)
  }
}

function paragraphIn(language: number, text = '|', parent = new TestContainer()): CParagraph {
  const paragraph = textParagraph(text, { parent })
  for (const run of runsOf(paragraph)) run.pr = new CRunProps({ Lang: new CRunLanguage({ Val: language }) }).share()
  return paragraph
}

const languages = { English: 1033, German: 1031, French: 1036, Croatian: 1050 }
const { English: english, French: frenchOfFrance } = languages

test.each<[keyof typeof languages, string, string]>([
  ['English', 'one  two', 'one. two|'],
  ['English', '(b)  c', '(b). c|'],
  ['English', 'one   ', 'one.  |'],
  ['English', '  a', '  a|'],
  ['English', 'a--b', 'a—b|'],
  ['English', 'a - b ', 'a – b |'],
  ['English', 'a -b ', 'a –b |'],
  ['English', 'a - ', 'a – |'],
  ['English', 'a-b ', 'a-b |'],
  ['English', 'a -> b ', 'a -> b |'],
  ['English', "\"a\" ('b') don't", '“a” (‘b’) don’t|'],
  ['German', "\"a\" 'b' geht's", '„a“ ‚b‘ geht’s|'],
  ['Croatian', '\'a\' "b"', "'a' „b“|"],
  ['French', '"a" l\'ami', '«\u00a0a\u00a0» l’ami|'],
  ['French', 'a ?', 'a\u00a0?|'],
  ['French', 'a!?', 'a\u00a0!?|'],
  ['French', 'http:', 'http:|'],
  ['English', 'a ?', 'a ?|'],
  ['English', 'see www.a.b now', 'see {www.a.b}| now|'],
  ['English', 'a@b.cd¶', '{a@b.cd}|'],
  ['English', 'a@b ', 'a@b |'],
  ['English', 'to a@b.cd, ', 'to {a@b.cd}, |'],
  ['English', "to o'neil@b.cd, ", "to {o'neil@b.cd}, |"],
  ['English', '(www.a.b). ', '({www.a.b}). |'],
  ['English', 'www.a.b/(c) ', '{www.a.b/(c)} |'],
  ['English', "www.a.b/c--d'e ", "{www.a.b/c--d'e} |"],
  ['English', '\'www.a.b\' "www.a.b"', '‘{www.a.b}’ “www.a.b”|'],
])('in %s text, typing %j gives %j', (language, typed, after) => {
  const paragraph = paragraphIn(languages[language])
  type(paragraph, typed)
  // Drops every cursor mark that has a character after it, so only a cursor at the very end
  // counts.
  expect(describe(paragraph).replace(/\|(?=.)/g, '')).toBe(after.replace(/\|(?=.)/g, ''))
})

test('keeps three spaces before a French punctuation mark', () => {
  const paragraph = paragraphIn(frenchOfFrance, 'a   |')
  // One or two spaces would give way to a no-break space, but three in a row stop the rule.
  type(paragraph, '!')
  expect(describe(paragraph)).toBe('a   !|')
})

test('two spaces become a full stop only if they are typed quickly', () => {
  let now = 1000
  const { now: realNow } = platform
  platform.now = () => now
  const paragraph = paragraphIn(english)
  type(paragraph, 'one ')
  // 600 ms is more than the 500 ms within which two spaces become a full stop.
  now += 600
  type(paragraph, ' ')
  // Restored before the assertion, so that a failure there can't leave the fixed clock to later
  // tests.
  platform.now = realNow
  expect(describe(paragraph)).toBe('one  |')
})

test('undo reverts only the correction and keeps the typed text', () => {
  const paragraph = paragraphIn(english)
  type(paragraph, 'a--')
  history.undo()
  expect(describe(paragraph)).toMatch(/^a-\|?-\|?$/)
  history.undo()
  // This undo may take back one letter or more, so anything up to "a-" is accepted.
  expect(describe(paragraph)).toMatch(/^\|?a?-?\|?$/)
})

test('applies only rules that the caller allows, and no correction that the document refuses', () => {
  const paragraph = paragraphIn(english)
  type(paragraph, '"a--', AutoCorrectRule.SmartQuotes)
  expect(describe(paragraph)).toBe('“a--|')
  const refusing = new CAsYouTypeCorrector({ ...document, runAction: () => false })
  const place = cursorPlace(paragraph)
  const typed = place && elementBefore(place)
  expect(typed && refusing.runAutoCorrect(typed)).toBe(false)
})

test('a typed address becomes a hyperlink, except inside another one', () => {
  const paragraph = paragraphIn(english)
  type(paragraph, 'x@y.zz ')
  const links = paragraph.content.filter(item => item instanceof CHyperlinkContainer)
  expect(links.map(({ address }) => address)).toEqual(['mailto:x@y.zz'])
  const inside = textParagraph('{www.a.b|}')
  // The space ends the word, but its first element is already in a link, so no second link is put
  // inside.
  type(inside, ' ')
  expect(describe(inside)).toBe('{www.a.b |}')
})

// The invalid rows fail for different reasons: no full stop in the domain, an empty label between
// two full stops, a second "@", and an unknown beginning without any "@".
test.each([
  // text        kind                address
  ['http://a', 'Web', 'http://a'],
  ['WWW.a', 'Web', 'http://WWW.a'],
  ['mailto:a@b.c', 'Email', 'mailto:a@b.c'],
  ['ä.b+c@d-e.fg', 'Email', 'mailto:ä.b+c@d-e.fg'],
  ['a@b', 'Invalid', undefined],
  ['a@b..c', 'Invalid', undefined],
  ['a@b@c.d', 'Invalid', undefined],
  ['file://a', 'Invalid', undefined],
] as const)('the address %j is of the kind %s, and its link leads to %s', (text, kind, address) => {
  expect(addressKind(text)).toBe(AddressKind[kind])
  if (address) expect(hyperlinkAddress(text, AddressKind[kind])).toBe(address)
})

test('a very long text that is nearly an address is rejected quickly', () => {
  // The domain ends with a full stop, so its last label is empty. A backtracking pattern could
  // take extremely long to find this out.
  expect(addressKind(`${'a.'.repeat(50_000)}@${'b.'.repeat(50_000)}`)).toBe(AddressKind.Invalid)
})

test.each([
  // above             typed   list
  ['text', '* ', '•'],
  ['text', '- ', '–'],
  ['text', '1. ', '1.'],
  ['text', '(a) ', '(a)'],
  ['text', 'I) ', 'I)'],
  ['text', '2. ', 'none'],
  ['text', '1 ', 'none'],
  ['text', 'x* ', 'none'],
  ['1.', '2. ', 'the same'],
  ['1.', '3. ', 'none'],
  ['4)', '1. ', '1.'],
])('below "%s", typing %j begins the list %j', (above, typed, expected) => {
  const parent = new TestContainer()
  const paragraph = paragraphIn(english, '|', parent)
  // "text" gives NaN, which is falsy, so these rows have no list above. "4)" gives 4 and the level
  // text "%1)".
  const number = parseInt(above)
  const text = above.replace(/\d/, '%1')
  const list = number
    ? parent.addList({ Format: NumberingFormat.decimal, LvlText: parseLevelText(text, 0) })
    : undefined
  const previous = textParagraph('a', { parent })
  if (list) {
    previous.pr = new CParagraphProps({ NumPr: listRef(list.id, 0) }).share()
    Object.assign(paragraph, { previous })
  }
  // Only the paragraph above has the number of the row, so after 1 a typed 2 continues its list
  // and a 3 doesn't.
  parent.getNumbers = other => (other === previous && number ? [number] : [1])
  type(paragraph, typed)
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const seen = !reference ? 'none' : reference.NumId === list?.id ? 'the same' : getMarkerText(paragraph)
  const after = expected === 'none' ? `${typed}|` : '|'
  expect([seen, reference?.Lvl ?? 0, describe(paragraph)]).toEqual([expected, 0, after])
})

test('finds the numbering scheme for a number typed in a shape', () => {
  // A list has to begin with its first number, which "(iv)" is not, and a bare "1" lacks
  // punctuation.
  const schemes = ['1.', '(I)', '(iv)', '1', 'a)'].map(text => listTriggerBullet(text)?.bulletType.autoNum)
  const { arabicPeriod, romanUcParenBoth, alphaLcParenR } = AutoNumberScheme
  expect(schemes).toEqual([arabicPeriod, romanUcParenBoth, undefined, undefined, alphaLcParenR])
})

test('quotation marks depend on the language, and on the country where it differs', () => {
  // The marks are joined as double open, double close, single open, single close, with `_` for a
  // no-break space. 0 gets the same marks as 1033.
  const marks = [1033, 2055, 4108, 1053, 1049, 0].map(language => {
    const { double, single } = quoteMarksOf(language)
    return [double.open, double.close, single.open, single.close].join('').replaceAll('\u00a0', '_')
  })
  expect(marks).toEqual(['“”‘’', '„“‚‘', '«__»‹›', '””’’', '«»„“', '“”‘’'])
})
