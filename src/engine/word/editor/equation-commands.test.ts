/*
 * Drives equations in the word editor the way a user does: they are inserted, typed into,
 * converted between built-up and text form, tracked, undone and exported. Nearly all of it goes
 * through a WordEditor made from a short notation in which "|" is the cursor, and results are
 * compared as a compact description of the formula tree. In that description a structure lists its
 * boxes in square brackets, separated by "; ", so an empty box is still visible. Expectations
 * about lines and pointer positions need a finished layout first, and the equation format has to
 * be put back to unicode after a test has changed it.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { CopyHtmlElement } from '../../common/clipboard/copy-html-element'
import { readHtml } from '../../common/clipboard/html/read-html'
import { writeParagraphContent } from '../../common/clipboard/paragraph-html'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { loadEquations } from '../../common/binary/math/equation-forms'
import { CBlockContentControl } from '../controls/block-control'
import { addControl } from '../controls/control.test-model'
import { CContentControlSettings } from '../controls/control-settings'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import { selectOnly } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { holderFor } from '../drawings/insert-drawing'
import { moveCursorToPlace } from '../document/field-edits'
import { setSelectedRange } from '../blocks/container-selection'
import { moveCursorUp } from '../blocks/line-cursor'
import { finishLayout } from '../layout/layout-slices'
import { isTextRun } from '../text/cursor/content-pos'
import { BreakKind } from '../text/item-contract'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf } from '../text/cursor/text-walk'
import { runsOf } from '../text/paragraph/paragraph-content'
import { addItem } from '../text/run/run-content'
import { CEquation } from '../math/all-math'
import { ArgumentAction, GridAction, MathJustification } from '../math/math-kinds'
import { equationTools } from '../math/math-seams'
import { CMathSettings } from '../math/math-settings'
import { CMathMatrixObj } from '../math/objects/matrix'
import { CMathMatrixInfo } from '../math/objects/menu-values'
import { slotEdge } from '../math/slot/slot-cursor'
import { describeSlot } from '../math/text-forms/text-forms.test-model'
import { getText } from '../text/paragraph/paragraph-text'
import { documentToText } from './text-file'
import type { WordEditor } from './word-editor'
import { editorWith, type } from './word-editor.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Looks only at the direct content of paragraphs. An equation inside a content control isn't
 * found, so one that shows up here has left its control.
 */
const equationsOf = ({ document }: WordEditor): readonly CEquation[] =>
  document.paragraphs.flatMap(({ content }) => content.filter(item => item instanceof CEquation))
/**
 * Gives an empty string when there is no equation. Several equations are joined with " | ", so a
 * result without that sign means one equation at most.
 */
const formulas = (editor: WordEditor): string =>
  equationsOf(editor)
    .map(({ root }) => describeSlot(root))
    .join(' | ')

// Empty brackets in the inserted text become empty boxes. The typed character shows which box gets
// the cursor: for a plain root it is the second one, because the first holds the degree, while
// "√(&)" starts in the degree.
test.each([
  ['', 'x', 'x'],
  ['()/()', '1', 'Fraction[1; ]'],
  ['〖〗^()', 'x', 'Script{Super}[x; ]'],
  ['〖〗_()', 'x', 'Script[x; ]'],
  ['√()', 'x', 'Radical[; x]'],
  ['√(&)', '3', 'Radical{WithDegree}[3; ]'],
  ['∑_()^()▒', 'k', 'NaryOperator{∑}[k; ; ]'],
  ['()', 'x', 'Delimiter[x]'],
  ['sin\u2061', 'x', 'Function[sin; x]'],
  ['lim_()\u2061', 'x', 'Function[Limit[lim; x]; ]'],
  ['〖〗\u0302', 'x', 'Accent{\u0302}[x]'],
  ['■(&@&)', 'x', 'Matrix[x; ; ; ]'],
  ['{█()┤', 'x', 'Delimiter{{ .}[EquationArray[x]]'],
])('inserting the equation "%s" and typing "%s" gives %s', async (item, typed, expected) => {
  const editor = editorWith('a|b')
  await editor.zyl_addEquation(item)
  type(editor, typed)
  expect(formulas(editor)).toBe(expected)
  // Two steps back have to remove both the typed character and the equation, and two steps forward
  // have to bring both back with the character in the same box.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(formulas(editor)).toBe('')
  editor.zyl_redo()
  editor.zyl_redo()
  expect(formulas(editor)).toBe(expected)
})

