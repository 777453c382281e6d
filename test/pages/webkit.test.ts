import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, inject, test } from 'vitest'
import { hasWebKit } from '../../scripts/find-browsers'
import { pdfFile } from './pdf-file'
import { WebKitWindow } from './webkit'

/** Puts the file where the pages are served, and answers its address. */
function serveFile(name: string, content: Buffer): string {
  writeFileSync(join(inject('siteDirectory'), name), content)
  return `/${name}`
}

test.skipIf(!hasWebKit())('all pages open in WebKit, and a text can be written', async ({ onTestFinished }) => {
  const window = new WebKitWindow()
  onTestFinished(() => window.close())
  await window.open()
  const open = (page: string, parameters: Record<string, string>) => {
    // In a fresh browser, styles come in time even where a page doesn't wait for them.
    const query = new URLSearchParams({ ...parameters, lateStyles: '' })
    return window.goTo(new URL(`${page}?${query}`, inject('siteAddress')).href)
  }

  await open('pdf_editor/web/viewer.html', { file: serveFile('webkit.pdf', pdfFile([{ text: 'Hello' }])) })
  await expect.poll(() => window.ask('document.querySelector(".textLayer")?.textContent')).toBe('Hello')

  // Nothing names an app: the bridge of iOS asks through prompts, at which the driver stops.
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
