/*
 * Takes field instructions in both directions: split into tokens, parsed into kind, arguments and
 * switches, and written back as text. References and tables of contents have their own builders
 * and parsers, and what the builders return is compared exactly, spaces included. The last tables
 * cover how a calculated result is shown, as a number or as text. The rows of a table don't depend
 * on each other, but the steps of the contents test change one settings object in turn.
 */
import { expect, test } from 'vitest'
import { CSimpleField, getSimpleFieldInstruction } from '../containers/simple-field'
import { instructionReader, parseFieldInstruction, readToken } from './field-instruction'
import { FieldKind } from './instruction-rows'
import { buildRefInstruction, parseRefInstruction } from './ref-instruction'
import { formatFieldNumber, formatFieldText } from './result-formats'
import { buildTocInstruction, CTocFieldSettings, parseTocInstruction, setTocFromInterface } from './toc-instruction'

// A closing quote ends a token even without a space, so `"abc"def` gives two. Inside quotes, a
// backslash is dropped only before a quote or another backslash, so `"C:\Docs"` keeps its own.
// Outside quotes, `d\"e` stays as it is, because a quote behind a backslash doesn't open a quoted
// part. Without a closing quote, the token runs to the end of the text.
test.each([
  ['  REF\tmark  \\h ', ['REF', 'mark', '\\h']],
  ['"two words" one', ['two words', 'one']],
  ['"abc"def', ['abc', 'def']],
  ['"a \\"b\\" c" d\\"e', ['a "b" c', 'd\\"e']],
  ['"C:\\\\Docs\\\\" x "C:\\Docs"', ['C:\\Docs\\', 'x', 'C:\\Docs']],
  ['"" "open end', ['', 'open end']],
])('splits %s into tokens', (text, tokens) => {
  const reader = instructionReader(text)
  const read: string[] = []
  // The return value tells whether the position has moved, not whether the token has characters.
  // So `""` is read as an empty token and doesn't end the loop.
  while (readToken(reader)) read.push(reader.token)
  expect(read).toEqual(tokens)
})

