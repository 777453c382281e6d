/** Payload for copied slides and drawings of presentations, which other documents can paste. */
import type { BinaryStreamReader } from '../base/binary-stream-reader'
import { encodeCountedBase64 } from '../base/counted-base64'
import { createGuid } from '../base/guid'
import { runWithoutHistory } from '../base/history/run-without-history'
import { MemoryStream } from '../base/memory-stream'
import { NeedsCode } from '../base/needs-code'
import { objectRegistry } from '../base/object-registry'
import { onResetEngine } from '../base/reset-engine'
import { readCopiedSlides, writeCopiedSlides } from '../binary/slide/ppty-file'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { keepTextStyle } from '../../slide/model/kept-text-style'
import type { PresentationSelectedContent } from '../../slide/model/commands/copy-selection'
import type { CPresentation } from '../../slide/model/presentation'
import { Slide } from '../../slide/model/slide'
import type { CopyOrigin } from '../../slide/model/slide-links'
import { addDrawing } from '../../slide/model/slide-page'
import { pictureLength } from './drawing-html'
import { readHead, writeHead } from './drawing-payload-head'
import { PayloadPrefix } from './payloads'
import { slidesWithoutDesign } from './slides-without-design'
import { lengthThatFits, smallerPicture } from './smaller-pictures'

/** Data address of an empty picture. */
const noPicture = 'data:,'

/** Random id of the opened web page. Slide ids in a payload are only valid in the web page where it was copied. */
let openedPage: string | undefined
onResetEngine(() => (openedPage = undefined))

/**
 * Returns the payload of copied slides or drawings. Undefined if nothing is selected, or only text, which has its own
 * payload. With `isShort`, pictures are smaller. Without `hasDesign`, slides can only be pasted in the design of another
 * presentation.
 */
export function slidePayload(
  presentation: CPresentation,
  { drawings, slides, size }: Pick<PresentationSelectedContent, 'drawings' | 'slides' | 'size'>,
  { isShort = false, hasDesign = true } = {},
): string | undefined {
  if (drawings.length === 0 && slides.length === 0) return undefined
  const stream = new MemoryStream()
  writeHead(stream, slides.length > 0 ? 'Slides' : 'Drawings', size)
  writeOrigin(stream, presentation, slides)
  const pages = slides.length === 0 ? [pageWith(drawings)] : hasDesign ? slides : slidesWithoutDesign(slides)
  stream.writeBytes((isShort ? writeWithSmallPictures : writeCopiedSlides)(presentation, pages))
  return PayloadPrefix.ppt + encodeCountedBase64(stream.getData())
}

/** Writes slides with pictures that are small enough for the clipboard together with those for other programs. */
function writeWithSmallPictures(presentation: CPresentation, slides: readonly Slide[]): Uint8Array<ArrayBuffer> {
  const ids = new Set<string>()
  const withoutPictures = writeCopiedSlides(presentation, slides, id => {
    ids.add(id)
    return noPicture
  })
  if (ids.size === 0) return withoutPictures
  const longest = lengthThatFits(ids, pictureLength(2))
  return writeCopiedSlides(presentation, slides, id => smallerPicture(id, longest))
}

/** Returns a slide without a layout that contains the copied drawings. */
function pageWith(drawings: PresentationSelectedContent['drawings']): Slide {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const page = new Slide()
      for (const drawing of drawings) addDrawing(page, drawing)
      return page
    }),
  )
}

/** A temporary presentation with the pasted content. The caller copies what it needs from it. */
export interface PastedSlides {
  readonly presentation: CPresentation
  /** Whether only drawings were copied. They are on the single slide of the presentation. */
  readonly isOfDrawings: boolean
  readonly origin: CopyOrigin
}

/** Reads copied slides or drawings. Returns undefined if the payload contains something else or is damaged. */
export function readSlides(payload: string): PastedSlides | undefined {
  for (const content of ['Slides', 'Drawings'] as const) {
    const stream = readHead(payload, content)
    if (!stream) continue
    try {
      const origin = readOrigin(stream)
      if (stream.damaged) return undefined
      const presentation = readCopiedSlides(stream.readBytes(stream.bytesLeft))
      return { presentation, isOfDrawings: content === 'Drawings', origin }
    } catch (cause) {
      if (cause instanceof NeedsCode) throw cause
      return undefined
    }
  }
  return undefined
}

/**
 * Returns copied drawings with the text style of their presentation, for other kinds of documents. Returns undefined
 * for whole slides and other payloads.
 */
export function readSlideDrawings(payload: string): readonly GraphicObjectBase[] | undefined {
  const { presentation, isOfDrawings } = readSlides(payload) ?? {}
  if (!presentation || !isOfDrawings) return undefined
  const drawings = presentation.slides[0]?.drawings ?? []
  keepTextStyle(drawings, presentation.props.defaultTextStyle)
  return drawings
}

/**
 * Byte before the origin of the content. Payloads of earlier versions have no origin. There, the next byte is the
 * number of tables, which is never 0.
 */
const originMark = 0

function writeOrigin(stream: MemoryStream, { slides }: CPresentation, copied: readonly Slide[]): void {
  stream.writeByte(originMark)
  stream.writeString((openedPage ??= createGuid()))
  stream.writeInt32(slides.length)
  for (const { id } of slides) stream.writeString(id)
  stream.writeInt32(copied.length)
  for (const { index } of copied) stream.writeInt32(index)
}

function readOrigin(stream: BinaryStreamReader): CopyOrigin {
  const start = stream.pos
  if (stream.readByte() !== originMark) {
    stream.seek(start)
    return { indexes: [], slideIds: [] }
  }
  const isFromHere = stream.readString() === openedPage
  const slideIds = Array.from({ length: stream.available(stream.readUInt32()) }, () => stream.readString())
  const indexes = Array.from({ length: stream.available(stream.readUInt32()) }, () => stream.readInt32())
  return { indexes, slideIds: isFromHere ? slideIds : [] }
}