test('inserts structures into the equation at the cursor and changes their settings', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('')
  type(editor, 'x=')
  // The cursor is still in the first equation, so the matrix becomes part of it. A second equation
  // would show as " | " in the expected text.
  await editor.zyl_addEquation('■(&@&)')
  type(editor, 'a')
  expect(formulas(editor)).toBe('x=Matrix[a; ; ; ]')
  const shown = editor.zyl_getEquation()
  expect(shown).toMatchObject({ isText: false, values: [{ hidesPlaceholders: false }] })
  // One action on a matrix of two columns: 4 boxes become 6 with the new row, and undo goes back
  // to 4.
  editor.zyl_setEquationValue(new CMathMatrixInfo().withOnly({ actions: GridAction.AddRow }))
  // Looked up once and kept, because the change and its undo have to work on this same object
  // instead of putting another matrix in its place.
  const matrix = equationsOf(editor)[0]?.root.content.find(item => item instanceof CMathMatrixObj)
  expect(matrix?.content).toHaveLength(6)
  editor.zyl_undo()
  expect(matrix?.content).toHaveLength(4)
})

test('a word is replaced without the empty fraction and the text behind it', async () => {
  const editor = editorWith('one|two')
  const { document, pointer, input } = editor
  await editor.zyl_addEquation('()/()')
  // The position of the first word is read from the laid out parts of the paragraph, so the layout
  // has to be complete before the pointer goes down.
  finishLayout(document)
  const [paragraph] = document.paragraphs
  const { x, y } = paragraph!.parts[0]!
  // Two presses select a word. "one" touches the equation, and the selection must end there:
  // typing "X" gives "X()/()two", with the empty fraction and "two" untouched.
  pointer.down({ x: x + 1, y: y + 1, page: 0 }, { presses: 2 })
  pointer.up()
  type(editor, 'X')
  expect(getText(paragraph!).trimEnd()).toBe('X()/()two')
  // Keyboards replace the text that they see around the cursor.
  expect(input.textAroundCaret(9)).toMatchObject({ before: 'X', after: '' })
})

// The same formula is taken from built-up form to text and back in both formats. Only the text in
// the middle differs, and the final structure must equal the one that was inserted.
test.each(['unicode', 'latex'] as const)('converts an equation to text and back: %s', async format => {
  const editor = editorWith('|')
  editor.zyl_setEquationFormat(format)
  try {
    await editor.zyl_addEquation('x=(-b±√(b^2-4ac))/2a')
    const built = formulas(editor)
    const text = { unicode: 'x=(-b±√(b^2-4ac))/2a', latex: 'x=\\frac{-b\\pm\\sqrt{b^2-4ac}}{2a}' }[format]
    editor.zyl_setTextProperty('bold', true)
    editor.zyl_convertEquations(true)
    expect(formulas(editor)).toBe(text)
    expect(editor.zyl_getEquation()?.isText).toBe(true)
    editor.zyl_convertEquations(false)
    expect(formulas(editor)).toBe(built)
    // The first undo takes back the building, which leaves the text, and the second one takes back
    // the conversion to text. Each conversion is therefore a step of its own, apart from the bold
    // setting before them.
    editor.zyl_undo()
    expect(formulas(editor)).toBe(text)
    editor.zyl_undo()
    expect(formulas(editor)).toBe(built)
  } finally {
    // Put back even if an expectation throws, so that the format doesn't stay changed for what
    // runs next.
    editor.zyl_setEquationFormat('unicode')
  }
})