/** Examples of the published field syntax, with their kind, arguments and switches. */
test.each([
  ['PAGE \\* ArabicDash', FieldKind.Page, [], { '*': ['ArabicDash'] }],
  ['page', FieldKind.Page, [], {}],
  ['DATE \\@ "dddd, MMMM dd, yyyy"', FieldKind.Date, [], { '@': ['dddd, MMMM dd, yyyy'] }],
  ['time \\@ "h:mm am/pm" \\* MERGEFORMAT', FieldKind.Time, [], { '@': ['h:mm am/pm'], '*': ['MERGEFORMAT'] }],
  ['= SUM(ABOVE) + 3 \\# "#,##0.00"', FieldKind.Formula, ['SUM(ABOVE) + 3'], { '#': ['#,##0.00'] }],
  ['=2*3', FieldKind.Formula, ['2*3'], {}],
  ['FORMULA "1 + 2" \\* CardText', FieldKind.Formula, ['1 + 2'], { '*': ['CardText'] }],
  ['SEQ figure \\r 5 \\* roman', FieldKind.Seq, ['figure'], { r: ['5'], '*': ['roman'] }],
  ['SEQ figure \\c', FieldKind.Seq, ['figure'], { c: [] }],
  ['PAGEREF _Toc116788778 \\h', FieldKind.PageRef, ['_Toc116788778'], { h: [] }],
  ['REF _Ref116788778 \\r \\h \\d "-"', FieldKind.Ref, ['_Ref116788778'], { r: [], h: [], d: ['-'] }],
  ['REF \\h mark', FieldKind.Ref, ['mark'], { h: [] }],
  ['STYLEREF "heading 1" \\n', FieldKind.StyleRef, ['heading 1'], { n: [] }],
  [
    'HYPERLINK "http://a.b/c d" \\l "place" \\o "Tip"',
    FieldKind.Hyperlink,
    ['http://a.b/c d'],
    { l: ['place'], o: ['Tip'] },
  ],
  ['HYPERLINK \\l "place"', FieldKind.Hyperlink, [], { l: ['place'] }],
  ['HYPERLINK \\\\server\\share', FieldKind.Hyperlink, ['\\\\server\\share'], {}],
  ['HYPERLINK "\\\\\\\\server\\\\share\\\\"', FieldKind.Hyperlink, ['\\\\server\\share\\'], {}],
  ['TOC \\o"1-3" \\h \\z \\u', FieldKind.Toc, [], { o: ['1-3'], h: [], z: [], u: [] }],
  ['MERGEFIELD CoutesyTitle \\f ". "', FieldKind.MergeField, ['CoutesyTitle'], { f: ['. '] }],
  ['FILENAME \\p', FieldKind.Other, [], { p: [] }],
  ['AUTHOR "Tony Caruso"', FieldKind.Other, ['Tony Caruso'], {}],
])('writes %s so that it is read as the same instruction again', (text, kind, args, switches) => {
  // Reduces an instruction to plain data, so that spacing, quotes and the case of the keyword
  // don't count. For example, `\o"1-3"` is read as the single token `\o1-3`, and what follows its
  // first two characters becomes the argument `1-3`.
  const partsOf = (read: string) => {
    const instruction = parseFieldInstruction(read)
    const entries = instruction.switches.map(({ name, args: values }) => [name, values])
    return [instruction.kind, instruction.args, Object.fromEntries(entries)]
  }
  expect(partsOf(text)).toEqual([kind, args, switches])
  const written = getSimpleFieldInstruction(new CSimpleField(text))
  expect(partsOf(written)).toEqual([kind, args, switches])
  // The first writing may change the spelling of the given text, but a second one must not change
  // it again.
  expect(getSimpleFieldInstruction(new CSimpleField(written))).toBe(written)
})

// Here the exact text counts, including the leading space that `SYMBOL` and `IF` get and `ADDIN`
// and `=` don't.
test.each([
  ['SYMBOL 64 \\f "Arial" \\s 12', ' SYMBOL 64 \\f "Arial" \\s 12'],
  ['IF a = "" "b" "c \\d"', ' IF a = "" "b" "c \\d"'],
  ['ADDIN CITE {"id":"x y"}', 'ADDIN CITE {"id":"x y"}'],
  ['=SUM(ABOVE) + 3 \\# "0.0"', '= SUM(ABOVE) + 3 \\# "0.0"'],
])('writes %s in the form that other programs expect', (text, written) => {
  expect(getSimpleFieldInstruction(new CSimpleField(text))).toBe(written)
  expect(getSimpleFieldInstruction(new CSimpleField(written).createAlike())).toBe(written)
})

// The arguments are the bookmark, the number of the reference type, the hyperlink flag, the
// above/below flag and the separator. Type 5 already writes `\p`, so the flag doesn't add a second
// one. An unknown type gives an empty text, whereas a bookmark that is empty or not a string gives
// undefined.
test.each<[Parameters<typeof buildRefInstruction>, string | undefined]>([
  [['a', 0], ' REF a '],
  [['a', 1, true, true], ' PAGEREF a \\h \\p'],
  [['a', 2, true], ' REF a \\r  \\h'],
  [['a', 3], ' REF a \\n '],
  [['a', 4, true, false, '.'], ' REF a \\w  \\h \\d .'],
  [['a', 4, false, false, ' - '], ' REF a \\w  \\d " - "'],
  [['a', 5, true, true], ' REF a \\p  \\h'],
  [['a', 6, true, true], ' REF a  \\h \\p'],
  [['a', 8], ''],
  [['', 0], undefined],
  [[5, 0], undefined],
])('the instruction of a reference built from %j is %j', (args, instruction) => {
  expect(buildRefInstruction(...args)).toBe(instruction)
})

