import { MemoryStream } from '../../common/base/memory-stream'
import { imageLoader } from '../../common/images/image-loader'
import { CPdfAnnotationProps, CPdfComment } from '../annotations/annotation-props'
import { writeAnnotationRecord } from '../annotations/annotation-record'
import { packAppearance } from '../annotations/annotation-saving'
import { fileAnnotationsOf } from '../annotations/file-annotations'
import type { ChangedObjects } from '../document/page-object'
import type { CPdfDocument } from '../document/pdf-document'
import { PdfAnnotationType } from '../module/pdf-codes'
import { CPdfDrawing } from './page-drawing'
import { storeDrawing } from './stored-drawing'

/**
 * Returns the changed drawings for saving. Each becomes a stamp with a picture for other programs, and with the drawing
 * itself, which is read when the file is opened here.
 */
export async function writeChangedDrawings(document: CPdfDocument): Promise<ChangedObjects> {
  const records: Uint8Array<ArrayBuffer>[] = []
  const keptNumbers = new Set<number>()
  const levels = new Map<number, number>()
  let isReordered = false
  let added = 0
  for (const page of document.pages) {
    for (const object of page.objects.drawings) {
      if (!(object instanceof CPdfDrawing) || !object.drawing) continue
      const { source, drawing, bounds } = object
      const i = source?.objectNumber ?? firstNewNumber - added++
      if (source) keptNumbers.add(i)
      levels.set(i, object.level)
      isReordered ||= source !== undefined && source.level !== object.level
      if (source && !object.isChanged) continue
      const stored = storeDrawing(drawing, document)
      if (source?.stored === stored) continue
      const { left, top, right, bottom } = bounds
      const stream = new MemoryStream()
      const props = new CPdfAnnotationProps({
        type: PdfAnnotationType.Stamp,
        rect: [left, top, right, bottom],
        comment: new CPdfComment({ objectNumber: source?.objectNumber }).share(),
      }).share()
      writeAnnotationRecord(stream, { type: PdfAnnotationType.Stamp, page: page.index, AP: { i }, props, stored })
      let appearance = new Uint8Array()
      const draw = (): void => {
        appearance = packAppearance(bounds, writer => drawing.draw(writer))
      }
      // The pictures of a drawing from the file are only loaded once it has changed.
      if (imageLoader.isLacking(draw)) {
        await imageLoader.pending
        draw()
      }
      stream.writeInt32(appearance.length)
      stream.writeBytes(appearance)
      records.push(stream.getData())
    }
  }
  const pageCount = document.file?.module.getPages().length ?? 0
  const known = [...fileAnnotationsOf(document).drawings]
  const removed = known.flatMap(([number, page]) => (page < pageCount && !keptNumbers.has(number) ? number : []))
  return { records, removed, levels, isReordered }
}

/**
 * Temporary object number of the first new drawing. The following ones are lower. New annotations have higher numbers.
 */
const firstNewNumber = -1_000_000
