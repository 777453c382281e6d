/** Numbers of the changes to PDF forms and of the classes of fields, from 15,200 to 15,499 (see `ZylDFH`). */
export const FieldDFH = {
  Text: 15200,
  ComboBox: 15201,
  ListBox: 15202,
  PushButton: 15203,
  CheckBox: 15204,
  RadioButton: 15205,
  Signature: 15206,
  Parent: 15207,

  // Properties of a widget
  Rect: 15220,
  Name: 15221,
  ParentOf: 15222,
  Display: 15223,
  Flags: 15224,
  Rotation: 15225,
  Alignment: 15226,
  TextColor: 15227,
  FontName: 15228,
  FontSize: 15229,
  Bold: 15230,
  Italic: 15231,
  Background: 15232,
  BorderColor: 15233,
  Border: 15234,
  Actions: 15235,
  Checked: 15236,
  CheckStyle: 15237,
  ExportValue: 15238,
  Typed: 15239,
  TopIndex: 15240,
  Button: 15241,
  Meta: 15242,

  // Properties of a field
  Value: 15260,
  Values: 15261,
  Indexes: 15262,
  DefaultValue: 15263,
  Options: 15264,
  FieldFlags: 15265,
  MaxCharacters: 15266,
  FieldActions: 15267,
  Formatted: 15268,
  IsFormattedRed: 15269,
} as const

/** Descriptions of undo steps in forms. */
export const FormAction = {
  Fill: 15400,
  Edit: 15401,
} as const
