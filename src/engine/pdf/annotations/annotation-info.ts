import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfAnnotationProps } from './annotation-props'

/** Annotation as a file or a record describes it. */
export interface AnnotationInfo {
  readonly type: PdfAnnotationType
  readonly page: number
  /**
   * `i` is the number by which other annotations refer to this one. In records for saving, it is negative if the
   * annotation isn't in the file yet.
   */
  readonly AP: { readonly i: number }
  /** Number of the annotation to which this one replies. */
  readonly RefTo?: number | undefined
  /** Number of the window in which other programs show the annotation's text. */
  readonly Popup?: number | undefined
  /** Whether the file has a picture of the annotation. */
  readonly hasPicture?: boolean | undefined
  /** Set for a reply that only changes the state of the other annotation. */
  readonly StateModel?: string | undefined
  /** New state of the other annotation, such as one of `reviewStates`. */
  readonly State?: string | undefined
  readonly props: Readonly<CPdfAnnotationProps>
  /** Drawing that the stamp represents, in the engine's own format. */
  readonly stored?: string | undefined
}

/** Whether the annotation is a reply. Only notes can be replies, though other annotations can belong together. */
export const isAnswer = ({ type, RefTo }: AnnotationInfo): boolean =>
  type === PdfAnnotationType.Text && RefTo !== undefined

export const stateModels = { review: 'Review', marked: 'Marked' } as const
export const reviewStates = { solved: 'Completed', open: 'None' } as const
