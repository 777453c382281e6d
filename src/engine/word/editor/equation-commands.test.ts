import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { CEquation } from '../math/all-math'
import { CMathMatrixObj } from '../math/objects/matrix'
import { CMathMatrixInfo, GridAction } from '../math/objects/menu-values'
import { describeSlot } from '../math/text-forms/text-forms.test-model'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const equationsOf = ({ document }: WordEditor): readonly CEquation[] =>
  document.paragraphs.flatMap(({ content }) => content.filter(item => item instanceof CEquation))
const formulas = (editor: WordEditor): string =>
  equationsOf(editor)
    .map(({ root }) => describeSlot(root))
    .join(' | ')

function type(editor: WordEditor, text: string): void {
  for (const letter of text) editor.input.replaceAroundCaret(0, 0, letter, 0)
}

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
  ['{█(&@&)┤', 'x', 'Delimiter{{ .}[EquationArray[x&; &]]'],
])('an equation is inserted and typed into: %s', async (item, typed, expected) => {
  const editor = editorWith('a|b')
  await editor.zyl_addEquation(item)
  type(editor, typed)
  expect(formulas(editor)).toBe(expected)
  editor.zyl_undo()
  editor.zyl_undo()
  expect(formulas(editor)).toBe('')
  editor.zyl_redo()
  editor.zyl_redo()
  expect(formulas(editor)).toBe(expected)
})

test('objects come into the equation at the cursor, and change as the screens say', async () => {
  const editor = editorWith('|')
  await editor.zyl_addEquation('')
  type(editor, 'x=')
  await editor.zyl_addEquation('■(&@&)')
  type(editor, 'a')
  expect(formulas(editor)).toBe('x=Matrix[a; ; ; ]')
  const shown = editor.zyl_getEquation()
  expect(shown).toMatchObject({ isText: false, values: [{ hidesPlaceholders: false }] })
  const info = new CMathMatrixInfo()
  info.actions = GridAction.AddRow
  editor.zyl_setEquationValue(info)
  const matrix = equationsOf(editor)[0]?.root.content.find(item => item instanceof CMathMatrixObj)
  expect(matrix?.content).toHaveLength(6)
  editor.zyl_undo()
  expect(matrix?.content).toHaveLength(4)
})
