/*
 * Describes how equation objects and math runs are laid out in the binary format, as tables that
 * the reader can look up by record type. A `StoredMathProps` turns a property record into file
 * records and back, and carries along the records it doesn't know, so that they survive reading
 * and writing. `storedProps` builds one from a record type and its file numbers, wrapping plain
 * values in a one-entry property list. `storedMathObjects` then joins such a form with the
 * object's kind, the record types of its arguments and, where the record type itself decides it,
 * the value of `kind`.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { entriesByKey, fileEntriesOf, fileValue, type Entry, type FileNumbers } from '../../base/records/form'
import { propertyList, recordsOf, UnreadRecords, writeUnread } from '../../base/records/forms'
import { Kind, type FieldRecord, type RecordType, type Rows } from '../../base/records/records'
import {
  BinaryCommonReader,
  BinaryCommonWriter,
  ReadResult,
  type BodyReader,
} from '../../base/records/type-length-records'
import {
  CMathAccentProps,
  CMathBarProps,
  CMathBorderBoxProps,
  CMathBoxProps,
  CMathEquationArrayProps,
  CMathFenceProps,
  CMathFractionProps,
  CMathFunctionProps,
  CMathGroupCharProps,
  CMathLimitProps,
  CMathMatrixColumnProps,
  CMathMatrixProps,
  CMathNaryProps,
  CMathPhantomProps,
  CMathRootProps,
  CMathScriptsProps,
  CMathSubSupProps,
  LimitKind,
  ScriptKind,
  SubSupKind,
} from '../../../word/math/objects/object-props'
import { MathKind } from '../../../word/math/math-kinds'
import { CMathRunProps } from '../../../word/math/text/math-run-props'
import { MathContentRecord, MathObjectRecord, MathRunProperty } from './math-records'

/**
 * Property number of the single value in its list. Writing and reading both use it, so changing it
 * would make existing files unreadable.
 */
const onlyValue = 0

/** Returns the form of a record that contains a property list with a single value. */
export function oneValue<Value>(kind: Kind<Value, unknown>): Kind<Value> {
  // Typed as a plain `Kind`, so callers can use the wrapped form wherever they could use the inner
  // one.
  return new OneValue(kind)
}

/**
 * Wraps another kind: the value is stored as property 0 of a list, and the list makes up the whole
 * body of the record.
 */
class OneValue<Value> extends Kind<Value> {
  private readonly kind: Kind<Value, unknown>

  constructor(kind: Kind<Value, unknown>) {
    super()
    this.kind = kind
  }

  write(stream: MemoryStream, value: Value): void {
    // The list has no length of its own here. It ends where the surrounding record ends, which is
    // why `read` needs the length.
    new BinaryCommonWriter(stream).writeProperty(onlyValue, this.kind, value)
  }

  /**
   * Without a length, everything left in the stream counts as the list. Callers inside a larger
   * record have to pass the length of the body.
   */
  read(stream: BinaryStreamReader, length = stream.bytesLeft): Value | undefined {
    // Stays undefined if the list is empty or has no property 0. If property 0 occurs twice, the
    // later value wins.
    let value: Value | undefined
    new BinaryCommonReader(stream).readProperties(length, (type, valueLength) => {
      if (type !== onlyValue) return ReadResult.ReadUnknown
      // The list has already given the length of the value, so the variant of the kind that
      // expects no length in front is used.
      value = this.kind.withoutLength.read(stream, valueLength)
      return ReadResult.ReadOk
    })
    return value
  }
}

/** File format of properties with a separate record for each. Unknown ones are kept with the object. */
export class StoredMathProps {
  /**
   * Kept as a constructor, because a new property record is needed for each object that is read.
   */
  private readonly type: new () => FieldRecord
  /**
   * Their order is the order in which `write` puts the records into the file.
   */
  private readonly entries: readonly Entry<number>[]
  /**
   * The same entries by file number, for `read`, where records may come in any order.
   */
  private readonly byNumber: ReadonlyMap<number, Entry<number>>

  constructor(type: new () => FieldRecord, entries: readonly Entry<number>[]) {
    this.type = type
    this.entries = entries
    this.byNumber = entriesByKey(entries)
  }

  create(): FieldRecord {
    // Also used for an object without a property record, which then has the initial values of its
    // fields.
    return new this.type()
  }

  write(writer: BinaryCommonWriter, props: Readonly<FieldRecord>): void {
    // Known fields come first, in the order of the entries. Records that `read` couldn't interpret
    // follow them, so a file keeps them when it is saved again.
    for (const entry of this.entries) writer.writeValue(entry.key, entry.kind, fileValue(entry, props))
    writeUnread(writer.stream, props)
  }

