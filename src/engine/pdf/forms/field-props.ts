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
import { propsAccessor } from '../../common/drawing/format/format-object-base'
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

/** An action of a field, and the event that triggers it. Actions with the same trigger run one after the other. */
export class CPdfAction extends record({
  trigger: enumeration(PdfTriggerType),
  kind: enumeration(PdfActionType),
  script: string,
  /** Names of the fields that are reset or hidden. Undefined for all fields. */
  names: list(string),
  /** Whether all fields except the named ones are reset. */
  isExcluding: bool,
  /** Whether the fields are shown again instead of being hidden. */
  isShowing: bool,
  address: string,
  /** Name of a predefined action, such as "NextPage". */
  name: string,
  /** Origin index of the page that is shown. */
  page: int32,
  /** How the page is shown. */
  destination: enumeration(PdfDestinationKind),
  /** Left edge of the part that is shown, in points of the page. */
  left: double,
  /** Upper edge of the part that is shown, in points from the top of the page. */
  top: double,
  /** Right edge of the part that is shown, in points of the page. */
  right: double,
  /** Lower edge of the part that is shown, in points from the top of the page. */
  bottom: double,
  zoom: double,
}) {}

export class CPdfFieldOption extends record({
  text: string,
  /** Value of the option. Undefined if it is the same as its text. */
  exportValue: string,
}) {}

/** Appearance of a push button: normally, while it is pressed, and while the mouse is over it. */
export class CPdfButtonProps extends record({
  layout: enumeration(PdfButtonLayout).default(PdfButtonLayout.TextOnly),
  caption: string,
  downCaption: string,
  rolloverCaption: string,
  /** Address of the normal picture. */
  icon: string,
  /** Address of the picture while the button is pressed. */
  downIcon: string,
  /** Address of the picture while the mouse is over the button. */
  rolloverIcon: string,
  /** Horizontal position of the icon in its free space, from 0 (left) to 1 (right). */
  iconX: double.default(0.5),
  /** Vertical position of the icon in its free space, from 0 (bottom) to 1 (top). */
  iconY: double.default(0.5),
  fitsToBounds: bool.default(false),
  isStretched: bool.default(false),
  scaleWhen: enumeration(PdfScaleWhen).default(PdfScaleWhen.Always),
  highlight: enumeration(PdfHighlight).default(PdfHighlight.Invert),
}) {}

const isField = (object: RegisteredObject): object is CPdfField => 'isPdfField' in object

/**
 * Properties of a widget, which is one place where a field is shown. Lengths are in points of the unrotated page, with
 * y pointing down. For colours see `pdf-colors`.
 */
export class CPdfWidgetProps extends record({
  /** Left, upper, right and lower edge. */
  rect: list(double),
  /** Name within the parent. Undefined if the widget is one of several for the same field. */
  name: string,
  parent: reference(isField),
  display: enumeration(PdfDisplay).default(PdfDisplay.Visible),
  /** Flags from the file, without those that `display` contains. */
  flags: int32.default(0),
  /** Anticlockwise rotation in degrees: 0, 90, 180 or 270. */
  rotation: int32.default(0),
  alignment: enumeration(PdfAlignment).default(PdfAlignment.Left),
  textColor: list(double),
  fontName: string,
  /** Text size in points. 0 means that the text is fitted into the field. */
  fontSize: double.default(10),
  isBold: bool.default(false),
  isItalic: bool.default(false),
  background: list(double),
  borderColor: list(double),
  border: nested(CPdfBorder),
  actions: list(nested(CPdfAction)),
  /** Whether a check box or radio button is checked. */
  isChecked: bool.default(false),
  checkStyle: enumeration(PdfCheckStyle).default(PdfCheckStyle.Check),
  exportValue: string,
  /** Text that is being typed. It becomes the value when the user leaves the field. */
  typed: string,
  /** Index of the first visible option in a list box. */
  topIndex: int32,
  button: nested(CPdfButtonProps),
  /** Settings that only this editor uses, as JSON text. */
  meta: string,
}) {}

/** Properties of a field that are the same in all its widgets. */
export class CPdfFieldData extends record({
  /** Value of the field. For check boxes and radio buttons, this is the name of the state. */
  value: string,
  /** Values of a list box in which several options are chosen. */
  values: list(string),
  /** Indexes of the chosen options. Two options can have the same text, so the value isn't always sufficient. */
  indexes: list(int32),
  defaultValue: string,
  /** Default values of a list box in which several options are chosen by default. */
  defaultValues: list(string),
  options: list(nested(CPdfFieldOption)),
  /** Flags as they are stored in files: see `PdfFieldFlag`. */
  flags: int32.default(0),
  /** Largest number of characters, or 0 for no limit. */
  maxCharacters: int32.default(0),
  actions: list(nested(CPdfAction)),
  /** Text that is shown instead of the value while the field is not being edited. */
  formatted: string,
  isFormattedRed: bool,
}) {}

const changed = (field: CPdfField): void => field.onChanged()
const dataChanged = (field: CPdfField): void => field.onDataChanged()

/** Setters with undo for the properties of a widget. */
export const widgetFields = recordedFields(CPdfWidgetProps, propsAccessor(changed), {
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

/**
 * Setters with undo for the properties of a field. They take the object that holds these properties: `field.holder`.
 */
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
