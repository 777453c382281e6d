/**
 * Runs the scripts of one document in the library's interpreter, where they reach neither the page nor the app, and
 * where the page can end them.
 *
 * Scripts wait for the answer to a dialog; a worker cannot. So a script that asks is broken off, the interpreter's
 * memory goes back to what it was, and once the user has answered, the script runs again with that answer. What a script
 * does to the page counts only when it has run to its end.
 */

import type { ScriptQuestion, WorkerMessage, WorkerRequest } from './form-scripts'

/** The interpreter as the library offers it. */
interface Sandbox {
  create(data: unknown): void
  dispatchEvent(event: object): void
}

const post = (message: WorkerMessage) => self.postMessage(message)
/** Thrown through the interpreter to break a script off. */
const brokenOff = new Error('The script waits for an answer')

let memory: WebAssembly.Memory | undefined
let sandbox: Sandbox | undefined
/** What the script that runs has done to the page so far. */
let effects: (() => void)[] = []
/** The user's answers to the script that runs, and how many it has got already. */
let answers: unknown[] = []
let answersGiven = 0
let question: ScriptQuestion | undefined
let takeAnswer: ((answer: unknown) => void) | undefined

function ask(kind: ScriptQuestion['kind'], text: string, value = ''): unknown {
  if (answersGiven < answers.length) return answers[answersGiven++]
  question ??= { kind, text, value }
  return null
}

async function run(script: () => void): Promise<void> {
  const before = new Uint8Array(memory!.buffer.slice(0))
  answers = []
  for (;;) {
    effects = []
    answersGiven = 0
    question = undefined
    post({ type: 'begin' })
    script()
    post({ type: 'end' })
    if (!question) break
    new Uint8Array(memory!.buffer).fill(0).set(before)
    const answer = new Promise(resolve => (takeAnswer = resolve))
    post({ type: 'ask', question })
    answers.push(await answer)
  }
  for (const effect of effects) effect()
}

let lastRun = Promise.resolve()

/** One script at a time, also while one waits for the user. */
function runNext(script: () => void): void {
  lastRun = lastRun.then(() => run(script))
}

const timers = new Map<number, ReturnType<typeof setTimeout>>()
let timerCount = 0

function startTimer(start: typeof setTimeout | typeof setInterval, callback: () => void, delay: number): number {
  const id = ++timerCount
  effects.push(() =>
    timers.set(
      id,
      start(() => runNext(callback), delay),
    ),
  )
  return id
}

const stopTimer = (id: number) => void effects.push(() => clearTimeout(timers.get(id)))

/** What the library takes for the page's window. */
const scriptWindow = {
  URL,
  CustomEvent,
  console,
  alert: (text: string) => void ask('alert', text),
  confirm: (text: string) => ask('confirm', text),
  prompt: (text: string, value: string) => ask('prompt', text, value),
  setTimeout: (callback: () => void, delay: number) => startTimer(setTimeout, callback, delay),
  setInterval: (callback: () => void, delay: number) => startTimer(setInterval, callback, delay),
  clearTimeout: stopTimer,
  clearInterval: stopTimer,
  dispatchEvent: ({ detail }: CustomEvent<object>) => void effects.push(() => post({ type: 'update', detail })),
}

type AnyFunction = (...args: unknown[]) => unknown

/** The functions with something around each; what is no function stays. */
function wrapFunctions<Members extends object>(
  members: Members,
  wrap: (original: AnyFunction) => AnyFunction,
): Members {
  const entries = Object.entries(members).map(([name, member]) => [
    name,
    typeof member === 'function' ? wrap(member as AnyFunction) : member,
  ])
  return Object.fromEntries(entries)
}

/** Each way out of the interpreter leads to `brokenOff` once there is a question, and each way in ends there. */
async function instantiate(source: Response, imports: WebAssembly.Imports) {
  const leaving =
    (original: AnyFunction): AnyFunction =>
    (...args) => {
      const result = original(...args)
      if (question) throw brokenOff
      return result
    }
  const entering =
    (original: AnyFunction): AnyFunction =>
    (...args) => {
      try {
        return original(...args)
      } catch (error) {
        if (error !== brokenOff) throw error
        return 0
      }
    }
  const watched = Object.entries(imports).map(([name, functions]) => [name, wrapFunctions(functions, leaving)])
  const { module, instance } = await WebAssembly.instantiate(await source.arrayBuffer(), Object.fromEntries(watched))
  memory = Object.values(instance.exports).find(member => member instanceof WebAssembly.Memory)
  return { module, instance: { exports: wrapFunctions(instance.exports, entering) } }
}

async function start(libraryFolder: string, data: unknown): Promise<void> {
  Object.assign(self, { window: scriptWindow })
  WebAssembly.instantiateStreaming = async (source, imports = {}) => instantiate(await source, imports)
  const library: { QuickJSSandbox: (folder: string) => Promise<Sandbox> } = await import(
    /* @vite-ignore */ `${libraryFolder}pdf.sandbox.min.mjs`
  )
  sandbox = await library.QuickJSSandbox(`${libraryFolder}wasm/`)
  sandbox.create(data)
  post({ type: 'ready' })
}

self.onmessage = async ({ data: request }: MessageEvent<WorkerRequest>) => {
  if (request.type === 'start') await start(request.libraryFolder, request.data)
  else if (request.type === 'answer') takeAnswer?.(request.answer)
  else runNext(() => sandbox?.dispatchEvent(request.event))
}
