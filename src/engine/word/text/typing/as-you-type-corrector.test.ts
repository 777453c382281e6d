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
import { getContentPos } from '../cursor/paragraph-selection'
import { getMarkerText } from '../paragraph/paragraph-text'
import { elementBefore, placeAt } from '../cursor/text-walk'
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
      history.startAction(letter === ' ' ? ActionDescription.TypeSpace : ActionDescription.TypeText)
      typeTextAtCursor(paragraph, letter)
      history.finishAction()
    }
    const cursor = placeAt(paragraph, getContentPos(paragraph))
    const place = isEnter ? endRun && { run: endRun, position: 0 } : cursor && elementBefore(cursor)
    if (place) new CAsYouTypeCorrector(document).runAutoCorrect(place, rules)
  }
}

function paragraphIn(language: number, text = '|', parent = new TestContainer()): CParagraph {
  const paragraph = textParagraph(text, { parent })
  for (const run of runsOf(paragraph)) run.pr = new CRunProps({ Lang: new CRunLanguage({ Val: language }) }).share()
  return paragraph
}

const [english, german, frenchOfFrance, croatian] = [1033, 1031, 1036, 1050]

test.each([
  [english, 'one  two', 'one. two|'],
  [english, '(b)  c', '(b). c|'],
  [english, 'one   ', 'one.  |'],
  [english, '  a', '  a|'],
  [english, 'a--b', 'a—b|'],
  [english, 'a - b ', 'a – b |'],
  [english, 'a -b ', 'a –b |'],
  [english, 'a-b ', 'a-b |'],
  [english, "\"a\" ('b') don't", '“a” (‘b’) don’t|'],
  [german, "\"a\" 'b' geht's", '„a“ ‚b‘ geht’s|'],
  [croatian, '\'a\' "b"', "'a' „b“|"],
  [frenchOfFrance, '"a" l\'ami', '«\u00a0a\u00a0» l’ami|'],
  [frenchOfFrance, 'a ?', 'a\u00a0?|'],
  [frenchOfFrance, 'a!?', 'a\u00a0!?|'],
  [frenchOfFrance, 'http:', 'http:|'],
  [english, 'a ?', 'a ?|'],
  [english, 'see www.a.b now', 'see {www.a.b}| now|'],
  [english, 'a@b.cd¶', '{a@b.cd}|'],
  [english, 'a@b ', 'a@b |'],
  [english, 'to a@b.cd, ', 'to {a@b.cd}, |'],
  [english, '(www.a.b). ', '({www.a.b}). |'],
  [english, 'www.a.b/(c) ', '{www.a.b/(c)} |'],
])('in language %i, typing %j gives %j', (language, typed, after) => {
  const paragraph = paragraphIn(language)
  type(paragraph, typed)
  expect(describe(paragraph).replace(/\|(?=.)/g, '')).toBe(after.replace(/\|(?=.)/g, ''))
})

test('keeps three spaces before a French punctuation mark', () => {
  const paragraph = paragraphIn(frenchOfFrance, 'a   |')
  type(paragraph, '!')
  expect(describe(paragraph)).toBe('a   !|')
})

test('two spaces become a full stop only if they are typed quickly', () => {
  let now = 1000
  const { now: realNow } = platform
  platform.now = () => now
  const paragraph = paragraphIn(english)
  type(paragraph, 'one ')
  now += 600
  type(paragraph, ' ')
  platform.now = realNow
  expect(describe(paragraph)).toBe('one  |')
})

test('undo reverts only the correction and keeps the typed text', () => {
  const paragraph = paragraphIn(english)
  type(paragraph, 'a--')
  history.undo()
  expect(describe(paragraph)).toMatch(/^a-\|?-\|?$/)
  history.undo()
  expect(describe(paragraph)).toMatch(/^\|?a?-?\|?$/)
})

test('applies only rules that the caller allows, and no correction that the document refuses', () => {
  const paragraph = paragraphIn(english)
  type(paragraph, '"a--', AutoCorrectRule.SmartQuotes)
  expect(describe(paragraph)).toBe('“a--|')
  const refusing = new CAsYouTypeCorrector({ ...document, runAction: () => false })
  const place = placeAt(paragraph, getContentPos(paragraph))
  const typed = place && elementBefore(place)
  expect(typed && refusing.runAutoCorrect(typed)).toBe(false)
})

