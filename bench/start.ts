/**
 * Measures the time from the address of the host page to the open document, on a phone with a slowed-down processor.
 */

import { spawn } from 'node:child_process'
import { copyFileSync, existsSync, readFileSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { findChromium } from '../scripts/find-browsers'
import { servePages } from '../test/pages/serve-pages'

const slowdown = 4
const rounds = 7
/** Time in ms for which a new browser is busy with itself. In an app, the web view exists before it opens the page. */
const browserStart = 1500
const phone = { width: 390, height: 844, deviceScaleFactor: 3 }

const documents = [
  { documentType: 'word', filetype: 'docx', file: 'editor91/debug/samples/texts/letter.docy' },
  { documentType: 'cell', filetype: 'xlsx', file: 'editor91/debug/samples/budget.xlsy' },
  { documentType: 'slide', filetype: 'pptx', file: 'editor91/debug/samples/talks/talk.ppty' },
  { documentType: 'pdf', filetype: 'pdf', file: 'editor91/debug/samples/pdfs/guide.pdf' },
]

/** Simulated app, in which every operation exists and returns nothing. It records the time of each call. */
const app = `window.MirvaleNative = new Proxy({}, { get: (_, operation) => () => void performance.mark(operation) })`

/**
 * Expression for the times of the first paint in the frame and of the call `onDocLoaded` to the app. It is null before
 * that call.
 */
const times = `(() => {
  const opened = performance.getEntriesByName('onDocLoaded')[0]?.startTime
  const frame = window.frames[0]?.performance
  const painted = frame?.getEntriesByType('paint')[0]?.startTime + frame?.timeOrigin - performance.timeOrigin
  return opened === undefined ? null : { painted, opened }
})()`

interface Times {
  painted: number
  opened: number
}

/**
 * Opens the address in a new browser with an empty cache. The packages of the tests are not used here, because they
 * watch the page for errors, and the browser then reads large scripts several times.
 */
async function measureStart(address: string): Promise<Times> {
  const folder = await mkdtemp(join(tmpdir(), 'start-'))
  const flags = ['--headless', '--no-sandbox', '--no-first-run', '--disable-gpu', '--disable-background-networking']
  const startFlags = ['--remote-debugging-port=0', `--user-data-dir=${folder}`, 'about:blank']
  const browser = spawn(findChromium(), [...flags, ...startFlags], { stdio: 'ignore' })
  const ended = new Promise(resolve => browser.on('exit', resolve))
  try {
    const portFile = join(folder, 'DevToolsActivePort')
    while (!existsSync(portFile) || !readFileSync(portFile, 'utf8').includes('\n')) await setTimeout(50)
    const [port] = readFileSync(portFile, 'utf8').split('\n')
    const targets: { type: string; webSocketDebuggerUrl: string }[] = await (
      await fetch(`http://127.0.0.1:${port}/json`)
    ).json()
    const ask = await connect(targets.find(({ type }) => type === 'page')!.webSocketDebuggerUrl)
    await ask('Page.enable')
    await ask('Page.addScriptToEvaluateOnNewDocument', { source: app })
    await ask('Emulation.setDeviceMetricsOverride', { ...phone, mobile: true })
    await ask('Emulation.setTouchEmulationEnabled', { enabled: true, maxTouchPoints: 5 })
    await ask('Emulation.setCPUThrottlingRate', { rate: slowdown })
    await setTimeout(browserStart)
    await ask('Page.navigate', { url: address })
    for (;;) {
      await setTimeout(200)
      const { result } = await ask('Runtime.evaluate', { expression: times, returnByValue: true })
      if (result?.value) return result.value
    }
  } finally {
    browser.kill()
    await ended
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

type Ask = (method: string, params?: object) => Promise<{ result?: { value?: Times | null } }>

async function connect(address: string): Promise<Ask> {
  const socket = new WebSocket(address)
  await new Promise(resolve => socket.addEventListener('open', resolve))
  let lastId = 0
  return (method, params = {}) =>
    new Promise(resolve => {
      const id = ++lastId
      socket.addEventListener('message', function onMessage({ data }) {
        const message = JSON.parse(String(data))
        if (message.id !== id) return
        socket.removeEventListener('message', onMessage)
        resolve(message.result ?? {})
      })
      socket.send(JSON.stringify({ id, method, params }))
    })
}

const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN

const site = await servePages({ minify: true })
const { width, height, deviceScaleFactor } = phone
console.log(
  `a phone with touch, ${width} × ${height} at scale ${deviceScaleFactor}, processor slowed ${slowdown} times`,
)
for (const { file, ...parameters } of documents) {
  copyFileSync(`src/${file}`, `${site.siteDirectory}/${basename(file)}`)
  const query = new URLSearchParams({ env: 'android', dockey: 'start', fileuri: `/${basename(file)}`, ...parameters })
  const measured: Times[] = []
  for (let round = 0; round < rounds; round++) {
    measured.push(await measureStart(new URL(`editor91/editor_inapp.html?${query}`, site.siteAddress).href))
  }
  const painted = median(measured.map(time => time.painted)).toFixed(0)
  const opened = median(measured.map(time => time.opened)).toFixed(0)
  console.log(`${parameters.documentType.padEnd(5)} bar after ${painted} ms, document after ${opened} ms`)
}
await site.stop()
