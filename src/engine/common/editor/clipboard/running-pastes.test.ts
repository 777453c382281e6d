/*
 * Checks that an undo requested during a paste waits until the paste settles or 10 s pass, and
 * then takes back the latest step.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NoteEditor } from '../../../../../test/note-editor'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const later = (time: number) => new Promise(resolve => setTimeout(resolve, time))

test.each<[string, (editor: NoteEditor) => Promise<unknown>, number, string]>([
  ['removes what was pasted', editor => later(500).then(() => editor.type(' pasted')), 500, 'typed'],
  ['removes the typed text if the paste fails', () => Promise.reject(new Error('failed')), 0, ''],
  ['removes the typed text after 10 s if the content never comes', () => new Promise(() => {}), 10_000, ''],
])('an undo right after a paste %s', async (_name, paste, time, expected) => {
  const editor = new NoteEditor()
  editor.type('typed')
  // `follow` passes the failure on, so the second case would leave an unhandled rejection without
  // this.
  editor.pastes.follow(paste(editor)).catch(() => {})
  editor.zyl_undo()
  if (time > 0) await vi.advanceTimersByTimeAsync(time - 1)
  expect(editor.text).toBe('typed')
  await vi.advanceTimersByTimeAsync(1)
  expect(editor.text).toBe(expected)
  editor.zyl_redo()
  // In the first case the text is "typed" both before the paste and after the undo, so only the
  // redo shows that " pasted" had arrived.
  expect(editor.text).toBe(expected === '' ? 'typed' : 'typed pasted')
})
