/*
 * Runs `installBrowsers` against a fake `apt-get` that logs its arguments, then compares the log
 * with the expected order of calls.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { installBrowsers } from './find-browsers.ts'

test('missing browsers are installed together, and one by one if a package is not available', () => {
  const folder = mkdtempSync(join(tmpdir(), 'browsers-'))
  onTestFinished(() => {
    vi.unstubAllEnvs()
    vi.restoreAllMocks()
    rmSync(folder, { recursive: true })
  })
  const log = join(folder, 'log')
  const command = join(folder, 'apt-get')
  // Fails for any call that names webkit, so the joint installation fails and the single ones
  // follow, even after one of them fails.
  writeFileSync(command, `#!/bin/sh\necho "$@" >> ${log}\ncase "$*" in *webkit*) exit 1; esac`)
  chmodSync(command, 0o755)
  // With this folder as the whole PATH, `apt-get` is found but none of the browsers.
  vi.stubEnv('PATH', folder)
  vi.stubEnv('CHROMIUM', undefined)
  // Without the user number 0, nothing would be installed.
  vi.spyOn(process, 'getuid').mockReturnValue(0)
  vi.spyOn(console, 'log').mockReturnValue()
  installBrowsers()
  const install = '-q install -y --no-install-recommends'
  expect(readFileSync(log, 'utf8').trim().split('\n')).toEqual([
    '-q update',
    `${install} chromium webkit2gtk-driver xvfb`,
    ...['chromium', 'webkit2gtk-driver', 'xvfb'].map(name => `${install} ${name}`),
  ])
})
