import type { Page } from 'playwright-core'
import { inject } from 'vitest'
import { test as base } from './page-test'
import { openPdf } from './pdf-page-app'

interface PdfFixtures {
  /** Opens a document at phone size. Without `file`, the document doesn't exist. */
  openFile: (file?: Buffer, lang?: string) => Promise<Page>
}

// The tests run in parallel, because every save waits a second for the app.
export const { concurrent: test } = base.extend<PdfFixtures>({
  openFile: async ({ openPage }, use) => {
    await use(async (file, lang) => {
      const page = await openPage('about:blank')
      await openPdf(page, new URL('pdf_editor/web/viewer.html', inject('siteAddress')), file, lang)
      return page
    })
  },
})
