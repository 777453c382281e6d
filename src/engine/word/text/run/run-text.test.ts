/*
 * Checks what text a run yields, when it counts as empty or fully selected, and how anchored
 * drawings drop out of a selection. Three of the four tests write the run as a short string, which
 * `runOf` turns into elements and a selection, so a table row shows input and result side by side.
 * The test of paragraph ends builds a paragraph with a stub parent instead, because the separator
 * depends on the cell around it.
 */
import { expect, test } from 'vitest'
import { BreakKind, RunElementKind, type IgnoredContent } from '../item-contract'
import { CParagraph } from '../paragraph/paragraph'
import { CRunElement } from './run-element'
import { getSelectedText, skipAnchorsInSelection, type TextRequest } from './run-text'
import { CPageNumberItem, CParagraphEndMark, CRunBreak, CRunSpace, CRunTab } from './simple-elements'
import { CTextChar } from './text-char'
import { CTextRun } from './text-run'

/**
 * Carries the two properties by which a drawing is ignored or not: its kind and whether it is
 * inline.
 */
class Drawing extends CRunElement {
  private readonly inline: boolean

  constructor(inline: boolean) {
    super()
    this.inline = inline
  }

  get kind(): number {
    return RunElementKind.Drawing
  }

  override get isInline(): boolean {
    return this.inline
  }

  copy(): Drawing {
    return new Drawing(this.inline)
  }
}

/**
 * Holds functions instead of elements, so that `AA` gives a run with two separate drawings.
 */
const elements = new Map<string, () => CRunElement>([
  [' ', () => new CRunSpace()],
  ['→', () => new CRunTab()],
  ['↵', () => new CRunBreak(BreakKind.Line)],
  ['¶', () => new CParagraphEndMark()],
  ['#', () => new CPageNumberItem()],
  ['I', () => new Drawing(true)],
  ['A', () => new Drawing(false)],
])

/**
 * Creates a run. Small letters are text, the keys of `elements` are other elements, and `[` and `]` enclose the
 * selection.
 */
function runOf(notation: string): CTextRun {
  const run = new CTextRun()
  const letters = notation.replace(/[[\]]/g, '')
  run.fill(Array.from(letters, letter => elements.get(letter)?.() ?? new CTextChar(letter.charCodeAt(0))))
  // The `[` shifts the later letters by one place, hence the -1: `A[Aa]` has its brackets at 1 and
  // 4 and selects from 1 to 3. Without brackets nothing is selected.
  if (notation !== letters) run.select(notation.indexOf('['), notation.indexOf(']') - 1)
  return run
}

test.each<[string, Partial<TextRequest>, string | undefined, string | undefined]>([
  // run       options                                  run text       text of everything selected
  ['a b→c↵d¶', {}, 'a b c d\r\n', 'a b c\rd\r\n'],
  ['a→b↵', { tabText: '\t', lineBreakText: '\n' }, 'a\tb\n', 'a\tb\n'],
  ['a#b', {}, 'ab', 'ab'],
  ['a#b', { stopAtNonText: true }, undefined, undefined],
  ['aIb', { stopAtNonText: true }, undefined, undefined],
  ['a¶', { stopAtNonText: true, paragraphSeparator: '|' }, undefined, 'a|'],
])('the text of "%s" with the options %j is %j', (notation, options, text, selected) => {
  const run = runOf(notation)
  const request: TextRequest = { text: '', ...options }
  run.collectText(request)
  expect(request.text).toBe(text)
  // The two ways differ in their defaults: a line break gives a space above but `\r` here. They
  // also differ in what stops them: a paragraph end makes `request.text` undefined, while the
  // selected text still gets its separator.
  expect(getSelectedText(run, { ...options, all: true, textOnly: options.stopAtNonText === true })).toBe(selected)
})

test.each([
  ['of a paragraph outside of tables', '\r\n', undefined],
  ['of a cell', '\t', false],
  ['of a table row', '\r\n', true],
])('the end %s becomes %j in extracted text', (_, separator, isLastCellOfRow) => {
  const paragraph = new CParagraph({
    id: 'cell',
    onElementChanged() {},
    getHeaderFooterKind: () => undefined,
    isInNote: () => false,
    isInShape: () => false,
    isLastCellOfRow: () => isLastCellOfRow,
    getFloatIntervals: () => [],
  })
  const request: TextRequest = { text: '' }
  paragraph.content[0]?.collectText(request)
  // A missing first item would leave the text empty and fail here, so the `?.` above can't hide
  // it.
  expect(request.text).toBe(separator)
})

test.each<[string, IgnoredContent, boolean]>([
  ['', {}, true],
  ['A', {}, false],
  ['AA', { anchoredDrawings: true }, true],
  ['AI', { anchoredDrawings: true }, false],
  ['AI', { drawings: true }, true],
  [' →↵', { spaces: true, tabs: true, lineBreaks: true }, true],
  [' →↵¶', { spaces: true, tabs: true, lineBreaks: true }, false],
  ['¶', { endMark: true }, true],
])('a run with "%s", ignoring %j, is empty: %s', (notation, ignored, isEmpty) => {
  // Nothing is selected in these runs, so `isSelectedAll` has to fall back to the same answer as
  // `isEmpty`.
  expect([runOf(notation).isEmpty(ignored), runOf(notation).isSelectedAll(ignored)]).toEqual([isEmpty, isEmpty])
})

test.each([
  // Columns: the run; its selection afterwards, and the returned value; whether all but anchored drawings was selected.
  ['A[Aa]', [2, 3, false], true],
  ['a[A]', [1, 2, false], false],
  ['[AA]a', [2, 2, false], false],
  ['[AA]', [0, 2, true], true],
])('deselects anchored drawings at the start of the selection of %s', (notation, skipped, isAll) => {
  const run = runOf(notation)
  // Asked before the next call, which changes the selection.
  expect(run.isSelectedAll({ anchoredDrawings: true })).toBe(isAll)
  const answer = skipAnchorsInSelection(run)
  expect([run.selectionStart, run.selectionEnd, answer]).toEqual(skipped)
})
