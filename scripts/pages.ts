import { globSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

/** The served root: the address of a page is its path below this folder. */
export const sourceRoot = fileURLToPath(new URL('../src', import.meta.url))
export const publicRoot = fileURLToPath(new URL('../public', import.meta.url))

/** The file at an address below the served root. */
export const sourceFile = (address: string) => `${sourceRoot}/${address}`

/** Pages for developers, which no app gets. */
const debugFolder = 'editor91/debug/'

/** Addresses of all pages. A new page needs no entry anywhere. */
export function findPages(options: { debugPages: boolean }): string[] {
  const pages = globSync('**/*.html', { cwd: sourceRoot }).sort()
  return options.debugPages ? pages : pages.filter(page => !page.startsWith(debugFolder))
}
