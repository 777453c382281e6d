/*
 * Checks how equations inside paragraphs react to typing, deletion, pasting, cursor moves,
 * comments, search and undo. Each test builds a container from a text notation, edits it and
 * compares the notation that `describe` returns. In it, `$` encloses an equation, `|` is the
 * cursor, brackets mark a selection, and `{p;q}` is an object with two arguments. The edits that
 * go through `inputOf` share the module's `history`, which is replaced before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { History, useHistory } from '../../common/base/history/history'
import { resetEngine } from '../../common/base/reset-engine'
import { CBlockContainer } from '../blocks/block-container'
import { copySelected } from '../blocks/container-copy'
import { ContainerInput } from '../blocks/container-input'
import { isSelectionUse, setCurrentElement, setSelectedRange } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import { addNewParagraph, removeSelected } from '../blocks/enter-and-delete'
import { insertAtCursor } from '../blocks/fragment-insertion'
import { recalculateContainer } from '../blocks/container-layout'
import { moveCursorDown, moveCursorUp } from '../blocks/line-cursor'
import { CParagraphCommentMark } from '../text/marks/comment-mark'
import { encloseSelection } from '../text/marks/place-marks'
import { searchInParagraph } from '../text/paragraph/paragraph-search'
import { TextMatcher } from '../text/text-matcher'
import { getContentPos, getEndPos, getStartPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { isParagraph } from '../text/layout/paragraph-spacing'
import '../text/registrations'
import { addText } from '../text/run/run-content'
import { CRunBreak, CRunTab } from '../text/run/simple-elements'
import { BreakKind } from '../text/item-contract'
import './equation-paste'
import { describeMath, gridKind, mathParagraph } from './math.test-model'
import { CMathInsertItem, insertMath } from './math-insert-item'
import { registerTypedMath } from './math-seams'

let history: History

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  history = useHistory(new History())
})

/** Returns a container with a single paragraph. */
function open(notation: string): CBlockContainer {
  // Existing content is taken out first, so that index 0 is the paragraph built from the notation.
  const container = new CBlockContainer()
  container.takeOut(0, container.content.length)
  container.putIn(0, [mathParagraph(notation, container)])
  setCurrentElement(container, 0)
  return container
}

function describe({ content }: CBlockContainer): string {
  // A line break inside an equation is also written as `¶`, so the sign alone doesn't prove that
  // there are two paragraphs.
  return content.map(element => (isParagraph(element) ? describeMath(element) : '<table>')).join('¶')
}

function inputOf(container: CBlockContainer): ContainerInput {
  // Each input gets its own history point, so one `history.undo()` takes back one call. `history`
  // is read when the step runs, which lets helpers created at module level use the history of the
  // current test.
  const runUndoStep = (_: number, step: () => void): boolean => {
    history.createPoint()
    step()
    return true
  }
  return new ContainerInput({ current: () => container, runUndoStep })
}

/** Removes characters as keyboards do: if there is a selection, only that is removed. */
function remove(before: number, behind: number) {
  return (container: CBlockContainer): void => {
    // Checked at every call, because the same edit runs repeatedly. In `a$x{p;q}|$b`, the first
    // Backspace passes 1 and 0 and leaves the object selected; the second passes 0 and 0, so that
    // nothing beside the selection is removed.
    const isSelected = isSelectionUse(container)
    inputOf(container).replaceAroundCaret(isSelected ? 0 : before, isSelected ? 0 : behind, '', 0)
  }
}

const backspace = remove(1, 0)
const del = remove(0, 1)
const type = (text: string) => (container: CBlockContainer) => inputOf(container).replaceAroundCaret(0, 0, text, 0)

