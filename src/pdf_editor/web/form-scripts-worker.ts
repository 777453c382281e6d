/**
 * Runs the scripts of a document in the library's interpreter. There they have no access to the page or the app, and
 * the page can stop them.
 *
 * Scripts wait for the answer to a dialog, but a worker can't. So a script that opens a dialog is aborted, and the
 * memory of the interpreter is restored. When the user has answered, the script runs again and gets the answer. Its
 * effects on the page are only applied when it has reached its end.
 */

import type { ScriptQuestion, WorkerMessage, WorkerRequest } from './form-scripts'

/** Interface of the library's interpreter. */
interface Sandbox {
  create(data: unknown): void
  dispatchEvent(event: object): void
}

const post = (message: WorkerMessage) => self.postMessage(message)
/** Thrown through the interpreter to abort a script. */
const brokenOff = new Error('The script waits for an answer')

let memory: WebAssembly.Memory | undefined
let sandbox: Sandbox | undefined
/** Effects of the running script on the page, which are applied when it has ended. */
let effects: (() => void)[] = []
/** The user's answers to the dialogs of the running script. */
let answers: unknown[] = []
/** Number of answers that the script has received in its current run. */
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

/** Runs a script when all earlier ones have ended, including those that wait for the user. */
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

/** Replaces the window of the page for the library. */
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

/** Returns a copy of `members` in which every function is wrapped. Other members stay the same. */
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

/**
 * Starts the interpreter so that scripts can be aborted. As soon as there is a question, every function that the
 * interpreter calls throws `brokenOff`. The functions that start a script catch it.
 */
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
