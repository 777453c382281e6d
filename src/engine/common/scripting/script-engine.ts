import { newVariant, QuickJSWASMModule } from 'quickjs-emscripten-core'
import baseVariant from '@jitl/quickjs-wasmfile-release-sync'
import { platform } from '../base/platform'
import { ScriptContext, type ScriptInstance } from './script-context'

/** In bytes, of all scripts together. */
const firstMemory = 16 * 1024 * 1024
const mostMemory = 64 * 1024 * 1024
const pageSize = 64 * 1024
/** So many instances can be left to functions that outlive their scripts. Further ones share the last. */
const mostLeft = 8

/** The interpreter of scripts: they see nothing of the page, and end when their time is over. */
export class ScriptEngine {
  private readonly instance: ScriptInstance

  constructor(instance: ScriptInstance) {
    this.instance = instance
  }

  /**
   * What `globals` holds can be used by its name: values, objects, functions, and plain records, which keep their getters and
   * setters. `release` the context when it is no longer needed.
   */
  createContext(globals: Readonly<Record<string, unknown>>): ScriptContext {
    return new ScriptContext(this.instance, globals)
  }
}

let started: Promise<ScriptEngine> | undefined
const leftInstances = new Set<ScriptInstance>()

/** The code is large: it comes with the first script. What can't be fetched is tried again with the next one. */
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

/** The same for those who have the interpreter's bytes already. */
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
    // It grows by a twentieth at least.
    isFull: () => wasmMemory.buffer.byteLength > 0.9 * mostMemory,
    onLost() {
      // Whoever comes next has another one already.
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
