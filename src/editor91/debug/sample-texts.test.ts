/*
 * Checks that the letter and the contract survive a round trip through the binary format. Each
 * document is built, written, read into a fresh one, then compared twice: as a description of its
 * blocks, and byte by byte after a second write. The clock stands still, so no time of day gets
 * into the result.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../test/fonts'
import { readDocyFile } from '../../engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../engine/common/binary/word/docy-file-writer'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { platform } from '../../engine/common/base/platform'
import { resetEngine } from '../../engine/common/base/reset-engine'
import { describe } from '../../engine/word/blocks/container.test-model'
import { Document } from '../../engine/word/document/document'
import { createContract, createLetter } from './sample-texts'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_800_000_000_000
})

const open = (bytes: Uint8Array): Document => {
  const document = objectRegistry.whileLoading(() => new Document())
  readDocyFile(bytes, document)
  return document
}

test.each([
  ['letter', createLetter],
  ['contract', createContract],
])('the %s is the same after it was saved and opened', (_, create) => {
  const document = create()
  const { props } = document.coreProps
  const bytes = writeDocyFile(document)
  const opened = open(bytes)
  expect(describe(opened)).toBe(describe(document))
  // The core properties from before the first write are put back, so the bytes are compared
  // without any change that saving or opening made to them.
  opened.coreProps.props = props
  expect(Buffer.from(writeDocyFile(opened)).equals(bytes)).toBe(true)
})
