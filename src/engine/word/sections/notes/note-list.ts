import type { CParagraph } from '../../text/paragraph/paragraph'
import { contentPosOf } from '../../text/cursor/text-walk'
import { noteChanges, placedReferences, type CNoteElement } from '../../text/run/note-references'
import type { SectionsDocument } from '../sections-document'
import { CNoteContent, NoteOwner } from './note-content'

/** A note and the reference to it. */
export interface ReferredNote {
  readonly note: CNoteContent
  readonly reference: CNoteElement
}

/** Notes in the order of their references. The object stays the same until these references change. */
interface NotesInOrder {
  readonly referred: readonly ReferredNote[]
  readonly contents: readonly CNoteContent[]
}

const noNotes: NotesInOrder = { referred: [], contents: [] }

/**
 * Notes of a document: those to which its main text refers, in the order of the references. Deleting a reference also
 * removes its note, and undo restores both. The notes are collected again only if references or paragraphs have been
 * added or removed.
 */
export class NoteList {
  private readonly document: SectionsDocument
  private changeCount = -1
  private paragraphs: readonly CParagraph[] | undefined = undefined
  private found: readonly [footnotes: NotesInOrder, endnotes: NotesInOrder] = [noNotes, noNotes]

  constructor(document: SectionsDocument) {
    this.document = document
  }

  get footnotes(): NotesInOrder {
    this.update()
    return this.found[0]
  }

  get endnotes(): NotesInOrder {
    this.update()
    return this.found[1]
  }

  private update(): void {
    const { paragraphs } = this.document
    if (this.changeCount === noteChanges.count && this.paragraphs === paragraphs) return
    this.changeCount = noteChanges.count
    this.paragraphs = paragraphs
    const [footnotes, endnotes] = this.collect(paragraphs)
    this.found = [keepSame(this.found[0], footnotes), keepSame(this.found[1], endnotes)]
  }

  private collect(paragraphs: readonly CParagraph[]): readonly [footnotes: ReferredNote[], endnotes: ReferredNote[]] {
    const byParagraph = new Map<CParagraph, CNoteElement[]>()
    for (const reference of placedReferences()) {
      const paragraph = reference.run?.paragraph
      const known = paragraph && byParagraph.get(paragraph)
      if (known) known.push(reference)
      else if (paragraph) byParagraph.set(paragraph, [reference])
    }
    const found: readonly [ReferredNote[], ReferredNote[]] = [[], []]
    const listedNotes = new Set<CNoteContent>()
    if (byParagraph.size === 0) return found
    for (const paragraph of paragraphs) {
      const references = byParagraph.get(paragraph)
      if (!references) continue
      if (references.length > 1) references.sort(compare)
      for (const reference of references) {
        const { note } = reference
        if (!(note instanceof CNoteContent) || listedNotes.has(note)) continue
        listedNotes.add(note)
        // Changes by other users can create notes before these belong to a document.
        note.owner ??= new NoteOwner(this.document, note.id)
        note.owner.reference = reference
        found[reference.ofFootnote ? 0 : 1].push({ note, reference })
      }
    }
    return found
  }
}

function compare(one: CNoteElement, other: CNoteElement): number {
  const [a, b] = [one, other].map(({ run }) => run!)
  if (a === b) return a!.elements.indexOf(one) - b!.elements.indexOf(other)
  const [from, to] = [contentPosOf({ run: a!, position: 0 }), contentPosOf({ run: b!, position: 0 })]
  return from && to ? from.compare(to) : 0
}

function keepSame(known: NotesInOrder, referred: readonly ReferredNote[]): NotesInOrder {
  const isSame =
    known.referred.length === referred.length &&
    known.referred.every(({ note, reference }, i) => note === referred[i]!.note && reference === referred[i]!.reference)
  return isSame ? known : { referred, contents: referred.map(({ note }) => note) }
}
