import {
  DefaultIntrinsics,
  type QuickJSContext,
  type QuickJSHandle,
  type QuickJSWASMModule,
} from 'quickjs-emscripten-core'
import { insideScript } from './inside-script'
import { isTimeOver, withinTime } from './script-limits'
import { logScript } from './script-log'
import { membersOf, ScriptError, useMember, type ScriptMembers } from './script-object'
import { decodeValue, encodeValue, isRecord, type ValueExchange } from './script-values'

const stackLimit = 128 * 1024
const fileName = 'script.js'
/** Promises settle in this many steps at once, between which the time is looked at. */
const jobsAtOnce = 1000

export interface ScriptFailure {
  readonly message: string
  /** In the code that was run, from 1 on; undefined when it is not known. */
  readonly line: number | undefined
  /** Its time was over. */
  readonly wasInterrupted?: boolean
  /** The code is no JavaScript: nothing of it has run. */
  readonly isUnreadable?: boolean
}

export type ScriptResult =
  | { readonly value: unknown; readonly error?: undefined }
  | { readonly value?: undefined; readonly error: ScriptFailure }

/** Where all contexts live: when one has broken it, they are lost together. */
export interface ScriptInstance {
  readonly module: QuickJSWASMModule
  isLost: boolean
  onLost(): void
  /** All the memory is used that it can get. */
  isFull(): boolean
  /** Functions of a script stay here: what later scripts do must not break them. */
  onKept(): void
  /** They have gone. */
  onFree(): void
}

/** A function out of a script. It can be called until the context is released, and after that if somebody keeps it. */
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

  /** It stays, with all that its script has defined, until `release`. */
  keep(): void {
    this.isKept = true
  }

  release(): void {
    this.context.releaseFunction(this.id)
  }
}

const failure = (message: string): ScriptResult => ({ error: { message, line: undefined } })
const interrupted: ScriptResult = { error: { message: 'interrupted', line: undefined, wasInterrupted: true } }
const outOfMemory = failure('out of memory')

/** The inner functions that the bootstrap answers. */
type InnerFunction = 'define' | 'callFunction' | 'forget' | 'show' | 'describe'

/** Runs scripts that see the language and the globals, and nothing else. What one run defines is there in the next. */
export class ScriptContext implements ValueExchange {
  private readonly vm: QuickJSContext
  private readonly inner: QuickJSHandle
  private readonly objects: unknown[] = []
  private readonly ids = new Map<object, number>()
  private readonly classes = new Map<ScriptMembers, number>()
  private readonly functions = new Map<number, ScriptFunction>()
  /** What has broken in the engine while a script called it: no further call gets through. */
  private fault: { readonly cause: unknown } | undefined
  private depth = 0
  private isReleased = false
  private readonly instance: ScriptInstance

  constructor(instance: ScriptInstance, globals: Readonly<Record<string, unknown>>) {
    this.instance = instance
    const runtime = instance.module.newRuntime({
      maxStackSizeBytes: stackLimit,
      interruptHandler: isTimeOver,
    })
    this.vm = runtime.newContext({ intrinsics: { ...DefaultIntrinsics, Proxy: false } })
    const { vm } = this
    const lead = vm.newFunction('lead', question => vm.newString(this.answer(vm.getString(question))))
    const bootstrap = vm.unwrapResult(vm.evalCode(insideScript, 'engine.js'))
    this.inner = vm.unwrapResult(vm.callFunction(bootstrap, vm.undefined, lead))
    bootstrap.dispose()
    lead.dispose()
    const console = { log: (...values: unknown[]) => logScript(values.map(String).join(' ')) }
    const entries = Object.entries({ console, ...globals })
    this.callInner('define', JSON.stringify(entries.map(([name, value]) => [name, this.encodeGlobal(value)])))
  }

  /** Something in it has broken the interpreter, or filled its memory. Nothing runs here any more. */
  get isLost(): boolean {
    return this.instance.isLost
  }

  /** The value of the last expression; of a promise, what it has come to by then. */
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
      return answer.error ? this.failureOf(answer.error) : { value: this.decode(this.takeText(answer.value)) }
    })
  }

  /** Forgets everything, unless somebody keeps a function out of it: then with the last of them. */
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
    // What is lost may hang when it is tidied up: it goes with its instance.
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
      // Something that was interrupted is still held.
      this.lose()
    }
  }

  private enter(milliseconds: number, step: () => ScriptResult): ScriptResult {
    if (this.isLost) return failure('The script engine was lost')
    if (this.depth === 0) this.fault = undefined
    this.depth++
    try {
      const result = withinTime(milliseconds, step)
      if (!this.fault) return result
      const { cause } = this.fault
      return failure(cause instanceof Error ? cause.message : String(cause))
    } catch (error) {
      // The browser's own stack has overflowed, or the interpreter has given up.
      this.lose()
      return failure(error instanceof RangeError ? 'stack overflow' : String(error))
    } finally {
      this.depth--
      // Without memory, reading further code can hang.
      if (this.instance.isFull()) this.lose()
      this.disposeIfUnused()
    }
  }

  private lose(): void {
    if (this.instance.isLost) return
    this.instance.isLost = true
    this.instance.onLost()
  }

  /** What promises still have to do belongs to the run. */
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
    return shown.error ? this.failureOf(shown.error) : { value: this.decode(this.takeText(shown.value)) }
  }

  /** `code` is what was run, when the fault can lie in how it is written. */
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
    const [name, message = '', stack = '']: readonly string[] = JSON.parse(this.takeText(described.value))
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

  private takeText(handle: QuickJSHandle): string {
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

  // Questions of the script: [object] asks what members it has, [object, member] for a value, [object, member, values] calls.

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
    let held = this.functions.get(id)
    if (!held) this.functions.set(id, (held = new ScriptFunction(this, id)))
    return held
  }

  functionIdOf(value: unknown): number | undefined {
    return value instanceof ScriptFunction && this.functions.get(value.id) === value ? value.id : undefined
  }
}