// The texts begin behind the keyword. A bookmark passed in wins over one in the text, so `other`
// is ignored in the last row. `\*` takes several formats here, while `parseFieldInstruction` gives
// a switch at most one separate argument.
test.each([
  ['mark \\w \\d " - " \\h', '', { bookmark: 'mark', paragraphNumber: 'full', separator: ' - ', isHyperlink: true }],
  ['\\p mark', '', { bookmark: 'mark', withAboveBelow: true }],
  ['\\* Upper Lower \\n', 'given', { bookmark: 'given', formats: ['Upper', 'Lower'], paragraphNumber: 'own' }],
  ['\\d "" . \\r other', 'given', { bookmark: 'given', separator: '.', paragraphNumber: 'relative' }],
])('reads the switches of a reference: %s', (text, name, expected) => {
  expect(parseRefInstruction(instructionReader(text), name)).toMatchObject(expected)
})

test('a table of contents keeps its settings in its instruction', () => {
  const settings = new CTocFieldSettings()
  const chosen = { outlineStart: 1, outlineEnd: 3, hyperlink: true, showPageNumbers: true, rightAlignTab: false }
  setTocFromInterface(settings, { ...chosen, styles: [] })
  expect(buildTocInstruction(settings, ';')).toBe('TOC \\o "1-3" \\h \\x \\p " "')
  // The same object is filled again, so `\p " "` has to disappear now that the tab is aligned to
  // the right. A style without a level is written as its name alone.
  setTocFromInterface(settings, {
    ...chosen,
    rightAlignTab: true,
    styles: [{ name: 'A "b"', level: 2 }, { name: 'C' }],
  })
  const text = buildTocInstruction(settings, ';')
  expect(text).toBe('TOC \\o "1-3" \\h \\x \\t "A \\"b\\";2;C" ')
  expect(parseTocInstruction(text, ';')).toEqual(settings)
  // With a caption label, the outline range isn't written, although `chosen` still contains levels
  // 1 to 3. No space is needed between `" "` and `\a`, since the closing quote ends the token.
  setTocFromInterface(settings, { ...chosen, showPageNumbers: false, styles: [], captionLabel: 'Figure' })
  expect(buildTocInstruction(settings, ';')).toBe('TOC \\n \\h \\x \\p " "\\a "Figure"')
  expect(parseTocInstruction('TOC \\h \\z \\u', ',')).toMatchObject({ outlineStart: 1, outlineEnd: 9 })
})

// The case of the format name decides the case of the letters, as in `roman` and `ROMAN`. 27 is
// one past the 26 letters and becomes `aa`, and 254 is 15 * 16 + 14, hence `FE`. `MERGEFORMAT`
// doesn't affect the number.
test.each([
  [4, ['roman'], 'iv'],
  [4, ['ROMAN', 'MERGEFORMAT'], 'IV'],
  [27, ['alphabetic'], 'aa'],
  [27, ['ALPHABETIC'], 'AA'],
  [22, ['Ordinal'], '22nd'],
  [21, ['CardText'], 'twenty-one'],
  [21, ['CardText', 'Caps'], 'Twenty-One'],
  [21, ['OrdText', 'FirstCap'], 'Twenty-first'],
  [254, ['Hex'], 'FE'],
  [7, [], '7'],
])('formats the number %i as %j', (value, formats, text) => {
  expect(formatFieldNumber(value, formats)).toBe(text)
})

test('changes the capitals of a text result', () => {
  // `FirstCap` and `Caps` only raise first letters and leave the others alone, so `tWo` becomes
  // `TWo` and not `Two`.
  expect(['Upper', 'Lower', 'FirstCap', 'Caps'].map(format => formatFieldText('of tWo words', [format]))).toEqual([
    'OF TWO WORDS',
    'of two words',
    'Of tWo words',
    'Of TWo Words',
  ])
})
