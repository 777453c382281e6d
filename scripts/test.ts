/** `npm test`: every check of the repository, side by side. */
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { generateFiles } from './generated-files.ts'

const root = fileURLToPath(new URL('..', import.meta.url))
const env = { ...process.env, ...(process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' }) }
const reports = mkdtempSync(join(tmpdir(), 'test-reports-'))

/** Tools of the packages with their arguments. */
const checks: Record<string, string[]> = {
  types: ['tsc'],
  'lint and layers': ['oxlint'],
  format: ['oxfmt', '--check'],
  'unit tests': testRun('unit'),
  'page tests': testRun('pages'),
}

function testRun(project: string): string[] {
  const reporters = ['--reporter=minimal', '--reporter=json', `--outputFile.json=${join(reports, project)}.json`]
  return ['vitest', 'run', '--project', project, '--passWithNoTests', ...reporters]
}

function runCheck(name: string, [tool, ...options]: string[]): Promise<boolean> {
  const started = performance.now()
  return new Promise(resolve => {
    const tools = `${root}node_modules/.bin`
    const check = spawn(`${tools}/${tool}`, options, { cwd: root, env, stdio: ['ignore', 'pipe', 'pipe'] })
    const output: Buffer[] = []
    check.stdout.on('data', (part: Buffer) => output.push(part))
    check.stderr.on('data', (part: Buffer) => output.push(part))
    check.on('error', error => output.push(Buffer.from(error.message)))
    check.on('close', code => {
      const seconds = ((performance.now() - started) / 1000).toFixed(1)
      if (code !== 0) console.log(Buffer.concat(output).toString())
      console.log(`${code === 0 ? 'passed' : 'FAILED'}  ${name} (${seconds} s)`)
      resolve(code === 0)
    })
  })
}

function countTests(project: string): { passed: number; failed: number } {
  const file = join(reports, `${project}.json`)
  if (!existsSync(file)) return { passed: 0, failed: 0 }
  const report = JSON.parse(readFileSync(file, 'utf8')) as { numPassedTests: number; numFailedTests: number }
  return { passed: report.numPassedTests, failed: report.numFailedTests }
}

generateFiles()
const names = Object.keys(checks)
const results = await Promise.all(names.map(name => runCheck(name, checks[name]!)))
const failed = names.filter((_, index) => !results[index])
if (failed.length > 0) {
  console.log(`\nFailed: ${failed.join(', ')}`)
  process.exitCode = 1
}
const counts = ['unit', 'pages'].map(countTests)
const sum = (key: 'passed' | 'failed') => counts.reduce((total, count) => total + count[key], 0)
console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`)
rmSync(reports, { recursive: true })
