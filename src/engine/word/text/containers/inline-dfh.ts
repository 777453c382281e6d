/**
 * Numbers from 5,500 to 5,999 in the history: changes to everything in paragraphs except runs, and the classes of these
 * objects (see `ZylDFH`).
 */
export const InlineDFH = {
  ContainerAddItems: 5500,
  ContainerRemoveItems: 5501,

  Hyperlink: 5510,
  HyperlinkTarget: 5511,
  HyperlinkAnchor: 5512,
  HyperlinkTooltip: 5513,

  SimpleField: 5520,
  SimpleFieldInstruction: 5521,

  Bookmark: 5530,
  BookmarkName: 5531,
  BookmarkId: 5532,
  CommentMark: 5533,
  CommentMarkId: 5534,
  MoveMark: 5535,

  Drawing: 5600,
  DrawingGraphic: 5601,
  DrawingExtent: 5602,
  DrawingWrapPolygon: 5603,
  DrawingRelativeHeight: 5604,
  DrawingDocPr: 5605,
  /** First of the numbers for the position of a drawing and the way text wraps around it. */
  DrawingProps: 5610,
} as const
