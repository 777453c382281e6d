/*
 * Checks that parts behave like the modules they are made from. The first test bundles three small
 * modules, converts the scripts with `asClassicPart` and runs them in Node with the real loader,
 * while stubbed globals take the place of the browser. The second test only looks at the converted
 * text.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, parse } from 'node:path'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { bundle } from './bundle.ts'
import { asClassicPart, preparesParts } from './classic-parts.ts'

afterEach(() => void vi.unstubAllGlobals())

/** Source code by file name. Each module becomes a separate part. */
const modules = {
  'start.js': `
    import { count, list, name, raise, rename } from './values.js'
    const before = [name, count, list]
    rename('new'); raise()
    import('./later.js').then(later => globalThis.heard([before, [name, count, list], later.name, later.ownName()]))`,
  'values.js': `
    export let name = 'old'
    export let count = 1
    export let list = 'a'
    export function rename(next) { name = next }
    export function raise() { count++; [list] = 'b' }`,
  'later.js': `
    export { name } from './values.js'
    await undefined
    export const ownName = () => new URL(import.meta.url).pathname.replace(/-.*/, '')`,
}

// `asClassicPart` finds imports and exports by patterns in the bundler's output, which looks
// different when minified.
test.each([false, true])('parts share exported values like modules, minified: %s', async minify => {
  const folder = mkdtempSync(join(tmpdir(), 'parts-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  for (const [file, code] of Object.entries(modules)) writeFileSync(join(folder, file), code)
  // A group for each file name keeps the bundler from merging the modules into one script.
  const output = { codeSplitting: { groups: [{ name: (id: string) => parse(id).name }] } }
  const { scripts } = await bundle({ minify, rolldownOptions: { input: join(folder, 'start.js'), output } }, [
    preparesParts(),
  ])

  const address = (file: string) => `https://site.example/${file}`
  const page = {
    baseURI: address('page.html'),
    currentScript: { src: '' },
    addEventListener() {},
    createElement: () => ({}),
  }
  vi.stubGlobal('document', page)
  const { scriptParts } = await import('../src/web-apps/apps/common/mobile/boot/script-parts')
  vi.stubGlobal('scriptParts', scriptParts)
  // The promise resolves when `start.js` calls `heard`, after its dynamic import has finished.
  const result = new Promise(resolve => vi.stubGlobal('heard', resolve))
  for (const script of scripts) {
    // Browsers set `currentScript` for each classic script that they run, so it has to change
    // before the code does.
    page.currentScript.src = address(script.fileName)
    // oxlint-disable-next-line no-eval -- this is what the browser does with scripts
    ;(0, eval)(asClassicPart(script))
  }
  scriptParts.start(scripts.find(({ isEntry }) => isEntry)!.fileName)
  // The first list was read before `rename` and `raise` ran, the second after them. The last item
  // is the address of the part without the hash in its file name.
  expect(await result).toEqual([['old', 1, 'a'], ['new', 2, 'b'], 'new', '/assets/later'])
})

// If the comment ended the search, only `first.js` would be in the list and the second import
// would stay in the function, where it is a syntax error.
test('imports after a comment that removed styles have left are still found', () => {
  const code = 'import{a}from"./first.js";/* empty css */import{b}from"./second.js";a(b)'
  expect(asClassicPart({ fileName: 'part.js', code })).toContain('["./first.js","./second.js"]')
})
