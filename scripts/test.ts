/** `npm test`: runs all checks of the repository, the page tests last. */
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { stripVTControlCharacters } from 'node:util'
import { hasWebKit } from './find-browsers.ts'
import { generateFiles } from './generated-files.ts'

const root = fileURLToPath(new URL('..', import.meta.url))
const { isTTY } = process.stdout
const environment = { ...process.env, ...(isTTY && { FORCE_COLOR: '1' }) }
const reports = mkdtempSync(join(tmpdir(), 'test-reports-'))
const testCount = { passed: 0, failed: 0 }

/** Checks by name. A check that fails throws an error with its output. The last one runs alone. */
const checks: Record<string, () => Promise<void>> = {
  types: () => runTool('tsc'),
  'lint and layers': () => runTool('oxlint'),
  format: () => runTool('oxfmt', '--check'),
  'unit tests': () => runTests('unit'),
  'page tests': () => runTests('pages'),
}

function runTool(tool: string, ...options: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const command = `${root}node_modules/.bin/${tool}`
    const run = spawn(command, options, { cwd: root, env: environment, stdio: ['ignore', 'pipe', 'pipe'] })
    const output: Buffer[] = []
    run.stdout.on('data', (part: Buffer) => output.push(part))
    run.stderr.on('data', (part: Buffer) => output.push(part))
    run.on('error', reject)
    run.on('close', code => {
      const text = Buffer.concat(output).toString()
      if (code === 0) resolve()
      else reject(new Error(isTTY ? text : stripVTControlCharacters(text)))
    })
  })
}

async function runTests(project: string): Promise<void> {
  const report = join(reports, `${project}.json`)
  const reporters = ['--reporter=minimal', '--reporter=json', `--outputFile.json=${report}`]
  try {
    await runTool('vitest', 'run', '--project', project, ...reporters)
  } finally {
    // Tests that couldn't start leave no report.
    if (existsSync(report)) {
      const counts = JSON.parse(readFileSync(report, 'utf8')) as { numPassedTests: number; numFailedTests: number }
      testCount.passed += counts.numPassedTests
      testCount.failed += counts.numFailedTests
    }
  }
}

async function passes(name: string): Promise<boolean> {
  const started = performance.now()
  const seconds = () => ((performance.now() - started) / 1000).toFixed(1)
  try {
    await checks[name]!()
    console.log(`passed  ${name} (${seconds()} s)`)
    return true
  } catch (error) {
    console.log(`FAILED  ${name} (${seconds()} s)\n${error instanceof Error ? error.message : String(error)}\n`)
    return false
  }
}

generateFiles()
const names = Object.keys(checks)
const pageTests = names.pop()!
const results = await Promise.all(names.map(passes))
const failed = names.filter((_, index) => !results[index])
// Beside the other checks, fingers and animations in the pages would be late.
if (!(await passes(pageTests))) failed.push(pageTests)
if (!hasWebKit()) console.log('skipped the pages in WebKit, which need the packages webkit2gtk-driver and xvfb')
rmSync(reports, { recursive: true })
if (failed.length > 0) {
  console.log(`\nFailed: ${failed.join(', ')}`)
  process.exitCode = 1
}
console.log(`\n${testCount.passed} passed, ${testCount.failed} failed`)
