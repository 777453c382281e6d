/**
 * Numbers from 11,300 to 11,499, which identify recorded changes of content controls, and the classes of these objects
 * (see `ZylDFH`).
 */
export const ControlDFH = {
  InlineControl: 11300,

  /** XML data of a document. */
  XmlPart: 11304,
  /** Start of a change of the text of XML data, which is recorded in pieces. */
  XmlStart: 11305,
  XmlPiece: 11306,
  XmlEnd: 11307,

  // Settings of a control, in their order.
  Id: 11310,
  Tag: 11311,
  Alias: 11312,
  Lock: 11313,
  Appearance: 11314,
  Color: 11315,
  Placeholder: 11316,
  IsPlaceholderShown: 11317,
  TextPr: 11318,
  IsTemporary: 11319,
  Binding: 11320,
  DocPart: 11321,
  CheckBox: 11322,
  IsPicture: 11323,
  ComboBox: 11324,
  DropDownList: 11325,
  Date: 11326,
  IsEquation: 11327,
  IsPlainText: 11328,
  Form: 11329,
  TextForm: 11330,
  PictureForm: 11331,
  ComplexForm: 11332,
  BorderColor: 11333,
  ShadingColor: 11334,
} as const
