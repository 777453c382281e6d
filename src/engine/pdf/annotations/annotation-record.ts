/**
 * Binary records of annotations. They are used for the clipboard, and to pass annotations to the code that writes
 * files.
 */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { PdfAnnotationFlag, PdfAnnotationType, PdfBorderStyle, PdfDisplay, recordKind } from '../module/pdf-codes'
import type { AnnotationInfo } from './annotation-info'
import {
  commonKeys,
  draftOf,
  keysOfKind,
  markupKeys,
  propsOf,
  setValue,
  valueOf,
  type AnnotationDraft,
  type AnnotationKey,
  type ValueForm,
} from './annotation-keys'
import { isMarkup } from './annotation-kinds'
import { CPdfAnnotationProps, CPdfBorder, CPdfBorderEffect, PdfRichTextSegment } from './annotation-props'
import { formatPdfDate, parsePdfDate } from './pdf-dates'

/** Bit in the common mask for the data of this editor, which is not in the table of keys. */
const metaFlag = 512
/** Bits of markup annotations that are not in the table of keys. */
const markupFlags = { inReplyTo: 32, stateModel: 1 << 30 } as const

/**
 * These three bits are held in `display`, while `flags` holds the remaining ones. `flagsOf` joins
 * the two for a record, and `displayOfFlags` and `otherFlags` split them again when it is read.
 */
const { Hidden, Print, NoView } = PdfAnnotationFlag
const displayBits = Hidden | Print | NoView

/** Returns the flags as they are stored in files. Only the bits for the visibility are changed. */
export function flagsOf({
  display = PdfDisplay.Visible,
  flags = 0,
}: Readonly<Pick<CPdfAnnotationProps, 'display' | 'flags'>>): number {
  // NoPrint is the case that sets none of the three bits. NoView sets Print as well, so that the
  // annotation still appears on paper.
  const shown =
    display === PdfDisplay.Hidden
      ? Hidden
      : display === PdfDisplay.Visible
        ? Print
        : display === PdfDisplay.NoView
          ? Print | NoView
          : 0
  // The old bits are cleared first, so that a visibility bit left in `flags` can't contradict
  // `display`.
  return (flags & ~displayBits) | shown
}

/**
 * The order of the tests decides when several bits are set: Hidden wins over NoView, and NoView
 * wins over Print. NoView without Print is therefore read as NoView, and `flagsOf` adds Print when
 * it is written again.
 */
export function displayOfFlags(flags: number): PdfDisplay {
  if (flags & Hidden) return PdfDisplay.Hidden
  if (flags & NoView) return PdfDisplay.NoView
  return flags & Print ? PdfDisplay.Visible : PdfDisplay.NoPrint
}

export const otherFlags = (flags: number): number => flags & ~displayBits

/**
 * Way to store one form of value. `read` must consume exactly the bytes that `write` produces,
 * because nothing separates the fields of a record and a mismatch would shift everything after it.
 * `never` lets writers with different value types share one table.
 */
interface StreamForm {
  write(stream: MemoryStream, value: never): void
  read(reader: BinaryStreamReader): unknown
}

const text: StreamForm = {
  write: (stream, value: string) => stream.writeString(value),
  read: reader => reader.readString(),
}
const number: StreamForm = {
  write: (stream, value: number) => stream.writeDouble(value),
  read: reader => reader.readDouble(),
}
const byte: StreamForm = {
  write: (stream, value: number) => stream.writeByte(value),
  read: reader => reader.readByte(),
}
const int: StreamForm = {
  write: (stream, value: number) => stream.writeInt32(value),
  read: reader => reader.readInt32(),
}

const writeNumbers = (stream: MemoryStream, values: readonly number[]): void => {
  stream.writeInt32(values.length)
  for (const value of values) stream.writeDouble(value)
}
/**
 * Without a second argument, the count is read from the stream before the numbers. Callers pass a
 * count for values that are stored without one, such as the four edges of a rectangle or the three
 * parts of a colour.
 */
const readNumbers = (reader: BinaryStreamReader, count = reader.readUInt32()): readonly number[] =>
  Array.from({ length: reader.available(count) }, () => reader.readDouble())
const numbers: StreamForm = { write: writeNumbers, read: reader => readNumbers(reader) }

/**
 * The type requires an entry for each `ValueForm`, so a new form doesn't compile until it can be
 * written and read.
 */
