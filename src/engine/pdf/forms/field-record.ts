/** Binary records of form fields. They are used for the clipboard, and to pass fields to the code that writes files. */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { CPdfBorder } from '../annotations/annotation-props'
import { displayOfFlags, flagsOf, otherFlags } from '../annotations/annotation-record'
import {
  PdfFieldFlag,
  PdfAlignment,
  PdfBorderStyle,
  PdfButtonLayout,
  PdfCheckStyle,
  PdfFieldType,
  PdfHighlight,
  PdfScaleWhen,
  recordKind,
} from '../module/pdf-codes'
import { CPdfButtonProps, CPdfFieldData, CPdfFieldOption, CPdfWidgetProps } from './field-props'
import { isFieldTrigger } from './field-actions'
import { readTriggers, writeTriggers } from './trigger-records'

/** Content of a field's record. */
export interface FieldRecordInfo {
  /**
   * Decides which part follows the common ones, and what the higher mask bits mean.
   */
  readonly type: PdfFieldType
  /** Number of the field's object in the file, or a negative number if it isn't in the file yet. */
  readonly objectNumber: number
  /** Index of the page, or -1 if the field itself isn't shown on a page. */
  readonly page: number
  /** Object number of the parent field, or 0 if there is none. */
  readonly parent: number
  readonly props: Readonly<CPdfWidgetProps>
  /**
   * Properties of the whole field. The writer drops the value of a password field from them.
   */
  readonly data: Readonly<CPdfFieldData>
}

/**
 * Bits of the first mask, which precedes the border and the settings. They are independent of the
 * second mask, although the numbers overlap.
 */
const CommonFlag = { Border: 16, Meta: 512 } as const
/** Bits for the parts that all kinds of fields have. The higher bits depend on the kind. */
const WidgetFlag = {
  TextLook: 1,
  Background: 2,
  BorderColor: 4,
  Rotation: 8,
  Triggers: 16,
  DefaultValue: 32,
  Checked: 64,
} as const
/**
 * Bits from 512 upwards, which share one mask with the bits of `WidgetFlag`. Their meaning depends
 * on the type: 1024 announces the options of a choice field but the character limit of a text
 * field, 8192 the chosen values or the alignment of a text, and 16384 the chosen indexes or the
 * export value of a check box or radio button.
 */
const KindFlag = {
  Value: 512,
  Options: 1024,
  Further: 8192,
  Values: 8192,
  Indexes: 16_384,
  ChoiceFurther: 32_768,
} as const

const { TextLook } = WidgetFlag
const usualColor = [0, 0, 0]
const { Text, ComboBox, ListBox, PushButton, CheckBox, RadioButton, Parent } = PdfFieldType

/**
 * A list is its length as a 32-bit integer, followed by the numbers as doubles. A missing list is
 * written like an empty one.
 */
const writeList = (stream: MemoryStream, values: readonly number[] = []): void => {
  stream.writeInt32(values.length)
  for (const value of values) stream.writeDouble(value)
}
/**
 * The stored length goes through `available` before it determines the size of the array.
 */
const readList = (reader: BinaryStreamReader): readonly number[] =>
  Array.from({ length: reader.available(reader.readUInt32()) }, () => reader.readDouble())

/** Returns the data without the value of a password field, which is never stored in files or on the clipboard. */
export function withoutPassword(data: Readonly<CPdfFieldData>): Readonly<CPdfFieldData> {
  // Data without a password is returned as the same object, not as a copy.
  if (data.value === undefined || ((data.flags ?? 0) & PdfFieldFlag.Password) === 0) return data
  const open = data.copy()
  // The formatted text is shown in place of the value, so it is removed along with it. Only the
  // copy changes, and the field keeps its password while it is open.
  open.value = open.formatted = undefined
  return open.share()
}

