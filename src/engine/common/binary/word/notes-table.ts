/*
 * Writes and reads the notes of a text as entries with a number and a content. Only entries of
 * kind 0 become note objects when read. The bytes of other kinds are kept for `owner` and written
 * back as they were, so both functions need the same owner object to find them.
 */
import { byte, int32 } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { CBlockContainer } from '../../../word/blocks/block-container'
import type { CNoteContent } from '../../../word/sections/notes/note-content'
import { createNote } from '../../../word/sections/notes/note-copies'
import type { NoteContent } from '../../../word/text/run/note-references'
import { DocyBodyReader } from './body-reader'
import { DocyBodyWriter } from './body-writer'
import { keptNotes } from './kept-records'
import type { DocyReadState } from './read-state'
import { NoteRecord } from './record-numbers'
import type { DocySaveContext, MetOrder } from './save-context'

/** Writes notes in the order of their numbers, which is that of the text. The unread notes of `owner` come first. */
export function writeNotes(context: DocySaveContext, notes: MetOrder<NoteContent>, owner: object): void {
  const { writer, collector } = context
  const body = new DocyBodyWriter(context)
  if (!collector) keptNotes.write(owner, writer)
  for (const [note, number] of notes.met) {
    if (!(note instanceof CBlockContainer)) continue
    writer.writeItem(NoteRecord.Entry, () => {
      writer.writeValue(NoteRecord.Id, int32, number)
      writer.writeItem(NoteRecord.Content, () => body.writeContent(note.content))
    })
  }
}

export function readNotes(state: DocyReadState, notes: Map<number, CNoteContent>, owner: object): void {
  const { stream, reader, document } = state
  const body = new DocyBodyReader(state)
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type !== NoteRecord.Entry) return ReadResult.ReadUnknown
    // The kind is only known after the records inside the entry are read, so the start is
    // remembered for going back to it.
    const start = stream.pos
    const note = createNote(document)
    let [number, kind, hasContent]: [number | undefined, number, boolean] = [undefined, 0, false]
    state.currentNote = note
    reader.readRecords(length, (inner, innerLength) => {
      if (inner === NoteRecord.Type) kind = byte.read(stream) ?? 0
      else if (inner === NoteRecord.Id) number = stream.readInt32()
      else if (inner === NoteRecord.Content && kind === 0) {
        body.readInto(note, innerLength)
        hasContent = true
      }
      return ReadResult.ReadOk
    })
    state.currentNote = undefined
    if (kind !== 0) {
      // The highest kept number decides where the numbers of other notes start. With kept notes 0
      // and 1 the first free number is 2. With -1 and 0 it is 1, because the maximum starts from
      // 0.
      keptNotes.keepNumber(owner, number ?? 0)
      stream.seek(start)
      return keptNotes.keep(owner, stream, type, length)
    }
    // An entry without a number or content is dropped. Of two entries with the same number the
    // later one stays.
    if (number !== undefined && hasContent) notes.set(number, note)
    return ReadResult.ReadOk
  })
}
