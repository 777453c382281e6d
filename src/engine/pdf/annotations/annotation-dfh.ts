/** Numbers from 15,550 to 15,699 for annotations of PDF files (see `ZylDFH`). */
export const AnnotationDFH = {
  Annotation: 15550,

  Rect: 15560,
  Display: 15561,
  Flags: 15562,
  Comment: 15563,
  StrokeColor: 15564,
  InteriorColor: 15565,
  Opacity: 15566,
  Border: 15567,
  BorderEffect: 15568,
  RichContents: 15569,
  Quads: 15571,
  Icon: 15572,
  Points: 15573,
  InkPaths: 15574,
  StartEnding: 15575,
  EndEnding: 15576,
  InnerQuad: 15583,
  Differences: 15584,
  Callout: 15585,
  Justification: 15586,
  Rotation: 15587,
  RedactionId: 15590,
} as const

/** Numbers of the undo steps that commands on annotations record. */
export const AnnotationAction = {
  AddMarkup: 15650,
  AddNote: 15651,
  ChangeComment: 15652,
  Remove: 15653,
  Move: 15654,
  AddRedaction: 15656,
  ApplyRedaction: 15657,
  Paste: 15658,
} as const
