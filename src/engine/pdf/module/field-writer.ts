/**
 * Writes form fields into a PDF file. Properties that haven't changed are left as they are, because other programs
 * write the same values in different ways.
 */
import {
  PDFArray,
  type PDFDict,
  type PDFDocument,
  PDFName,
  PDFNumber,
  type PDFObject,
  PDFRef,
  PDFString,
} from '@cantoo/pdf-lib'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { flagsOf } from '../annotations/annotation-record'
import type { CPdfButtonProps, CPdfFieldData, CPdfWidgetProps } from '../forms/field-props'
import { readFieldRecord, type FieldRecordInfo } from '../forms/field-record'
import { annotationForms, fileText, isDictionary, asName, rectToFile, shownBoxOf, asText } from './annotation-values'
import { addAnnotation } from './annotation-writer'
import { statesOf } from './box-pictures'
import { refOf } from './new-refs'
import { metaKey } from './annotations-info'
import { fontsOfForm, standardFontOf } from './default-appearance'
import { writeActions } from './field-actions-writer'
import { formOf } from './file-form'
import { levelsOf, readFieldAt, signOfCheckStyle } from './forms-info'
import { pagesOf } from './page-tree'
import { PdfAnnotationType, PdfCheckStyle, PdfFieldFlag, PdfFieldType, PdfScaleWhen, PdfTriggerType } from './pdf-codes'
import type { PointRect } from './rendering-module'
import { addContent, findObject, registerRecordReader } from './save-file'

const key = (name: string): PDFName => PDFName.of(name)
/** Page area for fields that are on no page. */
const nowhere: PointRect = { left: 0, top: 0, right: 0, bottom: 0 }
const { Text, ComboBox, ListBox, PushButton, CheckBox, RadioButton, Signature, Parent } = PdfFieldType

/** Registers the code with which saving writes form fields. */
export function registerFieldWriter(): void {
  registerRecordReader(Object.values(PdfFieldType), {
    async apply(raw, record, appearance) {
      const info = readFieldRecord(record)
      if (info) await writeField(raw, info, appearance)
    },
    toInfo: record => readFieldRecord(record),
  })
}

const fileTypes: Readonly<Record<PdfFieldType, string | undefined>> = {
  [Text]: 'Tx',
  [ComboBox]: 'Ch',
  [ListBox]: 'Ch',
  [PushButton]: 'Btn',
  [CheckBox]: 'Btn',
  [RadioButton]: 'Btn',
  [Signature]: 'Sig',
  [Parent]: undefined,
}

const kindFlags: Readonly<Partial<Record<PdfFieldType, number>>> = {
  [ComboBox]: PdfFieldFlag.Combo,
  [PushButton]: PdfFieldFlag.PushButton,
  [RadioButton]: PdfFieldFlag.Radio,
}

async function writeField(raw: PDFDocument, info: FieldRecordInfo, appearance: Uint8Array): Promise<void> {
  const { type, page: index, objectNumber, parent, props, data } = info
  const { context } = raw
  const form = formOf(raw)
  // Other programs would use "XFA" to show the old form data, and "NeedAppearances" to draw over the appearances
  // written here.
  for (const name of ['XFA', 'NeedAppearances']) if (form.has(key(name))) form.delete(key(name))
  const page = index < 0 ? undefined : pagesOf(raw)[index]
  if (index >= 0 && !page) return
  const box = page ? shownBoxOf(page) : nowhere
  const known = findObject(raw, objectNumber)
  const dictionary = known ?? createField(raw, info, page?.node)
  writeParent(raw, dictionary, info)
  // A widget without a name is only one of the places where its field is shown, and the field has the value. Other
  // programs would show a value of the widget instead.
  const isPartOfField = props.name === undefined && parent !== 0 && page !== undefined && !dictionary.has(key('T'))
  if (isPartOfField) for (const name of valueEntries) put(dictionary, name, undefined)
  // A field that has left its parent no longer has the entries from there, so they count as changed.
  const before = known && readFieldAt(form, { dictionary, objectNumber }, page && index, box)
  if (page && before?.props.rect !== props.rect) dictionary.set(key('Rect'), rectToFile(context, props.rect ?? [], box))
  const target: FieldTarget = { raw, form, dictionary, box, type, objectNumber }
  if (page) writeLook(target, props, before?.props)
  // The data of a field with several widgets are written on their own. Only fields with the same name, which are one
  // field in the editor, send their data with each widget.
  if (!isPartOfField) writeData(target, data, before?.data)
  else if (data.value !== undefined) {
    const field = levelsOf(dictionary, objectNumber).find(level => level.dictionary.has(key('T')))
    writeData({ ...target, ...field }, data, before?.data)
  }
  if (appearance.length > 0) await writeAppearance(target, appearance, props.exportValue)
  writeState(target, info)
}

