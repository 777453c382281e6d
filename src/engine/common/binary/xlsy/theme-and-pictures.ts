/**
 * Records of a workbook's theme and of the pictures in drawings. All drawings of a payload share one reader or writer.
 */
import { MemoryStream } from '../../base/memory-stream'
import { DrawingContentLoader } from '../drawing/content-loader'
import { DrawingContentWriter } from '../drawing/content-writer'
import { mediaOf } from '../drawing/document-media'
import { readPictureList, writePictureList } from '../drawing/picture-list'
import type { XlsyOpenContext } from './open-context'
import { otherRecords } from './record-kinds'
import { OtherRecord } from './record-numbers'
import type { XlsySaveContext } from './save-context'

const loaders = new WeakMap<XlsyOpenContext, DrawingContentLoader>()
const writers = new WeakMap<XlsySaveContext, DrawingContentWriter>()

/** Returns the reader for all drawings of one payload. */
export function loaderOf(context: XlsyOpenContext): DrawingContentLoader {
  const known = loaders.get(context)
  if (known) return known
  const loader = new DrawingContentLoader({ media: mediaOf(context.workbook) })
  context.whenSheetsAreRead(() => loader.end())
  loaders.set(context, loader)
  return loader
}

/** Returns the writer for all drawings of one payload. */
export function writerOf(context: XlsySaveContext): DrawingContentWriter {
  const known = writers.get(context)
  if (known) return known
  const { workbook, selection } = context
  const writer = new DrawingContentWriter({
    mode: selection ? 'clipboard' : 'file',
    media: mediaOf(workbook),
  })
  writers.set(context, writer)
  return writer
}

otherRecords.register(OtherRecord.ImageMap, {
  write({ theme }, context) {
    const writer = writerOf(context)
    // The theme is written after the picture list, but the list must contain its pictures too.
    writer.writeTheme(new MemoryStream(), theme)
    writePictureList(context.stream, writer.end())
  },
  read(workbook, { stream }) {
    readPictureList(stream, mediaOf(workbook))
  },
})

otherRecords.register(OtherRecord.Theme, {
  write({ theme }, context) {
    writerOf(context).writeTheme(context.stream, theme)
  },
  read({ theme }, context) {
    const { stream } = context
    const props = loaderOf(context).readTheme(stream, stream.bytesLeft)
    if (props) theme.props = props.share()
  },
})
