import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../../common/base/object-registry'
import { onResetEngine } from '../../../common/base/reset-engine'
import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import { RunElementKind } from '../item-contract'
import { formatListNumber } from '../numbering/list-number-text'
import { NumberingFormat } from '../numbering/numbering-format'
import { runWithoutTrackedRevisions } from '../props/track-changes-state'
import type { FontKey } from '../props/used-fonts'
import type { CStyleCollection } from '../styles/style-collection'
import { registerRunElement } from './element-registry'
import { runElements, runFormatting } from './run-changes'
import { CRunElement } from './run-element'
import type { CTextRun } from './text-run'

/** Content of a footnote or endnote, as the text that refers to it sees it. */
export interface NoteContent extends RegisteredObject {
  collectFonts?(keys: Map<string, FontKey>, scheme: Readonly<CThemeFontScheme>): void
}

/** Counter that increases whenever a note reference enters or leaves a text. */
export const noteChanges = { count: 0 }

/** Note references that were ever inserted into a run and are still in memory. */
const knownReferences = new Set<WeakRef<CNoteElement>>()
onResetEngine(() => knownReferences.clear())

/**
 * Elements inside notes that show the note's number, inserted since notes were last numbered. Numbering clears this
 * set.
 */
export const newNoteMarks = new Set<CNoteElement>()
onResetEngine(() => newNoteMarks.clear())

/** Returns the references that are in runs now, in no particular order. */
export function* placedReferences(): Generator<CNoteElement> {
  for (const known of knownReferences) {
    const reference = known.deref()
    if (!reference) knownReferences.delete(known)
    else if (reference.run) yield reference
  }
}

/**
 * Element that shows the number of a note: the reference in the text, or the number at the start of the note itself.
 */
export abstract class CNoteElement extends CRunElement {
  declare ['constructor']: new (note: NoteContent | undefined, customMark?: string) => this
  readonly note: NoteContent | undefined
  /**
   * Mark that is used instead of a number. It is ordinary text after the reference, so the reference itself shows
   * nothing.
   */
  readonly customMark: string | undefined
  /** Number of the note, set whenever notes are numbered. */
  number = 1
  /** Format of the number, set whenever notes are numbered. */
  numberFormat: NumberingFormat = NumberingFormat.decimal
  /** Run that contains the element. Undefined if none does. */
  run: CTextRun | undefined = undefined
  private isKnown = false

  constructor(note: NoteContent | undefined, customMark?: string) {
    super()
    this.note = note
    this.customMark = customMark
  }

  abstract readonly ofFootnote: boolean
  /** Whether this is the reference in the text, not the number inside the note. */
  abstract readonly isReference: boolean

  copy(): this {
    return new this.constructor(this.note, this.customMark)
  }

  /** Returns a copy of the element that belongs to another note. */
  withNote(note: NoteContent): this {
    return new this.constructor(note, this.customMark)
  }

  override onInserted(run: CTextRun): void {
    this.run = run
    run.holdsNotes = true
    if (!this.isReference) {
      newNoteMarks.add(this)
      return
    }
    noteChanges.count++
    if (!this.isKnown) knownReferences.add(new WeakRef(this))
    this.isKnown = true
  }

  override onRemoved(): void {
    this.run = undefined
    if (this.isReference) noteChanges.count++
  }

  override getShownText(): string {
    return this.customMark === undefined ? formatListNumber(this.number, this.numberFormat) : ''
  }

  override collectFonts(keys: Map<string, FontKey>, scheme: Readonly<CThemeFontScheme>): void {
    if (this.isReference) this.note?.collectFonts?.(keys, scheme)
  }

  override writeBody(stream: MemoryStream): void {
    if (this.note) objectRegistry.writeReference(stream, this.note)
    else stream.writeString('')
    stream.writeBool(this.customMark !== undefined)
    if (this.customMark !== undefined) stream.writeString(this.customMark)
  }
}

/** Creates and registers the class for one kind of note element. */
function noteElement(kind: RunElementKind, ofFootnote: boolean, isReference: boolean) {
  class NoteElement extends CNoteElement {
    readonly kind = kind
    readonly ofFootnote = ofFootnote
    readonly isReference = isReference
  }
  registerRunElement(kind, stream => {
    const note = objectRegistry.readReference(stream)
    const customMark = stream.readBool() ? stream.readString() : undefined
    // A reference to a missing note is left out.
    return note || !isReference ? new NoteElement(note, customMark) : undefined
  })
  return NoteElement
}

export class CFootnoteReference extends noteElement(RunElementKind.FootnoteReference, true, true) {}
export class CEndnoteReference extends noteElement(RunElementKind.EndnoteReference, false, true) {}

/** Number at the start of a footnote's own text. */
export class CFootnoteRefMark extends noteElement(RunElementKind.FootnoteMark, true, false) {}

/** Number at the start of an endnote's own text. */
export class CEndnoteRefMark extends noteElement(RunElementKind.EndnoteMark, false, false) {}

interface NoteConversion {
  readonly toFootnotes: boolean
  /** Note that the converted references refer to. */
  readonly note: NoteContent
  /** The only element to convert. Undefined for all elements of the run. */
  readonly element?: CRunElement
}

/**
 * Converts the run's references and note numbers from endnotes to footnotes, or the other way round, together with
 * their style. The change is not tracked.
 */
export function convertNotes(run: CTextRun, styles: CStyleCollection, conversion: NoteConversion): void {
  const { toFootnotes, note, element: only } = conversion
  const { FootnoteReference, EndnoteReference } = styles.props
  const [before, now] = toFootnotes ? [EndnoteReference, FootnoteReference] : [FootnoteReference, EndnoteReference]
  const Reference = toFootnotes ? CFootnoteReference : CEndnoteReference
  const RefMark = toFootnotes ? CFootnoteRefMark : CEndnoteRefMark
  runWithoutTrackedRevisions(() => {
    if (run.pr.RStyle !== undefined && run.pr.RStyle === before) runFormatting.fields.RStyle.set(run, now)
    for (const [position, element] of run.elements.entries()) {
      if (!(element instanceof CNoteElement) || element.ofFootnote === toFootnotes) continue
      if (only && element !== only) continue
      const Converted = element.isReference ? Reference : RefMark
      runElements.remove(run, position)
      runElements.insert(run, position, [new Converted(note, element.customMark)])
    }
  })
}
