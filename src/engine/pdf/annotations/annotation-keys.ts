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
  readonly holder: 'own' | 'comment'
  readonly field: string
  /** Bit that announces the field in records, or 0 if the field is always there. */
  readonly flag: number
  readonly form: ValueForm
  /** Key in files. Missing if files have no key for the field. */
  readonly key?: string | undefined
}

const own = (flag: number, field: OwnField, form: ValueForm, key?: string): AnnotationKey => ({
  ...{ holder: 'own', field, flag, form, key },
})
const comment = (flag: number, field: CommentField, form: ValueForm, key?: string): AnnotationKey => ({
  ...{ holder: 'comment', field, flag, form, key },
})

const { Text, FreeText, Line, Square, Circle, Polygon, PolyLine } = PdfAnnotationType
const { Highlight, Underline, Squiggly, StrikeOut, Stamp, Caret, Ink, Redact } = PdfAnnotationType

/** Whether the first colour in a file is the background colour of these annotations. */
const hasGround = (type: PdfAnnotationType): boolean => type === Text || type === FreeText

/** Returns the fields that all annotations have, in the order of records. */
export function commonKeys(type: PdfAnnotationType): readonly AnnotationKey[] {
  return [
    comment(1, 'guid', 'text', 'NM'),
    comment(2, 'text', 'text', 'Contents'),
    own(4, 'borderEffect', 'borderEffect', 'BE'),
    own(8, 'strokeColor', 'numbers', hasGround(type) ? undefined : 'C'),
    own(16, 'border', 'border', 'BS'),
    comment(32, 'utcTime', 'date', 'M'),
    comment(128, 'userId', 'text'),
  ]
}

/** Fields of annotations that users write, in the order of records. */
export const markupKeys: readonly AnnotationKey[] = [
  comment(2, 'userName', 'text', 'T'),
  own(4, 'opacity', 'number', 'CA'),
  own(8, 'richContents', 'richText', 'RC'),
  comment(16, 'created', 'date', 'CreationDate'),
  comment(128, 'subject', 'text', 'Subj'),
]

const quads = [own(1 << 15, 'quads', 'pointLists', 'QuadPoints')]
const closed = [own(1 << 15, 'differences', 'margins', 'RD'), own(1 << 16, 'interiorColor', 'numbers', 'IC')]
const corners = [
  own(0, 'points', 'points', 'Vertices'),
  own(1 << 15, 'startEnding', 'ending', 'LE'),
  own(1 << 16, 'interiorColor', 'numbers', 'IC'),
  own(1 << 17, 'endEnding', 'secondEnding', 'LE'),
  own(1 << 20, 'intent', 'name', 'IT'),
]

const kindKeys = new Map<number, readonly AnnotationKey[]>([
  [Text, [own(1 << 15, 'icon', 'noteIcon', 'Name'), own(1 << 16, 'interiorColor', 'numbers', 'C')]],
  [Highlight, quads],
  [Underline, quads],
  [Squiggly, quads],
  [StrikeOut, quads],
  [Redact, [...quads, own(1 << 16, 'interiorColor', 'numbers', 'IC')]],
  [Square, closed],
  [Circle, closed],
  [Polygon, corners],
  [PolyLine, corners],
  [Ink, [own(1 << 15, 'inkPaths', 'pointLists', 'InkList')]],
  [Caret, [own(1 << 15, 'differences', 'margins', 'RD')]],
  [Stamp, [own(1 << 15, 'innerQuad', 'points')]],
  [
    Line,
    [
      own(0, 'points', 'points', 'L'),
      own(1 << 15, 'startEnding', 'ending', 'LE'),
      own(1 << 15, 'endEnding', 'secondEnding', 'LE'),
      own(1 << 16, 'interiorColor', 'numbers', 'IC'),
      own(1 << 17, 'leaderLength', 'length', 'LL'),
      own(1 << 18, 'leaderExtension', 'length', 'LLE'),
      own(1 << 19, 'isCaptionShown', 'flag', 'Cap'),
      own(1 << 20, 'intent', 'name', 'IT'),
      own(1 << 21, 'leaderOffset', 'number', 'LLO'),
      own(1 << 22, 'isCaptionAbove', 'captionPlace', 'CP'),
      own(1 << 23, 'captionOffset', 'numbers', 'CO'),
    ],
  ],
  [
    FreeText,
    [
      own(0, 'justification', 'alignment', 'Q'),
      own(0, 'rotation', 'turn', 'Rotate'),
      own(1 << 15, 'differences', 'margins', 'RD'),
      own(1 << 16, 'callout', 'points', 'CL'),
      own(1 << 17, 'defaultStyle', 'text', 'DS'),
      own(1 << 18, 'startEnding', 'ending', 'LE'),
      own(1 << 19, 'defaultAppearance', 'text', 'DA'),
      own(1 << 20, 'intent', 'name', 'IT'),
      own(1 << 21, 'interiorColor', 'numbers', 'C'),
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
  readonly own: CPdfAnnotationProps
  readonly comment: CPdfComment
}

export function draftOf(props: Readonly<CPdfAnnotationProps>): AnnotationDraft {
  return { own: props.copy(), comment: props.comment.copy() }
}

export function propsOf({ own: props, comment: written }: AnnotationDraft): Readonly<CPdfAnnotationProps> {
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
