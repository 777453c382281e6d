/** A window of WebKit, the engine of iPhones. It requires Debian's packages `webkit2gtk-driver` and `xvfb`. */

import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer } from 'node:net'
import type { Readable } from 'node:stream'
import { vi } from 'vitest'
import { WAITING_LIMIT } from './waiting-limit'

export class WebKitWindow {
  #session = ''
  readonly #processes: ChildProcess[] = []

  async open(): Promise<void> {
    // Xvfb chooses a free display and writes its number.
    const display = spawn('Xvfb', ['-displayfd', '3'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
    this.#processes.push(display)
    const [displayNumber] = (await once(display.stdio[3] as Readable, 'data')) as [Buffer]
    const port = await findFreePort()
    const env = { ...process.env, DISPLAY: `:${String(displayNumber).trim()}` }
    this.#processes.push(spawn('WebKitWebDriver', [`--port=${port}`], { stdio: 'ignore', env }))
    const sessions = `http://127.0.0.1:${port}/session`
    const { sessionId } = await waitFor(() => post<{ sessionId: string }>(sessions, { capabilities: {} }))
    this.#session = `${sessions}/${sessionId}`
  }

  /** Closes the window. The browser ends when its display is closed. */
  close(): void {
    for (const process of this.#processes) process.kill()
  }

  /** Opens an absolute address. */
  async goTo(url: string): Promise<void> {
    await this.#do('frame', { id: null })
    await this.#do('url', { url })
  }

  /** Sends all following commands to the frame of the page. */
  async enterFrame(): Promise<void> {
    await waitFor(async () => this.#do('frame', { id: await this.#find('iframe') }))
  }

  async waitFor(selector: string): Promise<void> {
    await waitFor(() => this.#find(selector))
  }

  /** Taps the middle of an element as soon as it can be used. */
  async tap(selector: string): Promise<void> {
    await waitFor(async () => this.#do(`element/${Object.values(await this.#find(selector))[0]}/click`))
  }

  /** Types into the focused element. */
  async type(text: string): Promise<void> {
    const actions = Array.from(text).flatMap(value => ['keyDown', 'keyUp'].map(type => ({ type, value })))
    await this.#do('actions', { actions: [{ type: 'key', id: 'keyboard', actions }] })
  }

  /** Returns the value of an expression in the page. Undefined becomes null, because the driver can't transfer it. */
  ask(expression: string): Promise<unknown> {
    return this.#do('execute/sync', { script: `return (${expression}) ?? null`, args: [] })
  }

  #find(selector: string): Promise<Record<string, string>> {
    return this.#do('element', { using: 'css selector', value: selector })
  }

  #do<Answer>(command: string, parameters: object = {}): Promise<Answer> {
    return post(`${this.#session}/${command}`, parameters)
  }
}

const waitFor = <Result>(attempt: () => Promise<Result>) =>
  vi.waitFor(attempt, { timeout: WAITING_LIMIT, interval: 50 })

async function post<Answer>(address: string, parameters: object): Promise<Answer> {
  const response = await fetch(address, { method: 'POST', body: JSON.stringify(parameters) })
  const { value } = (await response.json()) as { value: Answer }
  if (!response.ok) throw new Error(JSON.stringify(value))
  return value
}

async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as { port: number }
  server.close()
  await once(server, 'close')
  return port
}
