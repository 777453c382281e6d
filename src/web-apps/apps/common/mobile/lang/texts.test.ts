import { globSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { localeTexts } from '../../../../../../scripts/build-locales.ts'

const applications = fileURLToPath(new URL('../../..', import.meta.url))

/** Returns the keys of all texts and sections, both in full and as their last part alone. */
function knownKeys(): Set<string> {
  const keys = new Set<string>()
  const collect = (texts: object, prefix: string): void => {
    for (const [name, value] of Object.entries(texts)) {
      keys.add(name).add(prefix + name)
      if (typeof value === 'object') collect(value, `${prefix}${name}.`)
    }
  }
  for (const application of ['word', 'cell', 'slide', 'pdf'] as const) collect(localeTexts('en', application), '')
  return keys
}

test('every text that a screen uses exists', () => {
  const known = knownKeys()
  const missing = globSync(`${applications}/**/*.{ts,tsx}`).flatMap(file => {
    if (file.includes('.test.')) return []
    const source = readFileSync(file, 'utf8')
    const names = source.matchAll(/(?:\btext|\balert)\('(\w+)'/g)
    const wholeKeys = source.matchAll(/['"]((?:Common|ContextMenu|Controller|View|Add|Edit|Main|Toolbar)\.[\w.]+)['"]/g)
    const keys = [...names, ...wholeKeys].map(([, key = '']) => key)
    // The back button of a panel takes its text from the panel's section.
    for (const [, section] of source.matchAll(/<Pages section="([\w.]+)"/g)) keys.push(`${section}.textBack`)
    return keys.flatMap(key => (known.has(key) ? [] : `${key} in ${file.slice(applications.length)}`))
  })
  expect(missing).toEqual([])
})