/** Writes the record of a field, without the appearance that follows it. */
export function writeFieldRecord(stream: MemoryStream, fieldInfo: FieldRecordInfo): void {
  // Done here so that every record from this function lacks the password, whatever the caller
  // passes.
  const info = { ...fieldInfo, data: withoutPassword(fieldInfo.data) }
  const { type, objectNumber, page, parent, props, data } = info
  stream.writeByte(recordKind)
  // The length is only known at the end, so four bytes are left free for it.
  const start = stream.pos
  stream.skip(4)
  stream.writeByte(type)
  stream.writeInt32(objectNumber)
  // The display mode and the remaining flags share one number, which the reader splits again.
  stream.writeInt32(flagsOf(props))
  stream.writeInt32(page)
  for (let side = 0; side < 4; side++) stream.writeDouble(finite(props.rect?.[side]))
  writeCommonRecord(stream, props)

  // Room for the field flags and the mask. The mask results from writing the parts after it, so
  // both are filled in afterwards.
  const flagsAt = stream.pos
  stream.skip(8)
  stream.writeInt32(parent)
  // The widget part must come before the part of the kind, because the reader expects this order.
  // The two sets of bits don't overlap and can be combined.
  let mask = writeWidget(stream, info)
  mask |= writeKind(stream, info)
  stream.writeInt32At(flagsAt, data.flags ?? 0)
  stream.writeInt32At(flagsAt + 4, mask)
  // The length includes its own four bytes.
  stream.writeInt32At(start, stream.pos - start)
}

/**
 * Replaces undefined, NaN and infinite numbers by 0, so a field without a rectangle gets four
 * zeros.
 */
const finite = (value: number | undefined): number => (Number.isFinite(value) ? value! : 0)

/** Writes the border and the settings that only this editor uses. */
function writeCommonRecord(stream: MemoryStream, { border, meta = '{}' }: Readonly<CPdfWidgetProps>): void {
  const at = stream.pos
  stream.skip(4)
  if (border) {
    // A border without a style or width is stored as a solid line of width 1, and has these values
    // explicitly after reading.
    const { style = PdfBorderStyle.Solid, width = 1 } = border
    stream.writeByte(style)
    stream.writeDouble(width)
    // There is only one dash pattern.
    if (style === PdfBorderStyle.Dashed) writeList(stream, [3])
  }
  // Written even without settings, as '{}', which the reader turns back into undefined.
  stream.writeString(meta)
  stream.writeInt32At(at, (border ? CommonFlag.Border : 0) | CommonFlag.Meta)
}

/**
 * Writes the parts that differ from the defaults and returns their bits. The order of the parts is
 * part of the format: `readWidget` has to read them in the same one.
 */
function writeWidget(stream: MemoryStream, { type, props, data }: FieldRecordInfo): number {
  const {
    name = '',
    textColor = usualColor,
    fontName = '',
    fontSize = 10,
    isBold,
    isItalic,
    background,
    borderColor,
  } = props
  const { rotation = 0, isChecked, actions = [] } = props
  let mask = 0
  // The name has no bit of its own. An empty string stands for an undefined name.
  stream.writeString(name)
  // Colour, font, size and style are stored together or not at all. A font size of 0, for example,
  // is enough to write all four.
  const isPlain = fontName === '' && fontSize === 10 && !isBold && !isItalic && textColor.every(part => part === 0)
  if (!isPlain) {
    mask |= TextLook
    writeList(stream, textColor)
    stream.writeString(fontName)
    stream.writeDouble(fontSize)
    // Both styles share a byte: 1 for bold, 2 for italic, 3 for both.
    stream.writeByte((isBold ? 1 : 0) | (isItalic ? 2 : 0))
  }
  if (background) {
    mask |= WidgetFlag.Background
    writeList(stream, background)
  }
  if (borderColor) {
    mask |= WidgetFlag.BorderColor
    writeList(stream, borderColor)
  }
  if (rotation !== 0) {
    mask |= WidgetFlag.Rotation
    stream.writeInt32(rotation)
  }
  // Actions of the widget and of the field go into one list. The reader tells them apart by their
  // triggers.
  const all = [...actions, ...(data.actions ?? [])]
  if (all.length > 0) {
    mask |= WidgetFlag.Triggers
    writeTriggers(stream, all)
  }
  // An empty default value is written as well, since only undefined means that there is none.
  if (data.defaultValue !== undefined) {
    mask |= WidgetFlag.DefaultValue
    stream.writeString(data.defaultValue)
  }
  // The checked state is the bit alone, without any bytes.
  return isChecked && (type === CheckBox || type === RadioButton) ? mask | WidgetFlag.Checked : mask
}

