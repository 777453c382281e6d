/*
 * Puts content controls of several kinds into a document, edits in and around them at random, and
 * checks the history and the file format against saved bytes. The file belonging to a history
 * state is stored when that state is first reached, and undo and redo must lead back to the same
 * bytes. At the end the document is read back and saved again, to see that a second round through
 * the file changes nothing.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { CBlockContentControl } from '../controls/block-control'
import { addControl } from '../controls/control.test-model'
import {
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlListItem,
  CTextFormProps,
} from '../controls/control-kinds'
import { CContentControlSettings } from '../controls/control-settings'
import { controlsIn } from '../controls/form-list'
import type { Document } from '../document/document'
import { moveCursorToPlace } from '../document/field-edits'
import { TestViewPort } from '../layout/view-port.test-model'
import { runsOf } from '../text/paragraph/paragraph-content'
import { changes, moves, type Tap } from './random-user.test-model'
import { WordEditor } from './word-editor'

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}))

const listOf = (...texts: string[]) =>
  new CContentControlList({ items: texts.map(text => new CControlListItem({ text, value: text })) })

const kinds: readonly ConstructorParameters<typeof CContentControlSettings>[0][] = [
  {},
  { isTemporary: true },
  { textForm: new CTextFormProps({ maxCharacters: 9 }) },
  { dropDownList: listOf('one', 'two') },
  { comboBox: listOf('one', 'two') },
  { checkBox: new CContentControlCheckBox({}) },
  { date: new CContentControlDate({ format: 'yyyy' }) },
]

/** Moves the cursor into a random control and fills it in. */
const fillIn: Tap = (editor, random) => {
  const controls = [...controlsIn([editor.document])]
  const control = controls[random.below(controls.length)]
  const runs = control ? [...runsOf(control)] : []
  const run = runs[random.below(runs.length)]
  if (!control || !run) return
  // The position can equal the number of elements, which is behind the last one.
  moveCursorToPlace(editor.document, { run, position: random.below(run.elements.length + 1) })
  const { id } = control
  // `pick` chooses one function, and only that one is called. The commands aren't matched to the
  // kind of control, so a date may be set on a check box.
  random.pick(
    () => editor.zyl_selectControlItem(id, random.pick('one', 'two', 'none')),
    () => editor.zyl_toggleControl(id),
    () => editor.zyl_setControlDate(id, random.pick('2026-05-04', '')),
    () => editor.zyl_setControlText(id, random.pick('text', '')),
    () => editor.input.replaceAroundCaret(random.below(3), random.below(2), random.pick('a', 'word ', '\n', ''), 0),
    () => editor.zyl_removeContentControl(),
  )()
}

function fileOf(document: Document): Uint8Array {
  document.coreProps.props = document.coreProps.props.copy().clear().share()
  return writeDocyFile(document)
}

test.each([0, 1, 2, 3, 4, 5])(
  'seed %i: random changes in and around content controls can be undone, redone and saved',
  async seed => {
    const random = new Random(seed)
    const phone = installTestPhone()
    resetEngine()
    installTestFonts('gg')
    platform.now = () => 1_700_000_000_123
    const editor = new WordEditor()
    const { document, history } = editor
    platform.requestFrame = () => 0
    document.viewPort = new TestViewPort()
    editor.zyl_enterText('Words of a paragraph. \n'.repeat(8))
    for (const paragraph of document.paragraphs) {
      if (random.below(2) === 0) addControl(document, random.pick(...kinds), random.pick('some', undefined), paragraph)
    }
    const around = new CBlockContentControl(new CContentControlSettings({ tag: 'around' }).share())
    // The same object goes to elements 2, 3 and 4, which makes it one control around three
    // paragraphs.
    for (const element of document.content.slice(2, 5)) element.controls = [around]
    // Undo stops at this index, so the controls added above stay in the document.
    const { index: first } = history

    // Latin-1 maps one byte to one character, so equal strings mean equal files.
    const saved = () => Buffer.from(fileOf(document)).toString('latin1')
    const states = new Map([[history.currentState, saved()]])
    const done: string[] = []
    // A state without a stored file passes; a known one must reproduce its bytes.
    const check = (): void => {
      const known = states.get(history.currentState)
      expect(known === undefined || known === saved(), `${done.join()} ${history.index}`).toBe(true)
    }
    // All moves take part, but a change only with a chance of one in three, drawn once per seed.
    // Seeds thus work with different sets of changes.
    const taps = [...Object.entries<Tap>(moves), ...Object.entries<Tap>(changes).filter(() => random.below(3) === 0)]
    for (let step = 0; step < 60; step++) {
      const [name, tap] = random.below(2) === 0 ? (['fillIn', fillIn] as const) : taps[random.below(taps.length)]!
      done.push(name)
      await tap(editor, random, phone)
      if (!states.has(history.currentState)) states.set(history.currentState, saved())
      check()
    }
    while (history.index > first && history.canUndo()) {
      editor.zyl_undo()
      check()
    }
    while (history.canRedo()) {
      editor.zyl_redo()
      check()
    }
    const bytes = fileOf(document)
    const opened = new WordEditor().document
    readDocyFile(bytes, opened)
    // The first file is only the source. Compared are the two documents read after it, so
    // differences that a first reading evens out don't count.
    const again = new WordEditor().document
    readDocyFile(fileOf(opened), again)
    expect(Buffer.from(fileOf(again)).equals(Buffer.from(fileOf(opened)))).toBe(true)
  },
)
