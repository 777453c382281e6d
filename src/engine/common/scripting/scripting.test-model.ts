import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { platform } from '../base/platform'
import { loadScriptEngine, type ScriptEngine } from './script-engine'

const wasmFile = createRequire(import.meta.url).resolve('@jitl/quickjs-wasmfile-release-sync/wasm')

/** Returns the real interpreter, which is loaded from disk once for all tests of a worker. */
export async function realScriptEngine(): Promise<ScriptEngine> {
  const { fetchBytes } = platform
  platform.fetchBytes = async () => new Uint8Array(readFileSync(wasmFile))
  try {
    return await loadScriptEngine()
  } finally {
    platform.fetchBytes = fetchBytes
  }
}
