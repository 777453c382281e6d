/**
 * Copies the files that the PDF library loads at run time to the folder next to the PDF page: `node
 * scripts/copy-pdf-resources.ts`. They are its worker, the interpreter of form scripts, character maps, fonts,
 * decoders, colour profiles and icons.
 */
import { cpSync, globSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promiseWithResolvers } from '../src/pdf_editor/web/missing-functions.ts'
import { publicRoot } from './pages.ts'

const library = fileURLToPath(new URL('../node_modules/pdfjs-dist', import.meta.url))
const target = `${publicRoot}/pdf_editor/web/library`

rmSync(target, { recursive: true, force: true })
mkdirSync(`${target}/images`, { recursive: true })
for (const folder of ['cmaps', 'iccs', 'standard_fonts', 'wasm'])
  cpSync(`${library}/${folder}`, `${target}/${folder}`, { recursive: true })
cpSync(`${library}/legacy/build/pdf.sandbox.min.mjs`, `${target}/pdf.sandbox.min.mjs`)
// The worker has its own global object, which lacks `Promise.withResolvers` in older web views.
const worker = readFileSync(`${library}/legacy/build/pdf.worker.min.mjs`, 'utf8')
writeFileSync(`${target}/pdf.worker.min.mjs`, `Promise.withResolvers ??= ${String(promiseWithResolvers)}\n${worker}`)
for (const icon of globSync(`${library}/legacy/web/images/annotation-*.svg`))
  cpSync(icon, `${target}/images/${basename(icon)}`)
