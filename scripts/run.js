// Runs a script of this folder, after installing the packages of the lock file if necessary: `node scripts/run.js
// test`. This file needs no packages and works with Node 20. The scripts run with the newer Node from the packages.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const tools = `${root}node_modules/.bin`
const [script, ...options] = process.argv.slice(2)

if (!packagesMatchLock()) {
  console.log('Installing packages')
  run('npm', [existsSync(`${root}node_modules`) ? 'install' : 'ci', '--no-audit', '--no-fund', '--loglevel=error'])
}
// The packages contain Node only for common Linux machines.
const node = existsSync(`${tools}/node`) ? `${tools}/node` : process.execPath
if (node === process.execPath && !runsTypeScript(process.versions.node)) {
  console.error(`On this machine Node 22.18 or newer is needed; this is ${process.versions.node}`)
  process.exit(1)
}
runScript(node, ['--disable-warning=ExperimentalWarning', `${root}scripts/${script}.ts`, ...options])

/** Whether the packages that npm has installed match the lock file. Packages for other machines may be missing. */
function packagesMatchLock() {
  const installedList = `${root}node_modules/.package-lock.json`
  if (!existsSync(installedList)) return false
  const locked = readPackages(`${root}package-lock.json`)
  const installed = readPackages(installedList)
  return (
    Object.keys(installed).every(path => path in locked) &&
    Object.entries(locked).every(
      ([path, { version, optional }]) =>
        path === '' || (path in installed ? installed[path].version === version : optional),
    )
  )
}

function runsTypeScript(version) {
  const [major, minor] = version.split('.').map(Number)
  return major > 22 || (major === 22 && minor >= 18)
}

function readPackages(file) {
  return JSON.parse(readFileSync(file, 'utf8')).packages
}

function environment() {
  return { ...process.env, PATH: `${tools}${delimiter}${process.env.PATH}` }
}

/**
 * Runs a script, and exits with its status. The script's channel closes when this process ends, and this process ends
 * with the shell in which npm started it.
 */
function runScript(command, options) {
  const stdio = ['inherit', 'inherit', 'inherit', 'ipc']
  const running = spawn(command, options, { cwd: root, env: environment(), stdio })
  const shell = process.ppid
  setInterval(() => process.ppid !== shell && process.exit(1), 500)
  running.on('error', error => console.error(`${command}: ${error.message}`))
  running.on('close', status => process.exit(status ?? 1))
}

function run(command, options) {
  const { status, error } = spawnSync(command, options, { cwd: root, env: environment(), stdio: 'inherit' })
  if (error) console.error(`${command}: ${error.message}`)
  if (status !== 0) process.exit(status ?? 1)
}
