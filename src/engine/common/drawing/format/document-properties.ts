import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { Change } from '../../base/history/change'
import { makeChange } from '../../base/history/history'
import { ofClass, registerChange, registerObjectClass } from '../../base/history/zyl-dfh'
import type { MemoryStream } from '../../base/memory-stream'
import { platform } from '../../base/platform'
import type { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { entriesOf } from '../../base/records/form'
import { bool, int32, record, string, type Field } from '../../base/records/records'
import { date, wholeSeconds } from './date-text'
import { DrawingDFH } from './drawing-dfh'
import { readOptional, writeOptional } from './field-kinds'
import { CFormatObjectBase } from './format-object-base'

/** General information about a document, such as its title and author. */
export class CDocCoreFields extends record({
  title: string,
  creator: string,
  description: string,
  subject: string,
  category: string,
  contentStatus: string,
  created: date,
  identifier: string,
  keywords: string,
  language: string,
  lastModifiedBy: string,
  lastPrinted: date,
  modified: date,
  /** Number of times that the document has been written, as text. */
  revision: string,
  version: string,
}) {}

export class CDocCoreProps extends CFormatObjectBase<CDocCoreFields> {
  readonly classNumber = DrawingDFH.CoreProps

  constructor(props = new CDocCoreFields(), id?: string) {
    super(props, id)
  }

  /** Replaces all fields in one change. */
  setProps(props: CDocCoreFields): void {
    if (props.isEqual(this.props)) return
    makeChange(new CDocCorePropsChange(this, props.share()))
  }
}

registerObjectClass(DrawingDFH.CoreProps, id => new CDocCoreProps(undefined, id))

const { fields } = CDocCoreFields

/**
 * A change of core properties. Its bytes contain only the new values. The old values are taken from the document when
 * the change is made.
 */
export class CDocCorePropsChange implements Change<CDocCoreProps> {
  readonly type = DrawingDFH.CorePropsFields
  readonly target: CDocCoreProps
  private before: CDocCoreFields
  private now: CDocCoreFields
  /** Bit mask of the changed fields, in the order of the record. */
  private changed = (1 << fields.length) - 1

  constructor(target: CDocCoreProps, now = target.props) {
    this.target = target
    this.before = target.props
    this.now = now
  }

  undo(): void {
    this.target.props = this.before
  }

  redo(): void {
    this.before = this.target.props
    const props = this.before.copy()
    for (const { get, set } of this.changedFields()) set(props, get(this.now))
    this.target.props = props.share()
  }

  createReverse(): CDocCorePropsChange {
    const reverse = new CDocCorePropsChange(this.target, this.before)
    reverse.changed = this.changed
    return reverse
  }

  writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.changed)
    for (const { kind, get } of this.changedFields()) writeOptional(stream, kind, get(this.now))
  }

  readBody(stream: BinaryStreamReader): void {
    this.changed = stream.readInt32()
    this.now = new CDocCoreFields()
    for (const { kind, set } of this.changedFields()) set(this.now, readOptional(stream, kind))
  }

  private changedFields(): readonly Field[] {
    return fields.filter((_field, i) => this.changed & (1 << i))
  }
}

registerChange(
  DrawingDFH.CorePropsFields,
  (target: CDocCoreProps) => new CDocCorePropsChange(target),
  ofClass(DrawingDFH.CoreProps),
)

/** Attributes of the document's record in files. The index of each is its number. */
const attributes = entriesOf<typeof CDocCoreFields.rows, number>(CDocCoreFields, {
  title: 0,
  creator: 1,
  lastModifiedBy: 2,
  revision: 3,
  created: 4,
  modified: 5,
  category: 6,
  contentStatus: 7,
  description: 8,
  identifier: 9,
  keywords: 10,
  language: 11,
  lastPrinted: 12,
  subject: 13,
  version: 14,
}).toSorted((a, b) => a.key - b.key)

/** Number of the first attribute that is stored in a child of the record. */
const firstInChild = 6
const child = 0

/**
 * Returns the properties for a file that is saved now, with the next revision number, the current time and the name of
 * the user who saves it, if there is one.
 */
export function savedCoreProps(props: Readonly<CDocCoreFields>, userName?: string): CDocCoreFields {
  const saved = props.copy()
  saved.lastModifiedBy = userName
  saved.revision = nextRevision(props.revision)
  saved.modified = wholeSeconds(platform.now())
  return saved
}

/**
 * Writes the body of the record with the properties that `savedCoreProps` returns, but without the time of the last
 * printing.
 */
export function writeCoreProps(writer: DrawingBinaryWriter, props: Readonly<CDocCoreFields>, userName?: string): void {
  const written = savedCoreProps(props, userName)
  written.created = props.created && wholeSeconds(props.created)
  written.lastPrinted = undefined
  const writeAttributes = (isInChild: boolean): void => {
    writer.startAttributes()
    for (const { key, kind, field } of attributes) {
      if (key >= firstInChild === isInChild) writer.writeAttribute(key, kind, field.get(written))
    }
    writer.endAttributes()
  }
  writeAttributes(false)
  writer.writeChild(child, written, () => writeAttributes(true))
}

function nextRevision(revision = ''): string {
  const next = Number.parseInt(revision, 10) + 1
  return Number.isSafeInteger(next) ? String(next) : '1'
}

/** Reads the record with the document's properties, beginning with its length. */
export function readCoreProps(reader: DrawingBinaryReader): CDocCoreFields {
  const props = new CDocCoreFields()
  const attribute = (index: number): boolean => {
    const { field, kind } = attributes[index] ?? {}
    field?.set(props, kind?.read(reader.stream))
    return field !== undefined
  }
  reader.readRecord({
    attribute,
    child(type) {
      if (type === child) reader.readRecord({ attribute })
    },
  })
  return props
}

/** Information that programs store about a document, such as its size and the program that created it. */
export class CDocAppProps extends record({
  Template: string,
  Manager: string,
  Company: string,
  Pages: int32,
  Words: int32,
  Characters: int32,
  PresentationFormat: string,
  Lines: int32,
  Paragraphs: int32,
  Slides: int32,
  Notes: int32,
  /** Total editing time in minutes. */
  TotalTime: int32,
  HiddenSlides: int32,
  MMClips: int32,
  ScaleCrop: bool,
  LinksUpToDate: bool,
  CharactersWithSpaces: int32,
  SharedDoc: bool,
  HyperlinkBase: string,
  HyperlinksChanged: bool,
  Application: string,
  AppVersion: string,
  DocSecurity: int32,
}) {}
