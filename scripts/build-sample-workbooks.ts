/** Writes the workbooks that the debug page offers. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const folder = fileURLToPath(new URL('../src/editor91/debug/samples', import.meta.url))
const source = fileURLToPath(new URL('../src/editor91/debug/sample-files/workbooks.ts', import.meta.url))

/**
 * Vite compiles the module and resolves its imports, then it runs in this process.
 */
const { module } = await runnerImport<typeof import('../src/editor91/debug/sample-files/workbooks')>(source)
mkdirSync(folder, { recursive: true })
// The content is written at once, so these functions must return it directly and not as a promise.
for (const [name, write] of Object.entries(module.sampleWorkbooks)) writeFileSync(`${folder}/${name}.xlsy`, write())
