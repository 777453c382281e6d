import type { PlainObject } from '../../base/records/records'
import { CNoteContent } from '../../../word/sections/notes/note-content'
import { copyNote, createNote } from '../../../word/sections/notes/note-copies'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import {
  CEndnoteReference,
  CEndnoteRefMark,
  CFootnoteReference,
  CFootnoteRefMark,
  CNoteElement,
} from '../../../word/text/run/note-references'
import { isObject, asList, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import type { ReadContext, WriteContext } from './text-context'

/** Elements that show the number of a note, by their type in JSON. */
const signs = {
  footnoteRef: CFootnoteReference,
  footnoteNum: CFootnoteRefMark,
  endnoteRef: CEndnoteReference,
  endnoteNum: CEndnoteRefMark,
} as const
const signTypes = ['footnoteRef', 'footnoteNum', 'endnoteRef', 'endnoteNum'] as const

export function writeNoteReference(element: CNoteElement): PlainObject | undefined {
  const { note, customMark, numberFormat: numFormat } = element
  const type = signTypes.find(name => element instanceof signs[name])
  return note && { type, footnote: note.id, customMark, numFormat }
}

/**
 * Reads a reference to a note. Returns undefined if that note hasn't been read. A further reference to the same note
 * gets a copy of it.
 */
export function readNoteReference(reader: CJsonReader, plain: Readonly<PlainObject>): CNoteElement | undefined {
  const type = signTypes.find(name => name === plain.type)
  const id = asText(plain.footnote)
  const readNote = id === undefined ? undefined : reader.notes.get(id)
  if (!type || !readNote || !reader.document) return undefined
  const customMark = asText(plain.customMark)
  const isReference = type === 'footnoteRef' || type === 'endnoteRef'
  const note = isReference && readNote.isReferred ? copyNote(readNote.note, reader.document) : readNote.note
  if (isReference) readNote.isReferred = true
  return new signs[type](note, customMark)
}

/**
 * Writes the notes of a paragraph, except for those that have already been written. They are placed before the text, so
 * that they are read before their references.
 */
export function writeNotesOf(
  writer: CJsonWriter,
  paragraph: CParagraph,
  context: WriteContext,
): readonly PlainObject[] | undefined {
  const notes: PlainObject[] = []
  for (const run of runsOf(paragraph)) {
    if (!run.holdsNotes) continue
    for (const element of run.elements) {
      if (!(element instanceof CNoteElement && element.isReference)) continue
      const { note, ofFootnote } = element
      if (!(note instanceof CNoteContent) || writer.written.has(note)) continue
      writer.written.add(note)
      notes.push(writeNoteContent(note, ofFootnote, context))
    }
  }
  return notes.length > 0 ? notes : undefined
}

export function writeNoteContent(
  note: CNoteContent,
  isFootnote: boolean,
  context: Pick<WriteContext, 'writeText'>,
): PlainObject {
  const { reference } = note.owner ?? {}
  return {
    content: context.writeText(note.content),
    customMarkFollow: reference?.customMark === undefined ? undefined : true,
    id: note.id,
    number: reference?.number,
    columnsCount: note.columnsCount,
    type: isFootnote ? 'footnote' : 'endnote',
  }
}

/** Reads notes, to which references can then refer. Does nothing outside of text documents. */
export function readNotes(reader: CJsonReader, plain: unknown, context: Pick<ReadContext, 'readText'>): void {
  for (const item of asList(plain)) if (isObject(item)) readNoteContent(reader, item, context)
}

export function readNoteContent(
  reader: CJsonReader,
  plain: Readonly<PlainObject>,
  context: Pick<ReadContext, 'readText'>,
): CNoteContent | undefined {
  const { document } = reader
  if (!document) return undefined
  const note = createNote(document)
  const id = asText(plain.id)
  // The note is registered before its text is read, because the text contains the number of the note.
  if (id !== undefined) reader.notes.set(id, { note, isReferred: false })
  context.readText(plain.content, note)
  return note
}
