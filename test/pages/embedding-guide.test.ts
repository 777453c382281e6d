/*
 * Runs the code blocks of docs/embedding.md as they are printed there, so an example that no
 * longer works fails here. Both tests answer the request for the letter with a sample file. The
 * first injects the script into the page at the guide's address, the second serves the HTML block
 * as a page.
 */
import { readFileSync } from 'node:fs'
import { expect, inject } from 'vitest'
import { awaitedLater, test } from './page-test'

/** Returns the guide's code blocks in one language. */
function examplesIn(language: string): string[] {
  const guide = readFileSync('docs/embedding.md', 'utf8')
  // With the flag m, ^ matches at the start of each line, and the lazy [^]*? runs across lines
  // only up to the next closing fence. Otherwise two blocks would merge into one.
  return Array.from(guide.matchAll(new RegExp('^```' + language + '\\n([^]*?)^```', 'gm')), ([, code = '']) => code)
}

const letterAddress = ({ pathname }: URL) => pathname === '/letter.docy'
const letter = { path: 'src/editor91/debug/samples/texts/letter.docy' }

test('the shortest app in the guide opens a document and receives the saved file', async ({ openPage }) => {
  const page = await openPage('about:blank')
  const [app = ''] = examplesIn('js')
  const [address = ''] = examplesIn('text')
  // An init script runs before the scripts of the next page, so it has to be added before goto.
  await page.addInitScript(app)
  await page.route(letterAddress, route => route.fulfill(letter))
  await page.goto(new URL(address.trim(), inject('siteAddress')).href)
  await page.frameLocator('iframe').locator('#btn-edit:not(:disabled)').waitFor()
  await page.evaluate('JS_saveToQuit(0)')
  const savedFile = await page.waitForFunction('window.savedFile && new TextDecoder().decode(savedFile).slice(0, 5)')
  expect(await savedFile.jsonValue()).toBe('DOCY;')
})

test('the example page in the guide shows a document', async ({ openPage }) => {
  const page = await openPage('about:blank')
  const site = new URL('guide.html', inject('siteAddress')).href
  await page.route(site, route => route.fulfill({ body: examplesIn('html')[0], contentType: 'text/html' }))
  await page.route(letterAddress, route => route.fulfill(letter))
  // Listening starts before the navigation, because the message may come while goto is still
  // waiting.
  const isOpen = awaitedLater(page.waitForEvent('console', message => message.text() === 'The document is open'))
  await page.goto(site)
  await isOpen
})