const streamForms: Readonly<Record<ValueForm, StreamForm>> = {
  text,
  name: text,
  date: {
    write: (stream, value: string | number) => stream.writeString(formatPdfDate(value)),
    read: reader => parsePdfDate(reader.readString()),
  },
  number,
  length: number,
  numbers,
  // The bit in the mask already contains the value.
  flag: { write() {}, read: () => true },
  points: numbers,
  pointLists: {
    // The outer count comes first, then each list with its own count. Two lists with 4 and 2
    // numbers take 4 + (4 + 32) + (4 + 16) = 60 bytes.
    write(stream, lists: readonly (readonly number[])[]) {
      stream.writeInt32(lists.length)
      for (const list of lists) writeNumbers(stream, list)
    },
    read: reader => Array.from({ length: reader.available(reader.readUInt32()) }, () => readNumbers(reader)),
  },
  margins: {
    write(stream, margins: readonly number[]) {
      // Four numbers are stored without a count, with 0 for a missing side, because the reader
      // expects exactly four.
      for (let side = 0; side < 4; side++) stream.writeDouble(margins[side] ?? 0)
    },
    read: reader => readNumbers(reader, 4),
  },
  border: {
    write(stream, { style = PdfBorderStyle.Solid, width = 1, dashes = [] }: Readonly<CPdfBorder>) {
      stream.writeByte(style)
      stream.writeDouble(width)
      // Dashes take up space only if the style is Dashed. The reader makes the same decision from
      // the style byte, so both conditions must change together.
      if (style === PdfBorderStyle.Dashed) writeNumbers(stream, dashes)
    },
    read(reader) {
      // The byte is looked up without moving the reader, which is why one byte is skipped
      // afterwards. An unknown style becomes Solid, and then no dashes are read.
      const style = borderStyles.find(known => known === reader.data[reader.pos]) ?? PdfBorderStyle.Solid
      reader.skip(1)
      const width = reader.readDouble()
      return new CPdfBorder({ style, width, dashes: style === PdfBorderStyle.Dashed ? readNumbers(reader) : undefined })
    },
  },
  borderEffect: {
    write(stream, { style = 0, intensity = 0 }: Readonly<CPdfBorderEffect>) {
      stream.writeByte(style)
      stream.writeDouble(intensity)
    },
    // The properties are evaluated from left to right, so the style byte is read before the
    // intensity. Any byte other than 1 counts as style 0.
    read: reader => new CPdfBorderEffect({ style: reader.readByte() === 1 ? 1 : 0, intensity: reader.readDouble() }),
  },
  richText: {
    write(stream, segments: readonly Readonly<PdfRichTextSegment>[]) {
      stream.writeInt32(segments.length)
      for (const segment of segments) writeSegment(stream, segment)
    },
    read: reader => Array.from({ length: reader.available(reader.readUInt32()) }, () => readSegment(reader)),
  },
  noteIcon: byte,
  alignment: byte,
  turn: int,
  ending: byte,
  secondEnding: byte,
  captionPlace: {
    write: (stream, isAbove: boolean) => stream.writeByte(isAbove ? 1 : 0),
    read: reader => reader.readByte() === 1,
  },
}

/**
 * Used only when a border is read, which is after this module has been evaluated, so it can stand
 * below the table.
 */
const borderStyles = Object.values(PdfBorderStyle)

/**
 * The first four bits are the values themselves. Vertical and Actual only tell that a number or a
 * string follows. Bold superscript gives 1 + 32 = 33, followed by the number 0.
 */
const SegmentFlag = { Bold: 1, Italic: 2, Strikethrough: 8, Underlined: 16, Vertical: 32, Actual: 64 } as const

function writeSegment(stream: MemoryStream, segment: Readonly<PdfRichTextSegment>): void {
  const { alignment = 0, vertical, actual, size = 0, color = [], name = '', text: words = '' } = segment
  // Compared with undefined because 0 is a real value here: it means superscript.
  const hasVertical = vertical !== undefined
  stream.writeByte(alignment)
  stream.writeInt32(
    (segment.bold ? SegmentFlag.Bold : 0) |
      (segment.italic ? SegmentFlag.Italic : 0) |
      (segment.strikethrough ? SegmentFlag.Strikethrough : 0) |
      (segment.underlined ? SegmentFlag.Underlined : 0) |
      (hasVertical ? SegmentFlag.Vertical : 0) |
      (actual === undefined ? 0 : SegmentFlag.Actual),
  )
  if (hasVertical) stream.writeDouble(vertical)
  if (actual !== undefined) stream.writeString(actual)
  stream.writeDouble(size)
  // A colour has three numbers without a count. A run without a colour is stored as three zeros
  // and comes back with them, not as undefined.
  for (let part = 0; part < 3; part++) stream.writeDouble(color[part] ?? 0)
  stream.writeString(name)
  stream.writeString(words)
}

