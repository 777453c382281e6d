/*
 * Checks the byte layout of field records, and that fields are the same after writing and reading
 * them. Records are written from default properties, of which a test replaces only the parts it is
 * about. The first test decodes the bytes by hand to see which mask bits are set. The others pass
 * the bytes to the reader without the first five, which hold the kind and the length, because the
 * reader starts at the field type.
 */
import { beforeEach, expect, test } from 'vitest'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { resetEngine } from '../../common/base/reset-engine'
import { CPdfBorder } from '../annotations/annotation-props'
import {
  PdfActionType,
  PdfBorderStyle,
  PdfDestinationKind,
  PdfDisplay,
  PdfFieldType,
  PdfTriggerType,
} from '../module/pdf-codes'
import { CPdfAction, CPdfButtonProps, CPdfFieldData, CPdfFieldOption, CPdfWidgetProps } from './field-props'
import { readFieldRecord, writeFieldRecord, type FieldRecordInfo } from './field-record'

beforeEach(resetEngine)

const recordOf = (info: Partial<FieldRecordInfo>): Uint8Array<ArrayBuffer> => {
  const stream = new MemoryStream()
  const [props, data] = [new CPdfWidgetProps(), new CPdfFieldData()]
  // `info` is spread last, so it replaces the defaults before it.
  writeFieldRecord(stream, { type: PdfFieldType.Text, objectNumber: 7, page: 0, parent: 0, props, data, ...info })
  return stream.getData()
}

/** Position after the kind, the numbers and the rectangle of a field, where the common properties begin. */
const commonAt = 5 + 1 + 12 + 32

test('a field without special properties has an almost empty record', () => {
  const bytes = recordOf({})
  const reader = new BinaryStreamReader(bytes)
  // The length counts its own four bytes but not the kind byte before it, hence one less than the
  // whole record.
  expect([reader.readByte(), reader.readInt32(), reader.readByte()]).toEqual([164, bytes.length - 1, PdfFieldType.Text])
  const masks = (record: Uint8Array): readonly number[] => {
    const part = new BinaryStreamReader(record.subarray(commonAt))
    const common = part.readInt32()
    // Bit 16 announces a border: one byte for the style and eight for the width. A dashed one adds
    // 12 bytes, four for the count and eight for the single dash length. The style is only peeked
    // at here, because `skip` passes over it.
    if (common & 16) part.skip(9 + (part.data[part.pos] === PdfBorderStyle.Dashed ? 12 : 0))
    part.readString()
    return [common, part.readInt32(), part.readInt32()]
  }
  // 512 in the first mask announces the editor's settings, which are written even if there are
  // none. In the third number, the same bit means that there is a value.
  expect(masks(bytes)).toEqual([512, 0, 0])
  expect(masks(recordOf({ data: new CPdfFieldData({ value: 'x' }) }))).toEqual([512, 0, 512])
  const border = new CPdfBorder({ style: PdfBorderStyle.Dashed, width: 1 }).share()
  const dashed = recordOf({ props: new CPdfWidgetProps({ border }) })
  // 528 is 512 for the settings plus 16 for the border.
  expect(masks(dashed)).toEqual([528, 0, 0])
  const part = new BinaryStreamReader(dashed.subarray(commonAt + 4))
  expect([part.readByte(), part.readDouble(), part.readInt32(), part.readDouble()]).toEqual([2, 1, 1, 3])
})

const { GoTo, Hide, Named, ResetForm, Script, URI } = PdfActionType
const { MouseUp, Format } = PdfTriggerType
/**
 * All of these have a trigger that belongs to the widget, so they must come back in
 * `props.actions`.
 */
const actions = [
  { kind: Script, script: 'one()' },
  { kind: ResetForm, names: ['a', 'b'], isExcluding: true },
  { kind: ResetForm },
  { kind: URI, address: 'https://example.com/' },
  { kind: Hide, names: ['a'], isShowing: true },
  { kind: Named, name: 'NextPage' },
  { kind: GoTo, page: 2, destination: PdfDestinationKind.XYZ, top: 30 },
  { kind: GoTo, page: 0, destination: PdfDestinationKind.FitR, left: 1, top: 2, right: 3, bottom: 4 },
  { kind: GoTo, page: 1, destination: PdfDestinationKind.Fit },
].map(action => new CPdfAction({ trigger: MouseUp, ...action }).share())

// The rows give the type, the widget properties and the field data. The row for the radio button
// names a check style because one is always stored for this type.
test.each([
  [
    'Text',
    { rect: [1, 2, 3, 4], name: 'a', alignment: 2, textColor: [0.5], fontName: 'Arial', fontSize: 0, isBold: true },
    { value: 'x', maxCharacters: 9, flags: 4096, defaultValue: 'd' },
  ],
  ['ComboBox', { rect: [0, 0, 1, 1], actions }, { value: 'x', flags: 262_144 }],
  ['ListBox', { rect: [0, 0, 1, 1], topIndex: 2 }, { values: ['x', 'y'], indexes: [0, 1] }],
  ['RadioButton', { rect: [0, 0, 1, 1], isChecked: true, checkStyle: 3, exportValue: 'Choice1' }, {}],
  ['Parent', { rect: [0, 0, 0, 0], name: 'p' }, { value: 'v', maxCharacters: 3 }],
] as const)('a field of the type %s is the same after writing and reading it', (name, widgetProps, fieldData) => {
  const type = PdfFieldType[name]
  // The first option has no export value. It is stored as an empty string and must come back as
  // undefined.
  const options = [{ text: 'a' }, { text: 'b', exportValue: 'x' }].map(option => new CPdfFieldOption(option).share())
  // This action belongs to the field data. It is stored in one list with those of the widget, so
  // the comparison also shows that the reader separates them correctly.
  const format = [new CPdfAction({ trigger: Format, kind: Script, script: 'f()' }).share()]
  const isChoice = type === PdfFieldType.ComboBox || type === PdfFieldType.ListBox
  const props = new CPdfWidgetProps({
    display: PdfDisplay.NoView,
    background: [1, 0, 0],
    rotation: 90,
    ...widgetProps,
  }).share()
  const data = new CPdfFieldData({ ...fieldData, actions: format, ...(isChoice && { options }) }).share()
  // The three numbers differ, so that mixing up their order would be noticed.
  const info = { type, objectNumber: -5, page: 3, parent: 12, props, data }
  const read = readFieldRecord(new BinaryStreamReader(recordOf(info).subarray(5)))!
  expect({ ...read, props: read.props.toObject(), data: read.data.toObject() }).toEqual({
    ...info,
    props: props.toObject(),
    data: data.toObject(),
  })
})

test('buttons keep their captions and icons, and damaged records are ignored', () => {
  const button = new CPdfButtonProps({ layout: 2, caption: 'Go', icon: 'a.png', iconX: 0, iconY: 1, isStretched: true })
  const bytes = recordOf({ type: PdfFieldType.PushButton, props: new CPdfWidgetProps({ button: button.share() }) })
  const read = readFieldRecord(new BinaryStreamReader(bytes.subarray(5)))
  // The reader also sets properties that the original left out, such as `highlight`, so only those
  // of the original are compared.
  expect(read?.props.button?.toObject()).toMatchObject(button.toObject())
  // Of the 55 bytes that are left, 45 are the type, the numbers and the rectangle, and four the
  // first mask. The record therefore ends before the flags and the second mask are complete.
  expect(readFieldRecord(new BinaryStreamReader(bytes.subarray(5, 60)))).toBeUndefined()
})
