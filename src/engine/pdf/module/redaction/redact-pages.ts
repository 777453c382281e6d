/**
 * Removes secret content from a file: letters, pixels, paths, and everything else that contains the same words. Content
 * that is only painted over, or removed by appending changes, could still be read. Quads are in the coordinates of the
 * file, with y upwards.
 *
 * 1. `covered-words` finds the words under the marks.
 * 2. `isolate-pages` removes them from everything beside the visible content: titles, properties, attached files,
 *    annotations, form fields and texts for screen readers. It also rewrites the content of the pages for the next step.
 * 3. `redact-page` removes letters, pixels and paths from the content of each page, and paints the marks.
 * 4. `photos` and `drawn-letters` clean up what the WebAssembly module leaves of pictures and fonts.
 */
import { type MarkedText, markedTextOf, removedTextOf } from './covered-words'
import { forgetLetters } from './drawn-letters'
import { isolatePages } from './isolate-pages'
import { boxesOf } from './mark-boxes'
import { ModulePage } from './module-page'
import { lettersOf } from './page-letters'
import { compressPhotos, type PictureSize } from './photos'
import { redactPage } from './redact-page'
import { textsBelowPictures } from './texts-below-pictures'
import type { Redaction } from '../rendering-module'
import { changedFile, type OpenedModule } from '../changed-file'

/** An open file in which something is blacked out. */
interface OpenedFile extends OpenedModule {
  /** Returns the text of a page. */
  readPlainText(index: number): string
}

/** Removes the content under the marks. Returns the complete file, newly written and without protection. */
export async function redactPages(
  opened: OpenedFile,
  bytes: Uint8Array<ArrayBuffer>,
  password: string,
  redactions: readonly Redaction[],
): Promise<Uint8Array<ArrayBuffer>> {
  const { module } = opened
  const texts: MarkedText[] = []
  let pageCount = 0
  const open = changedFile(opened, bytes, password, file => {
    pageCount = module.FPDF_GetPageCount(file)
    for (const { page, quads, removedTexts = [] } of redactions) {
      const text = withPage(opened, file, page, loaded => {
        const hidden = textsBelowPictures(loaded, quads.flatMap(boxesOf))
        return markedTextOf(page, lettersOf(loaded, hidden), quads)
      })
      texts.push(text, ...removedTexts.map(removed => removedTextOf(page, removed)))
    }
  })
  const isolated = await isolatePages(open, redactions, texts, pageCount, page => opened.readPlainText(page))
  const photos: PictureSize[] = []
  const redacted = changedFile(opened, isolated.bytes, '', file => {
    for (const redaction of redactions) {
      withPage(opened, file, redaction.page, page => {
        photos.push(...redactPage(page, redaction))
        if (!module.FPDFPage_GenerateContent(page.page)) throw new Error('A redacted page could not be written')
      })
    }
  })
  // For pictures that were cut twice, the file also contains the state after the first cut. Such unused objects are
  // only removed when the file is written again.
  const compressed =
    photos.length > 0 ? await compressPhotos(redacted, photos, isolated.lastObject, pageCount) : redacted
  const cleaned = isolated.hasDrawnLetters ? await forgetLetters(compressed, pageCount) : compressed
  return changedFile(opened, cleaned, '')
}

/** Loads a page, calls `step` with it, and closes it again. */
function withPage<Result>(
  opened: OpenedModule,
  file: number,
  index: number,
  step: (page: ModulePage) => Result,
): Result {
  const { module } = opened
  const page = module.EPDF_LoadPageNormalized(file, index, 0)
  if (page === 0) throw new Error('A page could not be redacted')
  try {
    return step(new ModulePage(opened, file, page))
  } finally {
    module.FPDF_ClosePage(page)
  }
}