function readSegment(reader: BinaryStreamReader): Readonly<PdfRichTextSegment> {
  // An unknown alignment is left undefined. It is written as 0 the next time.
  const alignment = [0, 1, 2, 3].find(known => known === reader.data[reader.pos]) as PdfRichTextSegment['alignment']
  reader.skip(1)
  const flags = reader.readInt32()
  // Gives undefined instead of false, so that attributes without their bit stay unset in the
  // segment.
  const has = (flag: number): boolean | undefined => (flags & flag) !== 0 || undefined
  const segment = new PdfRichTextSegment({
    alignment,
    bold: has(SegmentFlag.Bold),
    italic: has(SegmentFlag.Italic),
    strikethrough: has(SegmentFlag.Strikethrough),
    underlined: has(SegmentFlag.Underlined),
    vertical: has(SegmentFlag.Vertical) ? reader.readDouble() : undefined,
    actual: has(SegmentFlag.Actual) ? reader.readString() : undefined,
  })
  // From here on the order of the statements is the order of the bytes: size, colour, name, text,
  // as in `writeSegment`.
  segment.size = reader.readDouble()
  segment.color = readNumbers(reader, 3)
  // A missing name is written as an empty string, which is turned back into undefined here.
  segment.name = reader.readString() || undefined
  segment.text = reader.readString()
  return segment.share()
}

/**
 * Writes those of the given fields that have a value, and returns the mask of their bits. If two fields share a bit,
 * either both or none are written. Fields without a bit are always written.
 */
function writeKeys(stream: MemoryStream, draft: AnnotationDraft, keys: readonly AnnotationKey[]): number {
  // Collects the bits for which at least one field has no value. A field that has one is then left
  // out too if it shares such a bit, since the reader would expect both. Bit 0 is never collected,
  // which is why fields without a bit are always written.
  const missing = new Set(
    keys.filter(key => key.flag !== 0 && !isSaid(valueOf(draft, key), key.form)).map(({ flag }) => flag),
  )
  let flags = 0
  for (const key of keys) {
    if (missing.has(key.flag)) continue
    flags |= key.flag
    // The fallback matters only for fields without a bit, as the others have been checked for a
    // value.
    streamForms[key.form].write(stream, (valueOf(draft, key) ?? emptyValue(key.form)) as never)
  }
  return flags
}

/**
 * False, empty text and a zero length count as missing, so their bit stays clear and they take no
 * space. A zero in any other form is a value and is written.
 */
const isSaid = (value: unknown, form: ValueForm): boolean =>
  value !== undefined && value !== false && value !== '' && !(form === 'length' && value === 0)

const emptyValue = (form: ValueForm): unknown => (form === 'points' ? [] : form === 'text' ? '' : 0)

/**
 * Must get the same keys in the same order as `writeKeys`, with the mask that it returned. Fields
 * whose bit is clear keep what the draft already has.
 */
function readKeys(
  reader: BinaryStreamReader,
  draft: AnnotationDraft,
  keys: readonly AnnotationKey[],
  flags: number,
): void {
  for (const key of keys) {
    if (key.flag === 0 || flags & key.flag) {
      const value = streamForms[key.form].read(reader)
      // The comment keeps `utcTime` as decimal text, so a date that was parsed to a number is
      // converted.
      setValue(draft, key, key.field === 'utcTime' && typeof value === 'number' ? String(value) : value)
    }
  }
}

/** Data of this editor that is stored with an annotation in files. */
export interface AnnotationMeta {
  /** Identifies the data as that of this editor. */
  readonly isQV: true
  readonly userId?: string | undefined
  /** The stored drawing of a stamp. See `AnnotationInfo`. */
  readonly stored?: string | undefined
  /** Rectangle of the annotation when it was saved. It differs if another program has moved the annotation. */
  readonly rect?: readonly number[] | undefined
}

export function metaOfInfo({ props, stored }: AnnotationInfo): AnnotationMeta {
  const { userId } = props.comment
  // The rectangle is stored only together with a drawing. An undefined `userId` disappears in
  // `JSON.stringify`.
  return { isQV: true, userId, ...(stored !== undefined && { stored, rect: props.rect }) }
}

