import { existsSync, globSync, statSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Folder that `npm run build` writes the pages for apps to. */
export const shippedFolder = `${root}dist`
/** File of the build that is written last. */
export const licencesFile = `${shippedFolder}/licences.txt`

/** Whether `dist/` is newer than everything that it is built from. */
export function shippedPagesAreCurrent(): boolean {
  if (!existsSync(licencesFile)) return false
  const builtAt = statSync(licencesFile).mtimeMs
  const sources = globSync(['src/**/*', 'scripts/*', 'package-lock.json', 'node_modules/.package-lock.json'], {
    cwd: root,
  })
  return sources.every(file => statSync(root + file).mtimeMs < builtAt)
}