// Each string in `after` is the result of one more call of `edit`. If the first one equals
// `before`, that press just selects, which the notation doesn't show; the next string proves it by
// what disappears.
test.each<[name: string, before: string, edit: (container: CBlockContainer) => void, ...after: string[]]>([
  ['Backspace removes a letter', 'a$x+y|$b', backspace, 'a$x+|$b'],
  ['Delete removes the letter after the cursor', 'a$x|+y$b', del, 'a$x|y$b'],
  ['Backspace selects an object before it removes it', 'a$x{p;q}|$b', backspace, 'a$x{p;q}|$b', 'a$x|$b'],
  ['Delete selects an object before it removes it', 'a$x|{p;q}$b', del, 'a$x|{p;q}$b', 'a$x|$b'],
  [
    'Backspace at the start of an argument selects the object around it',
    'a$x{p;|q}y$b',
    backspace,
    'a$x{p;|q}y$b',
    'a$x|y$b',
  ],
  ['Backspace after an equation selects all of it', 'a$x+y$|b', backspace, 'a$x+y$|b', 'a|b'],
  ['Backspace removes an empty equation at once', 'one$|$ two', backspace, 'one| two'],
  ['Backspace at the start of an equation removes the letter before it', 'ab$|x$c', backspace, 'a|$x$c', '|$x$c'],
  ['Delete at the end of an equation removes the letter after it', 'a$x|$bc', del, 'a$x|$c', 'a$x|$'],
  ['typed text replaces a selection', 'a$x[+{p;q}]y$b', type('='), 'a$x=|y$b'],
  ['a selection from one argument to another includes their object', 'a${p[p;q]q}$b', type('z'), 'a$z|$b'],
  ['Backspace removes a selection that begins in the text before the equation', 'a[b$x]+y$b', backspace, 'a|$+y$b'],
  ['text is typed into an empty argument', '${|;2}$', type('x+1'), '${x+1|;2}$'],
])('%s', (_, before, edit, ...after) => {
  const container = open(before)
  // Taken from the container instead of `before`, because `describe` writes no brackets around a
  // selection.
  const start = describe(container)
  for (const expected of after) {
    edit(container)
    expect(describe(container)).toBe(expected)
  }
  // Undoes until no step is left, since a row can have one or two edits. The cursor is left out of
  // the comparison below, so undo has to restore the content but not the cursor's place.
  while (history.undo());
  expect(describe(container).replace('|', '')).toBe(start.replace('|', ''))
})

test('keyboards see the text of an argument, but not what is beside it', () => {
  // In `{12;3|4}`, neither the 12 of the other argument nor the 5 behind the object is reported.
  // An object or equation directly beside the cursor ends the text there, which gives an empty
  // string.
  const around = (notation: string) => inputOf(open(notation)).textAroundCaret(9)
  expect([around('a$1{12;3|4}5$'), around('a$1{2;3}|5$'), around('a|$1$')]).toEqual([
    { before: '3', after: '4', hasSelection: false },
    { before: '', after: '5', hasSelection: false },
    { before: 'a', after: '', hasSelection: false },
  ])
})

test('Enter splits an equation with its paragraph, and Backspace joins it again', () => {
  const container = open('a$x|+y$b')
  addNewParagraph(container)
  // Both paragraphs show a cursor of their own, hence two `|`. Joining them also merges the two
  // equations, so no `$$` remains between x and +y.
  expect(describe(container)).toBe('a$x$|¶|$+y$b')
  removeSelected(container, 'backwards')
  expect(describe(container)).toBe('a$x|+y$b')
})

test('tabs are not inserted into equations, but line breaks are', () => {
  const container = open('a$x|y$b')
  addToParagraph(container, new CRunTab())
  expect(describe(container)).toBe('a$x|y$b')
  // Uses the same container as the rejected tab, so this also shows that the cursor stayed in the
  // equation.
  addToParagraph(container, new CRunBreak(BreakKind.Line))
  expect(describe(container)).toBe('a$x¶|y$b')
})

test('objects are inserted into the equation at the cursor, or into a new one', () => {
  const insert = (notation: string, item: CMathInsertItem): string => {
    const container = open(notation)
    const [paragraph] = container.content
    if (isParagraph(paragraph)) insertMath(paragraph, item)
    return describe(container)
  }
  // Without an equation at the cursor, a new one is made. Given text fills the first argument and
  // the cursor goes to the second; without a kind of object, the text itself becomes the content
  // of the equation.
  expect([
    insert('a|b', new CMathInsertItem(gridKind)),
    insert('a$x|y$b', new CMathInsertItem(gridKind, { text: 'n+1' })),
    insert('a|b', new CMathInsertItem(undefined, { text: 'x=1' })),
  ]).toEqual(['a${|;}$b', 'a$x{n+1;|}y$b', 'a$x=1|$b'])
})

