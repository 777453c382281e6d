/**
 * Reads and writes the values of pivot caches: records, and the items of fields and groups. There can be millions of
 * them, so the functions are simple loops.
 */
import { decodeXmlText, parseXmlBool } from '../../../common/base/package/xml-sax-parser'
import { writeXmlText } from '../../../common/base/package/xml-writer'
import { escapedXmlAttribute } from '../../../common/base/xml-escapes'
import { SerialDate } from '../../format/numbers/serial-date'
import { errorKindOfText, errorKinds } from '../../formula/error-value'
import { errorTextOfCode, type PivotCacheValue, PivotValueType, SharedItemAttributes } from '../cache/cache-value'
import type { PivotCacheRecordStore } from '../cache/record-store'
import { isoText, serialOfIsoText, withDefaults } from '../table/own-kinds'
import { ElementForm, keptChild, type PivotXmlWriter } from './element-form'
import type { PivotXmlReader } from './pivot-xml-reader'

/** Attributes and children of a value element, except its value in `v`. */
const attributesForm = new ElementForm(SharedItemAttributes, {
  without: ['isReal'],
  children: [keptChild('tpls'), keptChild('x')],
})

const typesByElement = new Map<string, PivotValueType>([
  ['b', PivotValueType.Bool],
  ['d', PivotValueType.Date],
  ['e', PivotValueType.Error],
  ['m', PivotValueType.Missing],
  ['n', PivotValueType.Number],
  ['s', PivotValueType.String],
  ['x', PivotValueType.Index],
])

/** Reads the children of the reader's current element into `store`. */
export function readValues(reader: PivotXmlReader, store: PivotCacheRecordStore): void {
  const { depth } = reader
  while (reader.nextChild(depth)) readValue(reader, store)
}

/**
 * Reads the element at which the reader is, and adds its value to `store`. Returns false if the element isn't a value.
 */
export function readValue(reader: PivotXmlReader, store: PivotCacheRecordStore): boolean {
  const type = typesByElement.get(reader.name)
  if (type === undefined) return false
  const text = reader.onlyValue
  if (text !== undefined) {
    appendText(store, type, text)
    return true
  }
  const attributes = attributesForm.read(reader)
  const { keptMarkup } = attributes
  const raw = keptMarkup?.attributes.get('v') ?? ''
  if (keptMarkup) {
    const others = new Map([...keptMarkup.attributes].filter(([name]) => name !== 'v'))
    attributes.keptMarkup =
      others.size + keptMarkup.children.length > 0 ? { ...keptMarkup, attributes: others } : undefined
  }
  const isPlain = attributes.isEqual(withDefaults(SharedItemAttributes))
  appendText(store, type, raw, isPlain ? undefined : attributes.share())
  return true
}

const {
  Missing,
  Bool,
  Date: DateType,
  Error: ErrorType,
  Number: NumberType,
  String: StringType,
  Index,
} = PivotValueType

/** Adds a value that is given as text. A text that is invalid for its type is added as a missing value. */
function appendText(
  store: PivotCacheRecordStore,
  type: PivotValueType,
  raw: string,
  attributes?: Readonly<SharedItemAttributes>,
): void {
  switch (type) {
    case Index:
      // Indexes never have attributes.
      return store.addValue(Index, Math.max(0, Math.trunc(Number(raw)) + 1 || 0))
    case NumberType: {
      const number = Number(raw)
      return Number.isFinite(number) ? store.addValue(type, number, attributes) : store.addMissing(1, attributes)
    }
    case StringType:
      return store.addString(decodeXmlText(raw), attributes)
    case Bool:
      return store.addValue(type, Number(parseXmlBool(raw)), attributes)
    case ErrorType:
      return store.addError(errorKinds.indexOf(errorKindOfText(decodeXmlText(raw))), attributes)
    case DateType: {
      const serial = serialOfIsoText(raw)
      return serial === undefined ? store.addMissing(1, attributes) : store.addValue(type, serial, attributes)
    }
    default:
      return store.addMissing(1, attributes)
  }
}

/** Element names by value type. */
const elementNames: readonly string[] = ['m', 'b', 'd', 'e', 'n', 's', 'x']

/** Collects markup, so that the stream receives a few long texts instead of many short ones. */
export class MarkupBuffer {
  private readonly writer: PivotXmlWriter
  private text = ''

  constructor(writer: PivotXmlWriter) {
    this.writer = writer
  }

  add(markup: string): void {
    this.text += markup
    if (this.text.length > 0x8000) this.flush()
  }

  flush(): void {
    writeXmlText(this.writer.stream, this.text)
    this.text = ''
  }

  addValue(value: PivotCacheValue): void {
    const { type = Missing, attributes } = value
    const name = elementNames[type]!
    const text = valueText(value)
    const others = type === Index ? undefined : attributes
    if (!others || (others.isReal && Object.assign(others.copy(), { isReal: undefined }).isEmpty())) {
      this.add(text === undefined ? `<${name}/>` : `<${name} v="${text}"/>`)
      return
    }
    this.flush()
    const { keptMarkup } = others
    const valueAttribute: readonly [string, string][] = text === undefined ? [] : [['v', text]]
    const all = {
      attributes: new Map([...valueAttribute, ...(keptMarkup?.attributes ?? [])]),
      children: keptMarkup?.children ?? [],
    }
    attributesForm.write(this.writer, name, Object.assign(others.copy(), { keptMarkup: all }))
  }
}

/** Returns the value as it is written between the quotes of its attribute, or undefined for a missing value. */
function valueText({ type, val }: PivotCacheValue): string | undefined {
  if (typeof val === 'string') return escapedXmlAttribute(val)
  if (typeof val === 'boolean') return val ? '1' : '0'
  if (val === undefined) return undefined
  if (type === ErrorType) return errorTextOfCode(val)
  return type === DateType ? isoText(SerialDate.fromSerial(val)) : String(val)
}

/** Writes all values of `store` as children of an element whose start tag the caller has written. */
export function writeValues(writer: PivotXmlWriter, store: PivotCacheRecordStore): void {
  const buffer = new MarkupBuffer(writer)
  for (let index = 0; index < store.size; index++) buffer.addValue(store.get(index))
  buffer.flush()
}