/** Reads the data that this editor has stored with an annotation. Returns undefined if the text is something else. */
export function readMeta(text: string): AnnotationMeta | undefined {
  try {
    const meta: unknown = JSON.parse(text)
    // The text "null" is valid JSON and has the type "object", so it must be excluded before `in`,
    // which would throw.
    return typeof meta === 'object' && meta !== null && 'isQV' in meta ? (meta as AnnotationMeta) : undefined
  } catch {
    return undefined
  }
}

/** Writes the record of an annotation, without its appearance. */
export function writeAnnotationRecord(stream: MemoryStream, info: AnnotationInfo): void {
  const { type, page, AP, RefTo, StateModel, State, props } = info
  const draft = draftOf(props)
  stream.writeByte(recordKind)
  const start = stream.pos
  // Leaves room for the length, which is known only at the end.
  stream.skip(4)
  stream.writeByte(type)
  stream.writeInt32(AP.i)
  stream.writeInt32(flagsOf(props))
  stream.writeInt32(page)
  for (let side = 0; side < 4; side++) stream.writeDouble(props.rect?.[side] ?? 0)

  const commonAt = stream.pos
  // The mask stands before its fields but results from writing them, so its place is reserved and
  // filled in afterwards.
  stream.skip(4)
  const common = writeKeys(stream, draft, commonKeys(type)) | metaFlag
  stream.writeString(JSON.stringify(metaOfInfo(info)))
  stream.writeInt32At(commonAt, common)

  if (isMarkup(type)) {
    const flagsAt = stream.pos
    stream.skip(4)
    // The number of the answered annotation stands between the fourth and fifth markup key.
    // `readAnnotationRecord` splits the keys at the same place.
    const [before, behind] = [markupKeys.slice(0, 4), markupKeys.slice(4)]
    let flags = writeKeys(stream, draft, before)
    if (RefTo !== undefined) {
      flags |= markupFlags.inReplyTo
      stream.writeInt32(RefTo)
    }
    flags |= writeKeys(stream, draft, behind)
    // The fields of the kind use the same mask as the markup fields, so their bits must not
    // collide with those or with `markupFlags`.
    flags |= writeKeys(stream, draft, keysOfKind(type))
    if (StateModel !== undefined) {
      flags |= markupFlags.stateModel
      stream.writeString(StateModel)
      stream.writeString(State ?? '')
    }
    stream.writeInt32At(flagsAt, flags)
  }
  // The length includes its own four bytes.
  stream.writeInt32At(start, stream.pos - start)
}

/** Reads a record whose length has already been read. Returns undefined if it is damaged or of an unknown type. */
export function readAnnotationRecord(reader: BinaryStreamReader): AnnotationInfo | undefined {
  const code = reader.readByte()
  const type = Object.values(PdfAnnotationType).find(known => known === code)
  // Nothing after the type byte has been read at this point, so the caller can't rely on the
  // reader being at the end of the record.
  if (type === undefined) return undefined
  const i = reader.readInt32()
  const flags = reader.readInt32()
  const page = reader.readInt32()
  const draft = draftOf(
    new CPdfAnnotationProps({
      type,
      display: displayOfFlags(flags),
      flags: otherFlags(flags),
      rect: readNumbers(reader, 4),
    }),
  )
  const common = reader.readInt32()
  readKeys(reader, draft, commonKeys(type), common)
  // Text that isn't this editor's data gives no stored drawing, but the annotation is still read.
  const { stored } = (common & metaFlag ? readMeta(reader.readString()) : undefined) ?? {}
  let RefTo: number | undefined
  let state: Pick<AnnotationInfo, 'StateModel' | 'State'> = {}
  if (isMarkup(type)) {
    const flags = reader.readInt32()
    readKeys(reader, draft, markupKeys.slice(0, 4), flags)
    if (flags & markupFlags.inReplyTo) RefTo = reader.readInt32()
    readKeys(reader, draft, markupKeys.slice(4), flags)
    readKeys(reader, draft, keysOfKind(type), flags)
    // The model is read before the state, in the order in which they were written.
    if (flags & markupFlags.stateModel) state = { StateModel: reader.readString(), State: reader.readString() }
  }
  // Damage can show up in any of the reads above, so it is checked once at the end, and the partly
  // filled draft is then dropped.
  return reader.damaged ? undefined : { type, page, AP: { i }, RefTo, ...state, props: propsOf(draft), stored }
}
