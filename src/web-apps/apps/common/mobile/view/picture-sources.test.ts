/*
 * Checks which typed texts `readPictureAddress` accepts as a picture address, and which message it
 * shows for the others.
 */
import { expect, test, vi } from 'vitest'
import { readPictureAddress } from './picture-sources'

// White space is dropped even inside an address, and the scheme keeps its case. Rows without a
// third entry expect no alert.
test.each<[typed: string, address: string | undefined, problem?: string]>([
  [' http://exa mple.com/a.png\n', 'http://example.com/a.png'],
  ['FTP://x', 'FTP://x'],
  ['example.com/a.png', undefined, 'txtNotUrl'],
  ['http://', undefined, 'txtNotUrl'],
  ['data:image/png,x', undefined, 'txtNotUrl'],
  ['  ', undefined, 'textEmptyImgUrl'],
])('%j typed as the address of a picture gives %j', (typed, address, problem) => {
  const alert = vi.fn()
  // The translation returns the key without 'Add.', so the alerts can be compared with the short
  // keys in the table.
  const services = { dialogs: { alert }, translation: { t: (name: string) => name.replace('Add.', '') } }
  expect(readPictureAddress(services as never, typed)).toBe(address)
  expect(alert.mock.calls.map(([message]) => message.text)).toEqual(problem === undefined ? [] : [problem])
})
