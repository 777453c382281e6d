import {
  DefaultIntrinsics,
  type QuickJSContext,
  type QuickJSHandle,
  type QuickJSWASMModule,
} from 'quickjs-emscripten-core'
import { isTimeOver, ScriptTimeOver, withTimeLimit } from '../base/script-limits'
import { insideLimits, stepsAtOnce } from './inside-limits'
import { insideScript } from './inside-script'
import { logScript } from './script-log'
import { membersOf, ScriptError, useMember, type ScriptMembers } from './script-object'
import { decodeValue, encodeValue, isRecord, type ValueExchange } from './script-values'

const stackLimit = 128 * 1024
const fileName = 'script.js'
/**
 * Position of a number in the interpreter's memory, in bytes after the address of a context. The number says how many
 * steps are left until the interpreter checks the time again. The position is valid only for this version of the
 * interpreter.
 */
const stepsLeftOffset = 232
/** Number of promise jobs that run before the time limit is checked again. */
const jobsAtOnce = 1000

export interface ScriptFailure {
  readonly message: string
  /** Line in the script, counted from 1, or undefined if it isn't known. */
  readonly line: number | undefined
  /** Whether the time limit was exceeded. */
  readonly wasInterrupted?: boolean
  /** Whether the code isn't valid JavaScript, so that nothing was run. */
  readonly isUnreadable?: boolean
}

export type ScriptResult =
  | { readonly value: unknown; readonly error?: undefined }
  | { readonly value?: undefined; readonly error: ScriptFailure }

/** An instance of the interpreter. Its contexts share it, so if one of them breaks it, all are lost. */
export interface ScriptInstance {
  readonly module: QuickJSWASMModule
  isLost: boolean
  /** Called when the interpreter is broken or its memory is full. */
  onLost(): void
  /** Whether almost all available memory is used. */
  isFull(): boolean
  /**
   * Called when functions of a released context are kept. The instance is then reserved for them, so that later scripts
   * can't break them.
   */
  onKept(): void
  /** Called when no functions are kept any more. */
  onFree(): void
}

/**
 * A function that a script has defined. It can be called until its context is released, and after that if `keep` was
 * called.
 */
export class ScriptFunction {
  readonly id: number
  private readonly context: ScriptContext
  isKept = false

  constructor(context: ScriptContext, id: number) {
    this.context = context
    this.id = id
  }

  call(values: readonly unknown[], milliseconds: number): ScriptResult {
    return this.context.callFunction(this.id, values, milliseconds)
  }

  /** Keeps the function and everything that its script has defined until `release` is called. */
  keep(): void {
    this.isKept = true
  }

  release(): void {
    this.context.releaseFunction(this.id)
  }
}

const failure = (message: string): ScriptResult => ({ error: { message, line: undefined } })
/** Result of a script that has exceeded its time limit. */
export const interrupted: ScriptResult = { error: { message: 'interrupted', line: undefined, wasInterrupted: true } }
const outOfMemory = failure('out of memory')

/** Names of the functions that `insideScript` returns. */
type InnerFunction = 'define' | 'callFunction' | 'forget' | 'show' | 'describe'

/**
 * Runs scripts that can access only the language and the given globals. Variables of one run are still defined in the
 * next.
 */
export class ScriptContext implements ValueExchange {
  private readonly vm: QuickJSContext
  private readonly inner: QuickJSHandle
  private readonly objects: unknown[] = []
  private readonly ids = new Map<object, number>()
  private readonly classes = new Map<ScriptMembers, number>()
  private readonly functions = new Map<number, ScriptFunction>()
  /** An error that the engine threw when a script called it. All further calls from this script fail. */
  private fault: { readonly cause: unknown } | undefined
  private depth = 0
  private isReleased = false
  private readonly instance: ScriptInstance

