/** Numbers for the parts of a PDF document, as used in files, in records and by the screens. */

/** Annotation types, in the order of the PDF standard. */
export const PdfAnnotationType = {
  Text: 0,
  Link: 1,
  FreeText: 2,
  Line: 3,
  Square: 4,
  Circle: 5,
  Polygon: 6,
  PolyLine: 7,
  Highlight: 8,
  Underline: 9,
  Squiggly: 10,
  StrikeOut: 11,
  Stamp: 12,
  Caret: 13,
  Ink: 14,
  Popup: 15,
  FileAttachment: 16,
  Sound: 17,
  Movie: 18,
  Widget: 19,
  Screen: 20,
  PrinterMark: 21,
  TrapNet: 22,
  Watermark: 23,
  ThreeD: 24,
  Redact: 25,
} as const
export type PdfAnnotationType = (typeof PdfAnnotationType)[keyof typeof PdfAnnotationType]

/**
 * Types of form fields. The numbers are above those of `PdfAnnotationType`, because the type byte of a record can be
 * either.
 */
export const PdfFieldType = {
  Text: 30,
  ComboBox: 31,
  ListBox: 32,
  PushButton: 33,
  CheckBox: 34,
  RadioButton: 35,
  Signature: 36,
  /** A field with child fields and no widget of its own. */
  Parent: 37,
} as const
export type PdfFieldType = (typeof PdfFieldType)[keyof typeof PdfFieldType]

/** First byte of every record of a changed object. */
export const recordKind = 164

export const PdfBorderStyle = { Solid: 0, Beveled: 1, Dashed: 2, Inset: 3, Underline: 4 } as const
export type PdfBorderStyle = (typeof PdfBorderStyle)[keyof typeof PdfBorderStyle]

export const PdfBorderEffect = { None: 0, Cloudy: 1 } as const
export type PdfBorderEffect = (typeof PdfBorderEffect)[keyof typeof PdfBorderEffect]

/** Where a field or an annotation is visible. */
export const PdfDisplay = { Visible: 0, Hidden: 1, NoPrint: 2, NoView: 3 } as const
export type PdfDisplay = (typeof PdfDisplay)[keyof typeof PdfDisplay]

/** Bits of the annotation flags. */
export const PdfAnnotationFlag = { Hidden: 2, Print: 4, NoView: 32, Locked: 128 } as const

/** Bits of the field flags. */
export const PdfFieldFlag = {
  ReadOnly: 1,
  Required: 2,
  NoExport: 4,
  Multiline: 4096,
  Password: 8192,
  NoToggleToOff: 16_384,
  Radio: 32_768,
  PushButton: 65_536,
  Combo: 131_072,
  /** A combo box that accepts texts other than its options. */
  Edit: 262_144,
  FileSelect: 1_048_576,
  MultiSelect: 2_097_152,
  DoNotSpellCheck: 4_194_304,
  DoNotScroll: 8_388_608,
  /** Each character has its own cell. */
  Comb: 16_777_216,
  /** Radio buttons of a field are switched on and off together if their checked state has the same name. */
  RadiosInUnison: 33_554_432,
  /** A selection takes effect immediately, not only when the user leaves the field. */
  CommitOnSelChange: 67_108_864,
} as const

/** Keys of an appearance dictionary: normal, pressed ("down") and under the pointer ("rollover"). */
export const pdfAppearanceStates = ['N', 'D', 'R'] as const
export type PdfAppearanceState = (typeof pdfAppearanceStates)[number]

export const PdfLineEnding = {
  None: 0,
  OpenArrow: 1,
  ClosedArrow: 2,
  Diamond: 3,
  Square: 4,
  Circle: 5,
  Butt: 6,
  ROpenArrow: 7,
  RClosedArrow: 8,
  Slash: 9,
} as const
export type PdfLineEnding = (typeof PdfLineEnding)[keyof typeof PdfLineEnding]

export const PdfAlignment = { Left: 0, Center: 1, Right: 2, Justify: 3 } as const
export type PdfAlignment = (typeof PdfAlignment)[keyof typeof PdfAlignment]

/** Events that trigger the actions of a field. */
export const PdfTriggerType = {
  MouseUp: 0,
  MouseDown: 1,
  MouseEnter: 2,
  MouseExit: 3,
  Focus: 4,
  Blur: 5,
  Keystroke: 6,
  Validate: 7,
  Calculate: 8,
  Format: 9,
} as const
export type PdfTriggerType = (typeof PdfTriggerType)[keyof typeof PdfTriggerType]

export const PdfActionType = { Script: 0, ResetForm: 1, URI: 2, Hide: 3, GoTo: 4, Named: 5 } as const
export type PdfActionType = (typeof PdfActionType)[keyof typeof PdfActionType]

/** How a destination in the document is displayed, in the order of the PDF standard. */
export const PdfDestinationKind = {
  XYZ: 0,
  Fit: 1,
  FitH: 2,
  FitV: 3,
  FitR: 4,
  FitB: 5,
  FitBH: 6,
  FitBV: 7,
} as const
export type PdfDestinationKind = (typeof PdfDestinationKind)[keyof typeof PdfDestinationKind]

/** Arrangement of text and icon on a push button. */
export const PdfButtonLayout = {
  TextOnly: 0,
  IconOnly: 1,
  IconTextV: 2,
  TextIconV: 3,
  IconTextH: 4,
  TextIconH: 5,
  Overlay: 6,
} as const
export type PdfButtonLayout = (typeof PdfButtonLayout)[keyof typeof PdfButtonLayout]

export const PdfScaleWhen = { Always: 0, Never: 1, TooSmall: 2, TooBig: 3 } as const
export type PdfScaleWhen = (typeof PdfScaleWhen)[keyof typeof PdfScaleWhen]

/** How a button shows that it is pressed. */
export const PdfHighlight = { None: 0, Invert: 1, Outline: 2, Push: 3 } as const
export type PdfHighlight = (typeof PdfHighlight)[keyof typeof PdfHighlight]

export const PdfCheckStyle = { Check: 0, Cross: 1, Diamond: 2, Circle: 3, Star: 4, Square: 5 } as const
export type PdfCheckStyle = (typeof PdfCheckStyle)[keyof typeof PdfCheckStyle]

/** Results of `loadFromData` and `loadFromDataWithPassword`. */
export const PdfOpenResult = { Opened: 0, Failed: 1, NeedsPassword: 4 } as const

/** File kind of PDF files, the only one with fields and annotations. */
export const pdfFileKind = 0
