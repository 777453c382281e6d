/** Fields of annotations, with their flags in records and their keys in files. */
import { PdfAnnotationType } from '../module/pdf-codes'
import { isMarkup } from './annotation-kinds'
import { CPdfAnnotationProps, CPdfComment } from './annotation-props'

/** Format of a value in records and files. Lengths and positions are converted to those of the page. */
export type ValueForm =
  | 'text'
  | 'name'
  | 'date'
  | 'number'
  /** Number for which 0 means the same as a missing value. */
  | 'length'
  | 'numbers'
  | 'flag'
  | 'points'
  | 'pointLists'
  | 'margins'
  | 'border'
  | 'borderEffect'
  | 'richText'
  | 'noteIcon'
  | 'alignment'
  | 'turn'
  | 'ending'
  | 'secondEnding'
  | 'captionPlace'

type OwnField = keyof typeof CPdfAnnotationProps.rows
type CommentField = keyof typeof CPdfComment.rows

export interface AnnotationKey {
  /** Whether the field belongs to the annotation itself or to its comment. */
  readonly holder: 'props' | 'comment'
  readonly field: string
  /** Bit that announces the field in records, or 0 if the field is always there. */
  readonly flag: number
  readonly form: ValueForm
  /** Key in files. Missing if files have no key for the field. */
  readonly key?: string | undefined
}

const annotationKey = (flag: number, field: OwnField, form: ValueForm, key?: string): AnnotationKey => ({
  holder: 'props',
  field,
  flag,
  form,
  key,
})
const commentKey = (flag: number, field: CommentField, form: ValueForm, key?: string): AnnotationKey => ({
  holder: 'comment',
  field,
  flag,
  form,
  key,
})

const { Text, FreeText, Line, Square, Circle, Polygon, PolyLine } = PdfAnnotationType
const { Highlight, Underline, Squiggly, StrikeOut, Stamp, Caret, Ink, Redact } = PdfAnnotationType

/** Whether the first colour in a file is the background colour of these annotations. */
const hasGround = (type: PdfAnnotationType): boolean => type === Text || type === FreeText

/** Returns the fields that all annotations have, in the order of records. */
export function commonKeys(type: PdfAnnotationType): readonly AnnotationKey[] {
  return [
    commentKey(1, 'guid', 'text', 'NM'),
    commentKey(2, 'text', 'text', 'Contents'),
    annotationKey(4, 'borderEffect', 'borderEffect', 'BE'),
    annotationKey(8, 'strokeColor', 'numbers', hasGround(type) ? undefined : 'C'),
    annotationKey(16, 'border', 'border', 'BS'),
    commentKey(32, 'utcTime', 'date', 'M'),
    commentKey(128, 'userId', 'text'),
  ]
}

/** Fields of annotations that users write, in the order of records. */
export const markupKeys: readonly AnnotationKey[] = [
  commentKey(2, 'userName', 'text', 'T'),
  annotationKey(4, 'opacity', 'number', 'CA'),
  annotationKey(8, 'richContents', 'richText', 'RC'),
  commentKey(16, 'created', 'date', 'CreationDate'),
  commentKey(128, 'subject', 'text', 'Subj'),
]

const quads = [annotationKey(1 << 15, 'quads', 'pointLists', 'QuadPoints')]
const closed = [
  annotationKey(1 << 15, 'differences', 'margins', 'RD'),
  annotationKey(1 << 16, 'interiorColor', 'numbers', 'IC'),
]
const corners = [
  annotationKey(0, 'points', 'points', 'Vertices'),
  annotationKey(1 << 15, 'startEnding', 'ending', 'LE'),
  annotationKey(1 << 16, 'interiorColor', 'numbers', 'IC'),
  annotationKey(1 << 17, 'endEnding', 'secondEnding', 'LE'),
  annotationKey(1 << 20, 'intent', 'name', 'IT'),
]

