/** Copied slides and drawings of presentations, as other documents take them. */
import { encodeCountedBase64 } from '../base/counted-base64'
import { runWithoutHistory } from '../base/history/run-without-history'
import { MemoryStream } from '../base/memory-stream'
import { NeedsCode } from '../base/needs-code'
import { objectRegistry } from '../base/object-registry'
import { readCopiedSlides, writeCopiedSlides } from '../binary/slide/ppty-file'
import type { PresentationSelectedContent } from '../../slide/model/commands/copy-selection'
import type { CPresentation } from '../../slide/model/presentation'
import { Slide } from '../../slide/model/slide'
import { addDrawing } from '../../slide/model/slide-page'
import { readHead, writeHead } from './drawing-payload-head'
import { PayloadPrefix } from './payloads'

/** Undefined for text, which has a payload of its own, and when nothing is selected. */
export function slidePayload(
  presentation: CPresentation,
  { drawings, slides, size }: PresentationSelectedContent,
): string | undefined {
  if (drawings.length === 0 && slides.length === 0) return undefined
  const stream = new MemoryStream()
  writeHead(stream, slides.length > 0 ? 'Slides' : 'Drawings', size)
  stream.writeBytes(writeCopiedSlides(presentation, slides.length > 0 ? slides : [pageWith(drawings)]))
  return PayloadPrefix.ppt + encodeCountedBase64(stream.getData())
}

/** Drawings travel on a slide that follows no layout. */
function pageWith(drawings: PresentationSelectedContent['drawings']): Slide {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const page = new Slide()
      for (const drawing of drawings) addDrawing(page, drawing)
      return page
    }),
  )
}

/** A small presentation that nobody else knows: whoever pastes copies what he needs. */
export interface PastedSlides {
  readonly presentation: CPresentation
  /** Only the drawings on its one slide were copied. */
  readonly isOfDrawings: boolean
}

/** Undefined for other payloads, and for one that is damaged. */
export function readSlides(payload: string): PastedSlides | undefined {
  for (const content of ['Slides', 'Drawings'] as const) {
    const stream = readHead(payload, content)
    if (!stream) continue
    try {
      return { presentation: readCopiedSlides(stream.readBytes(stream.left)), isOfDrawings: content === 'Drawings' }
    } catch (cause) {
      if (cause instanceof NeedsCode) throw cause
      return undefined
    }
  }
  return undefined
}
