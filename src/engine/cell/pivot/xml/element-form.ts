/** Reads and writes the XML elements of pivot tables according to declarations of their attributes and children. */
import type { MemoryStream } from '../../../common/base/memory-stream'
import { decodeXmlText } from '../../../common/base/package/xml-sax-parser'
import {
  writeXmlAttributesEnd,
  writeXmlAttributeString,
  writeXmlNodeEnd,
  writeXmlNodeStart,
  writeXmlText,
} from '../../../common/base/package/xml-writer'
import type { Field, FieldRecord } from '../../../common/base/records/records'
import { withDefaults, type KeptMarkup } from '../table/own-kinds'
import type { FileLists, PivotXmlReader } from './pivot-xml-reader'

/** Namespaces of the root element in parts that weren't read from a file. */
export const partNamespaces = [
  'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"',
  'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"',
].join(' ')

export interface PivotXmlWriter {
  readonly stream: MemoryStream
  readonly lists: FileLists
}

/** Conversion of an attribute whose text differs from the value of its field. */
export interface AttributeForm {
  readonly name: string
  read(text: string, lists: FileLists): unknown
  /** Returns the text of the attribute, or undefined if it isn't written. */
  write(value: unknown, lists: FileLists): string | undefined
}

/** A child element, in the order of the schema. Without `read` its markup is preserved unchanged. */
export interface ChildForm<Owner> {
  readonly name: string
  /** Field of the owner that holds the child, and is therefore not written as an attribute. */
  readonly field?: string
  /** Reads the child that begins at the position of the reader. Returns the markup to preserve, if any. */
  read?(reader: PivotXmlReader, owner: Owner): string | void
  /** Writes the child, followed by the preserved markup `keptMarkup`, which also includes unknown elements after it. */
  write?(writer: PivotXmlWriter, owner: Readonly<Owner>, keptMarkup: string): void
  /** Reads one of several children with this name, which form a list in the field. */
  readEntry?(reader: PivotXmlReader): unknown
}

/** Custom reading and writing of the content of an element, instead of a list of children. */
interface ContentForm<Owner> {
  readonly field: string
  read(reader: PivotXmlReader, owner: Owner): void
  write(writer: PivotXmlWriter, owner: Readonly<Owner>): void
}

interface FormOptions<Owner> {
  /**
   * Attributes that need a conversion, by the name of their field. All other fields are attributes with the same name,
   * except for children and the fields in `without`.
   */
  readonly attributes?: Readonly<Record<string, AttributeForm>>
  readonly without?: readonly string[]
  readonly children?: readonly ChildForm<Owner>[]
  readonly content?: ContentForm<Owner>
  /** Namespaces to declare if the element wasn't read from a file. */
  readonly namespaces?: string
}

interface AttributeEntry {
  readonly field: Field
  readonly form: AttributeForm | undefined
}

type KeepingRecord = FieldRecord & { keptMarkup: KeptMarkup | undefined }

/**
 * Converts between an XML element and a record. Markup for which the record has no field is stored in `keptMarkup` and
 * written back at the same place.
 */
export class ElementForm<Owner extends KeepingRecord> {
  private readonly type: new () => Owner
  private readonly options: FormOptions<Owner>
  private readonly attributes: ReadonlyMap<string, AttributeEntry>
  private readonly childIndexes: ReadonlyMap<string, number>
  private readonly fields: ReadonlyMap<string, Field>

  constructor(type: { new (): Owner; readonly fields: readonly Field[] }, options: FormOptions<NoInfer<Owner>> = {}) {
    const { attributes = {}, without = [], children = [], content } = options
    this.type = type
    this.options = options
    this.childIndexes = new Map(children.map(({ name }, i) => [name, i]))
    this.fields = new Map(type.fields.map(field => [field.name, field]))
    const others = new Set(['keptMarkup', ...without, content?.field, ...children.map(({ field }) => field)])
    const entries = type.fields.flatMap((field): [string, AttributeEntry][] => {
      const form = attributes[field.name]
      return form || !others.has(field.name) ? [[form?.name ?? field.name, { field, form }]] : []
    })
    this.attributes = new Map(entries)
  }

