/*
 * Loads a debug page and polls its `#state` element until the page itself reports that no pixel
 * differs.
 */
import { expect } from 'vitest'
import { test, textIsStable } from './page-test'

test('drawings of many kinds look the same after their file was saved and reopened', async ({ openPage }) => {
  const page = await openPage('editor91/debug/drawing_files.html')
  await textIsStable(page)
  await expect.poll(() => page.textContent('#state')).toBe('No pixel differs')
})
