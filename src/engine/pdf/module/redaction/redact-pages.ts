/**
 * Removes secret content from a file: letters, pixels, paths, and everything else that contains the same words. Content
 * that is only painted over, or removed by appending changes, could still be read. Quads are in the coordinates of the
 * file, with y upwards.
 */
import { forgetLetters } from './drawn-letters'
import { isolatePages } from './isolate-pages'
import { ModulePage } from './module-page'
import { redactPage } from './redact-page'
import type { Redaction } from '../rendering-module'
import { changedFile, type OpenedModule } from '../changed-file'

/** Returns the complete file, newly written and without protection. */
export async function redactPages(
  { module, heap }: OpenedModule,
  bytes: Uint8Array<ArrayBuffer>,
  password: string,
  redactions: readonly Redaction[],
): Promise<Uint8Array<ArrayBuffer>> {
  const open = changedFile({ module, heap }, bytes, password, file => {
    if (module.EPDF_IsEncrypted(file)) module.EPDF_RemoveEncryption(file)
  })
  const own = await isolatePages(open, redactions)
  const redacted = changedFile({ module, heap }, own.bytes, '', file => {
    for (const redaction of redactions) {
      const page = module.EPDF_LoadPageNormalized(file, redaction.page, 0)
      if (page === 0) throw new Error('A page could not be redacted')
      try {
        redactPage(new ModulePage({ module, heap }, file, page), redaction)
        if (!module.FPDFPage_GenerateContent(page)) throw new Error('A redacted page could not be written')
      } finally {
        module.FPDF_ClosePage(page)
      }
    }
  })
  // Pictures that were cut twice also exist in their intermediate state. Objects that nothing refers to are only
  // removed when the file is written again.
  const left = own.hasDrawnLetters ? await forgetLetters(redacted) : redacted
  return changedFile({ module, heap }, left, '')
}
