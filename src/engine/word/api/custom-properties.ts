import { VariantType } from '../../common/base/constants/drawing-codes'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { countedRecords } from '../../common/base/records/forms'
import { CDocCustomProperty, CDocVariant, customPropertyForm } from '../../common/drawing/format/document-variants'
import type { Document } from '../document/document'
import { customProperties } from '../document/document-settings'
import { ApiObject } from './api-object'
import { change } from './script-change'

/** Id by which programs recognise properties that users have named. */
const formatOfUsers = '{D5CDD505-2E9C-101B-9397-08002B2CF9AE}'
/** First number for a property. Lower numbers have special meanings. */
const firstNumber = 2
const largestInteger = 2 ** 31
const storedProperties = countedRecords(customPropertyForm)

/** Named values that users and programs have stored in a document. */
export class ApiCustomProperties extends ApiObject<Document> {
  protected readonly kindName = 'customProperties'

  /** Properties of the document. Undefined if they are damaged in the file, in which case they are never changed. */
  private get properties(): readonly Readonly<CDocCustomProperty>[] | undefined {
    const { customProps: bytes } = this.element
    if (!bytes) return []
    const reader = new BinaryStreamReader(bytes)
    const properties = storedProperties.read(reader)
    return reader.damaged ? undefined : properties
  }

  /** Adds a property or changes its value. Returns false if the value can't be stored. */
  Add(name: unknown, value: unknown): boolean {
    const document = this.element
    const content = typeof name === 'string' && name !== '' ? variantOf(value) : undefined
    const { properties } = this
    if (!content || typeof name !== 'string' || !properties) return false
    const known = properties.find(property => property.name === name)
    const pid = known?.pid ?? Math.max(firstNumber - 1, ...properties.map(property => property.pid ?? 0)) + 1
    const next = new CDocCustomProperty({ fmtid: known?.fmtid ?? formatOfUsers, pid, name, content })
    const others = known ? properties.map(property => (property === known ? next : property)) : [...properties, next]
    return change([], false, () => {
      const stream = new MemoryStream()
      storedProperties.write(stream, others)
      customProperties.set(document, stream.getData())
      return true
    })
  }

  Get(name: unknown): string | number | boolean | Date | null {
    return this.properties?.find(property => property.name === name)?.content?.getValue() ?? null
  }
}

function variantOf(value: unknown): CDocVariant | undefined {
  const type = typeOf(value)
  if (type === undefined) return undefined
  const variant = new CDocVariant({ type })
  if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' || value instanceof Date) {
    variant.setValue(value)
  }
  return variant
}

function typeOf(value: unknown): VariantType | undefined {
  if (typeof value === 'string') return VariantType.lpwstr
  if (typeof value === 'boolean') return VariantType.bool
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? undefined : VariantType.filetime
  if (typeof value !== 'number' || !Number.isFinite(value)) return undefined
  return Number.isInteger(value) && value >= -largestInteger && value < largestInteger ? VariantType.i4 : VariantType.r8
}
