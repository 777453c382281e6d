import { recordedFields } from '../../common/base/records/recorded-fields'
import {
  bool,
  double,
  enumeration,
  int32,
  list,
  nested,
  record,
  reference,
  string,
} from '../../common/base/records/records'
import type { RegisteredObject } from '../../common/base/object-registry'
import { propsPlace } from '../../common/drawing/format/format-object-base'
import { CPdfBorder } from '../annotations/annotation-props'
import {
  PdfActionType,
  PdfAlignment,
  PdfButtonLayout,
  PdfCheckStyle,
  PdfDestinationKind,
  PdfDisplay,
  PdfHighlight,
  PdfScaleWhen,
  PdfTriggerType,
} from '../module/pdf-codes'
import type { CPdfField } from './field'
import { FieldDFH } from './field-dfh'

/** Something that a field does, and when. Those of one trigger follow each other. */
export class CPdfAction extends record({
  trigger: enumeration(PdfTriggerType),
  kind: enumeration(PdfActionType),
  script: string,
  /** The fields that are reset or hidden; unset for all of them. */
  names: list(string),
  /** Of a reset: all fields but the named ones. */
  isExcluding: bool,
  /** Fields are shown again. */
  isShowing: bool,
  address: string,
  /** Of a named action, such as "NextPage". */
  name: string,
  /** Where the file is opened: the origin index of a page, and how it is shown. Lengths are those of the page, y downwards. */
  page: int32,
  destination: enumeration(PdfDestinationKind),
  left: double,
  top: double,
  right: double,
  bottom: double,
  zoom: double,
}) {}

export class CPdfFieldOption extends record({
  text: string,
  /** What the option stands for; unset when that is its text. */
  exportValue: string,
}) {}

/** What a push button shows in its three states. */
export class CPdfButtonProps extends record({
  layout: enumeration(PdfButtonLayout).default(PdfButtonLayout.TextOnly),
  caption: string,
  downCaption: string,
  rolloverCaption: string,
  /** Addresses of pictures. */
  icon: string,
  downIcon: string,
  rolloverIcon: string,
  /** Where the icon stands in what it leaves free: from the left and from below, 0 to 1. */
  iconX: double.default(0.5),
  iconY: double.default(0.5),
  fitsToBounds: bool.default(false),
  isStretched: bool.default(false),
  scaleWhen: enumeration(PdfScaleWhen).default(PdfScaleWhen.Always),
  highlight: enumeration(PdfHighlight).default(PdfHighlight.Invert),
}) {}

const isField = (object: RegisteredObject): object is CPdfField => 'isPdfField' in object

/** What each place has where a field is shown. Lengths are in points of the unturned page, y downwards; colours those of `pdf-colors`. */
export class CPdfWidgetProps extends record({
  /** Left, top, right, bottom. */
  rect: list(double),
  /** Within the parent; unset for one of several places that show the same field. */
  name: string,
  parent: reference(isField),
  display: enumeration(PdfDisplay).default(PdfDisplay.Visible),
  /** The bits of the file that `display` does not stand for. */
  flags: int32.default(0),
  /** In degrees, against the clock: 0, 90, 180 or 270. */
  rotation: int32.default(0),
  alignment: enumeration(PdfAlignment).default(PdfAlignment.Left),
  textColor: list(double),
  fontName: string,
  /** In points; 0 fits the text into the field. */
  fontSize: double.default(10),
  isBold: bool.default(false),
  isItalic: bool.default(false),
  background: list(double),
  borderColor: list(double),
  border: nested(CPdfBorder),
  actions: list(nested(CPdfAction)),
  /** Of check boxes and radio buttons. */
  isChecked: bool.default(false),
  checkStyle: enumeration(PdfCheckStyle).default(PdfCheckStyle.Check),
  exportValue: string,
  /** What somebody is writing: the value follows when he leaves the field. */
  typed: string,
  /** Of list boxes: the first option in sight. */
  topIndex: int32,
  button: nested(CPdfButtonProps),
  /** Settings of this editor, as JSON text. */
  meta: string,
}) {}

/** What a field has, wherever it is shown. */
export class CPdfFieldData extends record({
  /** Of check boxes and radio buttons, the name of the state. */
  value: string,
  /** Of a list box that has several. */
  values: list(string),
  /** The chosen options, where the value doesn't say it: two can have the same text. */
  indexes: list(int32),
  defaultValue: string,
  options: list(nested(CPdfFieldOption)),
  /** As files have them: see `PdfFieldFlag`. */
  flags: int32.default(0),
  /** 0 without a limit. */
  maxCharacters: int32.default(0),
  actions: list(nested(CPdfAction)),
  /** What is shown in place of the value while nobody writes. */
  formatted: string,
  isFormattedRed: bool,
}) {}

const changed = (field: CPdfField): void => field.onChanged()
const dataChanged = (field: CPdfField): void => field.onDataChanged()

/** The recorded setters of what a widget has. */
export const widgetFields = recordedFields(CPdfWidgetProps, propsPlace(changed), {
  rect: FieldDFH.Rect,
  name: [FieldDFH.Name, field => field.onNamesChanged()],
  parent: [FieldDFH.ParentOf, field => field.onNamesChanged()],
  display: FieldDFH.Display,
  flags: FieldDFH.Flags,
  rotation: FieldDFH.Rotation,
  alignment: FieldDFH.Alignment,
  textColor: FieldDFH.TextColor,
  fontName: FieldDFH.FontName,
  fontSize: FieldDFH.FontSize,
  isBold: FieldDFH.Bold,
  isItalic: FieldDFH.Italic,
  background: FieldDFH.Background,
  borderColor: FieldDFH.BorderColor,
  border: FieldDFH.Border,
  actions: FieldDFH.Actions,
  isChecked: FieldDFH.Checked,
  checkStyle: FieldDFH.CheckStyle,
  exportValue: FieldDFH.ExportValue,
  typed: FieldDFH.Typed,
  topIndex: FieldDFH.TopIndex,
  button: FieldDFH.Button,
  meta: FieldDFH.Meta,
})

/** The recorded setters of what a field has. They take the field that holds it: `field.holder`. */
export const dataFields = recordedFields(
  CPdfFieldData,
  {
    get: (field: CPdfField) => field.data,
    put: (field, data) => void (field.data = data),
    after: dataChanged,
  },
  {
    value: FieldDFH.Value,
    values: FieldDFH.Values,
    indexes: FieldDFH.Indexes,
    defaultValue: FieldDFH.DefaultValue,
    options: FieldDFH.Options,
    flags: FieldDFH.FieldFlags,
    maxCharacters: FieldDFH.MaxCharacters,
    actions: FieldDFH.FieldActions,
    formatted: FieldDFH.Formatted,
    isFormattedRed: FieldDFH.IsFormattedRed,
  },
)