  /** Reads the element that begins at the position of the reader, up to its end. */
  read(reader: PivotXmlReader): Owner {
    const { children = [], content } = this.options
    const owner = withDefaults(this.type)
    const { depth } = reader
    const unknown = this.readAttributes(reader, owner)
    const keptMarkup: string[] = []
    const entries = new Map<string, unknown[]>()
    let childIndex = 0
    if (content) content.read(reader, owner)
    while (!content && reader.nextChild(depth)) {
      const { name } = reader
      childIndex = this.childIndexes.get(name) ?? childIndex
      const child = children[childIndex]?.name === name ? children[childIndex] : undefined
      if (child?.readEntry) {
        const entry = child.readEntry(reader)
        const known = entries.get(name)
        if (known) known.push(entry)
        else entries.set(name, [entry])
        continue
      }
      const rest = child?.read ? child.read(reader, owner) : reader.readElement()
      if (rest) keptMarkup[childIndex] = (keptMarkup[childIndex] ?? '') + rest
    }
    for (const [name, values] of entries) this.fields.get(name)?.set(owner, values)
    if (unknown.size > 0 || keptMarkup.length > 0) owner.keptMarkup = { attributes: unknown, children: keptMarkup }
    return owner
  }

  /** Reads the attributes into the owner, and returns those without a field. Invalid values are ignored. */
  readAttributes(reader: PivotXmlReader, owner: Owner): ReadonlyMap<string, string> {
    const unknown = new Map<string, string>()
    const { name: element } = reader
    while (reader.readAttribute()) {
      const { name, text: raw } = reader
      const entry = this.attributes.get(name)
      if (!entry) {
        unknown.set(name, raw)
        continue
      }
      const { field, form } = entry
      const text = decodeXmlText(raw)
      // Empty text is read as 0 for numbers and as false for booleans.
      const value = form ? form.read(text, reader.lists) : (field.kind.fromPlain(text) ?? emptyValue(field, text))
      if (value !== undefined) field.set(owner, value)
    }
    reader.name = element
    return unknown
  }

  write(writer: PivotXmlWriter, name: string, owner: Readonly<Owner>): void {
    const { stream, lists } = writer
    const { children = [], content, namespaces = '' } = this.options
    const { keptMarkup } = owner
    writeXmlNodeStart(stream, name)
    if (keptMarkup)
      for (const [attribute, raw] of keptMarkup.attributes) writeXmlText(stream, ` ${attribute}="${quotable(raw)}"`)
    else if (namespaces !== '') writeXmlText(stream, ` ${namespaces}`)
    for (const [attribute, { field, form }] of this.attributes) {
      const value = field.get(owner)
      if (value === undefined || value === null || (!form && value === field.kind.fallback)) continue
      const text = form ? form.write(value, lists) : attributeText(field.kind.toPlain(value))
      if (text !== undefined) writeXmlAttributeString(stream, attribute, text)
    }
    const isEmpty = children.length === 0 && !content && !keptMarkup?.children.length
    writeXmlAttributesEnd(stream, isEmpty)
    if (isEmpty) return
    content?.write(writer, owner)
    for (let childIndex = 0; childIndex < Math.max(children.length, keptMarkup?.children.length ?? 0); childIndex++) {
      const rest = keptMarkup?.children[childIndex] ?? ''
      const child = children[childIndex]
      if (child?.write) child.write(writer, owner, rest)
      else if (rest !== '') writeXmlText(stream, rest)
    }
    writeXmlNodeEnd(stream, name)
  }
}

/** Escapes double quotes, which are allowed in values that were written in single quotes. */
const quotable = (raw: string): string => raw.replaceAll('"', '&quot;')

const emptyValue = ({ kind }: Field, text: string): unknown => (text === '' ? kind.fromPlain('0') : undefined)

function attributeText(plain: unknown): string | undefined {
  if (plain === undefined) return undefined
  return typeof plain === 'boolean' ? String(Number(plain)) : String(plain)
}

