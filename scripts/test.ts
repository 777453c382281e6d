/** `npm test`: runs all checks of the repository, the page tests last. */
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { stripVTControlCharacters } from 'node:util'
import { hasWebKit } from './find-browsers.ts'
import { generateFiles } from './generated-files.ts'

interface FileResult {
  project: string
  passed: number
  failed: number
}

interface TestReport {
  testResults: { name: string; status: string; assertionResults: { status: string }[] }[]
}

const root = fileURLToPath(new URL('..', import.meta.url))
const { isTTY } = process.stdout
const environment = { ...process.env, ...(isTTY && { FORCE_COLOR: '1' }) }
const reports = mkdtempSync(join(tmpdir(), 'test-reports-'))
/** Results of the last run of each test file, by its path. */
const fileResults = new Map<string, FileResult>()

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

/**
 * Runs the tests of a project. Files with a failed test run once more after the others, because a page can react too
 * late to a touch on a busy machine. If no test failed but the run did, for example because a browser crashed, all run
 * again.
 */
async function runTests(project: string): Promise<void> {
  try {
    await runTestFiles(project, [])
  } catch (error) {
    const failedFiles = [...fileResults.keys()].filter(file => {
      const result = fileResults.get(file)!
      return result.project === project && result.failed > 0
    })
    console.log(`Running again: ${failedFiles.join(', ') || `all ${project} tests`}\n${messageOf(error)}\n`)
    await runTestFiles(project, failedFiles)
  }
}

/** Runs these test files of a project, or all files if the list is empty. */
async function runTestFiles(project: string, files: readonly string[]): Promise<void> {
  const report = join(reports, `${project}.json`)
  const reporters = ['--reporter=minimal', '--reporter=json', `--outputFile.json=${report}`]
  try {
    await runTool('vitest', 'run', '--project', project, ...reporters, ...files)
  } finally {
    // Tests that couldn't start leave no report.
    if (existsSync(report)) {
      const { testResults } = JSON.parse(readFileSync(report, 'utf8')) as TestReport
      for (const { name, status, assertionResults } of testResults) {
        const count = (wanted: string) => assertionResults.filter(result => result.status === wanted).length
        // In a file that couldn't be loaded, no test has a result.
        const failed = count('failed') || Number(status === 'failed')
        fileResults.set(name, { project, passed: count('passed'), failed })
      }
      rmSync(report)
    }
  }
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

async function passes(name: string): Promise<boolean> {
  const started = performance.now()
  const seconds = () => ((performance.now() - started) / 1000).toFixed(1)
  try {
    await checks[name]!()
    console.log(`passed  ${name} (${seconds()} s)`)
    return true
  } catch (error) {
    console.log(`FAILED  ${name} (${seconds()} s)\n${messageOf(error)}\n`)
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
const total = (kind: 'passed' | 'failed') => [...fileResults.values()].reduce((sum, result) => sum + result[kind], 0)
console.log(`\n${total('passed')} passed, ${total('failed')} failed`)
