import { paragraphsOf } from '../../blocks/container-selection'
import { NumberingFormat } from '../../text/numbering/numbering-format'
import { runsOf } from '../../text/paragraph/paragraph-content'
import { CNoteElement, newNoteMarks } from '../../text/run/note-references'
import { NumberRestart, type CNoteSettings } from '../section-settings'
import type { SectionsDocument } from '../sections-document'
import type { SectionEntry, SectionsInfo } from '../sections-info'
import type { NoteList, ReferredNote } from './note-list'

/**
 * Largest number of times that notes are numbered again in one layout. New numbers can move lines, which can change the
 * numbers again.
 */
const mostPasses = 4

/** Keeps the numbers of a document's notes up to date. */
export class NoteNumbers {
  private readonly document: SectionsDocument
  /** Notes and sections that were numbered last. Undefined if the numbers have to be counted again. */
  private known: ({ readonly entries: SectionsInfo['entries'] } & Pick<NoteList, 'footnotes' | 'endnotes'>) | undefined
  private passes = 0

  constructor(document: SectionsDocument) {
    this.document = document
  }

  /** Called when sections number their notes differently. */
  forget(): void {
    this.known = undefined
  }

  /**
   * Numbers the notes if they have changed. This has to be called before each layout. Returns whether footnotes or
   * endnotes were added, removed or moved since the last call.
   */
  update(): { readonly footnotes: boolean; readonly endnotes: boolean } {
    const { noteList, sections } = this.document
    const { footnotes, endnotes } = noteList
    const { entries } = sections
    const { known } = this
    this.passes = 0
    numberNewSigns()
    if (known?.footnotes === footnotes && known.endnotes === endnotes && known.entries === entries) {
      return { footnotes: false, endnotes: false }
    }
    this.known = { footnotes, endnotes, entries }
    this.count()
    return { footnotes: known?.footnotes !== footnotes, endnotes: known?.endnotes !== endnotes }
  }

  /**
   * Numbers the notes again if their numbers restart on each page, since this depends on the layout. Returns true if
   * numbers have changed, so that their lines have to be laid out again.
   */
  updateByPages(): boolean {
    const begins = ({ section: { settings } }: SectionEntry): boolean =>
      [settings.footnotePr, settings.endnotePr].some(({ numRestart }) => numRestart === NumberRestart.EachPage)
    return this.passes++ < mostPasses && this.document.sections.entries.some(begins) && this.count()
  }

  private count(): boolean {
    const { document } = this
    const { footnotes, endnotes } = document.noteList
    const areOther = [
      numberNotes(document, footnotes.referred, 'footnotePr'),
      numberNotes(document, endnotes.referred, 'endnotePr'),
    ]
    return areOther.includes(true)
  }
}

/**
 * Gives notes their numbers, in the order of the references. Notes with a custom mark aren't counted. Returns true if a
 * number has changed, so that its text has to be laid out again.
 */
function numberNotes(
  document: SectionsDocument,
  notes: readonly ReferredNote[],
  field: 'footnotePr' | 'endnotePr',
): boolean {
  const { sections } = document
  let isChanged = false
  let [number, section, page] = [0, -1, -1]
  for (const { note, reference } of notes) {
    const index = sectionOfReference(document, reference)
    const settings = sections.entries[index]!.section.settings[field]
    const standsOn = settings.numRestart === NumberRestart.EachPage ? pageOf(reference) : -1
    const begins =
      number === 0 ||
      (settings.numRestart === NumberRestart.EachSection && index !== section) ||
      (settings.numRestart === NumberRestart.EachPage && standsOn !== page)
    if (begins) number = settings.numStart ?? 1
    section = index
    page = standsOn
    if (reference.customMark !== undefined) continue
    const format = formatOf(settings, field)
    if (reference.number !== number || reference.numberFormat !== format) {
      isChanged = true
      for (const sign of [reference, ...signsIn(note)]) setNumber(sign, number, format)
    }
    number++
  }
  return isChanged
}

function formatOf({ numFmt }: Readonly<CNoteSettings>, field: 'footnotePr' | 'endnotePr'): NumberingFormat {
  return numFmt ?? (field === 'footnotePr' ? NumberingFormat.decimal : NumberingFormat.lowerRoman)
}

/** Returns the index of the section that contains a reference. */
export function sectionOfReference({ sections }: SectionsDocument, { run }: CNoteElement): number {
  return run?.paragraph ? sections.indexAround(run.paragraph) : 0
}

/** Returns the page on which the reference was in the last layout, or -1. */
function pageOf(reference: CNoteElement): number {
  const { lines = [], parts = [] } = reference.run?.paragraph ?? {}
  const line = lines.findIndex(({ notes }) => notes.includes(reference))
  return parts.find(({ firstLine, lastLine }) => firstLine <= line && line <= lastLine)?.page ?? -1
}

/** Yields the elements inside a note that show its own number. */
function* signsIn(note: ReferredNote['note']): Generator<CNoteElement> {
  for (const paragraph of paragraphsOf(note)) {
    for (const { elements, holdsNotes } of runsOf(paragraph)) {
      if (!holdsNotes) continue
      for (const element of elements) if (element instanceof CNoteElement && !element.isReference) yield element
    }
  }
}

/**
 * Updates number elements that were inserted into notes since the last call. They take the number of the note's
 * reference.
 */
function numberNewSigns(): void {
  for (const sign of newNoteMarks) {
    const { run, position = 0 } = sign.run?.paragraph?.parent?.getNoteReference?.() ?? {}
    const reference = run?.elements[position]
    if (!(reference instanceof CNoteElement)) continue
    const { number, numberFormat } = reference
    if (sign.number !== number || sign.numberFormat !== numberFormat) setNumber(sign, number, numberFormat)
  }
  newNoteMarks.clear()
}

function setNumber(sign: CNoteElement, number: number, format: NumberingFormat): void {
  sign.number = number
  sign.numberFormat = format
  const { run } = sign
  const index = run?.elements.indexOf(sign) ?? -1
  if (!run || index < 0) return
  run.markChanged(index, index + 1)
  run.onContentChanged()
}
