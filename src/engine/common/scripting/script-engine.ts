import { newVariant, QuickJSWASMModule } from 'quickjs-emscripten-core'
import baseVariant from '@jitl/quickjs-wasmfile-release-sync'
import { platform } from '../base/platform'
import { ScriptContext, type ScriptInstance } from './script-context'

/** Initial memory of the interpreter for all scripts together, in bytes. */
const firstMemory = 16 * 1024 * 1024
/** Largest memory of the interpreter, in bytes. */
const mostMemory = 64 * 1024 * 1024
const pageSize = 64 * 1024
/**
 * Largest number of instances that are reserved for functions that outlive their scripts. Further functions share the
 * last instance.
 */
const mostLeft = 8

/** The interpreter for scripts. Scripts can't access the page, and have a time limit. */
export class ScriptEngine {
  private readonly instance: ScriptInstance

  constructor(instance: ScriptInstance) {
    this.instance = instance
  }

  /**
   * Creates a context in which scripts can use the members of `globals` by name. These can be values, objects,
   * functions and plain records, whose getters and setters are kept. The caller has to `release` the context.
   */
  createContext(globals: Readonly<Record<string, unknown>>): ScriptContext {
    return new ScriptContext(this.instance, globals)
  }
}

let started: Promise<ScriptEngine> | undefined
const leftInstances = new Set<ScriptInstance>()

/** Loads the interpreter, which is large, on the first call. If that fails, the next call tries again. */
export function loadScriptEngine(): Promise<ScriptEngine> {
  return (started ??= fetchEngine().catch((error: unknown) => {
    started = undefined
    throw error
  }))
}

async function fetchEngine(): Promise<ScriptEngine> {
  const { default: address } = await import('@jitl/quickjs-wasmfile-release-sync/wasm?url')
  return startEngine(await platform.fetchBytes(new URL(address, globalThis.location?.href ?? 'file:///').href))
}

/** Starts the interpreter from bytes that the caller has already loaded. */
export function startScriptEngine(wasmBinary: Uint8Array<ArrayBuffer>): Promise<ScriptEngine> {
  return (started = startEngine(wasmBinary))
}

async function startEngine(wasmBinary: Uint8Array<ArrayBuffer>): Promise<ScriptEngine> {
  const wasmMemory = new WebAssembly.Memory({ initial: firstMemory / pageSize, maximum: mostMemory / pageSize })
  const emscriptenModule = { wasmBinary: wasmBinary.buffer, wasmMemory, printErr: () => {} }
  const variant = newVariant(baseVariant, { emscriptenModule })
  const [load, Functions] = await Promise.all([variant.importModuleLoader(), variant.importFFI()])
  if (typeof load !== 'function') throw new TypeError('The script engine has no loader')
  const wasmModule = await load()
  wasmModule.type = 'sync'
  const instance: ScriptInstance = {
    module: new QuickJSWASMModule(wasmModule, new Functions(wasmModule)),
    isLost: false,
    // Each time, the memory grows by at least a twentieth, so the rest can be too small to grow again.
    isFull: () => wasmMemory.buffer.byteLength > 0.9 * mostMemory,
    onLost() {
      // A reserved instance has already been replaced.
      if (!leftInstances.delete(instance)) void startScriptEngine(wasmBinary)
    },
    onKept() {
      if (leftInstances.has(instance) || leftInstances.size >= mostLeft) return
      leftInstances.add(instance)
      void startScriptEngine(wasmBinary)
    },
    onFree: () => void leftInstances.delete(instance),
  }
  return new ScriptEngine(instance)
}
