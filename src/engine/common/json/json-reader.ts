import { runWithoutHistory } from '../base/history/run-without-history'
import type { FieldRecord, Kind, PlainObject } from '../base/records/records'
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
import { nameOfLists } from './write-json'

/**
 * Largest depth of nested texts that are read. Documents can have deeper ones, but reading them would overflow the
 * stack.
 */
const deepestText = 250

interface Surroundings {
  /** The text document that is open. */
  readonly document?: Document | undefined
  readonly presentation?: CPresentation | undefined
}

/** An object that texts refer to, such as a style. */
interface Referred {
  readonly id: string
  /** Called when something refers to the object, which is then added to the document if necessary. */
  use(): void
}

interface ReadNote {
  readonly note: CNoteContent
  /** Whether a text already refers to the note. Further references get a copy. */
  isReferred: boolean
}

/**
 * State of one conversion from JSON. It is the first parameter of all functions that read something, such as
 * `readDrawing(reader, plain)`. They create new objects without history, and the caller adds them to the document. Only
 * objects that others refer to, such as styles, are added automatically at the end: see `join`. Missing and invalid
 * values are ignored, and nothing throws.
 */
export class CJsonReader implements IdTranslation {
  readonly document: Document | undefined
  readonly presentation: CPresentation | undefined

  // Objects that were read, by their ids in the JSON.

  readonly styles = new Map<string, Referred>()
  /** Names, by id, of the styles to which the JSON refers. Only used if the JSON contains no styles. */
  styleNames: Readonly<PlainObject> | undefined
  /** Random name of the lists to which the JSON refers, see `nameOfLists`. Only used if the JSON contains no lists. */
  listsOf: string | undefined
  readonly lists = new Map<string, () => string | undefined>()
  readonly notes = new Map<string, ReadNote>()
  readonly headersFooters = new Map<string, CHeaderFooterPart>()
  readonly themes = new Map<string, CDrawingTheme>()
  readonly drawingIdMap = new Map<string, GraphicObjectBase | undefined>()
  /** Drawings of the page that is being read, by the number that they have in files. */
  nvIdMap = new Map<number, GraphicObjectBase>()
  readonly masters = new Map<string, MasterSlide>()
  readonly layouts = new Map<string, SlideLayout>()
  readonly notesMasters = new Map<string, NotesMaster>()
  /** Master slides that are added to the presentation when everything has been read. */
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

  /** Styles of the open document or presentation. */
  get styleCollection(): CStyleCollection | undefined {
    return this.document?.styles ?? this.presentation?.tableStyles
  }

  /**
   * Returns the id of the style that the JSON calls `writtenId`. If the JSON contains no styles, the id refers to the
   * styles of the document. If the JSON contains the name of the style, only a style of this name is used. Returns
   * undefined if there is no such style.
   */
  style(writtenId: string): string | undefined {
    const { styles, styleNames, styleCollection } = this
    if (styles.size === 0) {
      const existingStyle = styleCollection?.get(writtenId)
      const name = styleNames?.[writtenId]
      return typeof name !== 'string' || (existingStyle?.props.Name ?? '') === name
        ? existingStyle?.id
        : styleCollection?.findIdByName(name)
    }
    const style = styles.get(writtenId)
    style?.use()
    return style?.id
  }

  /**
   * Returns the id of the list that the JSON calls `writtenId`. If the JSON contains no lists, the id refers to the
   * lists of the document, provided that the JSON comes from the same document. Returns undefined if there is no such
   * list.
   */
  list(writtenId: string): string | undefined {
    const { lists, listsOf, document } = this
    if (lists.size > 0) return lists.get(writtenId)?.()
    const isOfOther = listsOf !== undefined && document && listsOf !== nameOfLists(document.numbering)
    return isOfOther ? undefined : document?.numbering.get(writtenId)?.id
  }

  /**
   * Calls `read` without history. Everything that is read has to run inside this function, because the end of the
   * outermost call completes the conversion.
   */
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

  /** Reads text that is inside of other text. Returns undefined if it is nested too deeply. */
  fillText<Result>(fill: () => Result): Result | undefined {
    if (this.textDepth >= deepestText) return undefined
    this.textDepth++
    try {
      return fill()
    } finally {
      this.textDepth--
    }
  }

  /** Reads the members of a group, unless the group is nested more than `deepest` times. */
  fillGroup(deepest: number, fill: () => void): void {
    if (this.groupDepth >= deepest) return
    this.groupDepth++
    try {
      fill()
    } finally {
      this.groupDepth--
    }
  }

  /** Reads a slide, or a drawing in a text. The numbers of drawings are only unique inside of it. */
  readPage<Result>(read: () => Result): Result {
    const { nvIdMap } = this
    this.nvIdMap = new Map()
    try {
      return read()
    } finally {
      this.nvIdMap = nvIdMap
    }
  }

  /** Calls `step` when everything else has been read. */
  atEnd(step: () => void): void {
    this.ending.push(step)
  }

  /** Calls `add` at the end of the conversion. `add` has to add an object to its owner by recorded changes. */
  join(add: () => void): void {
    this.joining.push(add)
  }

  /**
   * Reads formatting as a shared record. Equal formatting is read only once, because a text has many runs but few
   * formats. `finish` is called for a new record and returns the one to share.
   */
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

/** Returns the value as JSON text, or undefined if it is nested too deeply. */
function keyOf(plain: object): string | undefined {
  try {
    return JSON.stringify(plain)
  } catch {
    return undefined
  }
}