test('commands typed into the boxes of a structure are built up, and words there keep their spaces', async () => {
  const editor = editorWith('|')
  editor.zyl_setEquationFormat('latex')
  try {
    await editor.zyl_addEquation('()/()')
    type(editor, '\\alpha\\text{ if x}')
    // The second round finds nothing left to build. It must not read the finished content again as
    // commands, which could lose the spaces of " if x".
    for (let time = 0; time < 2; time++) {
      editor.zyl_convertEquations(false)
      expect(formulas(editor)).toBe('Fraction[α if x; ]')
    }
  } finally {
    editor.zyl_setEquationFormat('unicode')
  }
})

test('text typed into the boxes of a structure is built up, also after the structure was turned into text', async () => {
  const editor = editorWith('|')
  // The cursor starts two levels deep, in the first cell of a matrix that is itself the numerator.
  // Conversion has to reach boxes inside boxes, not only the top level of the equation.
  await editor.zyl_addEquation('■(&)/()')
  // Without a space behind it, "q_0" stays as typed until the conversion builds the script.
  type(editor, 'q_0')
  const typed = formulas(editor)
  expect(typed).toBe('Fraction[Matrix[q_0; ]; ]')
  editor.zyl_convertEquations(false)
  const built = 'Fraction[Matrix[Script[q; 0]; ]; ]'
  expect(formulas(editor)).toBe(built)
  editor.zyl_undo()
  expect(formulas(editor)).toBe(typed)
  // Redo brings the built form back. From there the whole fraction goes to text and back, and the
  // script in the nested cell has to survive that too.
  editor.zyl_redo()
  editor.zyl_convertEquations(true)
  editor.zyl_convertEquations(false)
  expect(formulas(editor)).toBe(built)
})

// In the first two kinds the new equation takes its place between "a" and "b". The list and the
// text field of a form don't accept one, so their placeholder text stays as it was.
test.each([
  ['plain', 'axb'],
  ['equation', 'axb'],
  ['dropDownList', 'aChoose an itemb'],
  ['textForm', 'aYour text hereb'],
] as const)('adding an equation in a new control of the kind %s gives the text "%s"', async (kind, expected) => {
  const editor = editorWith('a|b')
  await editor.zyl_addContentControl({ kind })
  await editor.zyl_addEquation('x')
  expect(getText(editor.document.paragraphs[0]!).trimEnd()).toBe(expected)
})

test('the cursor moves up from the lower limit of a sum to the upper one', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('∑_()^()▒')
  type(editor, 'k=1')
  // Moving up depends on where the boxes are on the page, so the limits have to be laid out before
  // the cursor moves.
  finishLayout(editor.document)
  moveCursorUp(editor.document)
  type(editor, 'n')
  expect(formulas(editor)).toBe('NaryOperator{∑}[k=1; n; ]')
})

// A line break is written as "/" here. On a line of its own, the equation has breaks where the
// spaces were, so "a x b" becomes "a/x/b". An equation that is alone in its paragraph needs no
// break, but gets a space behind it when it is put in the line.
test.each([
  ['a | b', 'a x b', 'a/x/b'],
  ['|', 'x ', 'x'],
])('moves an equation in "%s" to a line of its own and back into the text', async (notation, inLine, onOwnLine) => {
  const editor = editorWith(notation)
  await editor.zyl_addEquation('x')
  const text = (): string => getText(editor.document.paragraphs[0]!, { paragraphSeparator: '', lineBreakText: '/' })
  // Each round changes the equation and then reads it, so the order of the three values matters:
  // the last one starts from the result of the second and must give the same text as the first.
  const seen = [false, true, false].map(isInline => {
    editor.zyl_setEquationInline(isInline)
    return [text(), editor.zyl_getEquation()?.isInline]
  })
  expect(seen).toEqual([
    [onOwnLine, false],
    [inLine, true],
    [onOwnLine, false],
  ])
})