  constructor(instance: ScriptInstance, globals: Readonly<Record<string, unknown>>) {
    this.instance = instance
    const runtime = instance.module.newRuntime({
      maxStackSizeBytes: stackLimit,
      interruptHandler: () => {
        this.checkSoon()
        return isTimeOver()
      },
    })
    this.vm = runtime.newContext({ intrinsics: { ...DefaultIntrinsics, Proxy: false } })
    const { vm } = this
    const lead = vm.newFunction('lead', question => vm.newString(this.answer(vm.getString(question))))
    const bootstrap = vm.unwrapResult(vm.evalCode(insideScript, 'engine.js'))
    this.inner = vm.unwrapResult(vm.callFunction(bootstrap, vm.undefined, lead))
    bootstrap.dispose()
    lead.dispose()
    vm.unwrapResult(vm.evalCode(insideLimits, 'engine.js')).dispose()
    const console = { log: (...values: unknown[]) => logScript(values.map(String).join(' ')) }
    const entries = Object.entries({ console, ...globals })
    this.callInner('define', JSON.stringify(entries.map(([name, value]) => [name, this.encodeGlobal(value)])))
  }

  /** Whether the interpreter is broken or its memory is full. Nothing can run here any more. */
  get isLost(): boolean {
    return this.instance.isLost
  }

  /**
   * Runs a script and returns the value of its last expression. If that is a promise, returns its result, or undefined
   * if it is still pending.
   */
  run(code: string, milliseconds: number): ScriptResult {
    return this.enter(milliseconds, () => {
      const result = this.vm.evalCode(code, fileName, { type: 'global' })
      if (result.error) return this.failureOf(result.error, code)
      try {
        return this.settle(result.value)
      } finally {
        result.value.dispose()
      }
    })
  }

  callFunction(id: number, values: readonly unknown[], milliseconds: number): ScriptResult {
    if (!this.functions.has(id)) return failure('The function has been released')
    return this.enter(milliseconds, () => {
      const question = this.vm.newString(JSON.stringify([id, encodeValue(this, [...values])]))
      const answer = this.vm.callMethod(this.inner, 'callFunction', [question])
      question.dispose()
      return answer.error ? this.failureOf(answer.error) : { value: this.decode(this.readText(answer.value)) }
    })
  }

  /** Releases the memory of the context. If functions are kept, this happens when the last of them is released. */
  release(): void {
    this.isReleased = true
    this.disposeIfUnused()
  }

  releaseFunction(id: number): void {
    if (!this.functions.delete(id)) return
    if (!this.isLost && !this.isReleased) this.callInner('forget', id)
    this.disposeIfUnused()
  }

  private disposeIfUnused(): void {
    if (!this.isReleased || this.depth > 0 || !this.vm.alive) return
    // Disposing a lost interpreter could hang. Its memory is freed together with the instance.
    if (this.isLost) return
    if ([...this.functions.values()].some(({ isKept }) => isKept)) {
      this.instance.onKept()
      return
    }
    this.functions.clear()
    this.instance.onFree()
    const { inner, vm } = this
    try {
      inner.dispose()
      const { runtime } = vm
      vm.dispose()
      runtime.dispose()
    } catch {
      // An interrupted script can leave values that are still in use.
      this.lose()
    }
  }

  private enter(milliseconds: number, step: () => ScriptResult): ScriptResult {
    if (this.isLost) return failure('The script engine was lost')
    // Without this check, a script that starts too late would still run until the interpreter checks the time.
    if (isTimeOver()) return interrupted
    if (this.depth === 0) this.fault = undefined
    this.depth++
    try {
      this.checkSoon()
      const result = withTimeLimit(milliseconds, step)
      if (!this.fault) return result
      const { cause } = this.fault
      if (cause instanceof ScriptTimeOver) return interrupted
      return failure(cause instanceof Error ? cause.message : String(cause))
    } catch (error) {
      // The stack of the browser has overflowed, or the interpreter has aborted.
      this.lose()
      return failure(error instanceof RangeError ? 'stack overflow' : String(error))
    } finally {
      this.depth--
      // Without free memory, parsing further code can hang.
      if (this.instance.isFull()) this.lose()
      this.disposeIfUnused()
    }
  }

  /** Lets the interpreter check the time soon. By itself, it does so only every 10,000 steps. */
  private checkSoon(): void {
    const { buffer } = this.instance.module.getWasmMemory()
    new Int32Array(buffer, this.vm['ctx'].value + stepsLeftOffset, 1)[0] = stepsAtOnce
  }

  private lose(): void {
    if (this.instance.isLost) return
    this.instance.isLost = true
    this.instance.onLost()
  }

