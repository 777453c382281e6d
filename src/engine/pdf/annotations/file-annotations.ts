import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfDocument } from '../document/pdf-document'
import type { AnnotationInfo } from './annotation-info'

/** What the opened file has of annotations, by their numbers: what changes is compared with it. */
class FileAnnotations {
  /** The pages of those that are drawings here, by their numbers. */
  readonly drawings = new Map<number, number>()
  private readonly infos = new Map<number, AnnotationInfo>()

  add(infos: readonly AnnotationInfo[]): void {
    for (const info of infos) this.infos.set(info.AP.i, info)
  }

  get(objectNumber: number | undefined): AnnotationInfo | undefined {
    return objectNumber === undefined ? undefined : this.infos.get(objectNumber)
  }

  /** All but these, with the windows in which other programs show their texts. Undo can take away the last pages of the file. */
  without(kept: ReadonlySet<number>, pageCount = Infinity): readonly number[] {
    const gone = [...this.infos.values()].filter(
      ({ AP, type, page }) => type !== PdfAnnotationType.Popup && !kept.has(AP.i) && page < pageCount,
    )
    return gone.flatMap(({ AP, Popup }) => (Popup === undefined ? [AP.i] : [AP.i, Popup]))
  }
}

const known = new WeakMap<CPdfDocument, FileAnnotations>()

export function fileAnnotationsOf(document: CPdfDocument): FileAnnotations {
  const found = known.get(document) ?? new FileAnnotations()
  known.set(document, found)
  return found
}
