/*
 * Edits documents at random and checks that they are the same after being written to JSON and read
 * into a second document. A seed decides the starting text, its content controls and 50 user
 * actions, so a failure can be repeated. The comparison has two parts: the JSON of both documents,
 * with their ids made equal, and the described texts. The names of the actions are collected in
 * order and shown as the message of a failed comparison.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { loadEquations } from '../../common/binary/math/equation-forms'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { openJson, withEqualIds } from '../../common/json/json.test-model'
import { CJsonWriter } from '../../common/json/json-writer'
import { writeDocument } from '../../common/json/text/document'
import { describe } from '../blocks/container.test-model'
import { CBlockContentControl } from '../controls/block-control'
import { addControl } from '../controls/control.test-model'
import { CContentControlSettings } from '../controls/control-settings'
import type { Document } from '../document/document'
import { updateNotes } from '../document/document-notes'
import { textsOf } from '../document/document-texts'
import { TestViewPort } from '../layout/view-port.test-model'
import { trackChanges } from '../text/props/track-changes-state'
import { changes, moves, type Tap } from './random-user.test-model'
import { WordEditor } from './word-editor'

beforeAll(loadEquations)
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  resetEngine()
  installTestFonts('gg')
  // A fixed clock keeps times that are read through the platform the same in repeated runs of a
  // seed.
  platform.now = () => 1_700_000_000_123
})

const write = (document: Document): string =>
  JSON.stringify(writeDocument(new CJsonWriter(), document, { numbering: true, styles: true, sectPr: true }))

const textOf = (document: Document) => textsOf(document).map(text => describe(text, { withMarks: false }))

test.each([0, 1, 2, 3, 4, 5, 6, 7])(
  'seed %i: a document is the same after being written to JSON and read again',
  async seed => {
    const random = new Random(seed)
    const phone = installTestPhone()
    const editor = new WordEditor()
    const { document } = editor
    // The callback is dropped, so work that is put off to a frame doesn't run between the steps.
    platform.requestFrame = () => 0
    document.viewPort = new TestViewPort()
    editor.zyl_enterText('Words of a paragraph that goes on in another line. \n'.repeat(random.below(10)))
    for (const paragraph of document.paragraphs) {
      if (random.below(4) === 0) addControl(document, { tag: 'inside' }, random.pick('some', undefined), paragraph)
    }
    const around = new CBlockContentControl(new CContentControlSettings({ tag: 'around' }).share())
    // The elements with the indexes 2 to 4 share one control object, which makes it a single
    // control around them. A shorter document has fewer of them or none, as `slice` then returns
    // less.
    for (const element of document.content.slice(2, 5)) element.controls = [around]
    const done: string[] = []
    for (let step = 0; step < 50; step++) {
      const taps = Object.entries<Tap>(random.below(2) === 0 ? moves : changes)
      const [name, tap] = taps[random.below(taps.length)]!
      done.push(name)
      await tap(editor, random, phone)
    }
    // The last steps may have left a composition open. It has to end before the text is written
    // and compared.
    editor.input.acceptComposed()
    // While changes are tracked, the text that is read would become a tracked change.
    trackChanges.isOn = false
    updateNotes(document)
    const text = write(document)
    const copy = editor.createDocument()
    openJson(copy, text)
    updateNotes(copy)
    expect(withEqualIds(write(copy)), done.join()).toEqual(withEqualIds(text))
    expect(textOf(copy), done.join()).toEqual(textOf(document))
    // The result isn't compared. This step fails if the document that was read can't be written as
    // a binary file without an error.
    writeDocyFile(copy)
  },
)