/** Number format, which is a format code in the record and a format number in files. */
export const numFmtId: AttributeForm = {
  name: 'numFmtId',
  read: (text, lists) => (text === '' ? undefined : lists.numberFormat(Number(text))),
  write: (value, lists) => (typeof value === 'string' ? String(lists.numberFormatId(value)) : undefined),
}

/**
 * Returns the form of the "count" attribute of a list. It is written unless it is 0, and ignored when a file is read.
 */
export const writtenCount = (sizeOf: (list: unknown) => number): AttributeForm => ({
  name: 'count',
  read: () => undefined,
  write: list => (sizeOf(list) > 0 ? String(sizeOf(list)) : undefined),
})

// Children

type Held<Name extends string, Value> = { [Field in Name]: Value | undefined }

/** Returns the form of a child element with a record, which is in the field of the same name. */
export function one<Name extends string, Value extends KeepingRecord>(
  name: Name,
  form: ElementForm<Value>,
): ChildForm<Held<Name, Readonly<Value>>> {
  return {
    name,
    field: name,
    read(reader, owner) {
      owner[name] = form.read(reader)
    },
    write(writer, owner, keptMarkup) {
      const value = owner[name]
      if (value) form.write(writer, name, value)
      writeXmlText(writer.stream, keptMarkup)
    },
  }
}

/** Returns the form of a child element with a list of records. */
export function several<Name extends string, Value extends KeepingRecord>(
  name: Name,
  entryName: string,
  form: ElementForm<Value>,
): ChildForm<Held<Name, readonly Readonly<Value>[]>> {
  return listElement(name, entryName, {
    read: reader => form.read(reader),
    write: (writer, value) => form.write(writer, entryName, value),
  })
}

/** Returns the form of a child element with a list of numbers. Each number is in an attribute of its own element. */
export function numbers<Name extends string>(
  name: Name,
  entryName: string,
  attribute: string,
): ChildForm<Held<Name, readonly number[]>> {
  return listElement(name, entryName, numberEntry(entryName, attribute))
}

/** Returns the form of a list of numbers whose elements have no common parent element. */
export function looseNumbers<Name extends string>(name: Name): ChildForm<Held<Name, readonly number[]>> {
  const entry = numberEntry(name, 'v')
  return {
    name,
    field: name,
    readEntry: reader => entry.read(reader),
    write(writer, owner, keptMarkup) {
      for (const value of owner[name] ?? []) entry.write(writer, value)
      writeXmlText(writer.stream, keptMarkup)
    },
  }
}

/** Returns the form of a child element whose markup is preserved unchanged. */
export const keptChild = (name: string): ChildForm<unknown> => ({ name })

interface EntryForm<Value> {
  read(reader: PivotXmlReader): Value
  write(writer: PivotXmlWriter, value: Value): void
}

function numberEntry(name: string, attribute: string): EntryForm<number> {
  return {
    read(reader) {
      const value = Number(reader.readAttributes().get(attribute) ?? 0)
      reader.skipElement()
      return Number.isInteger(value) ? value : 0
    },
    write({ stream }, value) {
      writeXmlText(stream, value === 0 && attribute === 'v' ? `<${name}/>` : `<${name} ${attribute}="${value}"/>`)
    },
  }
}

function listElement<Name extends string, Value>(
  name: Name,
  entryName: string,
  form: EntryForm<Value>,
): ChildForm<Held<Name, readonly Value[]>> {
  return {
    name,
    field: name,
    read(reader, owner) {
      const values: Value[] = []
      const { depth } = reader
      while (reader.nextChild(depth)) if (reader.name === entryName) values.push(form.read(reader))
      owner[name] = values
    },
    write(writer, owner, keptMarkup) {
      const values = owner[name]
      if (values) {
        writeXmlText(writer.stream, `<${name} count="${values.length}">`)
        for (const value of values) form.write(writer, value)
        writeXmlText(writer.stream, `</${name}>`)
      }
      writeXmlText(writer.stream, keptMarkup)
    },
  }
}
