import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { bytesOf, describe, textContainer } from '../blocks/container.test-model'
import './registrations'
import { WordEditor } from './word-editor'

/** Plays the app with the clipboard of the phone. */
let clip = ''
const phone = {
  supportNativeClipboard: () => true,
  getClipboardData: () => clip,
  setClipboardData: vi.fn((type: string, text: string, html: string) => {
    clip = JSON.stringify({ type, txt: type === 'html' ? html : text })
  }),
}

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  clip = ''
  vi.stubGlobal('MirvaleExt', phone)
  vi.spyOn(console, 'log').mockImplementation(() => {})
})

function editorWith(notation: string): WordEditor {
  const editor = new WordEditor()
  const { document } = editor
  runWithoutHistory(() => {
    const { content, cursor, selection } = textContainer(notation)
    const elements = [...content]
    for (const element of elements) element.parent = undefined
    document.takeOut(0, document.content.length)
    document.putIn(0, elements)
    Object.assign(document.cursor, cursor)
    Object.assign(document.selection, selection)
  })
  return editor
}

const settle = (): Promise<void> => new Promise(done => setTimeout(done, 20))

const targets: readonly (readonly [copied: string, target: string, after: string])[] = [
  ['a[bc]|d', 'x|y', 'xbc|y'],
  ['a[b¶c]|d', 'x|y', 'xb¶c|y'],
  ['a¶[b¶]|c', 'x|y', 'xb¶|y'],
  ['a¶[<1;2>]|¶c', 'x|y', 'x¶<1;2>¶|y'],
  ['[b]|', 'x[12¶34]|y', 'xb|y'],
]

test.each(targets)('%s into %s gives %s', async (copied, target, after) => {
  await editorWith(copied).zyl_Copy()
  const editor = editorWith(target)
  const before = bytesOf(editor.document)
  await editor.zyl_Paste()
  await settle()
  expect(describe(editor.document)).toBe(after)
  editor.zyl_undo()
  expect(bytesOf(editor.document)).toBe(before)
  expect(editor.history.canUndo()).toBe(false)
})
