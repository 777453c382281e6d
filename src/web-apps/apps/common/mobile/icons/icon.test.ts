/*
 * Searches the TypeScript sources of the applications for icon names and compares them with the
 * SVG files, so that a name without a picture fails here instead of drawing nothing.
 */
import { globSync, readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

const applications = fileURLToPath(new URL('../../..', import.meta.url))

test('every icon that a screen uses has a file', () => {
  const drawn = new Set(globSync(`${applications}/common/mobile/icons/*.svg`).map(file => basename(file, '.svg')))
  const missing = globSync(`${applications}/**/*.{ts,tsx}`).flatMap(file => {
    // Finds literal names only; a name that comes from a variable or a template string isn't
    // checked.
    const names = readFileSync(file, 'utf8').matchAll(/(?:\bicon(?:=|: )|<Icon name=)["']([\w-]+)["']/g)
    return [...names].flatMap(([, name = '']) =>
      drawn.has(name) ? [] : `${name} in ${file.slice(applications.length)}`,
    )
  })
  expect(missing).toEqual([])
})
