/*
 * Bundles the platform module into a single script, adds it to a page with a `file:` address, and
 * lets it read a file and turn the bytes into a data address.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'vite'
import { expect, inject } from 'vitest'
import type { pagePlatform as PagePlatform } from '../../src/engine/common/editor/page-platform'
import { test } from './page-test'

/** Global variable through which the page of the test accesses the module. */
declare const platform: { pagePlatform: typeof PagePlatform }

async function bundlePlatform(): Promise<string> {
  const entry = 'src/engine/common/editor/page-platform.ts'
  // An `iife` bundle assigns its exports to a global variable with this name, which a plain script
  // tag can provide.
  const lib = { entry, formats: ['iife' as const], name: 'platform' }
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, copyPublicDir: false, lib },
  })
  // Vite returns one result, a list of them or a watcher. The check below rules out a watcher,
  // which has no `output`.
  const [bundle] = [result].flat()
  if (!bundle || !('output' in bundle)) throw new Error(`${entry} gave no script`)
  return bundle.output[0].code
}

test('a page opened from disk can read files next to it, and provides files as data addresses', async ({
  openPage,
}) => {
  // The text file is also the page itself, so the relative name leads back to it.
  const file = join(inject('siteDirectory'), 'beside.txt')
  await writeFile(file, 'grün')
  const page = await openPage(pathToFileURL(file).href)
  await page.addScriptTag({ content: await bundlePlatform() })
  const address = await page.evaluate(async () => {
    const bytes = await platform.pagePlatform.fetchBytes('beside.txt')
    return platform.pagePlatform.fileAddress(bytes, 'application/octet-stream')
  })
  expect(address).toBe(`data:application/octet-stream;base64,${Buffer.from('grün').toString('base64')}`)
})