test('a typed address becomes a hyperlink, except inside another one', () => {
  const paragraph = paragraphIn(english)
  type(paragraph, 'x@y.zz ')
  const links = paragraph.content.filter(item => item instanceof CHyperlinkContainer)
  expect(links.map(({ address }) => address)).toEqual(['mailto:x@y.zz'])
  const inside = textParagraph('{www.a.b|}')
  type(inside, ' ')
  expect(describe(inside)).toBe('{www.a.b |}')
})

test.each([
  // text        kind                address
  ['http://a', AddressKind.Web, 'http://a'],
  ['WWW.a', AddressKind.Web, 'http://WWW.a'],
  ['mailto:a@b.c', AddressKind.Email, 'mailto:a@b.c'],
  ['ä.b+c@d-e.fg', AddressKind.Email, 'mailto:ä.b+c@d-e.fg'],
  ['a@b', AddressKind.Invalid, undefined],
  ['a@b..c', AddressKind.Invalid, undefined],
  ['a@b@c.d', AddressKind.Invalid, undefined],
  ['file://a', AddressKind.Invalid, undefined],
  [`${'a.'.repeat(50_000)}@${'b.'.repeat(50_000)}`, AddressKind.Invalid, undefined],
])('recognises the kind of the address %.30s', (text, kind, address) => {
  expect(addressKind(text)).toBe(kind)
  if (address) expect(hyperlinkAddress(text, kind)).toBe(address)
})

test.each([
  // above              typed   list
  [undefined, '* ', [0, '•']],
  [undefined, '- ', [0, '–']],
  [undefined, '1. ', [0, '1.']],
  [undefined, '(a) ', [0, '(a)']],
  [undefined, 'I) ', [0, 'I)']],
  [undefined, '2. ', undefined],
  [undefined, '1 ', undefined],
  [undefined, 'x* ', undefined],
  [{ text: '%1.', numbers: [1] }, '2. ', 'above'],
  [{ text: '%1.', numbers: [1] }, '3. ', undefined],
  [{ text: '%1)', numbers: [4] }, '1. ', [0, '1.']],
])('after a paragraph numbered %j, typing %j begins the list %j', (above, typed, expected) => {
  const parent = new TestContainer()
  const paragraph = paragraphIn(english, '|', parent)
  const list = above && parent.addList({ Format: NumberingFormat.decimal, LvlText: parseLevelText(above.text, 0) })
  const previous = textParagraph('a', { parent })
  if (list) {
    previous.pr = new CParagraphProps({ NumPr: listRef(list.id, 0) }).share()
    Object.assign(paragraph, { previous })
  }
  parent.getNumbers = other => (other === previous && above ? above.numbers : [1])
  type(paragraph, typed)
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const seen = reference && (reference.NumId === list?.id ? 'above' : [reference.Lvl, getMarkerText(paragraph)])
  expect([seen, describe(paragraph)]).toEqual([expected, expected ? '|' : `${typed}|`])
})

test('finds the numbering scheme of a shape for a typed number', () => {
  const schemes = ['1.', '(I)', '(iv)', '1', 'a)'].map(text => listTriggerBullet(text)?.bulletType.autoNum)
  const { arabicPeriod, romanUcParenBoth, alphaLcParenR } = AutoNumberScheme
  expect(schemes).toEqual([arabicPeriod, romanUcParenBoth, undefined, undefined, alphaLcParenR])
})

test('quotation marks depend on the language, and on the country where it differs', () => {
  const marks = [1033, 2055, 4108, 1053, 1049, 0].map(language => {
    const { double, single } = quoteMarksOf(language)
    return [double.open, double.close, single.open, single.close].join('').replaceAll('\u00a0', '_')
  })
  expect(marks).toEqual(['“”‘’', '„“‚‘', '«__»‹›', '””’’', '«»„“', '“”‘’'])
})