/** Entries with the value of a field: current, default, indexes of the chosen options, and with formatting. */
const valueEntries = ['V', 'DV', 'I', 'RV'] as const

interface FieldTarget {
  readonly raw: PDFDocument
  readonly form: PDFDict
  readonly dictionary: PDFDict
  readonly box: PointRect
  readonly type: PdfFieldType
  readonly objectNumber: number
}

function createField(raw: PDFDocument, { type, objectNumber }: FieldRecordInfo, page?: PDFDict): PDFDict {
  const ref = refOf(raw, objectNumber)
  const dictionary = page ? addAnnotation(raw, page, ref, PdfAnnotationType.Widget) : raw.context.obj({})
  if (!page) raw.context.assign(ref, dictionary)
  const FT = fileTypes[type]
  if (FT !== undefined) dictionary.set(key('FT'), key(FT))
  return dictionary
}

function addToList(holder: PDFDict, name: string, ref: PDFRef): void {
  const known = holder.lookup(key(name))
  const list = PDFArray.withContext(holder.context)
  for (const entry of known instanceof PDFArray ? known.asArray() : []) if (entry !== ref) list.push(entry)
  list.push(ref)
  holder.set(key(name), list)
}

function removeFromList(holder: PDFDict, name: string, ref: PDFRef): void {
  const list = holder.lookup(key(name))
  const index = list instanceof PDFArray ? list.asArray().indexOf(ref) : -1
  if (list instanceof PDFArray && index >= 0) list.remove(index)
}

/** Writes the name of a field, and moves the field in the lists if its parent has changed. */
function writeParent(
  raw: PDFDocument,
  dictionary: PDFDict,
  { type, objectNumber, parent, props }: FieldRecordInfo,
): void {
  const { context } = raw
  const form = formOf(raw)
  const ref = refOf(raw, objectNumber)
  const before = dictionary.get(key('Parent'))
  const next = parent === 0 ? undefined : refOf(raw, parent)
  const name = asText(dictionary.lookup(key('T')))
  if (props.name !== undefined && props.name !== name) dictionary.set(key('T'), fileText(props.name))
  const holder = next && context.lookup(next)
  if (before === next && (next || isListed(form, ref))) return
  const old = before instanceof PDFRef ? context.lookup(before) : undefined
  if (isDictionary(old)) removeFromList(old, 'Kids', ref)
  removeFromList(form, 'Fields', ref)
  put(dictionary, 'Parent', next)
  // The type may have come from the old parent.
  const ownType = fileTypes[type]
  const hasType = levelsOf(dictionary, objectNumber).some(level => level.dictionary.has(key('FT')))
  if (ownType !== undefined && !hasType) dictionary.set(key('FT'), key(ownType))
  if (!isDictionary(holder)) return addToList(form, 'Fields', ref)
  addToList(holder, 'Kids', ref)
  if (props.name !== undefined) return
  put(dictionary, 'T', undefined)
  // The parent determines the type of its children.
  const FT = dictionary.get(key('FT'))
  if (!FT || holder.has(key('FT'))) return
  holder.set(key('FT'), FT)
  const flags = holder.lookup(key('Ff'))
  const all = (flags instanceof PDFNumber ? flags.asNumber() : 0) | (kindFlags[type] ?? 0)
  put(holder, 'Ff', all === 0 ? undefined : PDFNumber.of(all))
  if (type !== CheckBox && type !== RadioButton) return
  for (const name of ['V', 'DV']) {
    const state = asText(holder.lookup(key(name)))
    if (state !== undefined) holder.set(key(name), key(state))
  }
}

