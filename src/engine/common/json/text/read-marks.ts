/*
 * Turns the JSON of marks and field parts back into document elements while one text is read. The
 * two methods for marks share one routine that pairs an end with its start through a map of open
 * ranges, while parts of fields gather in a stack of open fields. Runs have to be noted before
 * reading finishes, since the last step searches just these for parts of fields that never ended.
 * New comments wait in a callback on the reader until it is known whether their range was closed.
 */
import { objectRegistry } from '../../base/object-registry'
import type { PlainObject } from '../../base/records/records'
import { CRangeMark } from '../../../word/document/range-marks'
import { removeItem } from '../../../word/text/containers/item-rows'
import {
  CFieldChar,
  instructionElements,
  type CFieldInstrText,
  type FieldCharData,
} from '../../../word/text/fields/field-char'
import { CParagraphBookmark } from '../../../word/text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { DocComment } from '../../../word/text/marks/doc-comment'
import { CMoveMark, CRunMoveMark } from '../../../word/text/marks/move-mark'
import type { CTextMark } from '../../../word/text/marks/text-mark'
import type { CRunElement } from '../../../word/text/run/run-element'
import type { CTextRun } from '../../../word/text/run/text-run'
import { asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import { comment, permission } from './marks'

/**
 * The first group is the kind and the second the end, so 'moveFromRangeStart' gives
 * 'moveFromRange' and 'Start'. Any other type leaves both groups empty.
 */
const markType = /^(commentRange|bookmark|perm|moveFromRange|moveToRange)(Start|End)$/

/**
 * Holds what the end needs from its start: the new id and the JSON of the start, from which a
 * bookmark's name is taken.
 */
interface OpenRange {
  readonly id: string
  readonly start: CTextMark | CRunMoveMark
  readonly plain: Readonly<PlainObject>
}

/**
 * Reads the marks and fields of one text. Ranges get new ids. An end without a start is ignored, and a start without an
 * end is removed when everything has been read.
 */
export class ReadMarks {
  private readonly reader: CJsonReader
  /**
   * Keyed by kind and written id, so a bookmark and a comment that both have the id 5 don't meet.
   */
  private readonly open = new Map<string, OpenRange>()
  /**
   * Fields that have begun but not ended, the innermost last. Each entry lists the elements of
   * that field without those of fields nested in it.
   */
  private readonly openFields: CRunElement[][] = []
  private readonly runsWithFields = new Set<CTextRun>()
  private readonly moveNames = new Map<string, string>()
  /**
   * New ids of closed ranges. All kinds are added, but just the comments are looked up.
   */
  private readonly endedComments = new Set<string>()

  constructor(reader: CJsonReader) {
    this.reader = reader
  }

  /** Reads a mark between the items of a paragraph. Returns undefined for anything else. */
  read(plain: Readonly<PlainObject>): CTextMark | undefined {
    const mark = this.readEnd(plain, createMark)
    return mark instanceof CRunMoveMark ? undefined : mark
  }

  /** Reads a mark directly before the end of a paragraph. */
  readInRun(plain: Readonly<PlainObject>): CRunMoveMark | undefined {
    const mark = this.readEnd(plain, (kind, name, isStart) =>
      kind.startsWith('move') ? new CRunMoveMark({ isStart, isFrom: kind === 'moveFromRange', name }) : undefined,
    )
    return mark instanceof CRunMoveMark ? mark : undefined
  }

  private readEnd(
    plain: Readonly<PlainObject>,
    create: (
      kind: string,
      id: string,
      isStart: boolean,
      plain: Readonly<PlainObject>,
    ) => OpenRange['start'] | undefined,
  ): OpenRange['start'] | undefined {
    const [, kind = '', end] = markType.exec(asText(plain.type) ?? '') ?? []
    if (!end) return undefined
    // Start and end find each other by this key. The name stands in where no id is written.
    const key = `${kind} ${asText(plain.id) ?? asText(plain.name) ?? ''}`
    if (end === 'Start') {
      const id = this.newId(kind, plain)
      const start = id === undefined ? undefined : create(kind, id, true, plain)
      if (start && id !== undefined) this.open.set(key, { id, start, plain })
      return start
    }
    const opened = this.open.get(key)
    if (!opened) return undefined
    // A second end with the same key finds nothing from here on and is ignored.
    this.open.delete(key)
    this.endedComments.add(opened.id)
    return create(kind, opened.id, false, opened.plain)
  }

  private newId(kind: string, plain: Readonly<PlainObject>): string | undefined {
    const { reader } = this
    const { document } = reader
    // The prefix avoids conflicts with the ids from files, which are plain numbers.
    if (kind === 'bookmark' || kind === 'perm') return `new ${objectRegistry.newId()}`
    if (kind.startsWith('move')) return this.newMoveName(asText(plain.name) ?? '')
    const data = comment.fromPlain(plain.comment)
    // Without an id no start is created or opened, so the matching end is ignored as well.
    if (!data || !document) return undefined
    const created = new DocComment(data)
    // The end of the range hasn't been read at this point, so the test has to wait inside the
    // callback. A comment whose range never ends isn't added to the document.
    reader.join(() => {
      if (this.endedComments.has(created.id)) document.comments.add(created)
    })
    return created.id
  }

  /** Returns the new name of a move, which its source and its target share. */
  private newMoveName(written: string): string {
    // Whichever side of a move is read first creates the name, and the other side finds it under
    // the written one.
    const name = this.moveNames.get(written) ?? `move ${objectRegistry.newId()}`
    this.moveNames.set(written, name)
    return name
  }

  readFieldCharacter(kind: CFieldChar['charKind'], data: FieldCharData | undefined): CFieldChar | undefined {
    const field = this.openFields.at(-1)
    // A separator or an end outside of a field is dropped.
    if (kind !== 'begin' && !field) return undefined
    const element = new CFieldChar(kind, data)
    if (kind === 'begin') this.openFields.push([element])
    else field?.push(element)
    // The end is added before the field leaves the stack. A finished field is thereby out of reach
    // of `finish`, even if the field around it stays open.
    if (kind === 'end') this.openFields.pop()
    return element
  }

  readInstruction(text: string): readonly CFieldInstrText[] {
    const field = this.openFields.at(-1)
    if (!field) return []
    const elements = instructionElements(text)
    field.push(...elements)
    return elements
  }

  /** Remembers a run that contains elements of fields. */
  noteRun(run: CTextRun): void {
    this.runsWithFields.add(run)
  }

  finish(): void {
    for (const { start } of this.open.values()) if (!(start instanceof CRunMoveMark)) removeItem(start)
    this.open.clear()
    // Empties the stack and joins the elements of all open fields, outer and inner, in one set.
    const unfinished = new Set(this.openFields.splice(0).flat())
    if (unfinished.size === 0) return
    for (const run of this.runsWithFields) {
      // Goes backwards, because taking out an element moves those after it: removing index 2
      // leaves 1 and 0 where they were.
      for (let i = run.elements.length - 1; i >= 0; i--) if (unfinished.has(run.elements[i]!)) run.takeOut(i, 1)
    }
  }
}

/**
 * Both kinds of moves end in the default case, where the id is the name that source and target
 * share. A permission carries its data at the start alone.
 */
function createMark(kind: string, id: string, isStart: boolean, plain: Readonly<PlainObject>): CTextMark | undefined {
  switch (kind) {
    case 'commentRange':
      return new CParagraphCommentMark({ commentId: id, isStart })
    case 'bookmark':
      return new CParagraphBookmark({ bookmarkId: id, name: asText(plain.name) ?? '', isStart })
    case 'perm':
      return new CRangeMark(id, isStart, isStart ? permission.fromPlain(plain)?.share() : undefined)
    default:
      return new CMoveMark({ isStart, isFrom: kind === 'moveFromRange', name: id })
  }
}
