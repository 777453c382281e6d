import { recordedFields } from '../../common/base/records/recorded-fields'
import {
  bool,
  double,
  enumeration,
  int32,
  later,
  list,
  nested,
  part,
  record,
  string,
  type AnyRecord,
} from '../../common/base/records/records'
import { propsAccessor } from '../../common/drawing/format/format-object-base'
import {
  PdfAlignment,
  PdfAnnotationType,
  PdfBorderEffect,
  PdfBorderStyle,
  PdfDisplay,
  PdfLineEnding,
} from '../module/pdf-codes'
import type { CPdfAnnotation } from './annotation'
import { AnnotationDFH } from './annotation-dfh'

/** A run of formatted text. */
export class PdfRichTextSegment extends record({
  alignment: enumeration(PdfAlignment),
  bold: bool,
  italic: bool,
  strikethrough: bool,
  underlined: bool,
  /** 0 for superscript, a negative number for subscript, undefined for normal text. */
  vertical: double,
  /** Name of a system font. */
  actual: string,
  /** Name of a font inside the file. */
  name: string,
  /** Font size in points. */
  size: double,
  color: list(double),
  /** Text of the run. The last run of a paragraph ends with "\r". */
  text: string,
}) {}

/** Text that a user has written about a place on the page. Replies have the same type. */
export class CPdfComment extends record({
  text: string,
  /** Local time at which the comment was written, in ms since 1970, as decimal text. */
  time: string,
  /** Time at which the comment was written, in ms since 1970 UTC, as decimal text. */
  utcTime: string,
  userId: string,
  userName: string,
  quoteText: string,
  /** Name by which other programs identify the comment. */
  guid: string,
  solved: bool.default(false),
  document: bool.default(false),
  replies: list(later((): AnyRecord => CPdfComment)),
  /** Time at which the comment was created, in ms since 1970 UTC. */
  created: double,
  subject: string,
  /** Number of the annotation's object in the file. Undefined for a new annotation. */
  objectNumber: int32,
  /** Object numbers of the replies that only change the state of the comment. */
  stateNumbers: list(int32),
}) {
  declare replies: readonly Readonly<CPdfComment>[] | undefined
}

export class CPdfBorder extends record({
  style: enumeration(PdfBorderStyle).default(PdfBorderStyle.Solid),
  /** Line width in points. */
  width: double.default(1),
  /** Alternating lengths of dashes and gaps, in points. */
  dashes: list(double),
}) {}

export class CPdfBorderEffect extends record({
  style: enumeration(PdfBorderEffect).default(PdfBorderEffect.None),
  intensity: double.default(0),
}) {}

/**
 * Fields of all kinds of annotations, in one table because unset fields cost nothing.
 * Lengths are in points of the unrotated page, with y downwards. Colours have the form of `pdf-colors`.
 */
export class CPdfAnnotationProps extends record({
  type: enumeration(PdfAnnotationType),
  /** Left, top, right and bottom edge. */
  rect: list(double),
  display: enumeration(PdfDisplay).default(PdfDisplay.Visible),
  /** Flags from the file, except for those that `display` represents. */
  flags: int32.default(0),
  comment: part(CPdfComment),
  strokeColor: list(double),
  interiorColor: list(double),
  opacity: double.default(1),
  border: nested(CPdfBorder),
  borderEffect: nested(CPdfBorderEffect),
  richContents: list(nested(PdfRichTextSegment)),
  /** Purpose of the annotation, with its name in the file. */
  intent: string,

  /**
   * Marked text, with a quadrilateral for each piece.
   * Its corners are in the order upper left, upper right, lower left, lower right.
   */
  quads: list(list(double)),
  /** Index of a note's icon in `noteIcons`. */
  icon: int32,

  /** Ends of a line or corners of a polygon, as alternating x and y. */
  points: list(double),
  inkPaths: list(list(double)),
  startEnding: enumeration(PdfLineEnding),
  endEnding: enumeration(PdfLineEnding),
  /** Distance from the points of a line to the line itself. */
  leaderLength: double,
  /** Length by which the leader lines extend beyond the line. */
  leaderExtension: double,
  /** Distance from the points to the beginning of the leader lines. */
  leaderOffset: double,
  isCaptionShown: bool.default(false),
  /** Whether the caption is above the line instead of on it. */
  isCaptionAbove: bool.default(false),
  captionOffset: list(double),

  /**
   * Corners of a rotated stamp's picture inside its rectangle (see `cornersOfStamp`). Undefined for an upright stamp.
   */
  innerQuad: list(double),
  /** Distances from the rectangle to the drawing inside it: left, top, right, bottom. */
  differences: list(double),
  /** Line of a callout: the point that it refers to, sometimes a bend, and its end at the box. */
  callout: list(double),
  justification: enumeration(PdfAlignment),
  /** Anticlockwise rotation of the text, in degrees. */
  rotation: int32,
  defaultStyle: string,
  defaultAppearance: string,

  /** Set when a redaction mark has been applied. */
  redactionId: string,
}) {}

const changed = (annotation: CPdfAnnotation): void => annotation.onChanged()

/** Setters for the fields of annotations. They record each change for undo. */
export const annotationFields = recordedFields(CPdfAnnotationProps, propsAccessor(changed), {
  rect: AnnotationDFH.Rect,
  display: AnnotationDFH.Display,
  flags: AnnotationDFH.Flags,
  comment: AnnotationDFH.Comment,
  strokeColor: AnnotationDFH.StrokeColor,
  interiorColor: AnnotationDFH.InteriorColor,
  opacity: AnnotationDFH.Opacity,
  border: AnnotationDFH.Border,
  borderEffect: AnnotationDFH.BorderEffect,
  richContents: AnnotationDFH.RichContents,
  quads: AnnotationDFH.Quads,
  icon: AnnotationDFH.Icon,
  points: AnnotationDFH.Points,
  inkPaths: AnnotationDFH.InkPaths,
  startEnding: AnnotationDFH.StartEnding,
  endEnding: AnnotationDFH.EndEnding,
  innerQuad: AnnotationDFH.InnerQuad,
  differences: AnnotationDFH.Differences,
  callout: AnnotationDFH.Callout,
  justification: AnnotationDFH.Justification,
  rotation: AnnotationDFH.Rotation,
  redactionId: AnnotationDFH.RedactionId,
})