function writeKind(stream: MemoryStream, { type, props, data, parent }: FieldRecordInfo): number {
  if (type === Text) return writeText(stream, props, data)
  if (type === ComboBox || type === ListBox || type === Parent) return writeChoice(stream, props, data)
  if (type === PushButton) return writeButton(stream, props.button)
  if (type !== CheckBox && type !== RadioButton) return 0
  let mask = 0
  // A widget with a parent and no name is one of several for the same field, so the value is left
  // to the parent. For example, a radio button with the parent 12 and no name writes no value.
  if (parent === 0 || props.name !== undefined) {
    mask |= KindFlag.Value
    stream.writeString(props.isChecked ? 'Yes' : 'Off')
  }
  // Has no bit and is always written, so the reader must always consume this byte.
  stream.writeByte(props.checkStyle ?? PdfCheckStyle.Check)
  if (props.exportValue === undefined) return mask
  stream.writeString(props.exportValue)
  return mask | KindFlag.Indexes
}

function writeText(
  stream: MemoryStream,
  { alignment }: Readonly<CPdfWidgetProps>,
  { value, maxCharacters = 0 }: Readonly<CPdfFieldData>,
): number {
  let mask = 0
  if (value !== undefined) {
    mask |= KindFlag.Value
    stream.writeString(value)
  }
  if (maxCharacters !== 0) {
    mask |= KindFlag.Options
    stream.writeInt32(maxCharacters)
  }
  // An alignment of 0 is left out just like a missing one.
  if (!alignment) return mask
  stream.writeByte(alignment)
  return mask | KindFlag.Further
}

/** Writes a list, a combo box or a parent field. Parents have this form because their kids can be of any kind. */
function writeChoice(
  stream: MemoryStream,
  { alignment = PdfAlignment.Left, topIndex = -1 }: Readonly<CPdfWidgetProps>,
  { value, values, indexes, options, maxCharacters = 0 }: Readonly<CPdfFieldData>,
): number {
  let mask = 0
  if (value !== undefined) {
    mask |= KindFlag.Value
    stream.writeString(value)
  }
  // An empty list of options is left out and is undefined after reading, whereas empty `values` or
  // `indexes` are stored with the length 0 and stay empty lists.
  if (options && options.length > 0) {
    mask |= KindFlag.Options
    stream.writeInt32(options.length)
    for (const { text = '', exportValue = '' } of options) {
      // An empty string means that the option has no export value. It precedes the text, and the
      // reader relies on that.
      stream.writeString(exportValue)
      stream.writeString(text)
    }
  }
  if (values) {
    mask |= KindFlag.Values
    stream.writeInt32(values.length)
    for (const text of values) stream.writeString(text)
  }
  if (indexes) {
    mask |= KindFlag.Indexes
    stream.writeInt32(indexes.length)
    for (const index of indexes) stream.writeInt32(index)
  }
  // These three share one bit, so one unusual value writes them all. With `topIndex` 2 and nothing
  // else, the record gets the alignment, 2 and 0. An index of -1 means that there is none.
  if (alignment === PdfAlignment.Left && topIndex < 0 && maxCharacters === 0) return mask
  stream.writeByte(alignment)
  stream.writeInt32(topIndex)
  stream.writeInt32(maxCharacters)
  return mask | KindFlag.ChoiceFurther
}