function isListed(form: PDFDict, ref: PDFRef): boolean {
  const list = form.lookup(key('Fields'))
  return list instanceof PDFArray && list.asArray().includes(ref)
}

/** Sets an entry, or deletes it if `value` is undefined. */
function put(dictionary: PDFDict, name: string, value: PDFObject | undefined): void {
  if (value) dictionary.set(key(name), value)
  else if (dictionary.has(key(name))) dictionary.delete(key(name))
}

const numbers = (values: readonly number[], { context }: PDFDict): PDFArray => {
  const list = PDFArray.withContext(context)
  for (const value of values) list.push(PDFNumber.of(value))
  return list
}

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

function writeLook(target: FieldTarget, props: Readonly<CPdfWidgetProps>, before?: Readonly<CPdfWidgetProps>): void {
  const { dictionary, box, form, type } = target
  const hasChanged = (...names: readonly (keyof CPdfWidgetProps)[]): boolean =>
    !before || names.some(name => !isSame(valueIn(props, name), valueIn(before, name)))
  if (hasChanged('display', 'flags')) put(dictionary, 'F', PDFNumber.of(flagsOf(props)))
  if (hasChanged('border')) {
    const border =
      props.border &&
      annotationForms.border.write(props.border as never, { context: dictionary.context, dictionary, box })
    put(dictionary, 'BS', border)
    put(dictionary, 'Border', undefined)
  }
  if (hasChanged('textColor', 'fontName', 'fontSize', 'isBold', 'isItalic'))
    put(dictionary, 'DA', writeTextLook(form, props))
  if (hasChanged('alignment')) put(dictionary, 'Q', props.alignment ? PDFNumber.of(props.alignment) : undefined)
  if (hasChanged('topIndex'))
    put(dictionary, 'TI', props.topIndex === undefined ? undefined : PDFNumber.of(props.topIndex))
  if (hasChanged('meta')) put(dictionary, metaKey, props.meta === undefined ? undefined : fileText(props.meta))
  if (hasChanged('actions')) writeActions(dictionary, 'widget', props.actions ?? [], box)
  if (hasChanged('rotation', 'background', 'borderColor', 'checkStyle', 'button'))
    writeCharacteristics(dictionary, type, props)
}

const valueIn = (props: Readonly<CPdfWidgetProps>, name: keyof CPdfWidgetProps): unknown => {
  const value: unknown = props[name]
  return typeof value === 'object' && value !== null && 'toObject' in value
    ? (value as { toObject(): object }).toObject()
    : value
}

function writeTextLook(form: PDFDict, props: Readonly<CPdfWidgetProps>): PDFObject {
  const { textColor = [0], fontSize = 10 } = props
  const { resource, BaseFont } = standardFontOf(props)
  const fonts = fontsOfForm(form)
  if (!fonts.has(key(resource))) {
    const font = { Type: 'Font', Subtype: 'Type1', BaseFont, Encoding: 'WinAnsiEncoding' }
    fonts.set(key(resource), form.context.register(form.context.obj(font)))
  }
  const operator = { 1: 'g', 3: 'rg', 4: 'k' }[textColor.length] ?? 'g'
  return PDFString.of(`${textColor.join(' ')} ${operator} /${resource} ${fontSize} Tf`)
}

