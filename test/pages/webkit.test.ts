import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, inject, test } from 'vitest'
import { hasWebKit } from '../../scripts/find-browsers'
import { pdfFile } from './pdf-file'
import { WebKitWindow } from './webkit'

/** Saves the file in the folder from which the pages are served, and returns its address. */
function serveFile(name: string, content: Buffer): string {
  writeFileSync(join(inject('siteDirectory'), name), content)
  return `/${name}`
}

test.skipIf(!hasWebKit())('PDF, text and sheet files open in WebKit, and typing works', async ({ onTestFinished }) => {
  const window = new WebKitWindow()
  onTestFinished(() => window.close())
  await window.open()
  const open = (page: string, parameters: Record<string, string>) => {
    // Delays the styles. In a fresh browser, they would arrive in time even if a page doesn't wait for them.
    const query = new URLSearchParams({ ...parameters, lateStyles: '' })
    return window.goTo(new URL(`${page}?${query}`, inject('siteAddress')).href)
  }

  await open('pdf_editor/web/viewer.html', { file: serveFile('webkit.pdf', pdfFile([{ text: 'Hello' }])) })
  await expect.poll(() => window.ask('document.querySelector(".textLayer")?.textContent')).toBe('Hello')

  // No app is named, because the bridge of iOS uses prompts, which would stop the driver.
  const openSample = async (documentType: string, filetype: string, sample: string) => {
    const fileuri = serveFile(`webkit.${documentType}`, readFileSync(`src/editor91/debug/samples/${sample}`))
    await open('editor91/editor_inapp.html', { documentType, filetype, fileuri })
    await window.enterFrame()
  }
  await openSample('word', 'docx', 'texts/letter.docy')
  await window.waitFor('#btn-edit:not(:disabled)')
  await window.tap('#word_mobile_element')
  await window.type('Xyz')
  await expect.poll(() => window.ask('Common.EditorApi.get().zyl_getDocumentHead(2000)')).toContain('Xyz')

  await openSample('cell', 'xlsx', 'budget.xlsy')
  await window.tap('#btn-edit:not(:disabled)')
  await window.waitFor('.modal-in [role=tab]')
})
