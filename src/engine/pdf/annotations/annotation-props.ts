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
import { propsPlace } from '../../common/drawing/format/format-object-base'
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
  /** 0 for superscript, below that for subscript, unset for the line itself. */
  vertical: double,
  /** The name of a font of the system. */
  actual: string,
  /** That of a font inside of the file. */
  name: string,
  /** In points. */
  size: double,
  color: list(double),
  /** The last one of a paragraph ends with "\r". */
  text: string,
}) {}

/** What somebody wrote: about a place of the page, or as an answer. Answers are of the same kind. */
export class CPdfComment extends record({
  text: string,
  /** When it was written, in ms since 1970, by the clock of the place. Decimal, as the screens have it. */
  time: string,
  /** The same in UTC. */
  utcTime: string,
  userId: string,
  userName: string,
  quoteText: string,
  /** The name by which other programs know it. */
  guid: string,
  solved: bool.default(false),
  document: bool.default(false),
  replies: list(later((): AnyRecord => CPdfComment)),
  /** In ms since 1970, in UTC. */
  created: double,
  subject: string,
  /** Of the object in the file; unset for what is new. */
  objectNumber: int32,
  /** Of the answer that settles the comment, or opens it again. */
  stateNumber: int32,
}) {
  declare replies: readonly Readonly<CPdfComment>[] | undefined
}

export class CPdfBorder extends record({
  style: enumeration(PdfBorderStyle).default(PdfBorderStyle.Solid),
  /** In points. */
  width: double.default(1),
  /** Dashes and gaps in turn, in points. */
  dashes: list(double),
}) {}

export class CPdfBorderEffect extends record({
  style: enumeration(PdfBorderEffect).default(PdfBorderEffect.None),
  intensity: double.default(0),
}) {}

/**
 * What annotations hold, whatever their kind: one table, since unset rows cost nothing. Lengths are in points of the unturned
 * page, y downwards; colours are those of `pdf-colors`.
 */
export class CPdfAnnotationProps extends record({
  type: enumeration(PdfAnnotationType),
  /** Left, top, right, bottom. */
  rect: list(double),
  display: enumeration(PdfDisplay).default(PdfDisplay.Visible),
  /** The bits of the file that `display` does not stand for. */
  flags: int32.default(0),
  comment: part(CPdfComment),
  strokeColor: list(double),
  interiorColor: list(double),
  opacity: double.default(1),
  border: nested(CPdfBorder),
  borderEffect: nested(CPdfBorderEffect),
  richContents: list(nested(PdfRichTextSegment)),
  /** What the annotation is meant for, as the file names it. */
  intent: string,

  /** Of markup: a quadrilateral for each stretch of text, with its upper left, upper right, lower left and lower right corner. */
  quads: list(list(double)),
  /** Of notes: an index of `noteIcons`. */
  icon: int32,

  /** The ends of a line, or the corners of a polygon: x and y in turn. */
  points: list(double),
  inkPaths: list(list(double)),
  startEnding: enumeration(PdfLineEnding),
  endEnding: enumeration(PdfLineEnding),
  /** From the points of a line to the line itself. */
  leaderLength: double,
  /** So far the leader lines go beyond the line. */
  leaderExtension: double,
  /** So far from the points they begin. */
  leaderOffset: double,
  isCaptionShown: bool.default(false),
  /** Above the line, not on it. */
  isCaptionAbove: bool.default(false),
  captionOffset: list(double),

  /** Of stamps: the corners of the turned picture inside of the rectangle (see `cornersOfStamp`). Unset for an upright one. */
  innerQuad: list(double),
  /** From the rectangle to what is drawn in it: left, top, right, bottom. */
  differences: list(double),
  /** Where a callout points at, perhaps a knee, and where it ends at the box. */
  callout: list(double),
  justification: enumeration(PdfAlignment),
  /** Of the text, in degrees, clockwise. */
  rotation: int32,
  defaultStyle: string,
  defaultAppearance: string,

  /** Unset as long as a redaction mark is not applied. */
  redactionId: string,
}) {}

const changed = (annotation: CPdfAnnotation): void => annotation.onChanged()

/** The recorded setters of annotations. */
export const annotationFields = recordedFields(CPdfAnnotationProps, propsPlace(changed), {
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