function writeCharacteristics(dictionary: PDFDict, type: PdfFieldType, props: Readonly<CPdfWidgetProps>): void {
  const { context } = dictionary
  const known = dictionary.lookup(key('MK'))
  const look = isDictionary(known) ? known : context.obj({})
  const { rotation, background, borderColor, checkStyle = PdfCheckStyle.Check, button } = props
  put(look, 'R', rotation ? PDFNumber.of(rotation) : undefined)
  put(look, 'BG', background && numbers(background, dictionary))
  put(look, 'BC', borderColor && numbers(borderColor, dictionary))
  if (type === CheckBox || type === RadioButton) put(look, 'CA', PDFString.of(signOfCheckStyle(checkStyle)))
  if (type === PushButton) {
    const texts = { CA: button?.caption, AC: button?.downCaption, RC: button?.rolloverCaption }
    for (const [name, text] of Object.entries(texts)) put(look, name, text === undefined ? undefined : fileText(text))
    put(look, 'TP', button?.layout ? PDFNumber.of(button.layout) : undefined)
    put(look, 'IF', button && iconFitOf(button, dictionary))
    dictionary.set(key('H'), key('NIOP'[button?.highlight ?? 1] ?? 'I'))
  }
  if (look !== known) dictionary.set(key('MK'), look)
}

/** Returns how the icon is fitted into the button, or undefined for the usual settings. */
function iconFitOf(button: Readonly<CPdfButtonProps>, { context }: PDFDict): PDFDict | undefined {
  const { iconX = 0.5, iconY = 0.5, fitsToBounds = false, isStretched, scaleWhen = PdfScaleWhen.Always } = button
  const isUsual = iconX === 0.5 && iconY === 0.5 && !fitsToBounds && !isStretched && scaleWhen === PdfScaleWhen.Always
  const fit = { SW: 'ANSB'[scaleWhen], S: isStretched ? 'A' : 'P', A: [iconX, iconY], FB: fitsToBounds }
  return isUsual ? undefined : context.obj(fit)
}

function writeData(target: FieldTarget, data: Readonly<CPdfFieldData>, before?: Readonly<CPdfFieldData>): void {
  const { dictionary, type, box } = target
  const { value, values, indexes, options, defaultValue, maxCharacters, flags = 0, actions } = data
  const { context } = dictionary
  const hasChanged = (name: keyof CPdfFieldData): boolean => {
    const [now, then] = [data[name], before?.[name]]
    return !before || !isSame(plain(now), plain(then))
  }
  const isBox = isButton(target)
  const texts = (list: readonly string[]): PDFArray => context.obj(list.map(text => fileText(text))) as PDFArray
  if (hasChanged('value') || hasChanged('values')) {
    const written = values ? texts(values) : value === undefined ? undefined : isBox ? key(value) : fileText(value)
    put(dictionary, 'V', written)
    // "RV" repeats the value with formatting.
    put(dictionary, 'RV', undefined)
  }
  if (hasChanged('indexes') || hasChanged('value')) put(dictionary, 'I', indexes && numbers(indexes, dictionary))
  if (hasChanged('defaultValue'))
    put(dictionary, 'DV', defaultValue === undefined ? undefined : isBox ? key(defaultValue) : fileText(defaultValue))
  if (hasChanged('options')) {
    const written = options?.map(({ text = '', exportValue }) =>
      exportValue === undefined ? fileText(text) : texts([exportValue, text]),
    )
    put(dictionary, 'Opt', written && (context.obj(written) as PDFArray))
  }
  if (hasChanged('maxCharacters')) put(dictionary, 'MaxLen', maxCharacters ? PDFNumber.of(maxCharacters) : undefined)
  if (hasChanged('flags')) {
    const all = flags | (kindFlags[type] ?? 0)
    put(dictionary, 'Ff', all === 0 ? undefined : PDFNumber.of(all))
  }
  if (!hasChanged('actions')) return
  writeActions(dictionary, 'field', actions ?? [], box)
  const [calculations, known] = [data, before].map(calculationsOf)
  if (calculations?.length && !isSame(plain(calculations), plain(known))) addToCalculation(target)
}

