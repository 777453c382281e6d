import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { layOutToElement } from '../../layout/layout-slices'
import { layOutChanges } from '../../layout/relayout'
import { DocPosType } from '../../text/block-element'
import { updateField } from '../../text/fields/field-editing'
import { RefKind } from '../../text/fields/ref-instruction'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { addRefBookmark } from '../../text/marks/ref-bookmark'
import type { CNoteContent } from '../../sections/notes/note-content'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { elementOfBody } from '../field-edits'
import { insertFieldAtCursor, moveCursorBehind } from './insert-field'

interface CrossReferenceOptions {
  /** A kind of reference that is possible for notes. */
  readonly kind: RefKind
  readonly isHyperlink?: boolean
  /** Whether the reference also says if the note is above or below. */
  readonly withAboveBelow?: boolean
}

/** Instructions of the fields. Blanks matter, because instructions are compared as text. */
const instructions: ReadonlyMap<RefKind, (name: string) => string> = new Map([
  [RefKind.PageNumber, name => ` PAGEREF ${name}`],
  [RefKind.AboveBelow, name => ` NOTEREF ${name} \\p `],
  [RefKind.NoteNumber, name => ` NOTEREF ${name}`],
  [RefKind.FormattedNoteNumber, name => ` NOTEREF ${name} \\f `],
])

/** Inserts a reference to a note at the cursor. Returns false if that is not allowed. */
export function insertCrossReference(
  document: Document,
  note: CNoteContent,
  { kind, isHyperlink = false, withAboveBelow = false }: CrossReferenceOptions,
): boolean {
  const [first] = note.content
  const referring = note.getNoteReference?.()?.run.paragraph
  const write = instructions.get(kind)
  if (!isParagraph(first) || !referring || !write) return false
  const isInMargin = ['header', 'footer'].includes(document.getPart(referring).kind)
  if (kind === RefKind.AboveBelow && isInMargin !== (document.cursor.type === DocPosType.HdrFtr)) return false
  const insert = (): void => {
    const name = addRefBookmark(first)
    if (!name) return
    const switches = (isHyperlink ? ' \\h' : '') + (withAboveBelow && kind !== RefKind.AboveBelow ? ' \\p' : '')
    const field = insertFieldAtCursor(document, write(name) + switches)
    if (!field || kind === RefKind.AboveBelow) return
    // The numbers of notes and pages are only known after the layout.
    layOutChanges(document)
    layOutToElement(document, elementOfBody(document, referring))
    updateField(field)
    moveCursorBehind(document, field)
  }
  const parts = { elements: [referring], kind: LockCheckKind.CheckElementContent }
  return runAction(document, DocumentAction.Fields, insert, parts)
}