test('text and parts of equations can be pasted into text and into equations', () => {
  const paste = (from: string, to: string): string => {
    const fragment = copySelected(open(from))
    const container = open(to)
    insertAtCursor(fragment, container)
    return describe(container)
  }
  // Part of an argument becomes an equation of its own in text, but merges into an equation at the
  // cursor. In the last case, b and c become part of the target equation, and the copied equation
  // loses its own bounds.
  expect([
    paste('a${p[+q];2}$b', 'x|y'),
    paste('a${p[+q];2}$b', 'x$1|2$y'),
    paste('a[bc]d', 'x$1|2$y'),
    paste('a[b$x{p;q}$c]d', 'x$1|2$y'),
  ]).toEqual(['x$+q$|y', 'x$1+q|2$y', 'x$1bc|2$y', 'x$1bx{p;q}c|2$y'])
  expect(isSelectionUse(open('a|b'))).toBe(false)
})

test('Up and Down move the cursor between the parts of nested objects', () => {
  const container = open('one$x+{p;q{r;s|}}$')
  // Moves between lines depend on laid out positions, so the layout has to come first.
  recalculateContainer(container)
  // The moves run in order on one container. Up goes from s to r, then out to p, the first
  // argument of the outer object; Down returns to s, the innermost last argument.
  const seen = [moveCursorUp, moveCursorUp, moveCursorDown].map(move => {
    move(container)
    return describe(container)
  })
  expect(seen).toEqual(['one$x+{p;q{r|;s}}$', 'one$x+{p|;q{r;s}}$', 'one$x+{p;q{r;s|}}$'])
})

test('a comment on a part of an equation encloses the whole equation', () => {
  const container = open('a$x+[y]$b')
  const [paragraph] = container.content
  if (!isParagraph(paragraph)) throw new Error('There is no paragraph')
  const marks = [true, false].map(isStart => new CParagraphCommentMark({ commentId: '1', isStart }))
  // Just y is selected, yet both marks have to end up outside the `$` signs.
  encloseSelection(paragraph, paragraph, { start: marks[0]!, end: marks[1]! })
  expect(describe(container).replace('|', '')).toBe('a<commentMark>$x+y$<commentMark>b')
})

test('a search finds text within one part of an equation, but not across parts', () => {
  const container = open('12$1{12;2}12$')
  const [paragraph] = container.content
  if (!isParagraph(paragraph)) throw new Error('There is no paragraph')
  const ids = Array.from({ length: 9 }, (_, i) => String(i))
  searchInParagraph(paragraph, new TextMatcher('12'), () => ids.shift()!)
  // The matches are the 12 before the equation, the one in the first argument and the one behind
  // the object. The single 1 and 2 add none.
  expect(paragraph.searchResults.size).toBe(3)
})

test('removing a selection from one equation into that of the next paragraph joins them', () => {
  const container = open('a$x[+y]$b')
  container.putIn(1, [mathParagraph('c$[p]+q$d', container)])
  const [first, second] = container.content
  if (!isParagraph(first) || !isParagraph(second)) throw new Error('There are no paragraphs')
  // Both ends are read before either selection is set, because setting them replaces the ranges
  // that the notation created.
  const start = getContentPos(first, 'selectionStart')
  const end = getContentPos(second, 'selectionEnd')
  // The range in the first paragraph includes its paragraph mark, and the second is selected from
  // its start to behind p. Removing both leaves `a$x` and `+q$d`, which become one equation.
  setSelectionContentPos(first, start, getEndPos(first, { isBehindMark: true }))
  setSelectionContentPos(second, getStartPos(second), end)
  setSelectedRange(container, 0, 1)
  removeSelected(container, 'backwards')
  expect(describe(container)).toBe('a$x|+q$d')
})

test('text typed into an equation can be converted in a separate undo step, and is not autocorrected', () => {
  // The former handler is kept and put back in `finally`, so that later tests don't get this one
  // even if an expectation fails.
  const before = registerTypedMath((_slot, { run, position }, step) => {
    if (run.elements[position]?.codePoint === 0x20) step(() => addText(run, '!', position))
  })
  try {
    const container = open('a$x|$b')
    type('-- ')(container)
    // The handler finds the typed space and inserts `!` before it. The two hyphens stay as typed,
    // and the first undo takes back just the `!`.
    expect(describe(container)).toBe('a$x--! |$b')
    history.undo()
    expect(describe(container)).toBe('a$x-- |$b')
  } finally {
    registerTypedMath(before)
  }
})
