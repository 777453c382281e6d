/*
 * Turns the elements of a run into numbered records and back. `writeElements` gathers neighbouring
 * text into one record and hands other elements to `writeElement`, while `readElements` goes
 * through the records and appends what each one yields, in stored order. Both sides have to agree
 * on record numbers, field order and widths. Notes and moves are stored as numbers that the save
 * context gives out, so one context has to serve the whole payload. When reading, notes are looked
 * up in the read state, which also remembers the notes already referred to.
 */
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { int32, string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { CFieldChar, CFieldInstrText, instructionElements } from '../../../word/text/fields/field-char'
import { CParagraphDrawing } from '../../../word/text/floating/paragraph-drawing'
import { BreakKind, RunElementKind } from '../../../word/text/item-contract'
import { CRunMoveMark } from '../../../word/text/marks/move-mark'
import { Character, validCodePoint } from '../../../word/text/run/character-classes'
import { copyNote } from '../../../word/sections/notes/note-copies'
import {
  CEndnoteReference,
  CEndnoteRefMark,
  CFootnoteReference,
  CFootnoteRefMark,
} from '../../../word/text/run/note-references'
import { createTextElement } from '../../../word/text/run/run-content'
import type { CRunElement } from '../../../word/text/run/run-element'
import { CRunBreak, CRunTab, shareSpace } from '../../../word/text/run/simple-elements'
import { shareLetter } from '../../../word/text/run/text-char'
import { readFieldChar, writeFieldChar } from './field-characters'
import { KeptElement } from './kept-records'
import { readDrawing, writeDrawing } from './paragraph-drawings'
import { NoteReferenceRecord, RunContentRecord } from './record-numbers'
import type { DocyReadState } from './read-state'
import type { DocySaveContext } from './save-context'

/** Writes the elements from `start` up to `end`. Text without other elements in between becomes one record. */
export function writeElements(
  context: DocySaveContext,
  elements: readonly CRunElement[],
  start = 0,
  end = elements.length,
): void {
  // The header has no increment because a text record takes several elements at once. For "a b"
  // and a tab, `writeText` takes indexes 0 to 2 and returns 3, where the tab is written.
  for (let i = start; i < end;) {
    const { kind } = elements[i]!
    if (kind === RunElementKind.Text || kind === RunElementKind.Space) i = writeText(context.stream, elements, i, end)
    else writeElement(context, elements, i++, end)
  }
}

/** Writes text up to the next other element, and returns the index of that element. */
function writeText(stream: MemoryStream, elements: readonly CRunElement[], start: number, end: number): number {
  // The element at `start` must have a code point, otherwise the returned index equals `start` and
  // the caller's loop doesn't advance.
  stream.writeByte(RunContentRecord.Text)
  // The length is known only after the loop, so four bytes are left free here and filled in at the
  // end.
  const lengthPosition = stream.pos
  stream.skip(4)
  let i = start
  for (; i < end; i++) {
    const code = elements[i]!.codePoint
    // The code point decides where text ends, not the kind that the caller looked at.
    if (code === undefined) break
    // Text is stored in units of 16 bits. A code point above 0xffff takes two of them, a surrogate
    // pair, which `readText` joins again.
    if (code <= 0xffff) stream.writeInt16(code)
    else stream.writeStringBytes(String.fromCodePoint(code))
  }
  stream.writeLengthAt(lengthPosition)
  return i
}

/**
 * Writes one element that isn't text. An element of a class not tested here writes nothing.
 */
function writeElement(context: DocySaveContext, elements: readonly CRunElement[], index: number, end: number): void {
  const { writer, stream } = context
  const element = elements[index]
  // The record type says everything, so the body is empty.
  if (element instanceof CRunTab) writer.writeItem(RunContentRecord.Tab, () => {})
  else if (element instanceof CRunBreak) {
    writer.writeItem(RunContentRecord.Break, () => stream.writeByte(element.breakKind))
  } else if (element instanceof CFootnoteReference || element instanceof CEndnoteReference) {
    const { note, customMark, ofFootnote } = element
    // A reference without a note leaves no record and uses up no number.
    if (!note) return
    // The first reference to a note gives it a number and enters it in the context. Later ones get
    // the same number.
    const number = (ofFootnote ? context.footnotes : context.endnotes).numberOf(note)
    writer.writeItem(ofFootnote ? RunContentRecord.FootnoteReference : RunContentRecord.EndnoteReference, () => {
      writer.writeValue(NoteReferenceRecord.Id, int32, number)
      writer.writeValue(NoteReferenceRecord.CustomMark, string, customMark)
    })
  } else if (element instanceof CFootnoteRefMark) writer.writeItem(RunContentRecord.FootnoteMark, () => {})
  else if (element instanceof CEndnoteRefMark) writer.writeItem(RunContentRecord.EndnoteMark, () => {})
  else if (element instanceof CFieldChar) {
    writer.writeItem(RunContentRecord.FieldChar, () => writeFieldChar(writer, element))
  } else if (element instanceof CFieldInstrText) {
    // The first character of an instruction has written all of it.
    if (index > 0 && elements[index - 1] instanceof CFieldInstrText) return
    // Instruction characters are separate elements, but are stored together: P, A, G and E become
    // one record "PAGE". The calls for A, G and E then return above.
    let text = ''
    for (let i = index; i < end; i++) {
      const next = elements[i]
      if (!(next instanceof CFieldInstrText)) break
      text += String.fromCodePoint(next.instructionCode)
    }
    writer.writeValue(RunContentRecord.InstructionText, string, text)
  } else if (element instanceof CRunMoveMark) {
    const { isStart, isFrom, name } = element
    writer.writeItem(RunContentRecord.MoveMark, () => {
      stream.writeBool(isStart)
      stream.writeBool(isFrom)
      // The start and end marks of a move share a name, so they get the same number and still
      // belong together after reading.
      stream.writeInt32(context.moves.numberOf(name))
    })
  } else if (element instanceof CParagraphDrawing) writeDrawing(context, element)
  else if (element instanceof KeptElement) writer.writeItem(element.type, () => stream.writeBytes(element.body))
}

/**
 * Types without a case of their own are kept as raw bytes, so `writeElement` can put them back
 * under the same type.
 */
export function readElements(state: DocyReadState, length: number): readonly CRunElement[] {
  const { stream, reader } = state
  const elements: CRunElement[] = []
  reader.readRecords(length, (type, bodyLength) => {
    if (type === RunContentRecord.Text || type === RunContentRecord.TextAlt) readText(stream, bodyLength, elements)
    else if (type === RunContentRecord.InstructionText) {
      elements.push(...instructionElements(stream.readStringBytes(bodyLength)))
    } else {
      const element = readElement(state, type, bodyLength)
      // A note reference that leads to no note is dropped here.
      if (element) elements.push(element)
    }
    return ReadResult.ReadOk
  })
  return elements
}

function readText(stream: BinaryStreamReader, length: number, elements: CRunElement[]): void {
  // Counts units of two bytes, not characters.
  for (let remaining = length >> 1; remaining > 0; remaining--) {
    const unit = stream.readUInt16()
    if (unit === Character.Space) elements.push(shareSpace())
    else if (unit > Character.Space && unit < 0x7f) elements.push(shareLetter(unit))
    else {
      // A high surrogate in the last unit has no partner, and reading one would run past the
      // record.
      const isPair = (unit & 0xfc00) === 0xd800 && remaining > 1
      // For U+1F600 the units are 0xd83d and 0xde00: 0x10000 + (0x3d << 10) + 0x200 = 0x1f600.
      const code = isPair ? 0x1_0000 + ((unit & 0x3ff) << 10) + (stream.readUInt16() & 0x3ff) : unit
      if (isPair) remaining--
      const element = createTextElement(validCodePoint(code))
      if (element) elements.push(element)
    }
  }
}

function readElement(state: DocyReadState, type: number, length: number): CRunElement | undefined {
  const { stream } = state
  switch (type) {
    case RunContentRecord.Tab:
      return new CRunTab()
    case RunContentRecord.Break: {
      const stored = stream.readByte()
      // A stored byte that matches no kind of break becomes a line break.
      return new CRunBreak(Object.values(BreakKind).find(kind => kind === stored) ?? BreakKind.Line)
    }
    case RunContentRecord.FootnoteReference:
    case RunContentRecord.EndnoteReference:
      return readNoteReference(state, type === RunContentRecord.FootnoteReference, length)
    case RunContentRecord.FootnoteMark:
      return new CFootnoteRefMark(state.currentNote)
    case RunContentRecord.EndnoteMark:
      return new CEndnoteRefMark(state.currentNote)
    case RunContentRecord.Drawing:
      return readDrawing(state, length)
    case RunContentRecord.FieldChar:
      return readFieldChar(state.reader, length)
    case RunContentRecord.MoveMark: {
      // Array items are evaluated from left to right, which keeps the order of writing: `isStart`,
      // `isFrom`, then the number.
      const [isStart, isFrom] = [stream.readBool(), stream.readBool()]
      return new CRunMoveMark({ isStart, isFrom, name: moveName(stream.readInt32()) })
    }
    default:
      return new KeptElement(true, type, stream.readBytes(length))
  }
}

/** Returns undefined if the reference leads to no note. */
function readNoteReference(state: DocyReadState, ofFootnote: boolean, length: number): CRunElement | undefined {
  const { stream, reader } = state
  // Stays NaN if the reference has no id record.
  let id = Number.NaN
  let customMark: string | undefined
  reader.readRecords(length, (type, bodyLength) => {
    if (type === NoteReferenceRecord.Id) id = stream.readInt32()
    else if (type === NoteReferenceRecord.CustomMark) customMark = stream.readStringBytes(bodyLength)
    return ReadResult.ReadOk
  })
  // The lookup waits until all records are read, so the id and the custom mark may come in either
  // order.
  const stored = (ofFootnote ? state.footnotes : state.endnotes).get(id)
  // Each reference gets a note of its own. If two references store id 3, the first takes the
  // stored note and the second a copy.
  const note = stored && state.referredNotes.has(stored) ? copyNote(stored, state.document) : stored
  if (note) state.referredNotes.add(note)
  return note && new (ofFootnote ? CFootnoteReference : CEndnoteReference)(note, customMark)
}

/** Returns the name of a tracked move, which is the same at both of its places. */
export function moveName(number: number): string {
  // The original name isn't stored: the first move met while saving gets 0 and is read back as
  // "move0".
  return `move${number}`
}
