/*
 * Writes a copied paragraph and table as a shape text payload, reads it back, then checks that
 * every shortened copy of its bytes and several malformed strings give undefined.
 */
import { expect, test } from 'vitest'
import { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { Table } from '../../word/tables/table'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { getText } from '../../word/text/paragraph/paragraph-text'
import { textParagraph } from '../../word/text/paragraph/paragraph.test-model'
import { decodeBase64, encodeBase64 } from '../base/base64'
import { readShapeText, shapeTextPayload } from './shape-text-payload'

test('shape text can be read from its payload, and damaged payloads are rejected', () => {
  const paragraph = textParagraph('one /two', { isInDocument: false })
  const copied = new CSelectedFragment()
  expect(shapeTextPayload(copied)).toBeUndefined()
  copied.add(paragraph, true)
  // The table is dropped because only paragraphs are written. As the last element isn't copied
  // whole, no empty paragraph follows either.
  copied.add(new Table(undefined, { rows: 1, columns: 1, grid: [9] }), false)
  const payload = shapeTextPayload(copied)!
  expect(readShapeText(payload)?.content.map(read => isParagraph(read) && getText(read).trim())).toEqual(['one two'])

  const [prefix, , body] = payload.split(';')
  const bytes = decodeBase64(body!)!
  // Each cut states its own length, so the count matches and the missing content itself must be
  // noticed.
  for (let length = 0; length < bytes.length; length++) {
    const cut = `${prefix};${length};${encodeBase64(bytes.subarray(0, length))}`
    expect(readShapeText(cut)).toBeUndefined()
  }
  for (const other of ['docData;AAAA', 'pptData;9;AAAA', 'pptData;']) expect(readShapeText(other)).toBeUndefined()
})
