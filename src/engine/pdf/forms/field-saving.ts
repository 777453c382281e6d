import { millimetresPerPoint } from '../../common/base/constants/units'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { MemoryStream } from '../../common/base/memory-stream'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CPdfDocument } from '../document/pdf-document'
import type { ChangedObjects } from '../document/page-object'
import { PdfContentWriter } from '../module/content-writer'
import { packContent } from '../module/pdf-content'
import { CPdfCheckBox } from './check-box'
import { lineageOf, type CPdfField } from './field'
import { CPdfFieldData, type CPdfWidgetProps } from './field-props'
import { withoutPassword, writeFieldRecord } from './field-record'
import { formOf } from './form-of'
import { commitTyped } from './form-steps'
import { createField } from './new-field'
import { CPdfParentField } from './other-fields'
import { WrittenField } from './written-field'

/**
 * Temporary object number of the first new field. The following ones are lower. New annotations and drawings have
 * higher numbers.
 */
const firstNewNumber = -2_000_000
const noData = new CPdfFieldData().share()

/**
 * Returns a record for each field and each widget that differs from the opened file, and the object numbers of those
 * that were removed.
 */
export function writeChangedFields(document: CPdfDocument): ChangedObjects {
  const form = formOf(document)
  if (!form) return { records: [], removed: [] }
  const { current } = document.active
  // Text that is being typed is saved too, and the user can go on typing.
  if (current instanceof WrittenField) commitTyped(form, current)
  const { widgets } = form
  const keptNumbers = new Set(widgets.flatMap(widget => lineageOf(widget).map(field => field.source?.objectNumber)))
  // Fields with the same name have a different parent here than in the file. The parents from the file are kept.
  for (const { source } of widgets) keptNumbers.add(source?.parent)
  const merged = document.pages.flatMap(page => form.mergedNumbers.get(page) ?? [])
  const removed = [...form.knownNumbers, ...merged].filter(number => !keptNumbers.has(number))
  if (removed.length === 0 && !widgets.some(isChanged)) return { records: [], removed }
  const numbers = new Map<CPdfField, number>()
  const numberOf = (field: CPdfField): number => {
    const known = field.source?.objectNumber ?? numbers.get(field) ?? firstNewNumber - numbers.size
    if (!field.source) numbers.set(field, known)
    return known
  }
  const records: Uint8Array<ArrayBuffer>[] = []
  const write = (field: CPdfField, appearance?: Uint8Array): void => {
    const { type, holder, parent, page, source } = field
    const isMerged = parent !== undefined && isMadeByMerging(parent)
    // In the file, fields with the same name have no common parent, so each contains all properties.
    const props = isMerged && !source ? namedAs(field, parent) : field.props
    const parentNumber = isMerged ? (source?.parent ?? 0) : parent && numberOf(parent)
    const stream = new MemoryStream()
    writeFieldRecord(stream, {
      type,
      props,
      objectNumber: numberOf(field),
      page: page?.index ?? -1,
      parent: parentNumber ?? 0,
      data: isMerged ? withValue(holder.data) : holder === field ? holder.data : noData,
    })
    stream.writeInt32(appearance?.length ?? 0)
    if (appearance) stream.writeBytes(appearance)
    records.push(stream.getData())
  }
  const parents = new Set(widgets.flatMap(widget => lineageOf(widget).slice(1).toReversed()))
  for (const parent of parents) {
    if (!isMadeByMerging(parent) && (!parent.source || isDataChanged(parent) || parent.props !== parent.source.props))
      write(parent)
  }
  for (const widget of widgets) {
    const resting = atRest(widget)
    if (isChanged(widget) || !resting.isShownByFile) write(widget, appearanceOf(resting))
  }
  return { records, removed }
}

/** Returns the data with an empty value if it has none. Data without a value would leave the one in the file. */
function withValue(data: Readonly<CPdfFieldData>): Readonly<CPdfFieldData> {
  if (data.value !== undefined) return data
  const emptied = data.copy()
  emptied.value = ''
  return emptied.share()
}

function namedAs({ props }: CPdfField, parent: CPdfField): Readonly<CPdfWidgetProps> {
  const named = props.copy()
  named.name = parent.props.name
  return named.share()
}

/** Whether a field only exists here, as the parent of several fields that have the same name in the file. */
const isMadeByMerging = (field: CPdfField): boolean =>
  field instanceof CPdfParentField && field.mergedData !== undefined

const isDataChanged = ({ data, source }: CPdfField): boolean => !source || isOther(data, source.data)

const isOther = (data: Readonly<CPdfFieldData>, before: Readonly<CPdfFieldData>): boolean =>
  data !== before && !data.isEqual(before) && !withoutPassword(data).isEqual(before)

/** Returns the properties of a field without typed text that the form hasn't accepted yet. */
function propsAtRest({ props }: CPdfField): Readonly<CPdfWidgetProps> {
  if (props.typed === undefined) return props
  const resting = props.copy()
  resting.typed = undefined
  return resting.share()
}

function isChanged(widget: CPdfField): boolean {
  const { source, holder, dataInFile } = widget
  const props = propsAtRest(widget)
  if (!source || (props !== source.props && !props.isEqual(source.props))) return true
  const before = holder instanceof CPdfParentField ? holder.mergedData : undefined
  return isOther(holder.data, before ?? dataInFile ?? source.data)
}

/** Returns the field as it is saved: not being edited, and without its password. */
function atRest(field: CPdfField): CPdfField {
  const data = withoutPassword(field.fieldData)
  if (!field.isActive && data === field.fieldData) return field
  return runWithoutHistory(() =>
    objectRegistry.withoutRegistration(() => {
      const { type, source, dataInFile } = field
      const props = propsAtRest(field).copy()
      props.parent = undefined
      const twin = createField(type, props.share(), data)
      twin.page = field.page
      twin.source = source && { ...source, data: dataInFile ?? source.data }
      return twin
    }),
  )
}

/**
 * Returns the new appearance of a field, or undefined if the one in the file is still valid. Check boxes have two
 * pictures: checked, then unchecked.
 */
function appearanceOf(field: CPdfField): Uint8Array<ArrayBuffer> | undefined {
  if (field.isShownByFile) return undefined
  if (!(field instanceof CPdfCheckBox))
    return pack(field, renderer => field.paint(renderer), field instanceof WrittenField)
  const stream = new MemoryStream()
  for (const isOn of [true, false]) {
    const picture = pack(field, renderer => field.paintState(renderer, isOn))
    stream.writeInt32(picture.length)
    stream.writeBytes(picture)
  }
  return stream.getData()
}

function pack({ bounds }: CPdfField, paint: (renderer: RendererBase) => void, isText = false): Uint8Array<ArrayBuffer> {
  const { left, top, right, bottom } = bounds
  const [x, y, width, height] = [left, top, right - left, bottom - top].map(length => length * millimetresPerPoint)
  const writer = new PdfContentWriter(width!, height!, { x: x!, y: y! })
  paint(writer)
  const { content } = writer
  // Other programs replace the text between these two operators.
  const operators = isText ? `/Tx BMC\n${content.operators}\nEMC` : content.operators
  return packContent({ ...content, operators })
}
