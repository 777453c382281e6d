/*
 * Checks how requested formatting is merged into a run's properties, how a run is split at the
 * edges of its selection, and what of this reaches the undo history. The merge rules are tested on
 * plain property objects through `changedRunProps`; other tests format runs through
 * `applyRunProps` or `setComplexScript`, which also store the result. The history is replaced
 * before each test, so undoing, measuring the stream and reading the first point concern that test
 * alone. Tracking of changes is shared state too, and the test that switches it on must switch it
 * off again.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { objectRegistry } from '../../../common/base/object-registry'
import { rgbColor } from '../../../common/drawing/format/colors'
import { CFillSpec, solidFill } from '../../../common/drawing/format/fills'
import type { ParagraphItem } from '../item-contract'
import { isTextRun } from '../cursor/content-pos'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { CDocColor } from '../props/doc-color'
import { allFonts, CRunFonts, FontHint, fontNamed } from '../props/run-fonts'
import { CRunLanguage } from '../props/run-language'
import { CRunProps, type RunPropsRequest } from '../props/run-props'
import { trackChanges } from '../props/track-changes-state'
import { runFormatting } from './run-changes'
import { addText } from './run-content'
import { changedRunProps, clearedLook, setComplexScript } from './run-formatting'
import { getSelectedText } from './run-text'
import { CTextRun } from './text-run'

let history: History

beforeEach(() => {
  history = useHistory(new History())
  history.createPoint()
})

const red = new CDocColor({ r: 255, g: 0, b: 0 })
const blueFill = solidFill(rgbColor(0, 0, 255))

// Columns are the name, the run's own properties, the request and the expected result. Null in a
// request removes a property, while a missing key leaves it alone. With both `Color` and
// `TextFill` requested, the colour is set first and then dropped by the fill; a null `Unifill`
// drops nothing but itself, so the colour stays.
test.each<[string, Partial<CRunProps>, RunPropsRequest, Partial<CRunProps>]>([
  ['bold includes complex scripts', { Italic: true }, { Bold: true }, { Italic: true, Bold: true, BoldCS: true }],
  ['null removes a property', { Bold: true, BoldCS: true, Caps: true }, { Bold: null }, { Caps: true }],
  ['a colour replaces a text fill', { TextFill: blueFill }, { Color: red }, { Color: red }],
  ['removing the colour also removes the theme colour', { Unifill: blueFill }, { Color: null }, {}],
  ['a text fill takes precedence over a colour', {}, { Color: red, TextFill: blueFill }, { TextFill: blueFill }],
  ['removing a fill leaves the colour', {}, { Color: red, Unifill: null }, { Color: red }],
  ['a font family is used for all scripts', {}, { FontFamily: fontNamed('Arimo') }, { RFonts: allFonts('Arimo') }],
  [
    'a font replaces the theme font of its slot',
    { RFonts: new CRunFonts({ LatinTheme: 'minorAscii', HAnsiTheme: 'minorHAnsi' }) },
    { RFonts: new CRunFonts({ Latin: fontNamed('Arimo') }) },
    { RFonts: new CRunFonts({ Latin: fontNamed('Arimo'), HAnsiTheme: 'minorHAnsi' }) },
  ],
  ['all fonts can be removed', { RFonts: allFonts('Arimo') }, { RFonts: null }, {}],
])('changing run properties: %s', (_, before, request, after) => {
  const changed = changedRunProps(new CRunProps(before), request)
  expect(changed.toObject()).toEqual(new CRunProps(after).toObject())
})

// `TextFillChange` is merged over the fill that the text has, whereas `TextFill` would replace it.
// The result therefore has the blue of the first call and the transparency 100 of the second.
test('changing the transparency of a text fill keeps its colour', () => {
  const run = new CTextRun()
  run.applyRunProps({ TextFill: blueFill }, true)
  run.applyRunProps({ TextFillChange: new CFillSpec({ transparent: 100 }) }, true)
  expect(run.pr.TextFill?.toObject()).toEqual({ ...blueFill.toObject(), transparent: 100 })
})

// In 'ab|cd' nothing is selected, so start and end are both 2: the run is cut there twice, leaving
// an empty middle that takes the formatting for the text typed next. In '|abcd' the start is 0, so
// there is no left part.
test.each([
  // selection     left, middle, right; a run that is not split stays whole
  ['a[bc]|d', ['a', 'bc', 'd']],
  ['|[ab]cd', [undefined, 'ab', 'cd']],
  ['ab[cd]|', ['ab', 'cd', undefined]],
  ['ab|cd', ['ab', '', 'cd']],
  ['|abcd', [undefined, '', 'abcd']],
  ['[abcd]|', undefined],
  ['|', undefined],
])('formatting the selection of %s splits the run at its edges', (notation, parts) => {
  const [run] = textParagraph(notation).content
  if (!run || !isTextRun(run)) throw new Error('A paragraph begins with a run')
  const split = run.applyRunProps({ Bold: true })
  const textOf = (item: ParagraphItem | undefined) => item && isTextRun(item) && getSelectedText(item, { all: true })
  // Without a split the run itself was formatted, so it stands in for the middle.
  const { middle = run } = split ?? {}
  expect(split && [split.left, middle, split.right].map(textOf)).toEqual(parts)
  expect([split?.left, middle, split?.right].map(item => item?.getDirectRunProps()?.Bold)).toEqual([
    undefined,
    true,
    undefined,
  ])
  expect(middle.isSelected).toBe(notation.includes('['))
  // The request asks for what `run` already has: no bold if it became the left part, bold if it is
  // the middle. Nothing changes, so it must not be split again.
  expect(run.applyRunProps({ Bold: split?.left ? null : true })).toBe(undefined)

  // Undoing everything must bring the text of all parts back into the first run and leave it
  // without properties of its own.
  while (history.undo());
  expect([textOf(run), run.pr.isEmpty()]).toEqual([notation.replace(/[|[\]]/g, ''), true])
})

test('formatting a letter of a long text does not write the whole text into the history', () => {
  const run = objectRegistry.whileLoading(() => new CTextRun())
  addText(run, 'a'.repeat(10_000))
  // Taken after the text was added, so that only the formatting counts.
  const before = history.stream.pos
  run.select(5000, 5001)
  const split = run.applyRunProps({ Bold: true })
  expect([run, split?.middle, split?.right].map(part => part?.elements.length)).toEqual([5000, 1, 4999])
  // The right part takes over 4,999 elements, so writing even one unit for each of them would far
  // exceed this limit.
  expect(history.stream.pos - before).toBeLessThan(500)
})

// The selection begins at the end of 'ab' without containing any of it. The first run thus counts
// as selected but with an empty selection, and is left alone.
test('a run that only touches the selection keeps its formatting', () => {
  const [first, second] = textParagraph('ab[/cd]|').content
  expect(first?.applyRunProps({ Bold: true })).toBe(undefined)
  second?.applyRunProps({ Bold: true })
  expect([first, second].map(item => item?.getDirectRunProps()?.Bold)).toEqual([undefined, true])
})

test('switching to complex script and back keeps the font size', () => {
  const run = new CTextRun()
  // `FontSize` alone would set `FontSizeCS` as well; the explicit null prevents that, so the run
  // starts without a size for complex scripts.
  run.applyRunProps({ FontSize: 12, FontSizeCS: null }, true)
  setComplexScript(run, true)
  expect(run.pr.toObject()).toMatchObject({ FontSize: 12, FontSizeCS: 12, CS: true, RFonts: { Hint: FontHint.CS } })
  setComplexScript(run, false)
  // The size taken over stays, but `CS` and the font hint must be gone.
  expect(run.pr.toObject()).toEqual({ FontSize: 12, FontSizeCS: 12 })
})

test('clearing the formatting keeps the language and the theme fonts', () => {
  const keptProps = { Lang: new CRunLanguage({ Val: 1036 }), RFonts: new CRunFonts({ LatinTheme: 'minorAscii' }) }
  // The merge gives the run a theme font and a named font in different slots; clearing may remove
  // only the named one.
  const props = new CRunProps({ ...keptProps, Bold: true, Color: red }).merge(
    new CRunProps({ RFonts: new CRunFonts({ HAnsi: fontNamed('Arimo') }) }),
  )
  expect(changedRunProps(props, clearedLook).toObject()).toEqual(new CRunProps(keptProps).toObject())
})

test('tracked formatting remembers the properties before the first change', () => {
  const run = new CTextRun()
  run.applyRunProps({ Bold: true }, true)
  trackChanges.isOn = true
  // Stores bold as the state before the change. The next call finds `PrChange` already set and
  // keeps it, so italic never gets into `before`.
  run.applyRunProps({ Italic: true }, true)
  run.applyRunProps({ Caps: true }, true)
  // Switched off before the check, so that a failure doesn't leave tracking on for the following
  // tests.
  trackChanges.isOn = false
  expect(run.pr.PrChange?.before.toObject()).toEqual({ Bold: true, BoldCS: true })
})

test('later changes of a run are merged into a change of all its properties', () => {
  const [run, other] = objectRegistry.whileLoading(() => [new CTextRun(), new CTextRun()])
  runFormatting.all.set(run, new CRunProps({ Italic: true }))
  run.applyRunProps({ Bold: true, FontFamily: fontNamed('Arimo') }, true)
  // A change of another run also gets the answer true, but its value must not end up in the merged
  // change: `run` is still bold below.
  runFormatting.fields.Bold.set(other, false)
  runFormatting.all.set(run, new CRunProps({ Caps: true }))
  const [whole, ...later] = history.points[0]?.items.map(({ change }) => change) ?? []
  const merged = later.map(change => whole && runFormatting.mergeLater(whole, change))
  // `pop` runs first and takes out the answer for the second change of all properties, the only
  // one that can't be merged.
  expect([merged.pop(), merged.every(answer => answer === true)]).toEqual([false, true])
  // Redoing replaces the `Caps` set last by the merged properties.
  whole?.redo()
  expect(run.pr.toObject()).toEqual(
    new CRunProps({ Italic: true, Bold: true, BoldCS: true, RFonts: allFonts('Arimo') }).toObject(),
  )
})
