/** The numbers by which files, records and the screens know the parts of a PDF document. */

/** Annotations by their subtype, in the order of the PDF standard. */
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

/** Above the annotation types: the type byte of a record is one or the other. */
export const PdfFieldType = {
  Text: 30,
  ComboBox: 31,
  ListBox: 32,
  PushButton: 33,
  CheckBox: 34,
  RadioButton: 35,
  Signature: 36,
  /** Has kids and no widget of its own. */
  Parent: 37,
} as const
export type PdfFieldType = (typeof PdfFieldType)[keyof typeof PdfFieldType]

/** Of the records that changed objects write. */
export const recordKind = 164

export const PdfBorderStyle = { Solid: 0, Beveled: 1, Dashed: 2, Inset: 3, Underline: 4 } as const
export type PdfBorderStyle = (typeof PdfBorderStyle)[keyof typeof PdfBorderStyle]

export const PdfBorderEffect = { None: 0, Cloudy: 1 } as const
export type PdfBorderEffect = (typeof PdfBorderEffect)[keyof typeof PdfBorderEffect]

/** Where a field or an annotation shows. */
export const PdfDisplay = { Visible: 0, Hidden: 1, NoPrint: 2, NoView: 3 } as const
export type PdfDisplay = (typeof PdfDisplay)[keyof typeof PdfDisplay]

/** Bits of the annotation flags. */
export const PdfAnnotationFlag = { Hidden: 2, Print: 4, NoView: 32, Locked: 128 } as const

/** Bits of the flags of a field. */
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
  /** A combo box takes other texts than its options. */
  Edit: 262_144,
  FileSelect: 1_048_576,
  MultiSelect: 2_097_152,
  DoNotSpellCheck: 4_194_304,
  DoNotScroll: 8_388_608,
  /** Each character stands in a cell of its own. */
  Comb: 16_777_216,
  /** Radio buttons of the same name go on and off together. */
  RadiosInUnison: 33_554_432,
  /** What is chosen counts at once, not when the field is left. */
  CommitOnSelChange: 67_108_864,
} as const

/** The keys of an appearance dictionary. */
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

/** Whether an answer stands below the other, or belongs to the same group. */
export const PdfReplyType = { Reply: 0, Group: 1 } as const
export type PdfReplyType = (typeof PdfReplyType)[keyof typeof PdfReplyType]

export const PdfAlignment = { Left: 0, Center: 1, Right: 2, Justify: 3 } as const
export type PdfAlignment = (typeof PdfAlignment)[keyof typeof PdfAlignment]

/** What sets off the actions of a field, in the order of its trigger set. */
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

/** How a place in the document is shown, in the order of the PDF standard. */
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

/** What a push button shows, and how. */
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

/** How a button looks while it is pressed. */
export const PdfHighlight = { None: 0, Invert: 1, Outline: 2, Push: 3 } as const
export type PdfHighlight = (typeof PdfHighlight)[keyof typeof PdfHighlight]

export const PdfCheckStyle = { Check: 0, Cross: 1, Diamond: 2, Circle: 3, Star: 4, Square: 5 } as const
export type PdfCheckStyle = (typeof PdfCheckStyle)[keyof typeof PdfCheckStyle]

/** What `loadFromData` and `loadFromDataWithPassword` answer. */
export const PdfOpenResult = { Opened: 0, Failed: 1, NeedsPassword: 4 } as const

/** Only files of this kind have fields and annotations. */
export const pdfFileKind = 0
