import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { loadScriptEngine, startScriptEngine, type ScriptEngine } from './script-engine'

const wasmFile = createRequire(import.meta.url).resolve('@jitl/quickjs-wasmfile-release-sync/wasm')
let isStarted = false

/** Returns the real interpreter, which is started once for all tests of a worker. */
export function realScriptEngine(): Promise<ScriptEngine> {
  if (isStarted) return loadScriptEngine()
  isStarted = true
  return startScriptEngine(new Uint8Array(readFileSync(wasmFile)))
}
