import { bool, enumeration, int32, nested, record, string } from '../../common/base/records/records'
import type { RecordedObject } from '../../common/base/object-registry'
import { recordedFields } from '../../common/base/records/recorded-fields'
import { CDocColor } from '../text/props/doc-color'
import { CRunProps } from '../text/props/run-props'
import { CShading, ShadingKind } from '../text/props/shading-border-measure'
import { BlockDFH } from '../blocks/block-dfh'
import type { CBlockContentControl } from './block-control'
import { ControlDFH } from './control-dfh'
import {
  CComplexFormProps,
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlDocPart,
  CDataBinding,
  CFormProps,
  CPictureFormProps,
  CTextFormProps,
} from './control-kinds'
import type { CInlineContentControl } from './inline-control'

/**
 * What the lock of a control forbids: changing its text (`ContentLocked`), removing the control (`ControlLocked`), or
 * both (`AllLocked`). Without a value, nothing is forbidden.
 */
export const ControlLock = { ContentLocked: 0, AllLocked: 1, ControlLocked: 2, Unlocked: 3 } as const
export type ControlLock = (typeof ControlLock)[keyof typeof ControlLock]

export const ControlAppearance = { BoundingBox: 0, Hidden: 1, Tags: 2 } as const
export type ControlAppearance = (typeof ControlAppearance)[keyof typeof ControlAppearance]

/** Settings of a content control: everything except its text. */
export class CContentControlSettings extends record({
  id: int32,
  tag: string,
  /** Name that is shown to the user. */
  alias: string,
  lock: enumeration(ControlLock),
  appearance: enumeration(ControlAppearance).default(ControlAppearance.BoundingBox),
  color: nested(CDocColor),
  /** Name of the building block that is shown while the control is empty. */
  placeholder: string,
  isPlaceholderShown: bool,
  /** Formatting of text that is typed into the control or written when the user chooses something. */
  textPr: nested(CRunProps),
  /** Whether the control is removed with the first change of its text. The text stays. */
  isTemporary: bool,
  binding: nested(CDataBinding),
  docPart: nested(CControlDocPart),

  checkBox: nested(CContentControlCheckBox),
  isPicture: bool,
  comboBox: nested(CContentControlList),
  dropDownList: nested(CContentControlList),
  date: nested(CContentControlDate),
  isEquation: bool,
  isPlainText: bool,

  /** Properties that every kind of form has. Undefined if the control isn't a form. */
  form: nested(CFormProps),
  textForm: nested(CTextFormProps),
  pictureForm: nested(CPictureFormProps),
  complexForm: nested(CComplexFormProps),
  borderColor: nested(CDocColor),
  shadingColor: nested(CDocColor),
}) {}

export type ControlKind =
  | 'plain'
  | 'checkBox'
  | 'picture'
  | 'comboBox'
  | 'dropDownList'
  | 'date'
  | 'equation'
  | 'textForm'
  | 'complexForm'

export function kindOfControl(settings: Readonly<CContentControlSettings>): ControlKind {
  if (settings.checkBox) return 'checkBox'
  if (settings.isPicture || settings.pictureForm) return 'picture'
  if (settings.comboBox) return 'comboBox'
  if (settings.dropDownList) return 'dropDownList'
  if (settings.date) return 'date'
  if (settings.isEquation) return 'equation'
  if (settings.textForm) return 'textForm'
  return settings.complexForm ? 'complexForm' : 'plain'
}

const kindsOfOneLine: ReadonlySet<ControlKind> = new Set(['comboBox', 'dropDownList', 'date'])

/** Whether the text of a control can't have more than one line. */
export function hasOneLine(settings: Readonly<CContentControlSettings>): boolean {
  const { textForm } = settings
  return textForm ? textForm.multiLine !== true : kindsOfOneLine.has(kindOfControl(settings))
}

/** Returns the background of a control's text, which is also printed. */
export function backgroundOf({
  form,
  shadingColor: Fill,
}: Readonly<CContentControlSettings>): Readonly<CShading> | undefined {
  return form?.shading ?? (Fill && new CShading({ Value: ShadingKind.clear, Fill }))
}

/** Content control in a line or around whole paragraphs and tables. */
export interface ControlWithSettings extends RecordedObject {
  settings: Readonly<CContentControlSettings>
  /** Document that contains the control. */
  readonly document: object | undefined
  /** Called after every change of the settings. */
  onSettingsChanged(): void
}

export function isInLine(control: ControlWithSettings): control is CInlineContentControl {
  return control.classNumber === ControlDFH.InlineControl
}

export function isAroundBlocks(control: ControlWithSettings): control is CBlockContentControl {
  return control.classNumber === BlockDFH.BlockControl
}

const controlClasses: ReadonlySet<number> = new Set([ControlDFH.InlineControl, BlockDFH.BlockControl])

/** Recorded setters for the settings of both classes of controls. */
export const controlFields = recordedFields(
  CContentControlSettings,
  {
    get: (control: ControlWithSettings) => control.settings,
    put(control, settings) {
      control.settings = settings
    },
    after: control => control.onSettingsChanged(),
    isTarget: object => 'classNumber' in object && controlClasses.has(Number(object.classNumber)),
  },
  {
    id: ControlDFH.Id,
    tag: ControlDFH.Tag,
    alias: ControlDFH.Alias,
    lock: ControlDFH.Lock,
    appearance: ControlDFH.Appearance,
    color: ControlDFH.Color,
    placeholder: ControlDFH.Placeholder,
    isPlaceholderShown: ControlDFH.IsPlaceholderShown,
    textPr: ControlDFH.TextPr,
    isTemporary: ControlDFH.IsTemporary,
    binding: ControlDFH.Binding,
    docPart: ControlDFH.DocPart,
    checkBox: ControlDFH.CheckBox,
    isPicture: ControlDFH.IsPicture,
    comboBox: ControlDFH.ComboBox,
    dropDownList: ControlDFH.DropDownList,
    date: ControlDFH.Date,
    isEquation: ControlDFH.IsEquation,
    isPlainText: ControlDFH.IsPlainText,
    form: ControlDFH.Form,
    textForm: ControlDFH.TextForm,
    pictureForm: ControlDFH.PictureForm,
    complexForm: ControlDFH.ComplexForm,
    borderColor: ControlDFH.BorderColor,
    shadingColor: ControlDFH.ShadingColor,
  },
)
