/*
 * Converts the settings of content controls to and from JSON. One table, sdtPr, maps the fields in
 * both directions, with nested formats for lists, dates, data bindings and form controls. The text
 * properties need an extra step with the reader or writer, which the table doesn't have, so
 * runPropsWithIds is applied before the table when writing and after it when reading. Calendar
 * names pass through a fixed set in either direction.
 */
import { enumeration, list, type Kind, type PlainObject } from '../../base/records/records'
import { runPropsWithIds } from '../../binary/word/file-ids'
import {
  CCombProps,
  CComplexFormProps,
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlDocPart,
  CControlListItem,
  CDataBinding,
  CFormProps,
  CPictureFormProps,
  CTextFormProps,
  PictureScale,
} from '../../../word/controls/control-kinds'
import { CContentControlSettings, ControlAppearance, ControlLock } from '../../../word/controls/control-settings'
import { jsonObject, jsonValue, asText, twips } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { border, docColor, shading } from './shared-formats'
import { rPr } from './run-and-paragraph-props'

/**
 * Names are compared exactly, including case: 'thai' is known, 'Thai' is not.
 */
const calendars: ReadonlySet<string> = new Set([
  'gregorian',
  'gregorianUs',
  'gregorianMeFrench',
  'gregorianArabic',
  'hijri',
  'hebrew',
  'taiwan',
  'japan',
  'thai',
  'korea',
  'saka',
  'gregorianXlitEnglish',
  'gregorianXlitFrench',
  'none',
])

/** Returns the name of a calendar, or null if it is unknown. */
export function calendarToName(calendar: string): string | null {
  return calendars.has(calendar) ? calendar : null
}

/**
 * Returns a known name unchanged and `otherwise` for an unknown one, so the caller chooses the
 * fallback.
 */
export function calendarFromName(name: string, otherwise: string | undefined): string | undefined {
  return calendars.has(name) ? name : otherwise
}

/**
 * Unknown calendars are dropped both ways: calendarToName gives null for them, and reading gives
 * undefined, also for a value that isn't text.
 */
const calendar: Kind<string> = jsonValue<string>(calendarToName, plain =>
  calendarFromName(asText(plain) ?? '', undefined),
)

/**
 * Shared by combo boxes and drop-down lists, whose entries have the same form.
 */
const items = jsonObject(CContentControlList, {
  items: ['listItem', list(jsonObject(CControlListItem, { text: 'displayText', value: 'value' }))],
})

/**
 * The names of locks in JSON differ from those in the model, so they are spelled out below:
 * AllLocked, for example, is 'sdtContentLocked'.
 */
const { ContentLocked, AllLocked, ControlLocked, Unlocked } = ControlLock
/**
 * The constants in these two lines give the names in JSON through shorthand properties, so
 * WhenSmaller is written as 'smaller'. Renaming them would change the format.
 */
const { BoundingBox: boundingBox, Hidden: hidden, Tags: tags } = ControlAppearance
const { Always: always, Never: never, WhenSmaller: smaller, WhenLarger: larger } = PictureScale

/**
 * A pair gives the name in JSON and the format of the value, a lone string gives just the name,
 * and a lone format keeps the name of the field.
 */
const sdtPr = jsonObject(CContentControlSettings, {
  alias: 'alias',
  appearance: enumeration({ boundingBox, hidden, tags }),
  checkBox: ['checkbox', jsonObject(CContentControlCheckBox, {})],
  color: docColor,
  comboBox: items,
  binding: [
    'dataBinding',
    jsonObject(CDataBinding, { prefixMappings: 'prefixMappings', path: 'xpath', storeItemId: 'storeItemID' }),
  ],
  date: jsonObject(CContentControlDate, { format: 'dateFormat', language: 'lid', calendar }),
  docPart: [
    'docPartObj',
    jsonObject(CControlDocPart, { category: 'docPartCategory', gallery: 'docPartGallery', unique: 'docPartUnique' }),
  ],
  dropDownList: items,
  isEquation: 'equation',
  id: 'id',
  lock: enumeration({
    contentLocked: ContentLocked,
    sdtContentLocked: AllLocked,
    sdtLocked: ControlLocked,
    unlocked: Unlocked,
  }),
  isPicture: 'picture',
  placeholder: 'placeholder',
  textPr: ['rPr', rPr],
  isPlaceholderShown: 'showingPlcHdr',
  tag: 'tag',
  isTemporary: 'temporary',
  isPlainText: 'text',
  // Additional settings of form controls.
  form: ['formPr', jsonObject(CFormProps, { border, shading: ['shd', shading] })],
  textForm: [
    'textFormPr',
    jsonObject(CTextFormProps, { comb: jsonObject(CCombProps, { cellWidth: twips }), combBorder: border }),
  ],
  pictureForm: [
    'pictureFormPr',
    jsonObject(CPictureFormProps, { scaleRule: enumeration({ always, never, smaller, larger }) }),
  ],
  complexForm: ['complexFormPr', jsonObject(CComplexFormProps, { isComplex: 'isComplex' })],
  borderColor: docColor,
  shadingColor: docColor,
})

export function writeControlSettings(writer: CJsonWriter, settings: Readonly<CContentControlSettings>): PlainObject {
  if (!settings.textPr) return sdtPr.toPlain(settings)
  // The settings belong to a control that is still in use, so the converted text properties go
  // into a copy. Without text properties nothing has to change, and no copy is made.
  const copy = settings.copy()
  copy.textPr = runPropsWithIds(settings.textPr, writer)
  return sdtPr.toPlain(copy)
}

export function readControlSettings(reader: CJsonReader, plain: unknown): CContentControlSettings {
  // Missing or unreadable settings become empty ones, so that callers can create a control in any
  // case.
  const settings = sdtPr.fromPlain(plain) ?? new CContentControlSettings()
  // These settings were created for this call, so they are changed in place.
  if (settings.textPr) settings.textPr = runPropsWithIds(settings.textPr, reader)
  return settings
}
