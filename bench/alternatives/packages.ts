/**
 * Packages that do similar things, and are only used for comparison. They are not dependencies, and no part of them is
 * shipped.
 */
import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync } from 'node:fs'
import { createRequire } from 'node:module'
import { fileURLToPath } from 'node:url'

/**
 * Exact versions keep results comparable between machines. The keys are also the only names that
 * `requireAlternative` accepts.
 */
const packages = {
  hyperformula: '3.5.0',
  'prosemirror-schema-basic': '1.2.5',
  'prosemirror-state': '1.4.4',
  'prosemirror-view': '1.44.4',
}

/**
 * The slash at the end is needed: paths are appended to this string directly, and `createRequire`
 * takes a path as a folder only if it ends with one.
 */
export const alternativesFolder = fileURLToPath(new URL('../../node_modules/.cache/alternatives/', import.meta.url))

export function installAlternatives(): void {
  const names = Object.entries(packages).map(([name, version]) => `${name}@${version}`)
  if (Object.keys(packages).every(name => existsSync(`${alternativesFolder}node_modules/${name}`))) return
  // npm is started inside this folder, so it has to exist before.
  mkdirSync(alternativesFolder, { recursive: true })
  const options = ['install', '--prefix', alternativesFolder, '--no-audit', '--no-fund', '--loglevel=error', ...names]
  const { status } = spawnSync('npm', options, { cwd: alternativesFolder, stdio: 'inherit' })
  // The status is null if npm could not be started at all, which also ends up here.
  if (status !== 0) throw new Error('The packages for comparison could not be installed')
}

export function requireAlternative(name: keyof typeof packages): unknown {
  return createRequire(alternativesFolder)(name)
}
