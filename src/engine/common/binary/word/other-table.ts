/** The theme and the pictures of a text document. */
import { recordsOf } from '../../base/records/forms'
import { string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { loaderOf, mediaOf, writerOf } from './drawing-objects'
import { KeptRecords } from './kept-records'
import type { DocyReadState } from './read-state'
import type { DocySaveContext } from './save-context'

const OtherRecord = { MediaList: 0, Theme: 3 } as const
const mediaItem = 1

const mediaList = recordsOf(mediaItem, string)

/** Whatever else stands there. */
const kept = new KeptRecords()

/** To be read before everything that has colours or pictures. */
export function readOtherTable(state: DocyReadState): void {
  const { document, stream, reader } = state
  let readTheme: (() => void) | undefined
  reader.readRecords(stream.left, (type, length) => {
    if (type === OtherRecord.MediaList) {
      // Each list counts from the beginning.
      mediaList.read(stream, length)?.forEach((address, index) => mediaOf(document).add(index + 1, address))
    } else if (type === OtherRecord.Theme) {
      const start = stream.pos
      readTheme = () => {
        stream.seek(start)
        const props = loaderOf(state).readTheme(stream, length)
        if (props) document.theme.props = props.share()
      }
    } else return kept.keep(document, stream, type, length)
    return ReadResult.ReadOk
  })
  // Its pictures may stand in a list that follows it.
  readTheme?.()
}

/** To be written when all drawings are. */
export function writeOtherTable(context: DocySaveContext): void {
  const { document, stream, writer } = context
  const drawings = writerOf(context)
  writer.writeItem(OtherRecord.Theme, () => drawings.writeTheme(stream, document.theme))
  const addresses = drawings.end()
  const last = Math.max(0, ...addresses.keys())
  if (last > 0) {
    const places = Array.from({ length: last }, (_, index) => addresses.get(index + 1) ?? '')
    writer.writeItem(OtherRecord.MediaList, () => mediaList.write(stream, places))
  }
  kept.write(document, writer)
}
