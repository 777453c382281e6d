import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const chromiumNames = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/**
 * Whether the tests in WebKit, the engine of iPhones, can run. They need Debian's packages `webkit2gtk-driver` and
 * `xvfb`.
 */
export const hasWebKit = () => onPath('WebKitWebDriver') !== undefined && onPath('Xvfb') !== undefined

/**
 * Returns the path of Chromium from the setting CHROMIUM or the PATH. If there is none, Debian's package is installed
 * if this process may do so.
 */
export function findChromium(): string {
  const found = process.env.CHROMIUM ?? onPath(...chromiumNames) ?? installDebianPackage()
  if (found === undefined || !existsSync(found)) {
    throw new Error(
      'Page tests need Chromium: install it (Debian: apt-get install chromium) or set CHROMIUM to its path',
    )
  }
  return found
}

function onPath(...names: string[]): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap(name => folders.map(folder => join(folder, name))).find(isExecutable)
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

function installDebianPackage(): string | undefined {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return undefined
  console.log('Installing Chromium')
  const options = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  const aptGet = (...words: string[]) => spawnSync('apt-get', ['-q', ...words], options as object).status === 0
  const isInstalled = aptGet('update') && aptGet('install', '-y', '--no-install-recommends', 'chromium')
  return isInstalled ? onPath(...chromiumNames) : undefined
}
