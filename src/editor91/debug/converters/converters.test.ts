/*
 * Checks the three converters by reading their bytes back with the engine's own file readers and
 * comparing the texts found in the result. Each converter runs once with content and once with
 * undefined, which makes its default parameter apply. The last test compares source files with the
 * guide and runs no converter.
 */
import { globSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { readPptyFile } from '../../../engine/common/binary/slide/ppty-file'
import { readDocyFile } from '../../../engine/common/binary/word/docy-file-reader'
import { XlsyFileReader } from '../../../engine/common/binary/xlsy/xlsy-file-reader'
import { Workbook } from '../../../engine/cell/model/workbook'
import { CPresentation } from '../../../engine/slide/model/presentation'
import type { Slide } from '../../../engine/slide/model/slide'
import { paragraphsOf } from '../../../engine/word/blocks/container-selection'
import { Document } from '../../../engine/word/document/document'
import { getText } from '../../../engine/word/text/paragraph/paragraph-text'
import { talkOfSlides } from './talk-of-slides'
import { textOfLines } from './text-of-lines'
import { workbookOfRows } from './workbook-of-rows'

// B3 holds a formula, so the expected 1370 shows that it was calculated from 950 and 420 and not
// kept as text.
test.each<[string, string[][] | undefined, (string | undefined)[]]>([
  [
    'rows',
    [
      ['Rent', '950'],
      ['Food', '420'],
      ['Sum', '=SUM(B1:B2)'],
    ],
    ['Rent', '1370'],
  ],
  ['no rows', undefined, ['', '']],
])('converts %s into a workbook', (_what, rows, expected) => {
  const workbook = new Workbook()
  new XlsyFileReader().read(workbookOfRows(rows), workbook)
  const textOf = (address: string) => workbook.sheets[0]?.getRangeByAddress(address)?.getValueText()
  expect([textOf('A1'), textOf('B3')]).toEqual(expected)
})

// Without lines, the default is a single empty line, so one empty paragraph is expected.
test.each<[string, string[] | undefined, string[]]>([
  ['lines', ['Dear Ann,', '', 'see you soon'], ['Dear Ann,', '', 'see you soon']],
  ['no lines', undefined, ['']],
])('converts %s into a text document', (_what, lines, expected) => {
  const document = objectRegistry.whileLoading(() => new Document())
  readDocyFile(textOfLines(lines), document)
  expect(paragraphsOf(document).map(paragraph => getText(paragraph).trimEnd())).toEqual(expected)
})

// The line break in the second text has to split it into two paragraphs. Without slides, the
// default is one slide without texts, whose two placeholders are then read as empty.
test.each<[string, string[][] | undefined, string[][]]>([
  [
    'slides',
    [
      ['Our garden', 'in winter'],
      ['To do', 'Dig\nRest'],
    ],
    [
      ['Our garden', 'in winter'],
      ['To do', 'Dig', 'Rest'],
    ],
  ],
  ['no slides', undefined, [['', '']]],
])('converts %s into a presentation', (_what, slides, expected) => {
  const talk = objectRegistry.whileLoading(() => new CPresentation())
  readPptyFile(talkOfSlides(slides), talk)
  const textsOn = ({ drawings }: Slide) =>
    drawings.flatMap(drawing => drawing.getParagraphs?.().map(paragraph => getText(paragraph).trimEnd()) ?? [])
  expect(talk.slides.map(textsOn)).toEqual(expected)
})

// The guide must contain the full source of each converter, comments included, so any edit to one
// of them has to be repeated there. The paths start at the working directory, so the test has to
// run from the root of the project.
test('the embedding guide quotes the converters without changes', () => {
  const guide = readFileSync('docs/embedding.md', 'utf8')
  for (const file of globSync('src/editor91/debug/converters/*-of-*.ts'))
    expect(guide).toContain(readFileSync(file, 'utf8'))
})
