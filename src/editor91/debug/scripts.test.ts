/*
 * Runs scripts in real editors and checks that all changes of one script form a single undo step.
 * A sample is written to bytes, opened and saved again; then the script runs, and the saves after
 * one undo and one redo must equal those from before and after the script. The scripts are the
 * ready-made examples and random ones whose seeds are fixed, so that a failing case can be
 * repeated.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../test/fonts'
import { platform } from '../../engine/common/base/platform'
import { resetEngine } from '../../engine/common/base/reset-engine'
import { writePptyFile } from '../../engine/common/binary/slide/ppty-file'
import { writeDocyFile } from '../../engine/common/binary/word/docy-file-writer'
import { openDocumentBytes } from '../../engine/common/editor/document-io/open-document'
import { runScript } from '../../engine/common/scripting/run-script'
import { registerScriptConsole } from '../../engine/common/scripting/script-log'
import { realScriptEngine } from '../../engine/common/scripting/scripting.test-model'
import { PresentationEditor } from '../../engine/slide/editor/presentation-editor'
import '../../engine/slide/editor/registrations'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import { randomScript } from './support/random-script.test-model'
import { slideScripts, textScripts } from './sample-files/scripts'
import { createAlbum, createSamplePresentation } from './sample-files/talk'
import { sampleTexts } from './sample-files/texts'

// The script engine is set up once for all tests, while the engine state, fonts and clock are
// renewed before each.
beforeAll(() => realScriptEngine())
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  // With the clock fixed, saves made at different moments can't differ by their time.
  platform.now = () => 1_700_000_000_000
  // No script exceeds its time limit, however slow the machine is.
  platform.elapsed = () => 0
})

interface OpenSample {
  readonly editor: WordEditor | PresentationEditor
  /** Returns the payload of the document as it is now. */
  save(): Uint8Array
}

async function openText(name: string): Promise<OpenSample> {
  const editor = new WordEditor()
  await openDocumentBytes(editor, sampleTexts[name]!())
  return { editor, save: () => writeDocyFile(editor.document) }
}

async function openPresentation(name: string): Promise<OpenSample> {
  // Any name other than "album" opens the talk.
  const bytes = writePptyFile(
    name === 'album' ? createAlbum('https://example.org/bed.png') : createSamplePresentation(),
  )
  const editor = new PresentationEditor()
  await openDocumentBytes(editor, bytes)
  return { editor, save: () => writePptyFile(editor.presentation) }
}

/** Runs a script. One undo must restore the bytes from before, and one redo those from after. */
async function runAndUndo({ editor, save }: OpenSample, code: string): Promise<void> {
  const lines: string[] = []
  registerScriptConsole(line => lines.push(line))
  const before = save()
  const { error } = await runScript(editor, code)
  // If the script failed, the message shows the error with the last three lines logged, which tell
  // how far it got.
  expect(error && [error, ...lines.slice(-3)]).toBeUndefined()
  // A script that changed nothing leaves no step to undo, so there is nothing more to compare.
  if (!editor.history.canUndo()) return
  const after = save()
  editor.zyl_undo()
  // The editor is freshly opened, so a step still left here would mean that the script made more
  // than one.
  expect(editor.history.canUndo()).toBe(false)
  expect(Buffer.from(save()).equals(before), `undone: ${lines.join('\n')}`).toBe(true)
  editor.zyl_redo()
  expect(Buffer.from(save()).equals(after), `redone: ${lines.join('\n')}`).toBe(true)
}

const seeds = [1, 2, 3]
const texts = ['contract', 'form', 'formulas', 'received', 'yearbook']

// Five texts with three seeds each give 15 tests, named by text and seed.
test.for(texts.flatMap(name => seeds.map(seed => [name, seed] as const)))(
  'random calls in the text document "%s", seed %i, are one undo step',
  async ([name, seed]) => runAndUndo(await openText(name), randomScript(seed, 40)),
)

test.for(['talk', 'album'].flatMap(name => seeds.map(seed => [name, seed] as const)))(
  'random calls in the presentation "%s", seed %i, are one undo step',
  async ([name, seed]) => runAndUndo(await openPresentation(name), randomScript(seed, 40)),
)

test.for(Object.entries(textScripts))('the example "%s" runs in a text document', async ([, code]) =>
  runAndUndo(await openText('letter'), code),
)

test.for(Object.entries(slideScripts))('the example "%s" runs in a presentation', async ([, code]) =>
  runAndUndo(await openPresentation('talk'), code),
)
