/*
 * Converts the elements of runs to a JSON list and back. Neighboring characters are joined to
 * strings, and other elements become objects that are told apart by their type. Marks and parts of
 * fields depend on the context: when writing, its marks say which of them may be written, and when
 * reading, they pair starts with ends. For this pairing the elements have to be read in document
 * order, and a run is reported to the marks after it has been filled.
 */
import { enumeration, type PlainObject } from '../../base/records/records'
import { readFieldCharData } from '../../binary/word/field-characters'
import { bytes } from '../../drawing/format/bytes-kind'
import { CFieldChar, CFieldInstrText } from '../../../word/text/fields/field-char'
import { CParagraphDrawing } from '../../../word/text/floating/paragraph-drawing'
import { BreakKind } from '../../../word/text/item-contract'
import { CRunMoveMark } from '../../../word/text/marks/move-mark'
import { CNoteElement } from '../../../word/text/run/note-references'
import type { CRunElement } from '../../../word/text/run/run-element'
import { textElements } from '../../../word/text/run/run-content'
import { CPageCountItem, CPageNumberItem, CRunBreak, CRunTab } from '../../../word/text/run/simple-elements'
import { CTextRun } from '../../../word/text/run/text-run'
import { isObject, asList, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { readParaDrawing, writeParaDrawing } from './anchor'
import { readReview, writeReview } from './shared-formats'
import { writeMark } from './marks'
import { readNoteReference, writeNoteReference } from './notes'
import type { ReadContext, WriteContext } from './text-context'
import { readRunProps, writeRunProps } from './run-and-paragraph-props'

/**
 * The new names are the words in JSON, so a plain line break is written as 'textWrapping'.
 */
const { Line: textWrapping, Page: page, Column: column } = BreakKind
const breakKind = enumeration({ textWrapping, page, column })

/** Names of the field characters in files. */
const fieldCharTypes = { begin: 'begin', separator: 'separate', end: 'end' } as const
/**
 * A tuple of literals, so that `find` returns one of the three kinds and not just a string.
 */
const fieldCharKinds = ['begin', 'separator', 'end'] as const

/** Writes a run. Returns undefined if none of its elements can be written. */
export function writeRun(writer: CJsonWriter, run: CTextRun, context: WriteContext): PlainObject | undefined {
  // The content comes first because it decides whether there is a run at all. A run with nothing
  // but an unpaired mark is dropped along with its properties.
  const content = writeElements(writer, run.elements, context)
  if (content.length === 0) return undefined
  return {
    rPr: writeRunProps(writer, run.pr),
    ...writeReview(run.reviewInfo),
    content,
    type: 'run',
  }
}

/**
 * Writes the elements of a run. Characters that follow each other are written as one string. The end of a paragraph
 * isn't written.
 */
export function writeElements(
  writer: CJsonWriter,
  elements: readonly CRunElement[],
  context: WriteContext,
): readonly unknown[] {
  const content: unknown[] = []
  // The body moves the position by whole stretches. The elements a, b, tab, c are visited at 0, 2
  // and 3 and give 'ab', a tab object and 'c'.
  for (let position = 0; position < elements.length;) {
    const text = textFrom(elements, position, ({ codePoint }) => codePoint)
    // Looked for only where no character was found, so at most one of the two counts is above
    // zero.
    const instruction = text.count > 0 ? noText : textFrom(elements, position, instructionCodeOf)
    // For an instruction the marks are asked about its first element. If that isn't whole, no
    // branch applies and the instruction is skipped in one step.
    if (text.count > 0) content.push(text.text)
    else if (instruction.count > 0 && context.marks.has(elements[position]!))
      content.push({ type: 'instrText', text: instruction.text })
    else if (instruction.count === 0) {
      const plain = writeElement(writer, elements[position]!, context)
      if (plain) content.push(plain)
    }
    // A count of zero falls through to the next one. The final 1 stands for a single element,
    // written or not, and keeps the loop from standing still.
    position += text.count || instruction.count || 1
  }
  return content
}

/**
 * One shared result for all places without text. Its count of zero is what callers test.
 */
const noText = { text: '', count: 0 }
const instructionCodeOf = (element: CRunElement): number | undefined =>
  element instanceof CFieldInstrText ? element.instructionCode : undefined

/** Largest number of arguments for one function call that all browsers support. */
const mostCodes = 4096

/** Returns the text from `start` to the first element that isn't a character. */
function textFrom(
  elements: readonly CRunElement[],
  start: number,
  codeOf: (element: CRunElement) => number | undefined,
): { readonly text: string; readonly count: number } {
  // Codes are converted in blocks to limit the arguments of a call. For 5000 characters the loop
  // converts 4096, and the return statement adds the other 904.
  let text = ''
  let codes: number[] = []
  let end = start
  for (; end < elements.length; end++) {
    const code = codeOf(elements[end]!)
    if (code === undefined) break
    codes.push(code)
    if (codes.length < mostCodes) continue
    text += String.fromCodePoint(...codes)
    codes = []
  }
  // After an exact multiple of the block size no codes are left, and `fromCodePoint` without
  // arguments adds an empty string.
  return end === start ? noText : { text: text + String.fromCodePoint(...codes), count: end - start }
}

function writeElement(writer: CJsonWriter, element: CRunElement, { marks }: WriteContext): PlainObject | undefined {
  if (element instanceof CRunTab) return { type: 'tab' }
  if (element instanceof CRunBreak) return { type: 'br', breakType: breakKind.toPlain(element.breakKind) }
  if (element instanceof CParagraphDrawing) return writeParaDrawing(writer, element)
  if (element instanceof CPageNumberItem) return { type: 'pgNum' }
  if (element instanceof CPageCountItem) return { type: 'numPages' }
  if (element instanceof CNoteElement) return writeNoteReference(element)
  // The elements above stand for themselves and are written in any case. From here on an element
  // is one half of something, and is left out unless the marks contain it.
  if (!marks.has(element)) return undefined
  if (element instanceof CFieldChar) {
    const { charKind, data } = element
    // The word can differ from the kind: 'separator' is written as 'separate'. `ffData` stays
    // undefined without data.
    return { type: 'fldChar', fldCharType: fieldCharTypes[charKind], ffData: data && bytes.toPlain(data.stored) }
  }
  return element instanceof CRunMoveMark ? writeMark(element) : undefined
}

export function readRun(reader: CJsonReader, plain: Readonly<PlainObject>, context: ReadContext): CTextRun {
  const run = new CTextRun()
  run.pr = readRunProps(reader, plain.rPr) ?? run.pr
  run.reviewInfo = readReview(plain) ?? run.reviewInfo
  run.fill(readElements(reader, plain.content, context))
  // This also catches runs with just a tab or a break. That does no harm, since `finish` takes out
  // nothing but elements of unfinished fields.
  if (run.elements.some(({ codePoint }) => codePoint === undefined)) context.marks.noteRun(run)
  return run
}

/**
 * One item can become many elements, as a string or an instruction does, or none, if it is unknown
 * or an end without a start.
 */
export function readElements(reader: CJsonReader, plain: unknown, context: ReadContext): readonly CRunElement[] {
  return asList(plain).flatMap((item): readonly CRunElement[] => {
    if (typeof item === 'string') return textElements(item)
    if (!isObject(item)) return []
    if (item.type === 'instrText') return context.marks.readInstruction(asText(item.text) ?? '')
    const element = readElement(reader, item, context)
    return element ? [element] : []
  })
}

function readElement(
  reader: CJsonReader,
  plain: Readonly<PlainObject>,
  { marks }: ReadContext,
): CRunElement | undefined {
  switch (plain.type) {
    case 'tab':
      return new CRunTab()
    case 'br':
      // A missing or unknown kind of break is read as a line break.
      return new CRunBreak(breakKind.fromPlain(plain.breakType) ?? textWrapping)
    case 'pgNum':
      return new CPageNumberItem()
    case 'numPages':
      return new CPageCountItem()
    case 'paraDrawing':
      return readParaDrawing(reader, plain)
    case 'fldChar': {
      // Searches the table backwards, so 'separate' gives 'separator'. An unknown word gives
      // undefined, and the element is dropped.
      const kind = fieldCharKinds.find(known => fieldCharTypes[known] === plain.fldCharType)
      const stored = bytes.fromPlain(plain.ffData)
      return kind && marks.readFieldCharacter(kind, stored && readFieldCharData(stored))
    }
    default:
      // What is neither a note nor a mark of a move gives undefined here, and `readElements`
      // leaves it out.
      return readNoteReference(reader, plain) ?? marks.readInRun(plain)
  }
}