test('MathML that is pasted into an equation becomes a formula, and the equation is copied as text', async () => {
  const editor = editorWith('|')
  const markup = '<math><mfrac><mi>a</mi><mi>b</mi></mfrac></math>'
  await editor.zyl_addEquation('')
  type(editor, 'x=')
  // The markup arrives as plain text while the cursor is behind "x=". It has to be recognised as a
  // formula and join the existing equation.
  await editor.pasteData(ClipboardDataType.Text, markup)
  expect(formulas(editor)).toBe('x=Fraction[a; b]')
  const target = new CopyHtmlElement('p')
  writeParagraphContent(target, editor.document.paragraphs[0]!)
  // Copying writes the linear form, so the built fraction appears as "a/b" in the HTML.
  expect(target.html).toContain('x=a/b')
})

test('lines that are pasted into an equation stay apart', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('')
  // The line end between the two digits turns into a space, otherwise they would read as the
  // number 12. The one at the end leaves nothing behind.
  await editor.pasteData(ClipboardDataType.Text, '1\n2\n')
  expect(formulas(editor)).toBe('1 2')
})

test('typing into the placeholder of an equation control replaces the control with an equation', async () => {
  // No equation is added with the asynchronous command in this test, so loading is awaited here,
  // before the control and its placeholder are made.
  await loadEquations()
  const editor = editorWith('a ')
  const control = addControl(editor.document, { isEquation: true, placeholder: 'DefaultPlaceholder_EQUATION' })
  const inside = control.content.find(item => item instanceof CEquation)
  expect(inside && describeSlot(inside.root)).toBe('Type equation here')
  // Position 3 is in the middle of the placeholder text. Typing there still replaces all of it
  // instead of splitting it.
  moveCursorToPlace(editor.document, { run: [...runsOf(control)][0]!, position: 3 })
  type(editor, 'x/2 ')
  // The space at the end of the typed text builds the fraction and isn't kept. The control has no
  // parent any more, and the equation is found directly in the paragraph.
  expect([formulas(editor), control.parent]).toEqual(['Fraction[x; 2]', undefined])
})

test('typing into an equation control around a paragraph turns the paragraph into an equation', async () => {
  await loadEquations()
  const editor = editorWith('a¶Type here|¶b')
  const settings = new CContentControlSettings({ isEquation: true, isPlaceholderShown: true, placeholder: 'own' })
  // The control is set on the paragraph directly instead of by a command. Undoing everything
  // therefore leads back to a paragraph that still has it, which the last expectation relies on.
  editor.document.content[1]!.controls = [new CBlockContentControl(settings)]
  const text = () => editor.document.paragraphs.map(paragraph => getText(paragraph, { paragraphSeparator: '' }))
  type(editor, 'x/2 ')
  expect([text(), formulas(editor)]).toEqual([['a', 'x/2', 'b'], 'Fraction[x; 2]'])
  expect(editor.document.content[1]!.controls).toEqual([])
  // Typing may take several steps, so this goes back until the history is empty rather than
  // counting them.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect([text(), editor.document.content[1]!.controls.length]).toEqual([['a', 'Type here', 'b'], 1])
})

test('converts the selected or all pictures of equations back to equations', async () => {
  await loadEquations()
  const editor = editorWith('a|b')
  const { document } = editor
  const [run] = runsOf(document.paragraphs[0]!)
  // The pictures must not be in the history. When everything is undone at the end, both of them
  // have to be there again.
  runWithoutHistory(() => {
    for (const text of ['x', 'y']) {
      const holder = holderFor(createPicture('', 10, 10))
      holder.equation = equationTools()?.create(text)
      // Both holders go in at position 1, so the second pushes the first one back and the
      // paragraph reads a, y, x, b. The first drawing is therefore the one with "y".
      addItem(run!, 1, holder)
    }
  })
  const manager = drawingsOf(document)!
  const text = (): string => getText(document.paragraphs[0]!, { paragraphSeparator: '' })
  selectOnly(manager, graphicOf(allDrawings(document)[0]!)!)
  editor.zyl_restoreEquationDrawings(false)
  // The "+" shows where the cursor is after the conversion: behind the new equation, in the text
  // of the paragraph. The picture of "x" remains and adds nothing to the text, which gives "ay+b".
  type(editor, '+')
  expect([text(), allDrawings(document).length]).toEqual(['ay+b', 1])
  editor.zyl_restoreEquationDrawings(true)
  expect([text(), formulas(editor)]).toEqual(['ay+xb', 'y | x'])
  while (editor.history.canUndo()) editor.zyl_undo()
  expect([text(), allDrawings(document).length]).toEqual(['ab', 2])
})

