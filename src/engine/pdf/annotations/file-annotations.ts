import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfDocument } from '../document/pdf-document'
import { isAnswer, type AnnotationInfo } from './annotation-info'

/** Annotations in the opened file, by their numbers. Saving compares the current ones with them. */
class FileAnnotations {
  /** Page indexes of the annotations that were loaded as drawings, by annotation number. */
  readonly drawings = new Map<number, number>()
  private readonly infos = new Map<number, AnnotationInfo>()

  add(infos: readonly AnnotationInfo[]): void {
    for (const info of infos) this.infos.set(info.AP.i, info)
  }

  /**
   * Removes everything on the page with the index `first` and on all later pages. Undo has removed these pages, and
   * they never return. New pages can have objects with the same numbers.
   */
  forgetPages(first: number): void {
    for (const [number, { page }] of this.infos) if (page >= first) this.infos.delete(number)
    for (const [number, page] of this.drawings) if (page >= first) this.drawings.delete(number)
  }

  get(objectNumber: number | undefined): AnnotationInfo | undefined {
    return objectNumber === undefined ? undefined : this.infos.get(objectNumber)
  }

  /**
   * Returns the numbers of the annotations that are removed if the file keeps those in `keptNumbers`, with the numbers
   * of the windows in which other programs show their texts. Only the first `pageCount` pages count, because undo can
   * remove the last pages of the file.
   */
  without(keptNumbers: ReadonlySet<number>, pageCount = Infinity): readonly number[] {
    const gone = [...this.infos.values()].filter(
      info => info.type !== PdfAnnotationType.Popup && info.page < pageCount && !this.stays(info, keptNumbers),
    )
    return gone.flatMap(({ AP, Popup }) => (Popup === undefined ? [AP.i] : [AP.i, Popup]))
  }

  /** Whether an annotation stays in the file. The state of a reply stays as long as the reply. */
  private stays(info: AnnotationInfo, keptNumbers: ReadonlySet<number>): boolean {
    if (keptNumbers.has(info.AP.i)) return true
    const subject = info.StateModel === undefined ? undefined : this.get(info.RefTo)
    return subject !== undefined && isAnswer(subject) && this.stays(subject, keptNumbers)
  }
}

const known = new WeakMap<CPdfDocument, FileAnnotations>()

export function fileAnnotationsOf(document: CPdfDocument): FileAnnotations {
  const found = known.get(document) ?? new FileAnnotations()
  known.set(document, found)
  return found
}