  /** `readOther` is called first for each record, and can read it instead. */
  read(stream: BinaryStreamReader, length: number, readOther?: BodyReader): FieldRecord {
    // A field without a record in the file keeps the value it has in a new object.
    const props = this.create()
    const unread = new UnreadRecords(stream)
    new BinaryCommonReader(stream).readRecords(length, (type, bodyLength) => {
      // Any result but `ReadOk` passes the record on to the code below. `readOther` must therefore
      // leave the stream where it was when it declines, since the value is read from the current
      // position.
      if (readOther?.(type, bodyLength) === ReadResult.ReadOk) return ReadResult.ReadOk
      const entry = this.byNumber.get(type)
      // The record's length is already consumed, so the kind is read in its variant without one.
      // If a number occurs twice, the later record overwrites the field.
      if (entry) entry.field.set(props, entry.kind.withoutLength.read(stream, bodyLength))
      else {
        // `add` has to start at the length of the record.
        stream.seek(stream.pos - 4)
        // For example, with a body that starts at position 25, the stream is now at 21, where the
        // four bytes of the length begin.
        unread.add()
      }
      // Unknown records also count as read, because they have been collected instead of skipped.
      return ReadResult.ReadOk
    })
    // Attached to the properties themselves, where `writeUnread` looks for them in `write`.
    unread.addTo(props)
    return props
  }
}

/**
 * Returns the form of a property record. Each field is stored as a single value, unless `numbers` gives another kind.
 */
function storedProps<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: FileNumbers<R>,
): StoredMathProps {
  // Pairs the fields with their file numbers. A number alone keeps the field's usual file kind,
  // while a pair such as the one for `columns` of a matrix brings its own.
  const entries = fileEntriesOf(type, numbers)
  // An entry whose kind is still the field's usual one gets wrapped. For `columns: [6, …]` the
  // kinds differ, so that entry stays as it is and its record holds the column list directly.
  return new StoredMathProps(
    type,
    entries.map(entry => (entry.kind === entry.field.kind.inFiles ? { ...entry, kind: oneValue(entry.kind) } : entry)),
  )
}

/**
 * Properties of a math run, not of an object. They are numbered by `MathRunProperty`, and the
 * reader applies them to the runs it creates.
 */
export const storedMathRunProps = storedProps(CMathRunProps, {
  brk: MathRunProperty.MathRprBrk,
  aln: MathRunProperty.MathRprAln,
  lit: MathRunProperty.MathRprLit,
  nor: MathRunProperty.MathRprNor,
  scr: MathRunProperty.MathRprScr,
  sty: MathRunProperty.MathRprSty,
})

/** The binary form of one kind of equation object. */
export interface StoredMathObject {
  /**
   * Several record types can share a kind: lower and upper limits are both `MathKind.Limit` and
   * differ in `variant`.
   */
  readonly kind: MathKind
  /**
   * Holds no state of a single read, so entries can share one form, as the two limits do.
   */
  readonly props: StoredMathProps
  /** Types of the arguments' records, in the order of the object's slots. */
  readonly args: readonly number[]
  /** Whether there can be any number of arguments, all with the same record type. */
  readonly isList?: boolean
  /** Value of the property `kind` that this record type stands for. Only set if each value has its own record type. */
  readonly variant?: number
}

/**
 * Record types of arguments. Their order in `args` below decides the slot: a radical lists the
 * degree before the base, so the degree becomes slot 0 and the base slot 1.
 */
const { MathArgBase, MathArgSub, MathArgSup, MathArgNum, MathArgDen, MathArgLim, MathArgDegree, MathArgName } =
  MathObjectRecord

/**
 * No file numbers are given, since the record type already tells a subscript from a superscript.
 * Property records other than the control are kept as unread ones.
 */
const storedScripts = storedProps(CMathScriptsProps, {})
/**
 * Shared by scripts after and before the base, which `variant` tells apart.
 */
const storedSubSup = storedProps(CMathSubSupProps, {})
/**
 * Shared by lower and upper limits, again told apart by `variant`.
 */
const storedLimit = storedProps(CMathLimitProps, {})

