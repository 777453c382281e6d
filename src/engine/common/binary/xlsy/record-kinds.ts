/**
 * The records of sheets and workbooks, one for each kind of things that they have. Whoever adds such a kind registers it here,
 * under a number of `record-numbers`.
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
  /** Writes the body into the context's stream. Without a body there is no record. */
  write(owner: Owner, context: XlsySaveContext): void
  /** Reads the body, which ends where the context's stream does. */
  read(owner: Owner, context: XlsyOpenContext): void
  /**
   * Copied cells take it along: `placeOf` of the context says where it stands then. Otherwise it is written with the whole
   * workbook only.
   */
  readonly isCopied?: boolean
}

/** What the owner has in the field `name`, in the form that files give it. */
export function held<Name extends string, Value extends FieldRecord>(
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

/** The same for a list. */
export function heldList<Name extends string, Value extends FieldRecord>(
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

/** The lists that kept records name places of, by the workbook. */
const keptLists = new WeakMap<Workbook, KeptLists>()

/** Undefined when nothing was kept. */
export function keptListsOf(workbook: Workbook): KeptLists | undefined {
  return keptLists.get(workbook)
}

/** To be called when a document was read. */
export function keepLists({ workbook, differentialFormats, numberFormats, keepsLists }: XlsyOpenContext): void {
  const hasKept = workbookRecords.hasKept(workbook) || workbook.sheets.some(sheet => sheetRecords.hasKept(sheet))
  if (hasKept || keepsLists) {
    keptLists.set(workbook, { differentialFormats: differentialFormats.all, numberFormats: numberFormats.codes })
  }
}

class RecordKinds<Owner extends object> {
  private readonly kinds = new Map<number, RecordKind<Owner>>()
  private readonly later = new Map<number, () => Promise<unknown>>()
  private readonly keptNumbers: ReadonlySet<number>
  /** Bodies of records that nobody reads yet, or ever. A saved document has them again. */
  private readonly kept = new WeakMap<Owner, [number, Uint8Array][]>()

  /** `keptNumbers`: of records that stay as they are until their kind registers. Others without a kind are dropped. */
  constructor(keptNumbers: readonly number[]) {
    this.keptNumbers = new Set(keptNumbers)
  }

  register(number: number, kind: RecordKind<Owner>): void {
    this.kinds.set(number, kind)
  }

  /** See `later-records`. */
  registerLater(number: number, load: () => Promise<unknown>): void {
    this.later.set(number, load)
  }

  hasKept(owner: Owner): boolean {
    return this.kept.has(owner)
  }

  /** Writes all records of the owner, by their numbers. */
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
    for (const [number, body] of this.kept.get(owner) ?? []) writer.writeItem(number, () => stream.writeBytes(body))
  }

  /** Reads the records up to the end of the stream. */
  read(owner: Owner, context: XlsyOpenContext): void {
    const { stream, reader, purpose } = context
    reader.readRecords(stream.left, (number, length) => {
      const load = this.kinds.has(number) || purpose === 'data' ? undefined : this.later.get(number)
      if (load) needCode(load)
      const kind = this.kinds.get(number)
      if (kind) {
        kind.read(owner, context)
        return ReadResult.ReadOk
      }
      if (!this.keptNumbers.has(number) || purpose !== 'document') return ReadResult.ReadUnknown
      const kept = this.kept.get(owner) ?? []
      kept.push([number, stream.readBytes(length)])
      this.kept.set(owner, kept)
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

/** The theme, and the pictures of drawings. */
export const otherRecords = new RecordKinds<Workbook>([OtherRecord.ImageMap, OtherRecord.Theme])
