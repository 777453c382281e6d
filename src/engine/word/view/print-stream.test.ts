/*
 * Prints small documents to a command stream and decodes the bytes with a reader of its own,
 * independent of the code that writes them. The reader walks the stream command by command, so it
 * has to know the arguments of each one to find the next. The tests compare the collected text,
 * strings, headings and page count with the document.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import { textDocument } from '../document/document.test-model'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import { finishLayout } from '../layout/layout-slices'
import { setParagraphStyle } from '../text/paragraph/paragraph-style'
import { WordDrawingDocument } from './word-drawing-document'

beforeEach(() => installTestFonts())

/**
 * Argument types of each command: "b" is a byte, "i" an int32, "d" a double and "s" a string. "D" and "I" are lists of
 * doubles and int32s that begin with their length.
 */
const forms: Readonly<Record<number, string>> = {
  1: 'i',
  2: 'b',
  3: 'd',
  4: 'D',
  7: 'bbd',
  21: 'i',
  22: 'i',
  24: 'b',
  28: 'b',
  32: 's',
  41: 's',
  42: 'd',
  43: 'i',
  80: 'sdd',
  83: 'iddI',
  91: '',
  92: 'dd',
  94: 'dd',
  97: 'dddddd',
  98: '',
  99: '',
  100: 'b',
  111: 'sdddd',
  121: '',
  122: 'b',
  130: 'dddddd',
  160: 'i',
  161: 'i',
  200: 'd',
  201: 'd',
  202: '',
  203: '',
}

/**
 * Reads a stream as another program would. Returns its text, the strings of the document, its headings and the number
 * of pages.
 */
function readStream(bytes: Uint8Array) {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  // Position of the next unread byte, shared by all the readers below. Each of them moves it past
  // what it has read, so their order of calls must match the stream.
  let at = 0
  // Moves on first and reads at the old position: from 10 it reads bytes 10 to 13 and leaves `at`
  // at 14. Numbers are little-endian.
  const int = (): number => view.getInt32((at += 4) - 4, true)
  const double = (): number => view.getFloat64((at += 8) - 8, true)
  const text = (): string => {
    // The length counts bytes, not characters: "Lines" has a length of 10.
    const length = int()
    at += length
    return new TextDecoder('utf-16le').decode(bytes.subarray(at - length, at))
  }
  const many = (read: () => number): number[] => Array.from({ length: int() }, read)
  const readers: Readonly<Record<string, () => unknown>> = {
    b: () => bytes[at++],
    i: int,
    d: double,
    s: text,
    D: () => many(double),
    I: () => many(int),
  }
  const found = { text: '', strings: [] as string[], headings: [] as string[], pages: 0 }
  while (at < bytes.length) {
    const code = bytes[at++]!
    if (code === 163) {
      // One string follows for each bit that is set. Each round clears the lowest one, so a mask
      // of 5 goes to 4 and then 0, and two strings are read.
      for (let mask = int(); mask; mask &= mask - 1) found.strings.push(text())
    } else if (code === 169) {
      // `at` is taken before `int` moves it, so the length includes its own four bytes: a block at
      // 100 with length 60 ends at 160, not 164.
      const end = at + int()
      for (let count = int(); count > 0; count--) {
        const [level, page] = [int(), int()]
        // The two doubles are read only to get past them; the tests don't check their values.
        double()
        double()
        found.headings.push(`${level} ${text()} (${page})`)
      }
      expect(at).toBe(end)
    } else {
      // A code missing from `forms` makes `Array.from` throw, so an unknown command fails the test
      // instead of shifting all that follows. An empty form gives no arguments.
      const args = Array.from(forms[code]!, kind => readers[kind]!())
      if (code === 83) found.text += String.fromCodePoint(...(args[3] as number[]))
      if (code === 80) found.text += args[0] as string
      if (code === 203) found.pages++
    }
  }
  return found
}

test('a print stream contains the text once and in order, and the positions of the headings', () => {
  const editor = new WordEditor()
  const filler = Array.from({ length: 60 }, (_, line) => `Line ${line}.`)
  // "ffi" may be drawn as a ligature, and Devanagari glyphs don't match characters one to one; the
  // stream must still give back the characters. The filler pushes "Second", at index 62 after 2 +
  // 60 paragraphs, to another page.
  const paragraphs = ['First', 'Difficult office', ...filler, 'Second', 'नमस्ते']
  editor.document = textDocument(paragraphs.join('¶'))
  runWithoutHistory(() => {
    const { document } = editor
    for (const [index, level] of [
      [0, 0],
      [62, 1],
    ] as const) {
      setParagraphStyle(document.paragraphs[index]!, document.styles.headingStyleId(level))
    }
    document.coreProps.props = Object.assign(document.coreProps.props.copy(), {
      title: 'Lines',
      keywords: 'a, b',
    }).share()
  })
  const renderer = new DocumentRenderer()
  new WordDrawingDocument(editor).buildPrintStream(renderer)
  const found = readStream(renderer.stream.getData())
  // Spaces are left out on both sides, so the test doesn't depend on how the stream writes them.
  const withoutSpaces = (text: string): string => text.replaceAll(' ', '')
  expect(withoutSpaces(found.text)).toBe(withoutSpaces(paragraphs.join('')))
  expect(found.strings).toEqual(['Lines', 'a, b'])
  expect(found.pages).toBe(2)
  // Levels and pages count from 0: "Second" has level 1 and is on the second page.
  expect(found.headings).toEqual(['0 First (0)', '1 Second (1)'])
})

// Prints twice, during the editing of the header and after leaving it, and expects the same text
// both times.
test('a print stream has the headers before the body text, also while they are edited', () => {
  const editor = new WordEditor()
  editor.document = textDocument('Text')
  const print = (): string => {
    const renderer = new DocumentRenderer()
    new WordDrawingDocument(editor).buildPrintStream(renderer)
    return readStream(renderer.stream.getData()).text
  }
  finishLayout(editor.document)
  enterHeaderFooter(editor.document, 0, 'header')
  editor.zyl_enterText('Letterhead')
  expect(print()).toBe('LetterheadText')
  leaveToBody(editor.document)
  expect(print()).toBe('LetterheadText')
})