  /** Runs all pending promise jobs, which belong to the script, and returns the resulting value. */
  private settle(value: QuickJSHandle): ScriptResult {
    const { vm } = this
    while (vm.runtime.hasPendingJob() && !isTimeOver()) {
      const jobs = vm.runtime.executePendingJobs(jobsAtOnce)
      if (jobs.error) return this.failureOf(jobs.error)
    }
    if (isTimeOver()) return interrupted
    const state = vm.typeof(value) === 'object' ? vm.getPromiseState(value) : undefined
    if (state?.type === 'pending') return { value: undefined }
    if (state?.type === 'rejected') return this.failureOf(state.error)
    const settled = state?.value ?? value
    const shown = vm.callMethod(this.inner, 'show', [settled])
    if (settled !== value) settled.dispose()
    return shown.error ? this.failureOf(shown.error) : { value: this.decode(this.readText(shown.value)) }
  }

  /** Describes an error. `code` is the script if the error can be a syntax error. */
  private failureOf(error: QuickJSHandle, code?: string): ScriptResult {
    const { vm } = this
    if (isTimeOver()) {
      error.dispose()
      return interrupted
    }
    if (this.instance.isFull()) return outOfMemory
    const described = vm.callMethod(this.inner, 'describe', [error])
    error.dispose()
    if (described.error) {
      described.error.dispose()
      return failure('The script has failed')
    }
    const [name, message = '', stack = '']: readonly string[] = JSON.parse(this.readText(described.value))
    if (message === 'out of memory' || message === 'null') this.lose()
    const line = Number(new RegExp(`${fileName}:(\\d+)`).exec(stack)?.[1]) || undefined
    const isUnreadable = name === 'SyntaxError' && code !== undefined && !this.isLost && !this.isReadable(code)
    return { error: { message, line, ...(isUnreadable && { isUnreadable }) } }
  }

  private isReadable(code: string): boolean {
    const result = this.vm.evalCode(code, fileName, { type: 'global', compileOnly: true })
    result.dispose()
    return !result.error
  }

  private readText(handle: QuickJSHandle): string {
    const text = this.vm.getString(handle)
    handle.dispose()
    return text
  }

  private callInner(name: InnerFunction, value: string | number): void {
    const { vm } = this
    const handle = typeof value === 'string' ? vm.newString(value) : vm.newNumber(value)
    vm.unwrapResult(vm.callMethod(this.inner, name, [handle])).dispose()
    handle.dispose()
  }

  // Calls from scripts are lists: [object] returns its members, [object, member] returns a value, and [object, member,
  // values] calls a method.

  private answer(question: string): string {
    if (this.fault || isTimeOver()) return 'false'
    try {
      const [id, name, values]: unknown[] = JSON.parse(question)
      const object = this.objects[Number(id)]
      if (name === undefined) return JSON.stringify([encodeValue(this, membersOf(Object(object)))])
      const result = useMember(object, String(name), values === undefined ? undefined : this.decodeList(values))
      return JSON.stringify([encodeValue(this, result)])
    } catch (cause) {
      if (cause instanceof ScriptError) return JSON.stringify(cause.message)
      this.fault = { cause }
      return 'false'
    }
  }

  private decode(text: string): unknown {
    return decodeValue(this, JSON.parse(text))
  }

  private decodeList(values: unknown): readonly unknown[] {
    return Array.isArray(values) ? values.map(value => decodeValue(this, value)) : []
  }

  private encodeGlobal(value: unknown): unknown {
    if (typeof value === 'function') return ['c', this.idOf(value)[0]]
    if (isRecord(value)) return ['o', ...this.idOf(value)]
    return encodeValue(this, value)
  }

  idOf(object: object): readonly [number, number] {
    let id = this.ids.get(object)
    if (id === undefined) this.ids.set(object, (id = this.objects.push(object) - 1))
    if (typeof object === 'function') return [id, 0]
    const members = membersOf(object)
    let classId = this.classes.get(members)
    if (classId === undefined) this.classes.set(members, (classId = this.classes.size))
    return [id, classId]
  }

  objectOf(id: number): unknown {
    return this.objects[id]
  }

  functionOf(id: number): ScriptFunction {
    let known = this.functions.get(id)
    if (!known) this.functions.set(id, (known = new ScriptFunction(this, id)))
    return known
  }

  functionIdOf(value: unknown): number | undefined {
    return value instanceof ScriptFunction && this.functions.get(value.id) === value ? value.id : undefined
  }
}