test('MathML that is pasted as text becomes a formula, unless a page showed it as source code', async () => {
  const editor = editorWith('a|b')
  const markup = '<math><mfrac><mi>x</mi><mn>2</mn></mfrac></math>'
  await editor.pasteData(ClipboardDataType.Text, markup)
  expect(formulas(editor)).toBe('Fraction[x; 2]')
  // Everything is selected so that the second paste replaces the first formula. An empty result
  // then proves both that the old equation is gone and that no new one was made.
  editor.zyl_selectAll()
  expect(editor.zyl_getSelectedText().trimEnd()).toBe('ax/2b')
  // The HTML that comes with the text shows the markup inside a "pre" element. That tells source
  // code to be displayed from a formula, although the plain text alone looks like MathML.
  const source = readHtml('<pre>&lt;math>x&lt;/math></pre>')
  await editor.pasteData(ClipboardDataType.Text, '<math>x</math>', source)
  expect(formulas(editor)).toBe('')
})

test('converts only the selected part of an equation and keeps it selected', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('a/b+c/d+√x')
  const [equation] = equationsOf(editor)
  // Items 2 and 4 of the root are the two "+" runs around the second fraction. A selection from
  // the start of one to the start of the other covers "+c/d" and nothing of the first fraction or
  // the root.
  const [first, last] = [equation!.root.content[2], equation!.root.content[4]].map(item =>
    item && isTextRun(item) ? item : undefined,
  )
  const [from, to] = [
    { run: first!, position: 0 },
    { run: last!, position: 0 },
  ].map(place => contentPosOf(place)!)
  setSelectionContentPos(equation!.paragraph!, from!, to!)
  // The positions above only select within the paragraph. The document has to select its first
  // paragraph as well, from index 0 to 0.
  setSelectedRange(editor.document, 0, 0)
  editor.zyl_convertEquations(true)
  expect(formulas(editor)).toBe('Fraction[a; b]+c/d+Radical[; x]')
  // Nothing is selected again before this call, so it works with the selection that the first
  // conversion has kept.
  editor.zyl_convertEquations(false)
  expect(formulas(editor)).toBe('Fraction[a; b]+Fraction[c; d]+Radical[; x]')
})

test.each(['unicode', 'latex'] as const)(
  'removed parts are missing in exported text, and in %s after review',
  async format => {
    const editor = editorWith('|')
    await editor.zyl_addEquation('(12+b)/c')
    editor.zyl_SetTrackRevisions(true)
    // Finding the text also selects it. With tracking on, the removal only marks the "1", yet the
    // exported text must already leave it out.
    editor.zyl_findText({ text: '1', matchCase: true, wholeWords: false })
    editor.zyl_removeSelected()
    expect(documentToText(editor.document)).toBe('(2+b)/c\r\n')
    // Nothing is removed in this second document. It checks that bars and function names are
    // exported in linear form.
    const tracked = editorWith('|')
    await tracked.zyl_addEquation('|a|+sin x')
    expect(documentToText(tracked.document)).toBe('|a|+sin x\r\n')
    editor.zyl_setEquationFormat(format)
    // The order matters: the "1" is still present as a marked removal when the fraction turns into
    // text. Its mark has to go along, so that accepting the changes drops it and the rest builds
    // up as "2+b" over "c".
    editor.zyl_convertEquations(true)
    editor.zyl_AcceptAllChanges()
    editor.zyl_convertEquations(false)
    editor.zyl_setEquationFormat('unicode')
    expect(formulas(editor)).toBe('Fraction[2+b; c]')
  },
)

