/** Finds the objects that a redaction removes: those under its marks, and notes beside them that repeat a word. */
import { CPdfAnnotation } from '../annotations/annotation'
import { fileAnnotationsOf } from '../annotations/file-annotations'
import { plainTextOf } from '../annotations/rich-contents'
import { PdfAnnotationType } from '../module/pdf-codes'
import { hits, isNear, quadOfRect, quadsOverlap } from '../module/redaction/mark-hits'
import type { PdfPageObject } from './page-object'

type Quad = readonly number[]

/**
 * Whether an object is under one of the marks. It is removed then, because it can contain the same words. Redaction
 * marks stay, to show where something was or will be removed.
 */
export function isCovered(object: PdfPageObject, marks: readonly Quad[]): boolean {
  if (object instanceof CPdfAnnotation && object.type === PdfAnnotationType.Redact) return false
  const isUnder = object.layer === 'fields' || object.marksText ? hits : quadsOverlap
  return marks.some(mark => areasOf(object).some(area => isUnder(mark, area)))
}

/**
 * Returns the pieces of text that an object marks, or else its rectangle. That of a note counts too, because its icon is
 * beside it on rotated pages.
 */
function areasOf(object: PdfPageObject): readonly Quad[] {
  if (!(object instanceof CPdfAnnotation)) return [quadOfRect(object.bounds)]
  const { quads = [] } = object.props
  return quads.length > 0 ? quads : [object.bounds, object.rect].map(quadOfRect)
}

/**
 * Whether an object is a note or marks text, in the same line as a redaction mark or in the next one, and one of its
 * texts has a secret word.
 */
export function tellsSecret(
  object: PdfPageObject,
  marks: readonly Quad[],
  isSecret: (text: string) => boolean,
): boolean {
  if (!(object instanceof CPdfAnnotation)) return false
  if (!object.props.quads && object.type !== PdfAnnotationType.Text) return false
  const texts = textsOf(object)
  const isBeside = (): boolean => marks.some(mark => areasOf(object).some(area => isNear(mark, area)))
  return texts.length > 0 && isBeside() && texts.some(isSecret)
}

/**
 * Returns the texts of an annotation and its replies: the plain and the formatted ones, which can differ, and the
 * subjects.
 */
function textsOf({ page, props }: CPdfAnnotation): readonly string[] {
  const { comment, richContents = [] } = props
  const { replies = [] } = comment
  const inFile = page?.document && fileAnnotationsOf(page.document)
  const formatted = replies.map(({ objectNumber, text }) => {
    const known = inFile?.get(objectNumber)?.props
    // A changed reply is saved without its formatted text.
    return (known?.comment.text === text && known?.richContents) || []
  })
  return [
    ...[comment, ...replies].flatMap(({ text, subject }) => [text ?? '', subject ?? '']),
    ...[richContents, ...formatted].map(plainTextOf),
  ].filter(Boolean)
}
