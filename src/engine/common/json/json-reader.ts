import { runWithoutHistory } from '../base/history/run-without-history'
import type { FieldRecord, Kind } from '../base/records/records'
import type { IdTranslation } from '../binary/word/file-ids'
import type { CDrawingTheme } from '../drawing/format/theme'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import type { MasterSlide } from '../../slide/model/master-slide'
import type { NotesMaster } from '../../slide/model/notes-page'
import type { CPresentation } from '../../slide/model/presentation'
import type { SlideLayout } from '../../slide/model/slide-layout'
import type { Document } from '../../word/document/document'
import type { CHeaderFooterPart } from '../../word/sections/header-footer-part'
import type { CNoteContent } from '../../word/sections/notes/note-content'
import type { CStyleCollection } from '../../word/text/styles/style-collection'

/** Models have texts that lie deeper, but reading those would end the stack. */
const deepestText = 250

interface Surroundings {
  /** The text document that is open. */
  readonly document?: Document | undefined
  readonly presentation?: CPresentation | undefined
}

/** Something of a document that texts refer to, such as a style. */
interface Referred {
  readonly id: string
  /** Something refers to it: it has to join the document, if it isn't there. */
  use(): void
}

interface ReadNote {
  readonly note: CNoteContent
  /** A text refers to it: another reference gets a copy. */
  isReferred: boolean
}

/**
 * What one conversion has read so far. The functions that read take it first: `readDrawing(reader, plain)` answers a new object
 * that stands nowhere, made without history; whoever places it makes the change. Only what others refer to joins its owner by
 * itself, when the outermost function ends: see `join`. What a text lacks or says wrongly counts as not given, and nothing throws.
 */
export class CJsonReader implements IdTranslation {
  readonly document: Document | undefined
  readonly presentation: CPresentation | undefined

  // What was read, by the ids that it had when it was written

  readonly styles = new Map<string, Referred>()
  readonly lists = new Map<string, () => string | undefined>()
  readonly notes = new Map<string, ReadNote>()
  readonly headersFooters = new Map<string, CHeaderFooterPart>()
  readonly themes = new Map<string, CDrawingTheme>()
  readonly drawingIdMap = new Map<string, GraphicObjectBase | undefined>()
  /** By the numbers that drawings have in files. */
  readonly nvIdMap = new Map<number, GraphicObjectBase>()
  readonly masters = new Map<string, MasterSlide>()
  readonly layouts = new Map<string, SlideLayout>()
  readonly notesMasters = new Map<string, NotesMaster>()
  /** They join the presentation when all is read. */
  readonly newMasters: MasterSlide[] = []

  private readonly formats = new Map<Kind<FieldRecord, unknown>, Map<string, FieldRecord>>()
  private depth = 0
  private textDepth = 0
  private groupDepth = 0
  private ending: (() => void)[] = []
  private joining: (() => void)[] = []

  constructor({ document, presentation }: Surroundings = {}) {
    this.document = document
    this.presentation = presentation
  }

  /** What the styles of all texts belong to. */
  get styleCollection(): CStyleCollection | undefined {
    return this.document?.styles ?? this.presentation?.tableStyles
  }

  /** A text that brings no styles comes from here. */
  style(writtenId: string): string | undefined {
    const { styles, styleCollection } = this
    if (styles.size === 0) return styleCollection?.get(writtenId)?.id
    const style = styles.get(writtenId)
    style?.use()
    return style?.id
  }

  /** The same holds for lists. */
  list(writtenId: string): string | undefined {
    const { lists, document } = this
    return lists.size === 0 ? document?.numbering.get(writtenId)?.id : lists.get(writtenId)?.()
  }

  /** Everything that reads runs in here. */
  run<Result>(read: () => Result): Result {
    this.depth++
    try {
      return runWithoutHistory(() => {
        const result = read()
        if (this.depth === 1) for (const end of this.ending.splice(0)) end()
        return result
      })
    } finally {
      this.depth--
      if (this.depth === 0) for (const join of this.joining.splice(0)) join()
    }
  }

  /** Reads what stands inside of other text, unless that is too deep. */
  fillText<Result>(fill: () => Result): Result | undefined {
    if (this.textDepth >= deepestText) return undefined
    this.textDepth++
    try {
      return fill()
    } finally {
      this.textDepth--
    }
  }

  /** Reads the members of a group, unless it stands in as many others as it can. */
  fillGroup(deepest: number, fill: () => void): void {
    if (this.groupDepth >= deepest) return
    this.groupDepth++
    try {
      fill()
    } finally {
      this.groupDepth--
    }
  }

  /** For what can only be read when all else is there. */
  atEnd(step: () => void): void {
    this.ending.push(step)
  }

  /** `add` puts something into its owner by recorded changes. */
  join(add: () => void): void {
    this.joining.push(add)
  }

  /** Equal formats become one shared record: a text has few, and many runs. `finish` answers what is shared of a new one. */
  read<Record extends FieldRecord>(
    form: Kind<Record, unknown>,
    plain: unknown,
    finish: (record: Readonly<Record>) => Readonly<Record>,
  ): Readonly<Record> | undefined
  read(
    form: Kind<FieldRecord, unknown>,
    plain: unknown,
    finish: (record: FieldRecord) => FieldRecord,
  ): FieldRecord | undefined {
    if (typeof plain !== 'object' || plain === null) return undefined
    const known = this.formats.get(form) ?? new Map<string, FieldRecord>()
    this.formats.set(form, known)
    const key = keyOf(plain)
    if (key === undefined) return undefined
    const shared = known.get(key)
    if (shared) return shared
    const record = form.fromPlain(plain)
    const result = record && finish(record).share()
    if (result) known.set(key, result)
    return result
  }
}

/** Undefined for what stands deeper in itself than anybody can follow. */
function keyOf(plain: object): string | undefined {
  try {
    return JSON.stringify(plain)
  } catch {
    return undefined
  }
}
