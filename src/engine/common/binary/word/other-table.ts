/** Writes and reads the theme and the pictures of a text document. */
import { recordsOf } from '../../base/records/forms'
import { string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { mediaOf } from '../drawing/document-media'
import { loaderOf, writerOf } from './drawing-objects'
import { KeptRecords } from './kept-records'
import type { DocyReadState } from './read-state'
import type { DocySaveContext } from './save-context'

const OtherRecord = { MediaList: 0, Theme: 3 } as const
const mediaItem = 1

const mediaList = recordsOf(mediaItem, string)

/** Unknown records of the table. */
const unknownRecords = new KeptRecords()

/** Reads the theme and the pictures. Must be called before anything with colours or pictures is read. */
export function readOtherTable(state: DocyReadState): void {
  const { document, stream, reader } = state
  let readTheme: (() => void) | undefined
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type === OtherRecord.MediaList) {
      // The pictures of each list are numbered from 1.
      mediaList.read(stream, length)?.forEach((address, index) => mediaOf(document).add(index + 1, address))
    } else if (type === OtherRecord.Theme) {
      const start = stream.pos
      readTheme = () => {
        stream.seek(start)
        const props = loaderOf(state).readTheme(stream, length)
        if (props) document.theme.props = props.share()
      }
    } else return unknownRecords.keep(document, stream, type, length)
    return ReadResult.ReadOk
  })
  // The theme is read last, because its pictures can be in a list after it.
  readTheme?.()
}

/** Writes the theme and the pictures. Must be called when all drawings are written. */
export function writeOtherTable(context: DocySaveContext): void {
  const { document, stream, writer } = context
  const drawings = writerOf(context)
  writer.writeItem(OtherRecord.Theme, () => drawings.writeTheme(stream, document.theme))
  const addresses = drawings.end()
  const last = Math.max(0, ...addresses.keys())
  if (last > 0) {
    const addressList = Array.from({ length: last }, (_, index) => addresses.get(index + 1) ?? '')
    writer.writeItem(OtherRecord.MediaList, () => mediaList.write(stream, addressList))
  }
  unknownRecords.write(document, writer)
}
