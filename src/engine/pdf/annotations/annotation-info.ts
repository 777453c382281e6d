import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfAnnotationProps } from './annotation-props'

/** One annotation as a file or a record tells of it. */
export interface AnnotationInfo {
  readonly type: PdfAnnotationType
  readonly page: number
  /** `i` is the number by which others name it; below 0 for what no file has yet. */
  readonly AP: { readonly i: number }
  /** Of the annotation that this one answers. */
  readonly RefTo?: number | undefined
  /** Of the window in which other programs show its text. */
  readonly Popup?: number | undefined
  /** The file says how it looks. */
  readonly hasPicture?: boolean | undefined
  /** The answer only says in which state the other one is. */
  readonly StateModel?: string | undefined
  readonly State?: string | undefined
  readonly props: Readonly<CPdfAnnotationProps>
  /** The drawing that the stamp stands for, in the engine's own form. */
  readonly stored?: string | undefined
}

/** Of the type that notes have: all others answer nothing, though they may belong together. */
export const isAnswer = ({ type, RefTo }: AnnotationInfo): boolean =>
  type === PdfAnnotationType.Text && RefTo !== undefined

export const stateModels = { review: 'Review', skipped: 'Marked' } as const
export const reviewStates = { solved: 'Completed', open: 'None' } as const