/**
 * Order of the texts in the record. Writer and reader both use this list, so changing it would
 * make existing records assign texts to the wrong properties.
 */
const buttonTexts = ['caption', 'downCaption', 'rolloverCaption', 'icon', 'downIcon', 'rolloverIcon'] as const

/**
 * Buttons have no optional parts: everything is written, with defaults for what is missing, so no
 * bits are needed and the result is 0.
 */
function writeButton(stream: MemoryStream, button: Readonly<CPdfButtonProps> = new CPdfButtonProps()): number {
  const { layout = 0, scaleWhen = 0, highlight = PdfHighlight.Invert, iconX = 0.5, iconY = 0.5 } = button
  for (const code of [layout, scaleWhen, highlight]) stream.writeByte(code)
  stream.writeByte((button.fitsToBounds ? 1 : 0) | (button.isStretched ? 2 : 0))
  stream.writeDouble(iconX)
  stream.writeDouble(iconY)
  buttonTexts.forEach(name => stream.writeString(button[name] ?? ''))
  return 0
}

/** Reads a record whose length has already been read. Returns undefined if it is damaged. */
export function readFieldRecord(reader: BinaryStreamReader): FieldRecordInfo | undefined {
  // An unknown type makes the whole record unusable, because the layout of its last part depends
  // on it.
  const code = reader.readByte()
  const type = Object.values(PdfFieldType).find(known => known === code)
  if (type === undefined) return undefined
  // Array elements are evaluated from left to right, which is the order in the record.
  const [objectNumber, flags, page] = [reader.readInt32(), reader.readInt32(), reader.readInt32()]
  const rect = [0, 1, 2, 3].map(() => reader.readDouble())
  // Flags of 0 become undefined, so that the property counts as not set and its default applies.
  const props = new CPdfWidgetProps({ rect, display: displayOfFlags(flags), flags: otherFlags(flags) || undefined })
  readCommonRecord(reader, props)
  // The flags, the mask and the parent follow in this order. The mask has to be known before any
  // of the optional parts can be read.
  const data = new CPdfFieldData({ flags: reader.readInt32() || undefined })
  const mask = reader.readInt32()
  const parent = reader.readInt32()
  readWidget(reader, props, data, mask)
  if (type === Text) readText(reader, props, data, mask)
  else if (type === ComboBox || type === ListBox || type === Parent) readChoice(reader, props, data, mask)
  else if (type === PushButton) props.button = readButton(reader)
  else if (type === CheckBox || type === RadioButton) {
    if (mask & KindFlag.Value) data.value = reader.readString()
    props.checkStyle = oneOf(PdfCheckStyle, reader.readByte())
    if (mask & KindFlag.Indexes) props.exportValue = reader.readString()
  }
  // Damage is checked once, at the end. The steps before it may have read meaningless values,
  // which are dropped with the rest.
  return reader.damaged ? undefined : { type, objectNumber, page, parent, props: props.share(), data: data.share() }
}

/**
 * Returns undefined for a code that the enumeration doesn't contain, so the property is left
 * unset.
 */
const oneOf = <Code extends number>(codes: Readonly<Record<string, Code>>, code: number): Code | undefined =>
  Object.values(codes).find(known => known === code)

function readCommonRecord(reader: BinaryStreamReader, props: CPdfWidgetProps): void {
  const mask = reader.readInt32()
  if (mask & CommonFlag.Border) {
    const style = oneOf(PdfBorderStyle, reader.readByte())
    const width = reader.readDouble()
    // Only dashed borders are followed by a dash list. Reading one for another style would shift
    // everything after it.
    const dashes = style === PdfBorderStyle.Dashed ? readList(reader) : undefined
    props.border = new CPdfBorder({ style, width, dashes }).share()
  }
  const meta = mask & CommonFlag.Meta ? reader.readString() : '{}'
  if (meta !== '{}') props.meta = meta
}