const kindKeys = new Map<number, readonly AnnotationKey[]>([
  [Text, [annotationKey(1 << 15, 'icon', 'noteIcon', 'Name'), annotationKey(1 << 16, 'interiorColor', 'numbers', 'C')]],
  [Highlight, quads],
  [Underline, quads],
  [Squiggly, quads],
  [StrikeOut, quads],
  [Redact, [...quads, annotationKey(1 << 16, 'interiorColor', 'numbers', 'IC')]],
  [Square, closed],
  [Circle, closed],
  [Polygon, corners],
  [PolyLine, corners],
  [Ink, [annotationKey(1 << 15, 'inkPaths', 'pointLists', 'InkList')]],
  [Caret, [annotationKey(1 << 15, 'differences', 'margins', 'RD')]],
  [Stamp, [annotationKey(1 << 15, 'innerQuad', 'points')]],
  [
    Line,
    [
      annotationKey(0, 'points', 'points', 'L'),
      annotationKey(1 << 15, 'startEnding', 'ending', 'LE'),
      annotationKey(1 << 15, 'endEnding', 'secondEnding', 'LE'),
      annotationKey(1 << 16, 'interiorColor', 'numbers', 'IC'),
      annotationKey(1 << 17, 'leaderLength', 'length', 'LL'),
      annotationKey(1 << 18, 'leaderExtension', 'length', 'LLE'),
      annotationKey(1 << 19, 'isCaptionShown', 'flag', 'Cap'),
      annotationKey(1 << 20, 'intent', 'name', 'IT'),
      annotationKey(1 << 21, 'leaderOffset', 'number', 'LLO'),
      annotationKey(1 << 22, 'isCaptionAbove', 'captionPlace', 'CP'),
      annotationKey(1 << 23, 'captionOffset', 'numbers', 'CO'),
    ],
  ],
  [
    FreeText,
    [
      annotationKey(0, 'justification', 'alignment', 'Q'),
      annotationKey(0, 'rotation', 'turn', 'Rotate'),
      annotationKey(1 << 15, 'differences', 'margins', 'RD'),
      annotationKey(1 << 16, 'callout', 'points', 'CL'),
      annotationKey(1 << 17, 'defaultStyle', 'text', 'DS'),
      annotationKey(1 << 18, 'startEnding', 'ending', 'LE'),
      annotationKey(1 << 19, 'defaultAppearance', 'text', 'DA'),
      annotationKey(1 << 20, 'intent', 'name', 'IT'),
      annotationKey(1 << 21, 'interiorColor', 'numbers', 'C'),
    ],
  ],
])

export function keysOfKind(type: PdfAnnotationType): readonly AnnotationKey[] {
  return kindKeys.get(type) ?? []
}

/**
 * Returns all fields that files have for this type of annotation.
 * The position, the flags and the reference to another annotation are not included.
 */
export function fileKeys(type: PdfAnnotationType): readonly AnnotationKey[] {
  const keys = [...commonKeys(type), ...(isMarkup(type) ? markupKeys : []), ...keysOfKind(type)]
  return keys.filter(({ key }) => key !== undefined)
}

/** Fields of an annotation that is being read or written. */
export interface AnnotationDraft {
  readonly props: CPdfAnnotationProps
  readonly comment: CPdfComment
}

export function draftOf(props: Readonly<CPdfAnnotationProps>): AnnotationDraft {
  return { props: props.copy(), comment: props.comment.copy() }
}

export function propsOf({ props, comment: written }: AnnotationDraft): Readonly<CPdfAnnotationProps> {
  props.comment = written.share()
  return props.share()
}

/** Returns the value of a field, or undefined if it isn't set. */
export function valueOf(draft: AnnotationDraft, { holder, field }: AnnotationKey): unknown {
  return Reflect.get(draft[holder], field) ?? undefined
}

export function setValue(draft: AnnotationDraft, { holder, field }: AnnotationKey, value: unknown): void {
  if (value !== undefined) Reflect.set(draft[holder], field, value)
}
