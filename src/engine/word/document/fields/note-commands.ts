import { getCurrentParagraph, moveCursorToEnd } from '../../blocks/container-cursor'
import { isSelectionUse } from '../../blocks/container-selection'
import { addToParagraph } from '../../blocks/container-typing'
import type { CNoteContent } from '../../sections/notes/note-content'
import { createNote } from '../../sections/notes/note-copies'
import { getNotesSelectedTogether } from '../../sections/notes/note-selection'
import { DocPosType } from '../../text/block-element'
import { createTextRun } from '../../text/fields/field-result'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { selectionEnds } from '../../text/cursor/cursor-moves'
import { insertContentItem } from '../../text/paragraph/paragraph-content'
import { placeAt } from '../../text/cursor/text-walk'
import { CParagraphProps } from '../../text/props/paragraph-props'
import { CRunProps } from '../../text/props/run-props'
import {
  CEndnoteReference,
  CEndnoteRefMark,
  CFootnoteReference,
  CFootnoteRefMark,
} from '../../text/run/note-references'
import { textElements } from '../../text/run/run-content'
import type { CRunElement } from '../../text/run/run-element'
import { CTextRun } from '../../text/run/text-run'
import { acceptsItems } from '../../text/typing/typing'
import type { Document } from '../document'
import { moveCursorToPlace } from '../field-edits'
import { makeTextCurrent } from '../position-types'

export type NoteKind = 'footnote' | 'endnote'

const kinds = {
  footnote: {
    Reference: CFootnoteReference,
    Mark: CFootnoteRefMark,
    style: 'FootnoteReference',
    type: DocPosType.Footnotes,
  },
  endnote: {
    Reference: CEndnoteReference,
    Mark: CEndnoteRefMark,
    style: 'EndnoteReference',
    type: DocPosType.Endnotes,
  },
} as const

/**
 * Inserts a reference to a new note after the cursor or the selection, moves the cursor into the note and returns it.
 * If the cursor is already in a note of this kind, adds the number of that note at its start instead. Only the body can
 * have notes.
 */
export function addNote(document: Document, kind: NoteKind, customMark?: string): CNoteContent | undefined {
  const { Reference, Mark, type } = kinds[kind]
  if (document.cursor.type === type) {
    const holder = kind === 'footnote' ? document.footnotes : document.endnotes
    const note = getNotesSelectedTogether(holder).length > 0 ? undefined : holder.current
    const first = note?.content[0]
    if (note && isParagraph(first)) insertContentItem(first, 0, signRun(document, kind, new Mark(note)))
    return undefined
  }
  if (document.cursor.type !== DocPosType.Content) return undefined
  const paragraph = getCurrentParagraph(document, { inSelection: 'last' })
  const end = paragraph && isSelectionUse(document) ? placeAt(paragraph, selectionEnds(paragraph)[1]) : undefined
  document.removeSelection()
  if (end) moveCursorToPlace(document, end)
  const current = getCurrentParagraph(document)
  if (!current || !acceptsItems(current)) return undefined
  const note = fillNote(document, kind, customMark)
  addToParagraph(document, signRun(document, kind, new Reference(note, customMark), customMark))
  makeTextCurrent(document, note)
  moveCursorToEnd(note)
  return note
}

/** Returns a run with a note reference or number. Other programs also expect the custom mark as text after it. */
function signRun({ styles }: Document, kind: NoteKind, sign: CRunElement, customMark = ''): CTextRun {
  const run = new CTextRun()
  run.pr = new CRunProps({ RStyle: styles.props[kinds[kind].style] }).share()
  run.fill([sign, ...textElements(customMark)])
  return run
}

/** Creates a note that begins with its number, or with its custom mark. */
function fillNote(document: Document, kind: NoteKind, customMark: string | undefined): CNoteContent {
  const { styles } = document
  const note = createNote(document)
  const [paragraph] = note.content
  if (!isParagraph(paragraph)) return note
  paragraph.pr = new CParagraphProps({ PStyle: styles.findIdByName(`${kind} text`) }).share()
  const { Mark, style } = kinds[kind]
  const mark =
    customMark === undefined
      ? signRun(document, kind, new Mark(note))
      : createTextRun(customMark, new CRunProps({ RStyle: styles.props[style] }).share())
  paragraph.fill([mark, createTextRun(' ')])
  return note
}