/** File formats of equation objects by the types of their records. */
export const storedMathObjects: ReadonlyMap<number, StoredMathObject> = new Map<number, StoredMathObject>([
  [
    MathContentRecord.Fraction,
    { kind: MathKind.Fraction, props: storedProps(CMathFractionProps, { kind: 1 }), args: [MathArgNum, MathArgDen] },
  ],
  [
    MathContentRecord.LowerLimit,
    { kind: MathKind.Limit, variant: LimitKind.Lower, props: storedLimit, args: [MathArgBase, MathArgLim] },
  ],
  [
    MathContentRecord.UpperLimit,
    { kind: MathKind.Limit, variant: LimitKind.Upper, props: storedLimit, args: [MathArgBase, MathArgLim] },
  ],
  [
    MathContentRecord.Nary,
    {
      kind: MathKind.NaryOperator,
      props: storedProps(CMathNaryProps, { sign: 1, grows: 2, limits: 3, hidesLower: 4, hidesUpper: 5 }),
      args: [MathArgSub, MathArgSup, MathArgBase],
    },
  ],
  [
    MathContentRecord.Subscript,
    { kind: MathKind.Script, variant: ScriptKind.Sub, props: storedScripts, args: [MathArgBase, MathArgSub] },
  ],
  [
    MathContentRecord.Superscript,
    { kind: MathKind.Script, variant: ScriptKind.Super, props: storedScripts, args: [MathArgBase, MathArgSup] },
  ],
  [
    MathContentRecord.SubSuperscript,
    {
      kind: MathKind.SubSup,
      variant: SubSupKind.Post,
      props: storedSubSup,
      args: [MathArgBase, MathArgSub, MathArgSup],
    },
  ],
  [
    MathContentRecord.PreScript,
    {
      kind: MathKind.SubSup,
      variant: SubSupKind.Pre,
      props: storedSubSup,
      args: [MathArgBase, MathArgSub, MathArgSup],
    },
  ],
  [
    MathContentRecord.Radical,
    { kind: MathKind.Radical, props: storedProps(CMathRootProps, { kind: 1 }), args: [MathArgDegree, MathArgBase] },
  ],
  [
    MathContentRecord.Function,
    { kind: MathKind.Function, props: storedProps(CMathFunctionProps, {}), args: [MathArgName, MathArgBase] },
  ],
  [
    MathContentRecord.BorderBox,
    {
      kind: MathKind.BorderBox,
      props: storedProps(CMathBorderBoxProps, {
        hidesTop: 1,
        hidesBottom: 2,
        hidesLeft: 3,
        hidesRight: 4,
        strikesAcross: 5,
        strikesDown: 6,
        strikesRising: 7,
        strikesFalling: 8,
      }),
      args: [MathArgBase],
    },
  ],
  [
    MathContentRecord.Box,
    {
      kind: MathKind.Box,
      props: storedProps(CMathBoxProps, { brk: 1, aln: 2, isDifferential: 3, noBreak: 4, isOperator: 5 }),
      args: [MathArgBase],
    },
  ],
  [
    MathContentRecord.Delimiter,
    {
      kind: MathKind.Delimiter,
      props: storedProps(CMathFenceProps, { slotCount: 1, begin: 2, end: 3, grows: 4, separator: 5, shape: 6 }),
      args: [MathArgBase],
      isList: true,
    },
  ],
  [
    MathContentRecord.EquationArray,
    {
      kind: MathKind.EquationArray,
      props: storedProps(CMathEquationArrayProps, {
        baseAlignment: 1,
        rowCount: 2,
        maxDistance: 3,
        objectDistance: 4,
        rowSpacing: 5,
        rowSpacingRule: 6,
      }),
      args: [MathArgBase],
      isList: true,
    },
  ],
  [
    MathContentRecord.Matrix,
    {
      kind: MathKind.Matrix,
      props: storedProps(CMathMatrixProps, {
        baseAlignment: 1,
        rowCount: 2,
        columnGap: 3,
        columnGapRule: 4,
        columnSpacing: 5,
        columns: [6, recordsOf(0, propertyList(CMathMatrixColumnProps, { count: 0, alignment: 1 }))],
        hidesPlaceholders: 7,
        rowSpacing: 8,
        rowSpacingRule: 9,
      }),
      args: [MathArgBase],
      isList: true,
    },
  ],
  [
    MathContentRecord.Phantom,
    {
      kind: MathKind.Phantom,
      props: storedProps(CMathPhantomProps, {
        shows: 1,
        isTransparent: 2,
        zeroAscent: 3,
        zeroDescent: 4,
        zeroWidth: 5,
      }),
      args: [MathArgBase],
    },
  ],
  [
    MathContentRecord.GroupCharacter,
    {
      kind: MathKind.GroupCharacter,
      props: storedProps(CMathGroupCharProps, { sign: 1, side: 2, base: 3 }),
      args: [MathArgBase],
    },
  ],
  [
    MathContentRecord.Accent,
    { kind: MathKind.Accent, props: storedProps(CMathAccentProps, { sign: 1 }), args: [MathArgBase] },
  ],
  [MathContentRecord.Bar, { kind: MathKind.Bar, props: storedProps(CMathBarProps, { side: 1 }), args: [MathArgBase] }],
])