function readWidget(reader: BinaryStreamReader, props: CPdfWidgetProps, data: CPdfFieldData, mask: number): void {
  props.name = reader.readString() || undefined
  if (mask & TextLook) {
    props.textColor = readList(reader)
    props.fontName = reader.readString() || undefined
    props.fontSize = reader.readDouble()
    const style = reader.readByte()
    // A missing bit gives undefined instead of false, as for a property that was never set.
    props.isBold = (style & 1) !== 0 || undefined
    props.isItalic = (style & 2) !== 0 || undefined
  }
  if (mask & WidgetFlag.Background) props.background = readList(reader)
  if (mask & WidgetFlag.BorderColor) props.borderColor = readList(reader)
  if (mask & WidgetFlag.Rotation) props.rotation = reader.readInt32()
  if (mask & WidgetFlag.Triggers) {
    const all = readTriggers(reader)
    // The first list gets the actions of the widget, the second those of the field. An empty one
    // is not assigned, so it stays undefined.
    const [ofWidget, ofField] = [false, true].map(isOfField =>
      all.filter(({ trigger }) => isFieldTrigger(trigger) === isOfField),
    )
    if (ofWidget!.length > 0) props.actions = ofWidget
    if (ofField!.length > 0) data.actions = ofField
  }
  if (mask & WidgetFlag.DefaultValue) data.defaultValue = reader.readString()
  if (mask & WidgetFlag.Checked) props.isChecked = true
}

function readText(reader: BinaryStreamReader, props: CPdfWidgetProps, data: CPdfFieldData, mask: number): void {
  if (mask & KindFlag.Value) data.value = reader.readString()
  if (mask & KindFlag.Options) data.maxCharacters = reader.readInt32()
  if (mask & KindFlag.Further) props.alignment = oneOf(PdfAlignment, reader.readByte())
}

function readChoice(reader: BinaryStreamReader, props: CPdfWidgetProps, data: CPdfFieldData, mask: number): void {
  // Reads a length and then calls `read` for each item in turn.
  const list = <Item>(read: () => Item): Item[] => Array.from({ length: reader.available(reader.readUInt32()) }, read)
  if (mask & KindFlag.Value) data.value = reader.readString()
  if (mask & KindFlag.Options) {
    data.options = list(() => {
      // Read into a variable first, because the export value precedes the text in the record.
      const exportValue = reader.readString() || undefined
      return new CPdfFieldOption({ exportValue, text: reader.readString() }).share()
    })
  }
  if (mask & KindFlag.Values) data.values = list(() => reader.readString())
  if (mask & KindFlag.Indexes) data.indexes = list(() => reader.readInt32())
  if (!(mask & KindFlag.ChoiceFurther)) return
  props.alignment = oneOf(PdfAlignment, reader.readByte()) || undefined
  const top = reader.readInt32()
  if (top >= 0) props.topIndex = top
  data.maxCharacters = reader.readInt32() || undefined
}

function readButton(reader: BinaryStreamReader): Readonly<CPdfButtonProps> {
  // The properties of the literal are evaluated in the order they are written, so this order must
  // remain that of the bytes.
  const button = new CPdfButtonProps({
    layout: oneOf(PdfButtonLayout, reader.readByte()),
    scaleWhen: oneOf(PdfScaleWhen, reader.readByte()),
    highlight: oneOf(PdfHighlight, reader.readByte()),
  })
  const bits = reader.readByte()
  button.fitsToBounds = (bits & 1) !== 0 || undefined
  button.isStretched = (bits & 2) !== 0 || undefined
  button.iconX = reader.readDouble()
  button.iconY = reader.readDouble()
  // Empty texts become undefined, since the writer uses them for captions and icons that are
  // missing.
  for (const name of buttonTexts) button[name] = reader.readString() || undefined
  return button.share()
}
