/*
 * Checks typing through ContainerInput against a real text container. Each test builds its text
 * from a notation in which `|` is the caret, `¶` ends a paragraph and brackets enclose the
 * selection, changes it through the input, and compares the result in the same notation. Commands
 * run as history actions, so undo shows which changes belong together.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../common/base/history/history'
import { resetEngine } from '../../common/base/reset-engine'
import { allCorrections, CAsYouTypeCorrector } from '../text/typing/as-you-type-corrector'
import '../text/registrations'
import { setBidi } from '../text/paragraph/paragraph-setters'
import { trackChanges } from '../text/props/track-changes-state'
import { CRunTab } from '../text/run/simple-elements'
import type { CBlockContainer } from './block-container'
import { ContainerInput } from './container-input'
import { getCurrentParagraph } from './container-cursor'
import { describe, textContainer } from './container.test-model'
import { addToParagraph } from './container-typing'
import { addNewParagraph } from './enter-and-delete'
import type { KeyPress } from './text-keys'

let history: History

beforeEach(() => {
  resetEngine()
  history = useHistory(new History())
})

/**
 * `run` makes each command an action of its own and reports success, so no test here covers a
 * refused step.
 */
function open(notation: string): { container: CBlockContainer; input: ContainerInput } {
  const container = textContainer(notation)
  const run = (description: number, step: () => void): boolean => {
    history.startAction(description)
    step()
    history.finishAction()
    return true
  }
  const corrector = new CAsYouTypeCorrector({ autoCorrect: allCorrections, autoCorrectPasses: 0, runAction: run })
  const keyDown = ({ key }: KeyPress): boolean => {
    run(0, () => (key === 'Tab' ? addToParagraph(container, new CRunTab()) : addNewParagraph(container)))
    return true
  }
  return { container, input: new ContainerInput({ current: () => container, runUndoStep: run, corrector, keyDown }) }
}

test.each([
  ['x - y|', 'Enter', 'x – y¶|', 'x - y¶'],
  ['a - b| c', 'Enter', 'a – b¶| c', 'a - b¶ c'],
  ['x - y|', 'Tab', 'x – y{3}|', 'x - y{3}'],
])('in %j, %s ends the word and corrects it', (notation, key, corrected, undone) => {
  const { container, input } = open(notation)
  // The key is inserted first and the text before it is corrected afterwards, in a separate
  // action. One undo therefore restores the hyphen but keeps the new paragraph or tab.
  input.keyDown({ key, shiftKey: false, ctrlKey: false, metaKey: false })
  expect(describe(container)).toBe(corrected)
  history.undo()
  expect(describe(container, { withMarks: false })).toBe(undone)
})

test('keyboards read the paragraph around the caret and replace text there', () => {
  const { container, input } = open('one¶say teh| end¶x')
  expect(input.textAroundCaret(6)).toEqual({ before: 'ay teh', after: ' end', hasSelection: false })
  input.replaceAroundCaret(3, 0, 'the', 0)
  expect(describe(container)).toBe('one¶say the| end¶x')
  // The selected text is in neither part: `before` ends where the selection starts, and `after`
  // begins where it ends, in another paragraph.
  const selected = open('one¶a[b¶c]|d').input.textAroundCaret(6)
  expect(selected).toEqual({ before: 'a', after: 'd', hasSelection: true })
  const hebrew = open('שלום|')
  setBidi(getCurrentParagraph(hebrew.container)!, true)
  expect(hebrew.input.textAroundCaret(2)).toMatchObject({ before: 'ום', isRightToLeft: true })
})

test('removed text is hidden from keyboards while changes are tracked', () => {
  const { container, input } = open('filters paint|')
  trackChanges.isOn = true
  input.replaceAroundCaret(1, 0, '', 4)
  input.replaceAroundCaret(1, 0, '', 3)
  expect([describe(container), input.textAroundCaret(20).before]).toEqual(['filters pai|nt', 'filters pai'])
  // Lengths count only visible text. Seven characters back from `filters pai` leaves `filt`, so
  // the keyboard reads `filtres`, while the removed letters stay in the container.
  input.replaceAroundCaret(7, 0, 'res', 0)
  expect([describe(container), input.textAroundCaret(20)]).toEqual([
    'filters paires|nt',
    { before: 'filtres', after: '', hasSelection: false },
  ])
  // The caret still passes the removed text.
  expect([input.textPassed(-3), input.textPassed(-4)]).toEqual(['res', 'ters paires'])
})

test('replacing text beyond a paragraph joins it with its neighbours', () => {
  const { container, input } = open('one¶a|b¶two')
  // A paragraph end counts as one character, so two on each side cover `a` and `b` with the
  // paragraph ends beyond them.
  input.replaceAroundCaret(2, 2, 'x', 0)
  expect(describe(container)).toBe('onex|two')
})

test('composed text is one undo step, together with the word that it began with', () => {
  const { container, input } = open('a wor|')
  input.replaceAroundCaret(3, 0, 'word', 4)
  input.replaceAroundCaret(4, 0, 'words', 5)
  // A length of 0 doesn't end the composition, so this change still joins its undo step. Only the
  // text typed after `endComposition` gets a new one.
  input.replaceAroundCaret(5, 0, 'world', 0)
  input.endComposition()
  input.replaceAroundCaret(0, 0, '!', 0)
  expect(describe(container)).toBe('a world!|')
  history.undo()
  expect(describe(container, { withMarks: false })).toBe('a world')
  history.undo()
  expect([describe(container, { withMarks: false }), history.canUndo()]).toEqual(['a wor', false])
})

test('typed line ends begin new paragraphs', () => {
  const { container, input } = open('a[b¶c]|d')
  input.replaceAroundCaret(0, 0, 'x\ny', 0)
  expect(describe(container)).toBe('ax¶y|d')
})
