/** Reads the form of a file (ISO 32000-1, 12.7). Invalid parts are left out. */
import { PDFArray, type PDFDict, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { displayOfFlags, otherFlags } from '../annotations/annotation-record'
import { CPdfBorder } from '../annotations/annotation-props'
import { CPdfButtonProps, CPdfFieldData, CPdfFieldOption, CPdfWidgetProps } from '../forms/field-props'
import {
  annotationForms,
  isDictionary,
  asName,
  asNumber,
  asNumbers,
  rectOf,
  shownBoxOf,
  asText,
} from './annotation-values'
import { hasCheckedPicture, lacksFont, statesOf } from './box-pictures'
import { longTextOf, readActions } from './field-actions-info'
import { readDefaultAppearance } from './default-appearance'
import { metaKey } from './annotations-info'
import { PdfButtonLayout, PdfCheckStyle, PdfFieldFlag, PdfFieldType, PdfHighlight, PdfScaleWhen } from './pdf-codes'
import type { RawObjects } from './raw-objects'
import type { PointRect } from './rendering-module'
import { pictureOf } from './stamp-picture'

const key = (name: string): PDFName => PDFName.of(name)

/** A form field, or a widget that shows one on a page. */
export interface FieldInfo {
  readonly type: PdfFieldType
  readonly objectNumber: number
  /** Page index, or undefined for a field that is only shown through its children. */
  readonly page: number | undefined
  readonly hasPicture: boolean
  readonly checkedState: string | undefined
  /** Object number of the parent field. */
  readonly parent: number | undefined
  readonly props: Readonly<CPdfWidgetProps>
  readonly data: Readonly<CPdfFieldData>
}

interface FormsInfo {
  readonly Fields: readonly FieldInfo[]
  /** Fields with children. Parents come before their children. */
  readonly Parents: readonly FieldInfo[]
  /** Object numbers of the calculated fields, in the order of calculation. */
  readonly CO: readonly number[]
  /** Scripts of the document itself, not of a field. */
  readonly scripts: readonly string[]
}

/** Largest number of levels that are searched for inherited entries. */
const mostLevels = 32

interface Level {
  readonly dictionary: PDFDict
  readonly objectNumber: number
}

/** Returns the field and its ancestors, starting with the field. A circular chain ends before the first repetition. */
export function levelsOf(dictionary: PDFDict, objectNumber: number): readonly Level[] {
  const levels: Level[] = [{ dictionary, objectNumber }]
  while (levels.length < mostLevels) {
    const ref = levels.at(-1)!.dictionary.get(key('Parent'))
    const parent = ref instanceof PDFRef ? dictionary.context.lookup(ref) : undefined
    if (!isDictionary(parent) || levels.some(level => level.dictionary === parent)) break
    levels.push({ dictionary: parent, objectNumber: (ref as PDFRef).objectNumber })
  }
  return levels
}

export function readFormsInfo(objects: RawObjects): FormsInfo | undefined {
  const { form, document } = objects
  const boxes = document.getPages().map(shownBoxOf)
  const parents = new Map<number, FieldInfo>()
  const Fields = objects.annotations.flatMap(({ page, objectNumber, dictionary, isDirect }) => {
    if (isDirect || asName(dictionary.lookup(key('Subtype'))) !== 'Widget') return []
    const levels = levelsOf(dictionary, objectNumber)
    const field = { form, levels, box: boxes[page]! }
    const info = readWidget(field, page)
    if (!info) return []
    for (let level = levels.length - 1; level > 0; level--) {
      const { objectNumber: number } = levels[level]!
      if (!parents.has(number)) parents.set(number, readParent({ ...field, levels: levels.slice(level) }, info.type))
    }
    return info
  })
  if (Fields.length === 0) return undefined
  const order = form?.lookup(key('CO'))
  const CO =
    order instanceof PDFArray ? order.asArray().flatMap(ref => (ref instanceof PDFRef ? ref.objectNumber : [])) : []
  return { Fields, Parents: [...parents.values()], CO, scripts: readScripts(objects) }
}

/**
 * Reads the current content of a field while changes are written into the file. `page` is undefined for a field without
 * a widget of its own.
 */
export function readFieldAt(
  form: PDFDict | undefined,
  { dictionary, objectNumber }: Level,
  page: number | undefined,
  box: PointRect,
): FieldInfo | undefined {
  const field = { form, levels: levelsOf(dictionary, objectNumber), box }
  return page === undefined ? readParent(field, PdfFieldType.Text) : readWidget(field, page)
}

interface StoredField {
  readonly form: PDFDict | undefined
  readonly levels: readonly Level[]
  readonly box: PointRect
}

/** Returns an entry of the field or its nearest ancestor that has it. Some entries can also come from the form. */
const inherited = ({ levels, form }: StoredField, name: string) => {
  for (const { dictionary } of levels) {
    const value = dictionary.lookup(key(name))
    if (value !== undefined) return value
  }
  return name === 'DA' || name === 'Q' ? form?.lookup(key(name)) : undefined
}

function typeOf(field: StoredField): PdfFieldType | undefined {
  const flags = asNumber(inherited(field, 'Ff')) ?? 0
  switch (asName(inherited(field, 'FT'))) {
    case 'Tx':
      return PdfFieldType.Text
    case 'Ch':
      return flags & PdfFieldFlag.Combo ? PdfFieldType.ComboBox : PdfFieldType.ListBox
    case 'Btn':
      if (flags & PdfFieldFlag.PushButton) return PdfFieldType.PushButton
      return flags & PdfFieldFlag.Radio ? PdfFieldType.RadioButton : PdfFieldType.CheckBox
    case 'Sig':
      return PdfFieldType.Signature
    default:
      return undefined
  }
}

/**
 * Returns the field's own name. It is undefined for a widget that is only one of the places where its parent is shown.
 */
const ownName = ({ levels }: StoredField): string | undefined => asText(levels[0]!.dictionary.lookup(key('T')))

/** Types whose value is visible as text. */
const valueTypes: ReadonlySet<PdfFieldType> = new Set([PdfFieldType.Text, PdfFieldType.ComboBox, PdfFieldType.ListBox])
/** Types that are either checked or not. */
const boxTypes: ReadonlySet<PdfFieldType> = new Set([PdfFieldType.CheckBox, PdfFieldType.RadioButton])

function readWidget(field: StoredField, page: number): FieldInfo | undefined {
  const { dictionary, objectNumber } = field.levels[0]!
  const type = typeOf(field)
  const rect = rectOf(dictionary.lookup(key('Rect')), field.box)
  if (type === undefined || !rect) return undefined
  const flagBits = asNumber(dictionary.lookup(key('F'))) ?? 0
  const isBox = boxTypes.has(type)
  const states = statesOf(dictionary)
  const state = asName(dictionary.lookup(key('AS'))) ?? asName(inherited(field, 'V'))
  // In a box without appearances, only the current state can contain the name of the checked state.
  const checkedName = isBox ? [...states, state].find(name => name !== undefined && name !== 'Off') : undefined
  const checkedState = checkedName || undefined
  const MK = dictionary.lookup(key('MK'))
  const look = isDictionary(MK) ? MK : undefined
  const alignment = asNumber(inherited(field, 'Q'))
  const props = new CPdfWidgetProps({
    rect,
    name: ownName(field),
    display: displayOfFlags(flagBits),
    flags: otherFlags(flagBits),
    rotation: (((asNumber(look?.lookup(key('R'))) ?? 0) % 360) + 360) % 360 || undefined,
    alignment: ([0, 1, 2] as const).find(code => code === alignment) || undefined,
    ...readDefaultAppearance(asText(inherited(field, 'DA')), [
      field.form?.lookup(key('DR')),
      ...field.levels.map(level => level.dictionary.lookup(key('DR'))),
    ]),
    background: colorOf(look?.lookup(key('BG'))),
    borderColor: colorOf(look?.lookup(key('BC'))),
    border: borderOf(dictionary, field.box),
    actions: readActions(dictionary, 'widget', field.box),
    meta: asText(dictionary.lookup(key(metaKey))),
    ...(isBox && {
      isChecked: (checkedName !== undefined && state === checkedName) || undefined,
      checkStyle: checkStyleOf(asText(look?.lookup(key('CA')))) ?? usualStyles[type],
      exportValue: exportValueOf(field, checkedState),
    }),
    ...(type === PdfFieldType.PushButton && { button: buttonOf(dictionary, look) }),
    ...(type === PdfFieldType.ListBox && { topIndex: asNumber(inherited(field, 'TI')) || undefined }),
  })
  return {
    type,
    objectNumber,
    page,
    checkedState,
    parent: field.levels[1]?.objectNumber,
    hasPicture: hasValidPicture(field, type),
    props: props.share(),
    data: readData(field, type),
  }
}

/** Whether the file has an appearance of the field that can be shown. */
function hasValidPicture({ form, levels }: StoredField, type: PdfFieldType): boolean {
  const { dictionary } = levels[0]!
  if (boxTypes.has(type)) return hasCheckedPicture(dictionary) && !lacksFont(dictionary)
  // `NeedAppearances` says that appearances may not match the values. This doesn't concern icons and signatures, which
  // can't be drawn from values.
  const mayBeOld = form?.lookup(key('NeedAppearances'))?.toString() === 'true'
  return pictureOf(dictionary) !== undefined && !(mayBeOld && valueTypes.has(type))
}

function readParent(field: StoredField, kindOfKids: PdfFieldType): FieldInfo {
  const { objectNumber } = field.levels[0]!
  return {
    type: PdfFieldType.Parent,
    objectNumber,
    page: undefined,
    hasPicture: false,
    checkedState: undefined,
    parent: field.levels[1]?.objectNumber,
    props: new CPdfWidgetProps({ name: ownName(field) ?? '' }).share(),
    data: readData(field, typeOf(field) ?? kindOfKids),
  }
}

function readData(field: StoredField, type: PdfFieldType): Readonly<CPdfFieldData> {
  const [V, DV, Opt, I] = ['V', 'DV', 'Opt', 'I'].map(name => inherited(field, name))
  const [values, defaultValues] = [V, DV].map(value =>
    value instanceof PDFArray
      ? Array.from({ length: value.size() }, (_, at) => valueOf(value.lookup(at)) ?? '')
      : undefined,
  )
  const isChoice = type === PdfFieldType.ComboBox || type === PdfFieldType.ListBox
  return new CPdfFieldData({
    value: values ? undefined : valueOf(V),
    values,
    defaultValue: defaultValues ? defaultValues[0] : valueOf(DV),
    defaultValues,
    options: isChoice && Opt instanceof PDFArray ? optionsOf(Opt) : undefined,
    indexes: isChoice ? asNumbers(I) : undefined,
    flags: asNumber(inherited(field, 'Ff')) || undefined,
    maxCharacters: asNumber(inherited(field, 'MaxLen')) || undefined,
    actions: readActions(fieldDictionary(field), 'field', field.box),
  }).share()
}

/** Returns the dictionary with the field's name, which also holds the actions of the field. */
const fieldDictionary = ({ levels }: StoredField): PDFDict =>
  (levels.find(({ dictionary }) => dictionary.lookup(key('T')) !== undefined) ?? levels[0]!).dictionary

/** Returns a text or name with "\r" as line break, or undefined if it is empty. */
function valueOf(value: unknown): string | undefined {
  return longTextOf(value)?.replaceAll(/\r\n|\n/g, '\r') || asName(value)
}

function optionsOf(Opt: PDFArray): readonly Readonly<CPdfFieldOption>[] {
  return Array.from({ length: Opt.size() }, (_, index) => {
    const option = Opt.lookup(index)
    const [exportValue, text] =
      option instanceof PDFArray ? [asText(option.lookup(0)), asText(option.lookup(1))] : [undefined, asText(option)]
    return new CPdfFieldOption({ text: text ?? exportValue ?? '', exportValue }).share()
  })
}

/** Returns the export value of a checked state. The state can be the index of a text in the options. */
function exportValueOf(field: StoredField, state: string | undefined): string | undefined {
  const Opt = inherited(field, 'Opt')
  return (Opt instanceof PDFArray && state !== undefined && asText(Opt.lookup(Number(state)))) || state
}

const checkStyles: ReadonlyMap<string, PdfCheckStyle> = new Map([
  ['4', PdfCheckStyle.Check],
  ['8', PdfCheckStyle.Cross],
  ['u', PdfCheckStyle.Diamond],
  ['l', PdfCheckStyle.Circle],
  ['H', PdfCheckStyle.Star],
  ['n', PdfCheckStyle.Square],
])
const usualStyles: Readonly<Partial<Record<PdfFieldType, PdfCheckStyle>>> = {
  [PdfFieldType.RadioButton]: PdfCheckStyle.Circle,
}
const checkStyleOf = (sign: string | undefined): PdfCheckStyle | undefined => checkStyles.get(sign ?? '')
/** Returns the character that shows a check style in the symbol font of check boxes. */
export const signOfCheckStyle = (style: PdfCheckStyle): string =>
  [...checkStyles].find(([, known]) => known === style)?.[0] ?? '4'

function colorOf(value: unknown): readonly number[] | undefined {
  const parts = asNumbers(value)
  return parts && [1, 3, 4].includes(parts.length) ? parts : undefined
}

function borderOf(dictionary: PDFDict, box: PointRect): Readonly<CPdfBorder> | undefined {
  const BS = dictionary.lookup(key('BS'))
  const valuePlace = { context: dictionary.context, dictionary, box }
  const border = BS && annotationForms.border.read(BS, valuePlace)
  if (border instanceof CPdfBorder) return border.share()
  const Border = dictionary.lookup(key('Border'))
  const width = Border instanceof PDFArray && Border.size() > 2 ? asNumber(Border.lookup(2)) : undefined
  return width === undefined ? undefined : new CPdfBorder({ width }).share()
}

const highlights: ReadonlyMap<string, PdfHighlight> = new Map([
  ['N', PdfHighlight.None],
  ['I', PdfHighlight.Invert],
  ['O', PdfHighlight.Outline],
  ['P', PdfHighlight.Push],
])
const layouts = [
  PdfButtonLayout.TextOnly,
  PdfButtonLayout.IconOnly,
  PdfButtonLayout.IconTextV,
  PdfButtonLayout.TextIconV,
  PdfButtonLayout.IconTextH,
  PdfButtonLayout.TextIconH,
  PdfButtonLayout.Overlay,
] as const
const scalings: ReadonlyMap<string, PdfScaleWhen> = new Map([
  ['A', PdfScaleWhen.Always],
  ['N', PdfScaleWhen.Never],
  ['S', PdfScaleWhen.TooSmall],
  ['B', PdfScaleWhen.TooBig],
])

function buttonOf(dictionary: PDFDict, look: PDFDict | undefined): Readonly<CPdfButtonProps> {
  const text = (name: string): string | undefined => asText(look?.lookup(key(name))) || undefined
  const IF = look?.lookup(key('IF'))
  const fit = isDictionary(IF) ? IF : undefined
  const [iconX, iconY] = asNumbers(fit?.lookup(key('A'))) ?? []
  return new CPdfButtonProps({
    caption: text('CA'),
    downCaption: text('AC'),
    rolloverCaption: text('RC'),
    iconX,
    iconY,
    layout: layouts[asNumber(look?.lookup(key('TP'))) ?? 0],
    highlight: highlights.get(asName(dictionary.lookup(key('H'))) ?? ''),
    fitsToBounds: fit?.lookup(key('FB'))?.toString() === 'true' || undefined,
    isStretched: asName(fit?.lookup(key('S'))) === 'A' || undefined,
    scaleWhen: scalings.get(asName(fit?.lookup(key('SW'))) ?? ''),
  }).share()
}

/** Returns the scripts of the document, in the order in which the file lists their names. */
function readScripts({ document }: RawObjects): readonly string[] {
  const names = document.catalog.lookup(key('Names'))
  const root = isDictionary(names) ? names.lookup(key('JavaScript')) : undefined
  const scripts: string[] = []
  const passed = new Set<object>()
  const visit = (node: unknown, depth: number): void => {
    if (!isDictionary(node) || passed.has(node) || depth > mostLevels) return
    passed.add(node)
    const [entries, kids] = [node.lookup(key('Names')), node.lookup(key('Kids'))]
    for (let index = 1; entries instanceof PDFArray && index < entries.size(); index += 2) {
      const action = entries.lookup(index)
      const script = isDictionary(action) ? valueOf(action.lookup(key('JS'))) : undefined
      if (script) scripts.push(script)
    }
    for (let index = 0; kids instanceof PDFArray && index < kids.size(); index++) visit(kids.lookup(index), depth + 1)
  }
  visit(root, 0)
  return scripts
}