const calculationsOf = (data?: Readonly<CPdfFieldData>) =>
  data?.actions?.filter(({ trigger }) => trigger === PdfTriggerType.Calculate)

/** Adds a field to the order of calculation if it is missing there. Otherwise its new calculation would never run. */
function addToCalculation({ raw, form, objectNumber }: FieldTarget): void {
  const order = form.lookup(key('CO'))
  const ref = refOf(raw, objectNumber)
  if (!(order instanceof PDFArray && order.asArray().includes(ref))) addToList(form, 'CO', ref)
}

/**
 * Whether a field consists of check boxes or radio buttons, whose value is a name and not a text. Its type can be an
 * entry of the field, of one above it, or only of its widgets.
 */
function isButton({ dictionary, type, objectNumber }: FieldTarget): boolean {
  if (type === CheckBox || type === RadioButton) return true
  const kids = dictionary.lookup(key('Kids'))
  const widgets = kids instanceof PDFArray ? kids.asArray().map(kid => dictionary.context.lookup(kid)) : []
  const levels = levelsOf(dictionary, objectNumber).map(level => level.dictionary)
  const kind = [...levels, ...widgets.filter(isDictionary)].find(holder => holder.has(key('FT')))?.lookup(key('FT'))
  return kind === key('Btn')
}

const plain = (value: unknown): unknown =>
  Array.isArray(value)
    ? value.map(item => (typeof item === 'object' && item !== null && 'toObject' in item ? item.toObject() : item))
    : value

/** Writes which of its appearances a check box or radio button shows, and the value that its field has then. */
function writeState({ dictionary, type, objectNumber }: FieldTarget, { props }: FieldRecordInfo): void {
  if (type !== CheckBox && type !== RadioButton) return
  const state = props.isChecked
    ? (statesOf(dictionary).find(name => name !== 'Off') ?? props.exportValue ?? 'Yes')
    : 'Off'
  dictionary.set(key('AS'), key(state))
  const field = levelsOf(dictionary, objectNumber).find(level => level.dictionary.has(key('T')))?.dictionary
  if (!field || field === dictionary) dictionary.set(key('V'), key(state))
  else updateCheckedValue(field)
}

/**
 * Gives a field the state of its checked box as its value, unless it has the value already. The records of fields with
 * the same name, which are one field in the editor, don't contain this value.
 */
function updateCheckedValue(field: PDFDict): void {
  const kids = field.lookup(key('Kids'))
  if (!(kids instanceof PDFArray)) return
  const value = asName(field.lookup(key('V')))
  const boxes = kids.asArray().map(kid => field.context.lookup(kid))
  const states = boxes.filter(isDictionary).map(box => asName(box.lookup(key('AS'))) ?? value)
  const checked = states.filter(state => state !== undefined && state !== 'Off')
  if (!checked.includes(value)) field.set(key('V'), key(checked[0] ?? 'Off'))
}

async function writeAppearance(
  { raw, dictionary, type }: FieldTarget,
  appearance: Uint8Array,
  checkedState = 'Yes',
): Promise<void> {
  const { context } = raw
  if (type !== CheckBox && type !== RadioButton) {
    dictionary.set(key('AP'), context.obj({ N: await addContent(raw, appearance) }))
    return
  }
  const reader = new BinaryStreamReader(appearance)
  const [on, off] = [reader.readBytes(reader.readUInt32()), reader.readBytes(reader.readUInt32())]
  const before = asName(dictionary.lookup(key('AS')))
  const name = [...statesOf(dictionary), before].find(known => known && known !== 'Off') ?? checkedState
  const states = context.obj({})
  states.set(key(name), await addContent(raw, on))
  states.set(key('Off'), await addContent(raw, off))
  dictionary.set(key('AP'), context.obj({ N: states }))
}
