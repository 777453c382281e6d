/** Runs all benchmarks in `bench/`, or only the named one: `npm run bench [name]`. */
import { spawnSync } from 'node:child_process'
import { globSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const requestedName = process.argv[2]
const files = globSync('bench/*.ts', { cwd: root }).sort()
/**
 * The name must match exactly without its extension: `xml` selects `bench/xml.ts`, but `word`
 * selects nothing.
 */
const chosen = requestedName === undefined ? files : files.filter(file => basename(file, '.ts') === requestedName)
if (chosen.length === 0) {
  console.error(
    `There is no benchmark ${requestedName ?? ''}; there are: ${files.map(file => basename(file, '.ts')).join(', ')}`,
  )
  process.exitCode = 1
}
for (const file of chosen) {
  console.log(`\n${basename(file, '.ts')}`)
  // Each benchmark runs in a process of its own, one after the other, so they share neither heap
  // nor compiled code.
  const { status } = spawnSync(process.execPath, ['--import', './scripts/source-imports.ts', file], {
    cwd: root,
    stdio: 'inherit',
  })
  // A process ended by a signal has the status null, which counts as a failure too. The remaining
  // benchmarks still run.
  if (status !== 0) process.exitCode = 1
}