test('rejecting all changes of an equation that was converted meanwhile keeps the text from before', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('')
  type(editor, 'f(x')
  editor.zyl_SetTrackRevisions(true)
  type(editor, ')/2 +a/b ')
  // "f(x)/2" is half old and half tracked text and stays as typed, while "a/b" is tracked as a
  // whole and is built.
  expect(formulas(editor)).toBe('f(x)/2 +Fraction[a; b]')
  editor.zyl_convertEquations(true)
  editor.zyl_convertEquations(false)
  editor.zyl_RejectAllChanges()
  // Brackets and signs are stripped before comparing, so "f(x" counts as "fx". Only the letters
  // from before tracking have to survive, in whatever form.
  expect(formulas(editor).replace(/\W/g, '')).toContain('fx')
  editor.zyl_SetTrackRevisions(false)
})

test('objects that are built from tracked text are removed when the text is rejected', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('')
  type(editor, 'a/b+c ')
  editor.zyl_SetTrackRevisions(true)
  // By now the first fraction is built from untracked text. The script and the brackets that
  // follow consist of tracked text alone, so rejecting has to remove the objects together with
  // their content.
  type(editor, '+x^2 +(d+e) ')
  editor.zyl_convertEquations(true)
  editor.zyl_convertEquations(false)
  editor.zyl_RejectAllChanges()
  expect(formulas(editor)).toBe('Fraction[a; b]+c ')
  editor.zyl_SetTrackRevisions(false)
})

// Random editing under tracking, 60 rounds of 12 steps each. Whatever happens in between,
// rejecting everything has to give back the letters of the formula that was there before.
test('rejecting all changes leaves the text from before, whatever was typed and converted', async () => {
  const old = 'ab/cd+√e-(f+g)^h=i'
  for (let seed = 0; seed < 60; seed++) {
    // The setup above runs once for the whole test, so each round resets the engine itself. The
    // seed appears in the messages, which lets a failing round be repeated alone.
    resetEngine()
    // Everything is typed at the same moment, as if it were pasted.
    platform.now = () => 1_700_000_000_000
    const random = new Random(seed)
    const editor = editorWith('|')
    await editor.zyl_addEquation(old)
    editor.zyl_SetTrackRevisions(true)
    for (let i = 0; i < 12; i++) {
      // One random position is drawn in each run of the equations, and one of these becomes the
      // cursor position. The "+ 1" includes the place behind the last item and keeps empty runs
      // possible.
      const places = equationsOf(editor).flatMap(equation =>
        [...runsOf(equation)].map(run => ({ run, position: random.below(run.elements.length + 1) })),
      )
      if (places.length > 0) moveCursorToPlace(editor.document, random.pick(...places))
      // Value 0 converts in a random direction and 1 presses Enter. The other values type, so text
      // is added more often than the form is changed.
      const action = random.below(6)
      if (action === 0) editor.zyl_convertEquations(random.pick(true, false))
      else if (action === 1) editor.input.keyDown({ key: 'Enter', code: 'Enter' } as never)
      else type(editor, random.pick('X', '+Y ', '/2 ', '^3 ', '(', ')', '_Z +', '\\alpha '))
    }
    editor.zyl_RejectAllChanges()
    const text = equationsOf(editor)
      .map(({ root }) => root.toLinearText())
      .join('')
    // Only letters are compared, here "abcdefghi", because signs and brackets can be written
    // differently after conversions. A typed X, Y, Z or alpha that was left over would show up as
    // an extra letter.
    expect(text.replace(/\P{L}/gu, ''), `seed ${seed}`).toBe(old.replace(/\P{L}/gu, ''))
    // The old formula has no digits, so a 2 or 3 can only come from typed text that wasn't
    // rejected.
    expect(text, `seed ${seed}`).not.toMatch(/[23]/)
  }
})

