import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfDocument } from '../document/pdf-document'
import { isAnswer, type AnnotationInfo } from './annotation-info'

/** What the opened file has of annotations, by their numbers: what changes is compared with it. */
class FileAnnotations {
  /** The pages of those that are drawings here, by their numbers. */
  readonly drawings = new Map<number, number>()
  private readonly infos = new Map<number, AnnotationInfo>()

  add(infos: readonly AnnotationInfo[]): void {
    for (const info of infos) this.infos.set(info.AP.i, info)
  }

  /** Pages from there on were taken back and never return: others come, whose objects can have the same numbers. */
  forgetPages(first: number): void {
    for (const [number, { page }] of this.infos) if (page >= first) this.infos.delete(number)
    for (const [number, page] of this.drawings) if (page >= first) this.drawings.delete(number)
  }

  get(objectNumber: number | undefined): AnnotationInfo | undefined {
    return objectNumber === undefined ? undefined : this.infos.get(objectNumber)
  }

  /** All but these, with the windows in which other programs show their texts. Undo can take away the last pages of the file. */
  without(kept: ReadonlySet<number>, pageCount = Infinity): readonly number[] {
    const gone = [...this.infos.values()].filter(
      info => info.type !== PdfAnnotationType.Popup && info.page < pageCount && !this.stays(info, kept),
    )
    return gone.flatMap(({ AP, Popup }) => (Popup === undefined ? [AP.i] : [AP.i, Popup]))
  }

  /** What others have said of the state of an annotation goes only with that. */
  private stays(info: AnnotationInfo, kept: ReadonlySet<number>): boolean {
    if (kept.has(info.AP.i)) return true
    const subject = isAnswer(info) && info.StateModel !== undefined ? this.get(info.RefTo) : undefined
    return subject !== undefined && this.stays(subject, kept)
  }
}

const known = new WeakMap<CPdfDocument, FileAnnotations>()

export function fileAnnotationsOf(document: CPdfDocument): FileAnnotations {
  const found = known.get(document) ?? new FileAnnotations()
  known.set(document, found)
  return found
}
