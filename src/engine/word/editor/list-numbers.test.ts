import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { paragraphsOf } from '../blocks/container-selection'
import { pressKey } from '../document/document-keys'
import { currentText } from '../document/position-types'
import { CListNumberingCalc } from '../text/numbering/numbering-calc'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { trackChanges } from '../text/props/track-changes-state'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const press = ({ document }: WordEditor, key: string, { shift = false } = {}) =>
  pressKey(document, { key, ctrlKey: false, shiftKey: shift, metaKey: false })

/** Numbers are counted on from the first change. Counted from the start, they have to be the same. */
test.each<[string, string, (editor: WordEditor) => void]>([
  [
    'everything was removed',
    'a¶b|',
    editor => {
      press(editor, 'Enter')
      editor.zyl_selectAll()
      press(editor, 'Delete')
    },
  ],
  [
    'a tracked list was accepted',
    'a¶b|',
    editor => {
      editor.zyl_undo()
      trackChanges.isOn = true
      editor.zyl_setList('1.')
      editor.zyl_AcceptAllChanges()
    },
  ],
  [
    'a tracked paragraph was removed in a cell',
    '<a|>¶b',
    editor => {
      press(editor, 'Enter')
      press(editor, 'ArrowLeft')
      trackChanges.isOn = true
      press(editor, 'Delete')
    },
  ],
  [
    'a text goes on that left its list while changes were tracked',
    'a¶b|',
    editor => {
      trackChanges.isOn = true
      editor.zyl_setList('')
      press(editor, 'Enter')
    },
  ],
  [
    'several changes in a text box were undone',
    'a|',
    editor => {
      editor.AddShapeOnCurrentPage('textRect')
      editor.zyl_enterText('a\nb\nc')
      editor.zyl_selectAll()
      editor.zyl_setList('1.')
      press(editor, 'ArrowRight')
      press(editor, 'ArrowUp', { shift: true })
      editor.zyl_changeIndent(true)
      editor.zyl_undo()
    },
  ],
])('the numbers of lists are right when %s', (_, notation, change) => {
  const editor = editorWith(notation)
  editor.zyl_setList('1.')
  change(editor)
  const text = containerOf(getCurrentParagraph(currentText(editor.document))?.parent)!
  const paragraphs = paragraphsOf(text.owner?.containerKind === 'shape' ? text : editor.document)
  const calc = new CListNumberingCalc(editor.document.numbering)
  const counted = paragraphs.map(paragraph => calc.processParagraph(paragraph))
  const known = paragraphs.map(paragraph => ({
    current: text.getNumbers(paragraph),
    previous: text.getNumbers(paragraph, 'previous'),
  }))
  expect(known).toEqual(counted.map(numbers => ({ current: numbers?.current, previous: numbers?.previous })))
})