test('fills in a system of equations by typing and Enter alone', async () => {
  const editor = editorWith('|')
  editor.zyl_setTextProperty('fontSize', 40)
  await editor.zyl_addEquation('{█()┤')
  type(editor, 'x+y=a/b')
  editor.input.keyDown({ key: 'Enter', code: 'Enter' } as never)
  type(editor, 'x-y=2')
  const system = 'Delimiter{{ .}[EquationArray[x+y=Fraction[a; b]; x-y=2]]'
  expect(formulas(editor)).toBe(system)
  // This Enter starts a third row. Deleting one character before the cursor removes that row
  // again, and the "0" lands behind the "2" of the second row, which becomes "20".
  editor.input.keyDown({ key: 'Enter', code: 'Enter' } as never)
  editor.input.replaceAroundCaret(1, 0, '', 0)
  type(editor, '0')
  expect(formulas(editor)).toBe(system.replace('2', '20'))
  const runs = equationsOf(editor).flatMap(equation => [...runsOf(equation)])
  // Rows and fractions made while typing must take over the size set at the start. Empty runs are
  // left out, as they show no text.
  expect(new Set(runs.filter(run => !run.isEmpty()).map(({ pr }) => pr.FontSize))).toEqual(new Set([40]))
})

test.each(['Backspace', 'Delete'])('%s joins the rows that Enter has made of a numerator', async key => {
  const editor = editorWith('|')
  const press = (pressed: string) => editor.input.keyDown({ key: pressed, code: pressed } as never)
  await editor.zyl_addEquation('()/()')
  type(editor, 'a+b')
  press('ArrowLeft')
  press('Enter')
  expect(formulas(editor)).toBe('Fraction[EquationArray[a+; b]; ]')
  // After Enter the cursor is at the start of the second row, where Backspace can join the rows.
  // Delete has to start from the end of the first row, one step to the left.
  if (key === 'Delete') press('ArrowLeft')
  press(key)
  type(editor, '2')
  // The "2" marks the cursor position at the seam between "a+" and "b". The array stays, now with
  // a single row.
  expect(formulas(editor)).toBe('Fraction[EquationArray[a+2b]; ]')
})

test('turning equations into text a second time changes nothing', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('x^2+a/b')
  editor.zyl_selectAll()
  editor.zyl_convertEquations(true)
  const text = formulas(editor)
  editor.zyl_convertEquations(true)
  expect([text, formulas(editor)]).toEqual(['x^2+a/b', 'x^2+a/b'])
})

test('changes the size of an argument, and begins a line with the operator at the cursor', async () => {
  const editor = editorWith('|')
  const argument = () => editor.zyl_getEquation()?.argument
  await editor.zyl_addEquation('()/()')
  type(editor, 'a')
  // A cursor in a box has a size to change but no operator that could begin a line. At the end of
  // the root it is the other way round, so "size" is undefined there.
  expect(argument()).toEqual({ size: 0, startsLine: undefined })
  editor.zyl_changeEquationArgument(ArgumentAction.Smaller)
  expect(argument()?.size).toBe(-1)
  editor.zyl_undo()
  expect(argument()?.size).toBe(0)

  const [equation] = equationsOf(editor)
  moveCursorToPlace(editor.document, slotEdge(equation!.root, 'end')!)
  type(editor, '+')
  expect(argument()).toEqual({ size: undefined, startsLine: false })
  editor.zyl_changeEquationArgument(ArgumentAction.BreakBefore)
  expect(argument()?.startsLine).toBe(true)
  editor.zyl_changeEquationArgument(ArgumentAction.JoinBefore)
  expect(argument()?.startsLine).toBe(false)
})

test('shows the alignment from the settings, and ignores unknown values', async () => {
  const editor = editorWith('|')
  const math = new CMathSettings({ justification: MathJustification.Left }).share()
  editor.document.settings = { ...editor.document.settings, math }
  await editor.zyl_addEquation('x')
  const shown = () => editor.zyl_getEquation()
  expect(shown()?.justification).toBe(MathJustification.Left)
  // The casts get values past the type check that a caller could still pass at run time. Both are
  // ignored: the alignment keeps coming from the document settings, and the format stays unicode.
  editor.zyl_setEquationAlignment(17 as MathJustification)
  editor.zyl_setEquationFormat('nonsense' as 'latex')
  expect(shown()).toMatchObject({ justification: MathJustification.Left, typedFormat: 'unicode' })
})

