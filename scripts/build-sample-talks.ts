/** Writes the presentations that the debug page offers. */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const debug = fileURLToPath(new URL('../src/editor91/debug', import.meta.url))

const { module } = await runnerImport<typeof import('../src/editor91/debug/sample-files/talk-file')>(
  `${debug}/sample-files/talk-file.ts`,
)
const picture = `data:image/png;base64,${readFileSync(`${debug}/sample-files/sheet.png`, 'base64')}`
mkdirSync(`${debug}/samples/talks`, { recursive: true })
for (const [name, payload] of Object.entries(module.writePresentations(picture))) {
  writeFileSync(`${debug}/samples/talks/${name}.ppty`, payload)
}
