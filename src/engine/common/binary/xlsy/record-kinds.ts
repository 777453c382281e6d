/**
 * Registries of the records that sheets and workbooks consist of in a file. Every feature registers its own records
 * here, under a number from `record-numbers`.
 */
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { needCode } from '../../base/needs-code'
import type { Form } from '../../base/records/forms'
import type { FieldRecord, Kind } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import type { XlsyOpenContext } from './open-context'
import { OtherRecord, SheetRecord, WorkbookRecord } from './record-numbers'
import type { KeptLists, XlsySaveContext } from './save-context'

export interface RecordKind<Owner> {
  /** Writes the record's body into the context's stream. If nothing is written, the file gets no such record. */
  write(owner: Owner, context: XlsySaveContext): void
  /** Reads the record's body, which ends at the end of the context's stream. */
  read(owner: Owner, context: XlsyOpenContext): void
  /**
   * Whether the record is also written when cells are copied. `context.rangeInPayload` then returns the range that
   * cells have in the copy.
   */
  readonly isCopied?: boolean
}

/** Returns a record that stores the owner's field `name` in the given form. */
export function storedField<Name extends string, Value extends FieldRecord>(
  name: Name,
  form: Form<Value>,
): RecordKind<{ [Field in Name]: Readonly<Value> | undefined }> {
  return {
    write(owner, { stream }) {
      const value = owner[name]
      if (value) form.write(stream, value)
    },
    read(owner, { stream }) {
      owner[name] = form.read(stream).share()
    },
  }
}

/** Returns a record that stores the owner's list in the field `name`. */
export function storedListField<Name extends string, Value extends FieldRecord>(
  name: Name,
  form: Kind<readonly Value[]>,
): RecordKind<{ [Field in Name]: readonly Readonly<Value>[] }> {
  return {
    write(owner, { stream }) {
      form.write(stream, owner[name])
    },
    read(owner, { stream }) {
      owner[name] = (form.read(stream) ?? []).map(value => value.share())
    },
  }
}

/** Format lists that must be saved unchanged, because unread records refer to their entries. */
const keptLists = new WeakMap<Workbook, KeptLists>()

/** Returns the format lists that must be saved unchanged, or undefined if no unread record needs them. */
export function keptListsOf(workbook: Workbook): KeptLists | undefined {
  return keptLists.get(workbook)
}

/** Remembers the format lists of a payload if unread records refer to them. Called after a document has been read. */
export function keepLists({ workbook, differentialFormats, numberFormats, keepsLists }: XlsyOpenContext): void {
  const hasKept = workbookRecords.hasKept(workbook) || workbook.sheets.some(sheet => sheetRecords.hasKept(sheet))
  if (hasKept || keepsLists) {
    keptLists.set(workbook, { differentialFormats: differentialFormats.all, numberFormats: numberFormats.codes })
  }
}

/** Registry of the records that one kind of owner has, by their numbers. */
class RecordKinds<Owner extends object> {
  private readonly kinds = new Map<number, RecordKind<Owner>>()
  private readonly later = new Map<number, () => Promise<unknown>>()
  private readonly keptNumbers: ReadonlySet<number>
  /** Bodies of records that no registered kind can read. They are saved again unchanged. */
  private readonly keptRecords = new WeakMap<Owner, [number, Uint8Array][]>()

  /**
   * `keptNumbers` are the records that are saved unchanged as long as no kind is registered for them. Other records
   * without a kind are dropped.
   */
  constructor(keptNumbers: readonly number[]) {
    this.keptNumbers = new Set(keptNumbers)
  }

  register(number: number, kind: RecordKind<Owner>): void {
    this.kinds.set(number, kind)
  }

  /** Registers a module that is loaded when the first record with this number is read. See `later-records`. */
  registerLater(number: number, load: () => Promise<unknown>): void {
    this.later.set(number, load)
  }

  /** Whether the owner has records that couldn't be read and are saved unchanged. */
  hasKept(owner: Owner): boolean {
    return this.keptRecords.has(owner)
  }

  /**
   * Writes the owner's records in the order of their numbers, and then those that are saved unchanged. For copied
   * cells, only records with `isCopied` are written.
   */
  write(owner: Owner, context: XlsySaveContext): void {
    const { stream, writer, selection } = context
    for (const [number, kind] of [...this.kinds].sort(([one], [other]) => one - other)) {
      if (selection && !kind.isCopied) continue
      const start = stream.pos
      let isEmpty = false
      writer.writeItem(number, () => {
        const bodyStart = stream.pos
        kind.write(owner, context)
        isEmpty = stream.pos === bodyStart
      })
      if (isEmpty) stream.seek(start)
    }
    if (selection) return
    for (const [number, body] of this.keptRecords.get(owner) ?? [])
      writer.writeItem(number, () => stream.writeBytes(body))
  }

  /** Reads the owner's records up to the end of the stream. */
  read(owner: Owner, context: XlsyOpenContext): void {
    const { stream, reader, purpose } = context
    reader.readRecords(stream.bytesLeft, (number, length) => {
      const load = this.kinds.has(number) || purpose === 'data' ? undefined : this.later.get(number)
      if (load) needCode(load)
      const kind = this.kinds.get(number)
      if (kind) {
        kind.read(owner, context)
        return ReadResult.ReadOk
      }
      if (!this.keptNumbers.has(number) || purpose !== 'document') return ReadResult.ReadUnknown
      const ownerRecords = this.keptRecords.get(owner) ?? []
      ownerRecords.push([number, stream.readBytes(length)])
      this.keptRecords.set(owner, ownerRecords)
      return ReadResult.ReadOk
    })
  }
}

export const sheetRecords = new RecordKinds<Worksheet>([
  SheetRecord.DataValidations,
  SheetRecord.ConditionalFormatting,
  SheetRecord.Controls,
  SheetRecord.Drawings,
  SheetRecord.NamedSheetViews,
  SheetRecord.PivotTables,
  SheetRecord.Slicers,
])

export const workbookRecords = new RecordKinds<Workbook>([
  WorkbookRecord.FirstFurtherPart,
  WorkbookRecord.SecondFurtherPart,
  WorkbookRecord.PivotCaches,
  WorkbookRecord.SlicerCaches,
])

/** Records of the theme and of the pictures in drawings. */
export const otherRecords = new RecordKinds<Workbook>([OtherRecord.ImageMap, OtherRecord.Theme])