test.each(['unicode', 'latex'] as const)(
  'line breaks stay where they are in formulas typed and converted as %s',
  async format => {
    const editor = editorWith('|')
    await editor.zyl_addEquation('')
    type(editor, 'a')
    editor.zyl_addBreak(BreakKind.Line)
    type(editor, 'b/c')
    editor.zyl_addBreak(BreakKind.Line)
    type(editor, 'e')
    const built = formulas(editor)
    // A break shows as "\v" in the description, so "\ve" is a break followed by the letter e. The
    // break typed behind "b/c" also builds the fraction, as a space would.
    expect(built).toBe('a\vFraction[b; c]\ve')
    editor.zyl_setEquationFormat(format)
    editor.zyl_convertEquations(true)
    expect(formulas(editor)).toBe({ unicode: 'a\vb/c\ve', latex: 'a\v\\frac{b}{c}\ve' }[format])
    editor.zyl_convertEquations(false)
    editor.zyl_setEquationFormat('unicode')
    expect(formulas(editor)).toBe(built)
    expect(documentToText(editor.document)).toBe('a\r\nb/c\r\ne\r\n')
  },
)

test('a line break before an operator stays with the operator, whatever is changed beside it', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('x=a+b+c+d')
  // Counts lines after finishing the layout, since each edit makes the earlier lines out of date.
  const lineCount = () => {
    finishLayout(editor.document)
    return editor.document.paragraphs[0]!.lines.length
  }
  const select = (text: string) => editor.zyl_findText({ text, matchCase: true, wholeWords: false })
  const moveTo = (position: number) =>
    moveCursorToPlace(editor.document, { run: [...runsOf(equationsOf(editor)[0]!)][0]!, position })
  // Position 3 is behind "x=a", directly before the first "+", which then begins the second line.
  moveTo(3)
  editor.zyl_changeEquationArgument(ArgumentAction.BreakBefore)
  expect(lineCount()).toBe(2)
  select('b')
  editor.zyl_setTextProperty('bold', true)
  // This replaces the bold "b" right behind the operator that carries the break. Typing splits the
  // text into new runs and fractions, and the break still has to stay with its "+".
  type(editor, '1/2 +3/4 +5')
  expect(formulas(editor)).toBe('x=a+Fraction[1; 2]+Fraction[3; 4]+5+c+d')
  expect(lineCount()).toBe(2)
  for (const format of ['unicode', 'latex'] as const) {
    editor.zyl_setEquationFormat(format)
    editor.zyl_convertEquations(true)
    expect(lineCount()).toBe(2)
    editor.zyl_convertEquations(false)
    expect(lineCount()).toBe(2)
  }
  editor.zyl_setEquationFormat('unicode')
})

test('a line break before an operator is removed with the operator', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('x=a+b+c')
  const moveTo = (run: number, position: number) =>
    moveCursorToPlace(editor.document, { run: [...runsOf(equationsOf(editor)[0]!)][run]!, position })
  moveTo(0, 3)
  editor.zyl_changeEquationArgument(ArgumentAction.BreakBefore)
  // The break has split the text, so the second run begins with "+b" and position 2 is behind the
  // "b". The two deletions then take the letter first and the operator second.
  moveTo(1, 2)
  // Without "+b", the text after the break begins with an operator again.
  for (let letters = 0; letters < 2; letters++) editor.input.replaceAroundCaret(1, 0, '', 0)
  finishLayout(editor.document)
  // One line is left although "+c" now stands where the break was: the break belonged to the
  // removed operator and doesn't pass to the next one.
  expect([formulas(editor), editor.document.paragraphs[0]!.lines.length]).toEqual(['x=a+c', 1])
  editor.zyl_undo()
  editor.zyl_undo()
  finishLayout(editor.document)
  expect(editor.document.paragraphs[0]!.lines).toHaveLength(2)
})
