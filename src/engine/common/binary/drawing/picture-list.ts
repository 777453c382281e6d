/** Writes and reads the list of pictures whose data is stored in a workbook or a presentation. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { recordList, recordsOf } from '../../base/records/forms'
import { int32, record, string } from '../../base/records/records'
import type { DocumentMedia } from './document-media'

/**
 * One picture of the list. The reader treats both fields as possibly undefined.
 */
class CImageMapItem extends record({ src: string, id: int32 }) {}
const listEntry = 0
/**
 * Entries have record type 0; inside one, attribute 0 is `src` and attribute 1 is `id`.
 */
const imageMap = recordsOf(listEntry, recordList(CImageMapItem, { src: 0, id: 1 }))

/**
 * Writes one entry per map pair, in insertion order.
 */
export function writePictureList(stream: MemoryStream, pictures: ReadonlyMap<number, string>): void {
  imageMap.write(
    stream,
    Array.from(pictures, ([id, src]) => new CImageMapItem({ src, id })),
  )
}

export function readPictureList(stream: BinaryStreamReader, media: DocumentMedia): void {
  for (const { src, id } of imageMap.read(stream) ?? []) {
    // Compares with undefined so that id 0 still counts.
    if (src !== undefined && id !== undefined) media.add(id, src)
  }
}
