/*
 * Stores the settings of content controls. Each kind of control has a list of numbered fields, and
 * `storedControl` joins these lists with the settings that controls have in common. The functions
 * for reading and writing add what depends on the whole file: ids inside the text properties are
 * translated, and no two controls are written with the same id. The ids used so far are in the
 * save context, so the order of writing decides which control keeps its own.
 */
import { childRecords, recordList, recordsOf } from '../../base/records/forms'
import { converted, type Kind, string } from '../../base/records/records'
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
} from '../../../word/controls/control-kinds'
import { CContentControlSettings } from '../../../word/controls/control-settings'
import { storedBorder } from './border-records'
import { storedColor, storedShading } from './color-records'
import { runPropsWithIds } from './file-ids'
import type { DocyReadState } from './read-state'
import { ControlListRecord, ControlRecord } from './record-numbers'
import { storedRunProps } from './run-props'
import type { DocySaveContext } from './save-context'

/**
 * Path of a form field's value in its form. On reading, the path of the form itself is removed:
 * "C:\forms\x.hform\fields\a" becomes "/fields/a".
 */
const fieldTarget: Kind<string> = converted<string, string>(
  string,
  target => target,
  target => {
    // A path without the form's ending only has its backslashes replaced: "fields\a" becomes
    // "fields/a".
    const start = target.indexOf(formFolder)
    return start < 0 ? target.replaceAll('\\', '/') : target.slice(start + formFolder.length).replaceAll('\\', '/')
  },
)
/**
 * Can stand below `fieldTarget`, because it is first used when a path is read, after the module
 * has loaded.
 */
const formFolder = 'hform'

/**
 * The numbers here and in the lists below are part of the file format. Giving a field another
 * number would make existing files read wrongly.
 */
const checkBox = recordList(CContentControlCheckBox, {
  checked: 0,
  checkedFont: 1,
  checkedSymbol: 2,
  uncheckedFont: 3,
  uncheckedSymbol: 4,
  groupKey: 5,
})
const listItem = recordList(CControlListItem, { text: 0, value: 1 })
/**
 * Field 0 contains one record per item. Combo boxes and drop-down lists share this form.
 */
const controlList = recordList(CContentControlList, { items: [0, recordsOf(ControlListRecord.Item, listItem)] })
const date = recordList(CContentControlDate, { fullDate: 0, format: 1, language: 2, calendar: 3 })
const form = recordList(CFormProps, {
  key: 0,
  label: 1,
  helpText: 2,
  required: 3,
  border: [4, storedBorder],
  shading: [5, storedShading],
  fieldTarget: [6, fieldTarget],
  role: 7,
})
/**
 * The comb has a list of its own inside field 0, so its numbers begin at 0 again.
 */
const textForm = recordList(CTextFormProps, {
  comb: [0, recordList(CCombProps, { cellWidth: 0, emptyCharacter: 1 })],
  maxCharacters: 1,
  combBorder: [2, storedBorder],
  autoFit: 3,
  multiLine: 4,
  format: 5,
})
const pictureForm = recordList(CPictureFormProps, {
  scaleRule: 0,
  lockProportions: 1,
  respectBorders: 2,
  shiftX: 3,
  shiftY: 4,
  isSignature: 5,
})

/** File format of a content control's settings. Unknown records are kept with the control. */
const storedControl = childRecords(CContentControlSettings, {
  ...ControlRecord,
  color: [ControlRecord.color, storedColor],
  textPr: [ControlRecord.textPr, storedRunProps],
  binding: [ControlRecord.binding, recordList(CDataBinding, { prefixMappings: 0, path: 1, storeItemId: 2 })],
  docPart: [ControlRecord.docPart, recordList(CControlDocPart, { category: 0, gallery: 1, unique: 2 })],
  checkBox: [ControlRecord.checkBox, checkBox],
  comboBox: [ControlRecord.comboBox, controlList],
  dropDownList: [ControlRecord.dropDownList, controlList],
  date: [ControlRecord.date, date],
  form: [ControlRecord.form, form],
  textForm: [ControlRecord.textForm, textForm],
  pictureForm: [ControlRecord.pictureForm, pictureForm],
  complexForm: [ControlRecord.complexForm, recordList(CComplexFormProps, { isComplex: 0 })],
  borderColor: [ControlRecord.borderColor, storedColor],
  shadingColor: [ControlRecord.shadingColor, storedColor],
})

export function readControlSettings(state: DocyReadState, length: number): Readonly<CContentControlSettings> {
  const settings = storedControl.read(state.stream, length)
  const { textPr } = settings
  // The ids in the file are replaced by those of the document before the settings are shared,
  // since they are handed out as read-only.
  if (textPr) settings.textPr = runPropsWithIds(textPr, state).copy().share()
  return settings.share()
}

export function writeControlSettings(context: DocySaveContext, settings: Readonly<CContentControlSettings>): void {
  const { textPr } = settings
  // Must be called just once for each control written, because it also marks the id as used.
  const id = freeId(context, settings.id)
  // Settings that need no change are written directly. Otherwise a copy is changed, so that saving
  // leaves the document's own settings as they are.
  if (!textPr && id === settings.id) return storedControl.write(context.stream, settings)
  const stored = settings.copy()
  stored.id = id
  if (textPr) stored.textPr = runPropsWithIds(textPr, context)
  storedControl.write(context.stream, stored)
}

/**
 * Returns `preferredId`, or a new id if a control written so far already has it. Copies have the id of their original,
 * so the first one in the text keeps it. A control without an id gets none.
 */
function freeId({ controlIds }: DocySaveContext, preferredId: number | undefined): number | undefined {
  if (preferredId === undefined) return undefined
  let id = preferredId
  // Example: if 5, 7 and 9 are used and another control has 5, `fresh` starts at 1,000,000,003,
  // and the control gets that number unless it is used too. Starting at the size of the set skips
  // most ids given out earlier, instead of trying them all again. A later control that already has
  // this number gets a new one in turn.
  for (let fresh = firstFreshId + controlIds.size; controlIds.has(id); fresh++) id = fresh
  controlIds.add(id)
  return id
}
const firstFreshId = 1_000_000_000
