import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** Debian packages for the page tests, each with its possible commands. One of these commands has to exist. */
const packages = {
  chromium: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'],
  'webkit2gtk-driver': ['WebKitWebDriver'],
  xvfb: ['Xvfb'],
}

/** Whether the tests in WebKit, the engine of iPhones, can run. */
export const hasWebKit = () =>
  onPath(packages['webkit2gtk-driver']) !== undefined && onPath(packages.xvfb) !== undefined

/** Returns the path of Chromium from the environment variable CHROMIUM, or finds it in the PATH. */
export function findChromium(): string {
  const found = process.env.CHROMIUM ?? onPath(packages.chromium)
  if (found === undefined || !existsSync(found)) {
    throw new Error(
      'Page tests need Chromium: install it (Debian: apt-get install chromium) or set CHROMIUM to its path',
    )
  }
  return found
}

/**
 * Installs the missing packages if this process may do so. Two processes must not do this at the same time, because the
 * second one would fail.
 */
export function installBrowsers(): void {
  const missing = Object.entries(packages).flatMap(([name, commands]) => (onPath(commands) ? [] : [name]))
  const neededPackages = missing.filter(name => name !== 'chromium' || process.env.CHROMIUM === undefined)
  if (neededPackages.length === 0 || process.getuid?.() !== 0 || !onPath(['apt-get'])) return
  console.log(`Installing ${neededPackages.join(', ')}`)
  aptGet('update')
  const install = (...names: string[]) => aptGet('install', '-y', '--no-install-recommends', ...names)
  // One package that isn't available prevents the installation of the others.
  if (!install(...neededPackages) && neededPackages.length > 1) for (const name of neededPackages) install(name)
}

/** Runs `apt-get`, and returns whether it has succeeded. */
function aptGet(...words: string[]): boolean {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  return spawnSync('apt-get', ['-q', ...words], { stdio: ['ignore', 'ignore', 'inherit'], env }).status === 0
}

/** Returns the path of the first of these commands that exists. */
function onPath(commands: readonly string[]): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return commands.flatMap(name => folders.map(folder => join(folder, name))).find(isExecutable)
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
