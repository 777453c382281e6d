/*
 * Checks that the cursor of another user, once stored for the text of a shape, shifts with what is
 * typed before it and is removed when no place is given. The record is written by hand in the
 * order in which `showRemoteCursorInShapeText` reads it: first the id of a run, then a position in
 * it.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { typeTextIn } from '../../../../word/blocks/container-typing'
import { moveCursorToStart } from '../../../../word/blocks/container-cursor'
import { runsOf } from '../../../../word/text/paragraph/paragraph-content'
import { encodeBase64 } from '../../../base/base64'
import { coEditing } from '../../../base/co-editing/co-editing-manager'
import { MemoryStream } from '../../../base/memory-stream'
import { resetEngine } from '../../../base/reset-engine'
import { shapeWith } from '../../objects/shape/shapes.test-model'
import { PlainPage } from '../plain-page.test-model'
import { showRemoteCursorInShapeText } from './remote-text-cursor'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('the cursor of another user moves with the text of a shape, and can be removed', () => {
  const page = new PlainPage()
  const shape = shapeWith('some words', {}, page)
  page.fill([shape])
  const stream = new MemoryStream()
  const [run] = [...runsOf(shape.getParagraphs()[0]!)]
  stream.writeString(run!.id)
  stream.writeInt32(5)
  const user = { id: 'ann', shortId: 'A' }
  showRemoteCursorInShapeText(page.controller, encodeBase64(stream.getData()), user, true)
  expect(coEditing.cursors.get('ann')?.textPosition.position).toBe(5)
  const text = shape.textContent!
  moveCursorToStart(text)
  typeTextIn(text, 'a ')
  // Two characters typed at the start move the cursor from 5 to 7, although no new record has
  // arrived from the other user.
  expect(coEditing.cursors.get('ann')?.textPosition.position).toBe(7)
  showRemoteCursorInShapeText(page.controller, undefined, user, true)
  expect(coEditing.cursors.size).toBe(0)
})
